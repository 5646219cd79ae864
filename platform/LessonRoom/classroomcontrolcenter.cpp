/*
 * Hands out the one object whose signal the windows emit, created on first use.
 */
#include "classroomcontrolcenter.h"

ClassroomControlCenter *ClassroomControlCenter::instance()
{
    static ClassroomControlCenter center;
    return &center;
}
