#pragma once

#include <KvoBase/opaquecommonpod.h>

#include <QSharedPointer>
#include <QString>

// The notice of a window that can't be closed now, for commonCloseNotice().
inline QSharedPointer<OpaqueCommonPod> makeCloseNoticePod(const QString &text)
{
    return QSharedPointer<OpaqueCommonPod>::create(text);
}
