/*
 * Lets a page wait for a box while the browser goes on: open() hands out an id and shows the box
 * from the event loop, and the page's request for that id gets the result as its reply.
 */
#include "boxrequests.h"

#include <QBuffer>
#include <QFile>
#include <QJsonDocument>
#include <QTimer>
#include <QUuid>
#include <QWebEngineUrlScheme>

void BoxRequests::registerScheme()
{
    QWebEngineUrlScheme scheme(Scheme);
    scheme.setSyntax(QWebEngineUrlScheme::Syntax::Path);
    scheme.setFlags(QWebEngineUrlScheme::SecureScheme | QWebEngineUrlScheme::CorsEnabled
        | QWebEngineUrlScheme::ContentSecurityPolicyIgnored);
    QWebEngineUrlScheme::registerScheme(scheme);
}

QString BoxRequests::script(const QString &marker)
{
    QFile file(QStringLiteral(":/BrowserControl/engine/boxrequests"));
    if (!file.open(QIODevice::ReadOnly))
        return QString();
    return QString::fromUtf8(file.readAll().trimmed()) + QStringLiteral("('%1');").arg(marker);
}

QString BoxRequests::open(const std::function<QJsonValue()> &show)
{
    const QString id = QUuid::createUuid().toString(QUuid::Id128); // no other page may guess it
    QTimer::singleShot(0, this, [this, id, show] {
        // The array carries values that can't be a JSON document by themselves: an accepted
        // question becomes [true], no value [null].
        m_results.insert(id, QJsonArray{show()});
        answer(id);
    });
    return id;
}

void BoxRequests::requestStarted(QWebEngineUrlRequestJob *job)
{
    const QString id = job->requestUrl().path();
    m_waiting.insert(id, job);
    answer(id);
}

void BoxRequests::answer(const QString &id)
{
    // Called from both sides, as either may come first. Whichever does stays in its table until
    // the other one is there.
    if (!m_results.contains(id) || !m_waiting.contains(id))
        return;

    const QPointer<QWebEngineUrlRequestJob> job = m_waiting.take(id);
    const QJsonArray result = m_results.take(id);
    if (!job)
        return;
    auto *text = new QBuffer(job);
    text->setData(QJsonDocument(result).toJson());
    text->open(QIODevice::ReadOnly);
    job->reply("application/json", text);
}
