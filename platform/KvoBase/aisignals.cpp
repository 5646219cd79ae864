/*
 * Gives all callers the same object, made on first use.
 */
#include "aisignals.h"

AISignals &AISignals::instance()
{
    static AISignals commands;
    return commands;
}
