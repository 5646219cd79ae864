#pragma once

#include <functional>

// The end of the terminal, SIGINT and SIGTERM don't end the program from now on, but ask it to close. SIGINT
// and SIGTERM end it at once when they come again.
void catchQuitSignals();
void onQuitSignal(const std::function<void()> &close); // in the event loop, also for one that has come before
