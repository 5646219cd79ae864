/*
 * Hands every caller the same object.
 */
#include "classnotices.h"

ClassNotices *ClassNotices::instance()
{
    // Built by the first call, destroyed at exit.
    static ClassNotices notices;
    return &notices;
}
