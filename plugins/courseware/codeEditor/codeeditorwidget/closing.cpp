// Who may save the text is asked before it closes for everybody.

#include "codeeditorwidget.h"

#include "codeEditor/outlivingpage.h"
#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/textwebview.h>
#include <KvoWidgets/unsenttext.h>
#include <LinkEngine/model.h>

#include <QPushButton>
#include <QTimer>

#include <utility>

void CodeEditorWidget::onCloseTriggered()
{
    constexpr int AnswerMs = 3000;
    if (m_isClosing && !m_closingText.hasExpired())
        return; // a double click
    // Or will get the class's, if its file isn't still to be fetched.
    const bool hasText = m_webView->loadFinished() || (m_canSendStatus && !m_paletteStatus.isEmpty());
    const bool canAsk = getAuthority() && canClose() && hasText && !m_isClosing;
    if (!canAsk || !saveRight().maySave) {
        closeForAll();
        return;
    }
    m_isClosing = true;
    m_closingText.setRemainingTime(AnswerMs);
    if (!m_webView->loadFinished())
        return; // see onHtmlReady()
    withText([this](const QString &text) {
        m_isClosing = false;
        if (m_file.isSettled(text))
            closeForAll();
        else if (m_textOnItsWay == text)
            m_closesOnceSaved = true;
        else
            askBeforeClosing(text);
    });
}

void CodeEditorWidget::closeForAll()
{
    const QPointer<CodeEditorWidget> guard(this);
    m_end = ClosedHere;
    EditorToolWindow::onCloseTriggered();
    if (guard && !hasClosed())
        m_end = Leaves; // he may not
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
        m_file.givenUpText = text;
        closeForAll();
    } else if (answer == QMessageBox::Yes) {
        m_closesOnceSaved = true;
        save(text, SaveButton);
    }
}

void CodeEditorWidget::onClosedBy(quint64 uid)
{
    m_end = uid == Model::getLocalUserId() ? ClosedByHimself : ClosedByOthers;
}

// Who may not save the file gets one of his own, if the class may lack what he has written, or if nobody is
// left who could save it.
void CodeEditorWidget::keepWork()
{
    if (!m_canSendStatus || !manager())
        return;
    const QPointer<Model> model = Model::getInstance();
    const bool isLast = m_end == ClosedHere || (model && model->getOnlinePersons().size() <= 1);
    const bool isLeftToHim = m_isWrittenOn && isLast && isAbandoned();
    const bool hasCopy = m_copy && isMine();
    if (hasCopy && m_end == ClosedByHimself) {
        m_copy->keep({}); // he was asked there
        return;
    }
    if (!hasCopy && !isLeftToHim && m_unheardUntil.hasExpired())
        return;
    const char *whyOwnFile = isLeftToHim ? "ID_codeeditor_LeftToYou" : "ID_codeeditor_OwnCopy";
    m_webView->disconnect(this);
    new OutlivingPage(m_webView, manager()->window(),
        {filename(), m_file, m_codeFileUrl, hasCopy ? m_copy : nullptr, m_isAheadOfCopy, m_end != Leaves,
            whyOwnFile, m_paletteStatus, m_paletteUid, m_givesWay});
}

// Others may have written on meanwhile: then it asks again.
void CodeEditorWidget::closeIfAsked()
{
    if (std::exchange(m_closesOnceSaved, false))
        QTimer::singleShot(0, this, &CodeEditorWidget::onCloseTriggered);
}
