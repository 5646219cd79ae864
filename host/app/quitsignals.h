#pragma once

// From now on SIGINT and SIGTERM end the event loop, so that the program tidies up. Sent twice, they end it
// at once.
void quitOnSignals();
