#pragma once

#include <cstdio>

// Before a step that takes long, beside the results.
template <class... Values>
void tellOf(const char *step, Values... values)
{
    std::fprintf(stderr, step, values...);
    std::fputs(" …\n", stderr);
}
