#pragma once

#include <chrono>
#include <thread>

// Others can halve this computer's speed for some seconds. What takes too long then is measured again later;
// what is slow by itself always does.
template <class Measure>
bool holdsInAQuietMoment(Measure holds)
{
    constexpr int Tries = 5;
    for (int tried = 1; !holds(); ++tried) {
        if (tried == Tries)
            return false;
        std::this_thread::sleep_for(std::chrono::seconds(8));
    }
    return true;
}
