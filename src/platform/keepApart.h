#pragma once

class QProcess;

/// For a program of the user's that is about to start and may outlive ours, such as a browser. It then gets no stream
/// or descriptor of ours, and none of our variables, which hold the secret of the local backend.
void keepApart(QProcess &program);
