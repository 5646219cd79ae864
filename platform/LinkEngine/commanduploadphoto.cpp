/*
 * Asks a web service again and again for what was sent under one request id, and keeps the last
 * good answer for the getters. response() is emitted after that answer has been stored, so a slot
 * can read it at once.
 */
#include "commanduploadphoto.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>

namespace {

constexpr int Interval = 1000; // ms

} // namespace

CommandUploadPhoto::CommandUploadPhoto()
{
    m_timer.setInterval(Interval);
    connect(&m_timer, &QTimer::timeout, this, &CommandUploadPhoto::ask);
}

// The first question goes out 1000 ms after this call. Another id given meanwhile starts that
// second again.
void CommandUploadPhoto::await(const QString &requestId)
{
    m_requestId = requestId;
    if (requestId.isEmpty())
        m_timer.stop();
    else
        m_timer.start();
}

void CommandUploadPhoto::ask()
{
    const auto onReply = [this](const QSharedPointer<ResponsePod> &reply) {
        const QJsonObject received = reply->getDataJsonObject();
        // The same request is asked each second and may bring the same answer again; comparing it
        // with the last one makes that a single response().
        if (reply->isOk() && reply->pareseErrorNo() == 1 && !received.isEmpty() && received != m_received) {
            m_received = received;
            emit response();
        }
    };
    KvoHttpManager::noSetHeaderCommonPost({{QStringLiteral("requestUUid"), m_requestId}}, onReply,
        QLatin1String(CloudApi::FromPhone), QSharedPointer<CommonPostParamPod>::create(0, this), nullptr);
}
