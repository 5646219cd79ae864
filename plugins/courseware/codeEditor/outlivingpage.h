#pragma once

#include "codeEditor/textwork.h"

#include <QEventLoopLocker>

class TextWebView;

// The page of a code editor whose window has closed unasked. It lives until it has told its text, also when
// it was only being loaded; what isn't saved of that is kept, and its user reads so over the client.
class OutlivingPage final : public QObject
{
    Q_OBJECT

public:
    struct Window
    {
        QString fileName;
        bool isClosed; // for all; else the user may come back to it
        const char *whyOwnFile; // the text that tells the user
        bool isSavedSince; // by the owner of the file, or he has tried to
    };
    // Without a copy the user may not save the text, and gets a new file.
    OutlivingPage(
        TextWebView *page, const std::shared_ptr<TextWork> &work, QWidget *client, const Window &window);

private:
    void askForText();
    void compare(const QString &text); // with the file, whoever has loaded it
    void keep(const QString &text);
    void keepCopy(const QString &text);
    void tellWhetherKept(bool isKept);
    void makeOwnFile(const QString &text);
    void giveUp();

    TextWebView *const m_page;
    const std::shared_ptr<TextWork> m_work;
    QWidget *const m_client;
    const Window m_window;
    QTimer m_patience;
    const QEventLoopLocker m_stay; // the program goes later
};
