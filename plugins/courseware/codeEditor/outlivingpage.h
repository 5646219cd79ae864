#pragma once

#include "codeEditor/codefile.h"

#include <QEventLoopLocker>
#include <QObject>

class TextWebView;

// The page of a code editor whose window has closed unasked. It lives until it has told its text, also when
// it was only being loaded; what isn't saved of that is kept, and its user reads so over the client.
class OutlivingPage final : public QObject
{
    Q_OBJECT

public:
    // What its window knew.
    struct Window
    {
        QString fileName;
        CodeFile file;
        QString codeFileUrl;
        bool maySave; // else the user gets a file of his own
        QByteArray unsavedCopy; // of an earlier window, which nobody else has seen

        QString state; // for a page that isn't ready: see TextWebView::setPaletteStatus()
        quint64 stateUid;
        bool givesWay;
    };
    OutlivingPage(TextWebView *page, QWidget *client, const Window &window);

private:
    void waitForPage();
    void askForText();
    void keep(const QString &text);
    void giveUp();

    TextWebView *const m_page;
    QWidget *const m_client;
    Window m_window;
    const QEventLoopLocker m_stay; // the program goes later
};
