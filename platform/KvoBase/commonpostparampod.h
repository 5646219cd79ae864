#pragma once

#include <QObject>
#include <QPointer>

// Who waits for a reply of the cloud: once that object is gone, the reply is dropped.
struct CommonPostParamPod
{
    // The other values are part of the client's interface; no request of today reads them.
    explicit CommonPostParamPod(quint64, QPointer<QObject> guard, bool = false, bool = false)
        : guard(std::move(guard))
    { }

    const QPointer<QObject> guard;
};
