#pragma once

#include <QHash>
#include <QJsonArray>
#include <QPointer>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlSchemeHandler>

#include <functional>

// The boxes of all pages. A page waits for each in a request for its id.
class BoxRequests final : public QWebEngineUrlSchemeHandler
{
    Q_OBJECT

public:
    static constexpr char Scheme[] = "client";
    static void registerScheme(); // before the first profile
    static QString script(const QString &marker); // for new documents: makes such calls of their boxes

    using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;

    // The box is shown from the event loop; the result goes to the page.
    QString open(const std::function<QJsonValue()> &show);

    void requestStarted(QWebEngineUrlRequestJob *job) override;

private:
    void answer(const QString &id);

    QHash<QString, QJsonArray> m_results; // those that are there
    QHash<QString, QPointer<QWebEngineUrlRequestJob>> m_waiting;
};
