/*
 * Hands the page's call to reload on as the application-wide signal refreshHomework.
 */
#include "lmspagebridges.h"

#include <KvoCoreEngine/imsignalobject.h>

void TempLMSBridgeForHomeworkTempaleFromCloudBridge::reloadMainWidget()
{
    emit ImSignalObject::instance()->refreshHomework();
}
