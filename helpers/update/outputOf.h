#pragma once

#include <string>
#include <vector>

class PrivateFolder;

/// Runs a program, named by its absolute path, and returns what it has printed. Throws `otherwise` and its errors when
/// it fails. It shares no environment, stream or session with our caller, whose end therefore doesn't disturb it.
std::string outputOf(std::vector<std::string> command, const PrivateFolder &folder, const std::string &otherwise);
