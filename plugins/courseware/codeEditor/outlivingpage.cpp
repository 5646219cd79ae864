/*
 * Gets the text out of a page whose window is gone and decides where it goes. The steps are
 * askForText(), compare() and keep(), which may lead on to keepCopy() or makeOwnFile(); giveUp()
 * takes their place if the page stays silent. The object is a child of the page, so the page's
 * deleteLater() ends it, too, with its timers and the lock that keeps the program running.
 */
#include "outlivingpage.h"

#include "common/textid.h"
#include "common/unsavedwork.h"
#include "common/webserver.h"

#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/textwebview.h>
#include <KvoWidgets/unsenttext.h>

namespace {

constexpr int LongestAnswerMs = 10000; // the page's process may have died, or hang
constexpr int LongestQuestionMs = 3000; // to the cloud: the program may be about to end
constexpr int ClientTellsMs = 4500; // what becomes of the file, at the same place

} // namespace

OutlivingPage::OutlivingPage(
    TextWebView *page, const std::shared_ptr<TextWork> &work, QWidget *client, const Window &window)
    : QObject(page)
    , m_page(page)
    , m_work(work)
    , m_client(client)
    , m_window(window)
{
    page->hide();
    // Away from the window, which would take the page with it.
    page->setParent(client);
    m_patience.setSingleShot(true);
    connect(&m_patience, &QTimer::timeout, this, &OutlivingPage::giveUp);
    m_patience.start(LongestAnswerMs);
    if (page->loadFinished()) {
        askForText();
        return;
    }
    connect(page, &TextWebView::signalReady, this, [this] {
        // The page needs the last state before it is asked, else its text would lack that.
        if (!m_work->state.isEmpty())
            m_work->showState();
        askForText();
    });
}

void OutlivingPage::askForText()
{
    m_work->withText(this, [this](const QString &text) { compare(text); });
}

void OutlivingPage::compare(const QString &text)
{
    m_patience.stop();
    CodeFile &file = m_work->file;
    // A null text means that the file hasn't been read yet; an empty one is known.
    const bool isKnown = file.isNewFile || !file.savedText.isNull();
    if (isKnown && !m_window.isSavedSince) {
        keep(text);
        return;
    }
    // The cloud's answer or these 3 seconds lead to keep(), whichever comes first. An unknown file
    // has no such limit, since there is nothing yet to compare the text with.
    if (isKnown)
        QTimer::singleShot(LongestQuestionMs, this, [this, text] { keep(text); });
    FileDownloader::fetch(
        onWebServer(m_work->address), this,
        [this, text, isKnown, &file](const QByteArray &bytes) {
            const QString saved = DecodedText(bytes).text;
            if (!isKnown || saved == text) // else the file may have words that this text lacks
                file.savedText = saved;
            keep(text);
        },
        [this, text, isKnown](int, const QString &) {
            isKnown ? keep(text) : makeOwnFile(text); // nobody knows what is saved of it
        });
}

void OutlivingPage::keep(const QString &text)
{
    if (text.isEmpty()) { // it may still have waited for the class's
        m_page->deleteLater();
    } else if (m_work->copy) {
        keepCopy(text);
    } else if (m_work->file.isSettled(text)) {
        m_work->left.drop();
        m_page->deleteLater();
    } else {
        makeOwnFile(text);
    }
}

void OutlivingPage::keepCopy(const QString &text)
{
    m_page->deleteLater();
    const CodeFile &file = m_work->file;
    // A class that closes the file twice, since a status has crossed the first time, leaves one copy.
    const bool isKnown = CodeFile::unsavedIn(UnsentText(file.keptAs())) == text;
    if (isKnown || (m_window.isClosed && file.isSettled(text))) {
        m_work->copy->keep({});
        return;
    }
    // Even a settled text is kept while the user may come back to the file, but then without a
    // message.
    const bool isKept = m_work->keep(text);
    if (!file.isSettled(text))
        tellWhetherKept(isKept);
}

void OutlivingPage::tellWhetherKept(bool isKept)
{
    const CodeFile &file = m_work->file;
    UnsavedWork::tellWhetherKept(m_client, m_window.fileName, isKept, file.keptAs(),
        file.isNewFile ? "ID_codeeditor_NewTextKept" : "ID_UnsavedWork_Kept");
}

void OutlivingPage::makeOwnFile(const QString &text)
{
    m_page->deleteLater();
    const QString name = m_window.fileName;
    // An empty result means failure: the copy, if there is one, stays as it is.
    if (CodeFile::sendToCloudDisk(name, 0, text).isEmpty()) {
        UnsavedWork::tellWhetherKept(m_client, name, false, {});
        return;
    }
    if (m_work->copy)
        m_work->copy->keep({});
    m_work->left.drop();
    // The client is the context and the values are copied, because this object is gone by then.
    QTimer::singleShot(ClientTellsMs, m_client, [client = m_client, name, why = m_window.whyOwnFile] {
        UnsavedWork::tell(client, trId(why).arg(name));
    });
}

void OutlivingPage::giveUp()
{
    m_page->deleteLater();
    // The page has told nothing, so the copy has to do. If that is empty and not behind, nothing
    // was unsaved, and the user reads nothing.
    const bool isKept = m_work->copy && !CodeFile::unsavedIn(*m_work->copy).isEmpty();
    if (isKept)
        tellWhetherKept(true);
    else if (!m_work->copy || m_work->isAheadOfCopy)
        UnsavedWork::tell(m_client, trId("ID_codeeditor_UnsavedLost").arg(m_window.fileName));
}
