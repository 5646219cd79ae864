#pragma once

#include "outsideaddress.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>

// The whole address of a file or page that the cloud names by its path.
inline QString onWebServer(const QString &path)
{
    return KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->webHost(), path});
}

// What a file of the cloud disk names: a page anywhere, or by its path one of the service's own. Empty: it
// names no web page.
inline QUrl pageInFile(const QString &text)
{
    const QString address = text.trimmed();
    const QUrl url
        = QUrl::fromUserInput(address.startsWith(QLatin1Char('/')) ? onWebServer(address) : address);
    return isWebAddress(url) ? url : QUrl();
}
