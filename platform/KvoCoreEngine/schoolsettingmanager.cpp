#include "schoolsettingmanager.h"

#include "coreengine.h"

#include <QUrl>

Org::SchoolSettingManager *Org::SchoolSettingManager::getInstance()
{
    static SchoolSettingManager manager;
    return &manager;
}

QString Org::SchoolSettingManager::getUidDomainName(quint64, int) const
{
    return QUrl(KvoEngine::CoreEngine::instance()->epptHost()).authority();
}
