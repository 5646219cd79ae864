/*
 * Holds one flag for the whole process, false until it is set.
 */
#include "decoration.h"

namespace {
bool s_electronicMode = false;
}

bool Decoration::isElectronicMode()
{
    return s_electronicMode;
}

void Decoration::setElectronicMode(bool electronic)
{
    s_electronicMode = electronic;
}
