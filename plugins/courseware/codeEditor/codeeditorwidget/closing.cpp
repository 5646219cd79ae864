// Before the text closes for everybody a member who may save it is asked.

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

void CodeEditorWidget::settle(const std::function<void()> &then)
{
    constexpr int AnswerMs = 3000;
    const bool isAskedAgain = m_closing != nullptr; // the page hasn't told its text
    if (isAskedAgain && !m_closingText.hasExpired())
        return; // a double click
    // Or will get the class's, if its file isn't still to be fetched.
    const bool hasText = m_webView->hasText() || (m_canSendStatus && !m_work->state.isEmpty());
    if (isAskedAgain || !hasText || !saveRight().maySave) {
        then();
        return;
    }
    m_closing = then;
    m_closingText.setRemainingTime(AnswerMs);
    if (m_webView->loadFinished()) // else see onHtmlReady()
        withText([this](const QString &text) { settleText(text, std::exchange(m_closing, nullptr)); });
}

void CodeEditorWidget::settleText(const QString &text, const std::function<void()> &then)
{
    if (!then)
        return;
    if (m_work->file.isSettled(text))
        then();
    else if (m_textOnItsWay == text)
        m_onceSaved = [this, then] { settle(then); }; // asks when others have written on
    else
        askBeforeClosing(text, then);
}

void CodeEditorWidget::askBeforeClosing(const QString &text, const std::function<void()> &then)
{
    const QPointer<CodeEditorWidget> guard(this);
    auto *box = ThemeMessageBox<0>::create(this, trId("ID_Information"),
        trId("ID_codeeditor_SaveBeforeClosing"), QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes);
    box->button(QMessageBox::Yes)->setText(trId("ID_SAVE"));
    box->button(QMessageBox::No)->setText(trId("ID_codeeditor_CloseUnsaved"));
    m_isAskedToSave = true;
    const int answer = box->exec();
    if (!guard || hasClosed())
        return;
    m_isAskedToSave = false;
    if (answer == QMessageBox::No) {
        m_work->file.givenUpText = text;
        then();
    } else if (answer == QMessageBox::Yes) {
        const auto saveAndClose = [this, then] {
            m_onceSaved = then; // what others write meanwhile stays on this computer
            saveFileContent(SaveButton); // with what the class has written since it was asked
        };
        if (m_textOnItsWay) // an earlier one
            m_onceSaved = saveAndClose;
        else
            saveAndClose();
    }
}

void CodeEditorWidget::endContent()
{
    m_end = ClosedHere;
}

void CodeEditorWidget::onClosedBy(quint64 uid)
{
    m_end = uid == Model::getLocalUserId() ? ClosedElsewhere : ClosedByOthers;
}

// A member who may not save the file gets a copy, if the class may lack what that member has written, or if
// nobody is left who could save it. So does who was just saving somebody else's new text, or goes on in a
// file of his own, when another one closes it without saving.
void CodeEditorWidget::keepWork()
{
    m_work->keepNoMore();
    if (!m_canSendStatus || !manager())
        return;
    const QPointer<Model> model = Model::getInstance();
    const bool isLast = m_end == ClosedHere || (model && model->isLastToKeep());
    const bool isLeftToHim = m_isWrittenOn && isLast && isAbandoned();
    const bool hasCopy = m_work->copy && isMine();
    if (hasCopy && m_end == ClosedElsewhere) {
        m_work->copy->keep({}); // the user was asked there
        return;
    }
    const bool isUnheard = !m_unheardUntil.hasExpired() || (model && model->waitsLongForSteps(fileId()));
    const bool hasSaved = !m_work->file.onCloudDisk.name.isEmpty() || !m_work->file.localSavePath.isEmpty();
    const bool isInterrupted = m_end == ClosedByOthers && (m_isAskedToSave || hasSaved);
    if (!hasCopy && !isLeftToHim && !isUnheard && !isInterrupted) {
        if (model && model->presence(m_openerUid) != Model::Unknown)
            m_work->left.drop(); // others go on with it
        return;
    }
    const char *whyOwnFile = isLeftToHim ? "ID_codeeditor_LeftToYou"
        : isInterrupted                  ? "ID_codeeditor_ClosedWhileSaving"
                                         : "ID_codeeditor_OwnCopy";
    const BaseVersions &base = m_work->file.base;
    const bool isOthers = !m_work->file.belongsTo(Model::getLocalUserId()) && m_ownCopy.isEmpty();
    const bool isSavedSince = isOthers && base && m_savedVersion != base->last();
    m_webView->disconnect(this);
    if (!hasCopy)
        m_work->copy.reset();
    const QString name = hasCopy ? filename() : ownFileName();
    new OutlivingPage(
        m_webView, m_work, manager()->window(), {name, m_end != Leaves, whyOwnFile, isSavedSince});
}

// Without a suffix nobody could open it.
QString CodeEditorWidget::ownFileName() const
{
    return m_work->file.isNewFile
        ? m_work->file.nextName(filename(), m_languageSuffixes.value(m_webView->currentLanguage()))
        : filename();
}

void CodeEditorWidget::closeIfAsked()
{
    if (const std::function<void()> then = std::exchange(m_onceSaved, nullptr))
        QTimer::singleShot(0, this, then);
}
