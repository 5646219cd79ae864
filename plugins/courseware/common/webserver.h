#pragma once

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>

// The whole address of a file or page that the cloud names by its path.
inline QString onWebServer(const QString &path)
{
    return KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->webHost(), path});
}
