#pragma once

// What the program frees within the next seconds goes back to the system. Else much of it stays with the
// threads that have played films or drawn boards.
void returnMemorySoon();
