#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QObject>

class TextWebView;

// What the editor's page asks and tells its view.
class TextEditorBridge final : public QObject
{
    Q_OBJECT

public:
    explicit TextEditorBridge(TextWebView *view);

public slots:
    QJsonObject settings() const;
    void ready();
    void textOpened();
    void languagesKnown(const QJsonArray &languages); // pairs of name and suffix
    void languageChanged(const QString &name);
    void syncChanged(bool on);
    void fixedChanged(bool isFixed);
    void sendState(const QString &state);
    void sendStep(const QString &step, bool sendBack);
    void stateMissing();

private:
    template <typename Action>
    void later(Action action); // the browser stands still while a page waits for the end of a call

    TextWebView *const m_view;
};
