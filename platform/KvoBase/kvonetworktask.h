#pragma once

#include "kvonetworkresult.h"

#include <async/future.h>

#include <QNetworkRequest>

#include <functional>
#include <memory>

// One request to the cloud. run() may be called on any thread and lives on without its task; every run ends
// with one result, also when nothing answers.
class KvoNetworkTask
{
public:
    using Result = std::shared_ptr<KvoNetworkResult>;

    KvoNetworkTask(QNetworkRequest request, QByteArray body);

    // On the GUI thread, never inside this call, and only while the guard lives.
    void run(QPointer<QObject> guard, std::function<void(Result)> callback) const;
    // Settled on the GUI thread.
    kvo_async::Future<Result> run() const;

private:
    QNetworkRequest m_request;
    QByteArray m_body;
};

using KvoNetworkPostUrlEncodeTask = KvoNetworkTask;
