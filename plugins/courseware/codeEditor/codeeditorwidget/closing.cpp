// Who may save the text is asked before it closes for everybody.

#include "codeeditorwidget.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <KvoWidgets/textwebview.h>

#include <QPushButton>
#include <QTimer>

#include <utility>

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

// Its page tells the text later than this window lives.
void CodeEditorWidget::keepWork()
{
    const bool isMine = saveRight().maySave && (m_file.isMade || !m_file.savedText.isNull());
    if (!isMine || !m_webView->loadFinished() || !manager())
        return;
    QWidget *client = manager()->window();
    m_webView->disconnect(this);
    m_webView->hide();
    m_webView->setParent(client);

    constexpr int LongestAnswerMs = 10000;
    auto *limit = new QTimer(m_webView); // its process may have died, or hang
    limit->callOnTimeout(m_webView, [page = m_webView, client, name = filename()] {
        UnsavedWork::tell(client, trId("ID_codeeditor_UnsavedLost").arg(name));
        page->deleteLater();
    });
    limit->setSingleShot(true);
    limit->start(LongestAnswerMs);
    m_webView->saveContent(
        [page = m_webView, limit, client, file = m_file, name = filename()](const QString &text) {
            limit->stop();
            if (!file.isKept(text))
                UnsavedWork::tellWhetherKept(
                    client, name, UnsavedWork::keep(file.nameOfUnsaved(), text.toUtf8()));
            page->deleteLater();
        });
}

// Others may have written on meanwhile: then it asks again.
void CodeEditorWidget::closeIfAsked()
{
    if (std::exchange(m_closesOnceSaved, false))
        QTimer::singleShot(0, this, &CodeEditorWidget::onCloseTriggered);
}
