#pragma once

#include <QDebug>
#include <QDesktopServices>
#include <QUrl>

// Addresses that pages and other members name. Anything but a web page could start a program on this
// computer.
inline bool isWebAddress(const QUrl &url)
{
    return url.isValid() && !url.host().isEmpty()
        && (url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https"));
}

// In the user's own browser.
inline void openOutside(const QUrl &url)
{
    if (isWebAddress(url))
        QDesktopServices::openUrl(url);
    else
        qWarning() << "An address is not opened, it is no web page:" << url.scheme();
}
