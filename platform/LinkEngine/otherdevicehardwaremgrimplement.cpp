/*
 * Provides the one object through which Model signals a change of microphone client.
 */
#include "otherdevicehardwaremgrimplement.h"

OtherDeviceHardwareMgrImplement *OtherDeviceHardwareMgrImplement::getInstance()
{
    static OtherDeviceHardwareMgrImplement instance;
    return &instance;
}
