// Who may save the text is asked before it closes for everybody.

#include "codeeditorwidget.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"
#include "common/webserver.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/textwebview.h>

#include <QPushButton>
#include <QTimer>

#include <utility>

namespace {

constexpr int ClientTellsMs = 4500; // what becomes of the file, at the same place

// A class that closes the file twice, since a status has crossed the first time, is told of once.
void keepText(QWidget *client, const QString &fileName, const QString &name, const QString &text)
{
    const QByteArray content = text.toUtf8();
    const bool isKnown = UnsavedWork::read(name) == content;
    const bool isKept = UnsavedWork::keep(name, content);
    if (!isKnown || !isKept)
        UnsavedWork::tellWhetherKept(client, fileName, isKept);
}

} // namespace

void CodeEditorWidget::onCloseTriggered()
{
    constexpr int AnswerMs = 3000;
    if (m_isClosing && !m_closingText.hasExpired())
        return; // a double click
    const bool hasText = m_webView->loadFinished() || !m_paletteStatus.isEmpty(); // or will get the class's
    const bool canAsk = getAuthority() && canClose() && hasText && !m_isClosing;
    if (!canAsk || !saveRight().maySave) {
        EditorToolWindow::onCloseTriggered();
        return;
    }
    m_isClosing = true;
    m_closingText.setRemainingTime(AnswerMs);
    if (!m_webView->loadFinished())
        return; // see onHtmlReady()
    withText([this](const QString &text) {
        m_isClosing = false;
        if (m_file.isKept(text))
            EditorToolWindow::onCloseTriggered();
        else
            askBeforeClosing(text);
    });
}

void CodeEditorWidget::askBeforeClosing(const QString &text)
{
    const QPointer<CodeEditorWidget> guard(this);
    auto *box = ThemeMessageBox<0>::create(this, trId("ID_Information"),
        trId("ID_codeeditor_SaveBeforeClosing"), QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes);
    box->button(QMessageBox::Yes)->setText(trId("ID_SAVE"));
    box->button(QMessageBox::No)->setText(trId("ID_codeeditor_CloseUnsaved"));
    const int answer = box->exec();
    if (!guard || hasClosed())
        return;
    if (answer == QMessageBox::No) {
        m_file.sentText = text; // nowhere
        EditorToolWindow::onCloseTriggered();
    } else if (answer == QMessageBox::Yes) {
        m_closesOnceSaved = true;
        save(text, SaveButton);
    }
}

// Its page tells the text later than this window lives, also one that is only being loaded. Who may not save
// the file gets one of his own, if the class may lack what he has written.
void CodeEditorWidget::keepWork()
{
    const bool isMine = saveRight().maySave && (m_file.isMade || !m_file.isNewFile);
    if (!m_canSendStatus || !manager() || (!isMine && m_unheardUntil.hasExpired()))
        return;
    QWidget *client = manager()->window();
    TextWebView *page = m_webView;
    page->disconnect(this);
    page->hide();
    page->setParent(client);

    constexpr int LongestAnswerMs = 10000;
    auto *limit = new QTimer(page); // its process may have died, or hang
    limit->callOnTimeout(page, [page, client, name = filename(), hasCopy = m_hasUnsavedCopy] {
        if (hasCopy)
            UnsavedWork::tellWhetherKept(client, name, true);
        else
            UnsavedWork::tell(client, trId("ID_codeeditor_UnsavedLost").arg(name));
        page->deleteLater();
    });
    limit->setSingleShot(true);
    limit->start(LongestAnswerMs);

    const auto ask = [page, limit, client, isMine, name = filename()](const CodeFile &file) {
        page->saveContent([page, limit, client, isMine, name, file](const QString &text) {
            limit->stop();
            page->deleteLater();
            if (text.isEmpty() || file.isKept(text)) // empty: it may still have waited for the class's
                return;
            if (isMine)
                keepText(client, name, file.nameOfUnsaved(), text);
            else if (!sendToCloudDisk(name, 0, text))
                UnsavedWork::tellWhetherKept(client, name, false);
            else
                QTimer::singleShot(ClientTellsMs, client,
                    [client, name] { UnsavedWork::tell(client, trId("ID_codeeditor_OwnCopy").arg(name)); });
        });
    };
    const auto askOnceReady = [page, ask, status = m_paletteStatus, uid = m_paletteUid,
                                  givesWay = m_givesWay](const CodeFile &file) {
        if (page->loadFinished()) {
            ask(file);
            return;
        }
        connect(page, &TextWebView::signalReady, page, [page, ask, status, uid, givesWay, file] {
            if (!status.isEmpty())
                page->setPaletteStatus(status, uid, givesWay);
            ask(file);
        });
    };
    if (!isMine || m_file.isNewFile || !m_file.savedText.isNull()) {
        askOnceReady(m_file);
        return;
    }
    FileDownloader::fetch(
        onWebServer(m_codeFileUrl), page, [askOnceReady, file = m_file](const QByteArray &bytes) mutable {
            file.savedText = DecodedText(bytes).text;
            askOnceReady(file);
        });
}

// Others may have written on meanwhile: then it asks again.
void CodeEditorWidget::closeIfAsked()
{
    if (std::exchange(m_closesOnceSaved, false))
        QTimer::singleShot(0, this, &CodeEditorWidget::onCloseTriggered);
}
