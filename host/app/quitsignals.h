#pragma once

#include <functional>

// The end of the terminal, SIGINT and SIGTERM don't end the program from now on, but ask it to close. SIGINT
// and SIGTERM end it at once when they come again, unless its user has decided in between to go on.
void catchQuitSignals();
// In the event loop, also for one that has come before. By SIGTERM other programs end it, by the others its
// user. True: he goes on, or is still being asked by his window.
void onQuitSignal(const std::function<bool(bool isUsersWish)> &close);
