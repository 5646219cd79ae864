#pragma once

#include "codeEditor/codefile.h"

#include <QEventLoopLocker>
#include <QObject>
#include <QTimer>

class TextWebView;
class UnsentText;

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
        std::shared_ptr<UnsentText> copy; // null: he may not save it, and gets a file of his own
        bool isAheadOfCopy;
        bool isClosed; // for all; else he may come back to it
        const char *whyOwnFile; // the text that tells him

        QString state; // for a page that isn't ready: see TextWebView::setPaletteStatus()
        quint64 stateUid;
        bool givesWay;
    };
    OutlivingPage(TextWebView *page, QWidget *client, const Window &window);

private:
    void askForText();
    void compare(const QString &text); // with the file, whoever has loaded it
    void keep(const QString &text);
    void keepCopy(const QString &text);
    void tellWhetherKept(bool isKept);
    void makeOwnFile(const QString &text);
    void giveUp();

    TextWebView *const m_page;
    QWidget *const m_client;
    Window m_window;
    QTimer m_patience;
    const QEventLoopLocker m_stay; // the program goes later
};
