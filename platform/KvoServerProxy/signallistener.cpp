/*
 * Holds the one ServerEvents object, made at the first call.
 */
#include "signallistener.h"

ServerEvents *ServerEvents::instance()
{
    static ServerEvents events;
    return &events;
}
