#pragma once

#include "codeEditor/codefile.h"
#include "codeEditor/lefttext.h"

#include <QObject>
#include <QTimer>

#include <functional>
#include <memory>

class TextWebView;
class UnsentText;

// The text in a page, and what is known of it: which file it is saved in, and what of it isn't. That lies on
// this computer, too. The page may outlive its window, see OutlivingPage: both have this then.
class TextWork final : public QObject
{
    Q_OBJECT

public:
    explicit TextWork(TextWebView *page);

    // Later, as long as the context lives.
    void withText(const QObject *context, const std::function<void(const QString &text)> &handler) const;
    void showState(); // on the page, once that is ready

    void keepSoon();
    void keepNow();
    bool keep(const QString &text); // in the copy. False: the disk is full
    void keepNoMore(); // the window has closed
    void noteOthers(); // have written
    void goOnWithKept(); // its user is back: others may have taken away what the copy has
    void goOnIn(quint64 userFileId); // what isn't saved is found again as that file opens

    CodeFile file;
    QString address; // of what is saved, without the server
    std::shared_ptr<UnsentText> copy; // of what isn't. Null: this user has nothing to save
    bool isAheadOfCopy = false;
    LeftText left;
    QString leftFile; // its name. Empty: somebody may save the text

    QString state; // the last one of a page, of this member's or another's
    quint64 stateUid = 0; // whose
    bool givesWay = false; // a lesson or another member had a text before the file was here

private:
    bool isOnlyHere(const QString &text) const;

    TextWebView *const m_page;
    QTimer m_keepsSoon;
    bool m_isKept = true;
    bool m_haveOthersWritten = false; // since it was kept
    QString m_fullest; // text, since others write in it
};
