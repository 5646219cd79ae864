/*
 * Carries a web channel's messages over a page's prompts and scripts. The page's send() calls
 * prompt with a marker, receive() emits that text as a message from the event loop, and
 * sendMessage() answers by running a script. Answers go out only between a receive() and the next
 * forgetPage().
 */
#include "pagechannel.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QUuid>
#include <QWebEnginePage>

// The bound prompt is the one found when this runs, so a page that replaces window.prompt later
// doesn't cut the channel.
static constexpr char ChannelScript[] = R"(
(function (marker) {
    const ask = window.prompt.bind(window);
    window.qt = {webChannelTransport: {send: message => { ask(marker, message); }}};
})('%1');)";

PageChannel::PageChannel(QWebEnginePage *page)
    : QWebChannelAbstractTransport(page)
    , m_page(page)
    , m_marker(QUuid::createUuid().toString(QUuid::Id128))
{
    m_channel.connectTo(this);
}

void PageChannel::add(const QString &name, QObject *object)
{
    if (QObject *old = m_channel.registeredObjects().value(name))
        m_channel.deregisterObject(old);
    m_channel.registerObject(name, object);
    // The channel itself only notices once the page has asked for its objects.
    connect(object, &QObject::destroyed, this, [this, object] {
        // By now the name may belong to another object, so the look-up goes by pointer.
        if (m_channel.registeredObjects().values().contains(object))
            m_channel.deregisterObject(object);
    });
}

QString PageChannel::script() const
{
    return QString::fromLatin1(ChannelScript).arg(m_marker);
}

void PageChannel::receive(const QString &message)
{
    m_isInUse = true;
    const QJsonObject content = QJsonDocument::fromJson(message.toUtf8()).object();
    QMetaObject::invokeMethod(
        this, [this, content] { emit messageReceived(content, this); }, Qt::QueuedConnection);
}

void PageChannel::forgetPage()
{
    m_isInUse = false;
}

void PageChannel::sendMessage(const QJsonObject &message)
{
    if (!m_isInUse)
        return;
    const QByteArray text = QJsonDocument(message).toJson(QJsonDocument::Compact);
    m_page->runJavaScript(QStringLiteral("if (window.qt) qt.webChannelTransport.onmessage({data: ")
        + QString::fromUtf8(text) + QStringLiteral("});"));
}
