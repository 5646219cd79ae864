/*
 * Provides the one shared object, made at first use, that carries the notices.
 */
#include "imsignalobject.h"

ImSignalObject *ImSignalObject::instance()
{
    static ImSignalObject object;
    return &object;
}
