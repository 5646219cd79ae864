#include "outlivingpage.h"

#include "common/textid.h"
#include "common/unsavedwork.h"
#include "common/webserver.h"

#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/textwebview.h>

#include <QTimer>

namespace {

constexpr int LongestAnswerMs = 10000; // the page's process may have died, or hang
constexpr int ClientTellsMs = 4500; // what becomes of the file, at the same place

// A class that closes the file twice, since a status has crossed the first time, is told of once. But who has
// opened the copy again hears anew that it waits.
void keepText(QWidget *client, const QString &fileName, const CodeFile &file, const QByteArray &content,
    const QByteArray &formerCopy)
{
    const bool isKnown = formerCopy != content && file.readUnsaved() == content;
    const bool isKept = file.keepUnsaved(content);
    if (isKept && formerCopy != content)
        file.dropUnsaved(formerCopy);
    if (!isKnown || !isKept)
        UnsavedWork::tellWhetherKept(client, fileName, isKept, file.nameOfNotice());
}

} // namespace

OutlivingPage::OutlivingPage(TextWebView *page, QWidget *client, const Window &window)
    : QObject(page)
    , m_page(page)
    , m_client(client)
    , m_window(window)
{
    page->hide();
    page->setParent(client);
    QTimer::singleShot(LongestAnswerMs, this, &OutlivingPage::giveUp);

    CodeFile &file = m_window.file;
    if (!window.maySave || file.isNewFile || !file.savedText.isNull()) {
        waitForPage();
        return;
    }
    FileDownloader::fetch(
        onWebServer(window.codeFileUrl), this,
        [this, &file](const QByteArray &bytes) {
            file.savedText = DecodedText(bytes).text;
            waitForPage();
        },
        [this](int, const QString &) {
            m_window.maySave = false; // nobody knows what is saved of it: he gets all in a file of his own
            waitForPage();
        });
}

void OutlivingPage::waitForPage()
{
    if (m_page->loadFinished()) {
        askForText();
        return;
    }
    connect(m_page, &TextWebView::signalReady, this, [this] {
        if (!m_window.state.isEmpty())
            m_page->setPaletteStatus(m_window.state, m_window.stateUid, m_window.givesWay);
        askForText();
    });
}

void OutlivingPage::askForText()
{
    m_page->saveContent([self = QPointer<OutlivingPage>(this)](const QString &text) {
        if (self)
            self->keep(text);
    });
}

void OutlivingPage::keep(const QString &text)
{
    const CodeFile &file = m_window.file;
    const QString name = m_window.fileName;
    m_page->deleteLater();
    if (text.isEmpty() || file.isKept(text)) // empty: it may still have waited for the class's
        return;
    if (m_window.maySave)
        keepText(m_client, name, file, text.toUtf8(), m_window.unsavedCopy);
    else if (!CodeFile::sendToCloudDisk(name, 0, text))
        UnsavedWork::tellWhetherKept(m_client, name, false, {});
    else
        QTimer::singleShot(ClientTellsMs, m_client, [client = m_client, name] {
            UnsavedWork::tell(client, trId("ID_codeeditor_OwnCopy").arg(name));
        });
}

void OutlivingPage::giveUp()
{
    m_page->deleteLater();
    if (!m_window.unsavedCopy.isEmpty())
        UnsavedWork::tellWhetherKept(m_client, m_window.fileName, true, m_window.file.nameOfNotice());
    else
        UnsavedWork::tell(m_client, trId("ID_codeeditor_UnsavedLost").arg(m_window.fileName));
}
