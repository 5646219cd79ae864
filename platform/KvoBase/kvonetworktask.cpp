/*
 * Posts the stored request and body through WebAccess and wraps the response in a shared
 * KvoNetworkResult, for a callback or a future.
 */
#include "kvonetworktask.h"

#include "webaccess.h"

KvoNetworkTask::KvoNetworkTask(QNetworkRequest request, QByteArray body)
    : m_request(std::move(request))
    , m_body(std::move(body))
{ }

void KvoNetworkTask::run(QPointer<QObject> guard, std::function<void(Result)> callback) const
{
    WebAccess::post(m_request, m_body, [guard, callback](const ResponsePod &response) {
        // The QPointer turns null when its object is destroyed, which drops a late answer.
        if (guard)
            callback(std::make_shared<KvoNetworkResult>(response));
    });
}

kvo_async::Future<KvoNetworkTask::Result> KvoNetworkTask::run() const
{
    const kvo_async::Promise<Result> promise;
    WebAccess::post(m_request, m_body, [promise](const ResponsePod &response) {
        promise.setValue(std::make_shared<KvoNetworkResult>(response));
    });
    return promise.getFuture();
}
