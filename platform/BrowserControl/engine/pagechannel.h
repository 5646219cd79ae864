#pragma once

#include <QWebChannel>
#include <QWebChannelAbstractTransport>

class QWebEnginePage;

// The web channel of a page, under the name that Qt's script expects. Qt's own transport calls the objects
// while the browser waits: a box that one of them opens would hold up all pages, and its window could not
// close.
class PageChannel final : public QWebChannelAbstractTransport
{
    Q_OBJECT

public:
    explicit PageChannel(QWebEnginePage *page);

    void add(const QString &name, QObject *object);

    QString marker() const { return m_marker; } // of the prompts that bring messages
    QString script() const; // for new documents
    void receive(const QString &message); // from a page that may use the objects
    void forgetPage(); // the next one hears nothing before it has spoken itself

    void sendMessage(const QJsonObject &message) override;

private:
    QWebEnginePage *const m_page;
    const QString m_marker;
    QWebChannel m_channel;
    bool m_isInUse = false; // by the page that is there
};
