#pragma once

/// SIGTERM, SIGINT and SIGHUP end the application as its Quit does, instead of the process at once.
void quitOnSignals();
