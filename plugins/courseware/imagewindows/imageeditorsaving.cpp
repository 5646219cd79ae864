// Saving and closing: nothing of what the user has done with a picture is lost.

#include "imageeditorframe.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"
#include "unsavedboards.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoWidgets/balloontipinroom.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QPushButton>

namespace {

constexpr int ClosingNoticeMs = 8000;
constexpr int ClosingNoticeWidth = 416;

} // namespace

// --- Saving

bool ImageEditorFrame::isImageContentChange() const
{
    const KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    return isEnableEdit() && board && !m_isLocked
        && (board->isModified() || imageViewer()->getImageRotate() != m_savedAngle);
}

void ImageEditorFrame::updateSaveBtnState()
{
    toolBar()->saveBtn->setEnabled(isImageContentChange());
}

void ImageEditorFrame::saveBtnSlot()
{
    toolBar()->saveBtn->setEnabled(false);
    save({});
    track(QStringLiteral("SaveEditedPicture"),
        {{QStringLiteral("is_success"), true}, {QStringLiteral("save_method"), QStringLiteral("主动保存")}});
}

// The function only runs when everything is saved, and not when another one follows meanwhile.
void ImageEditorFrame::save(std::function<void()> then)
{
    if (m_givesWay)
        return;
    m_afterSaving = std::move(then);
    m_savesAgain = m_isSaving;
    if (m_isSaving)
        startLoading(); // he may have gone on meanwhile, and waits now
    else
        upload();
}

void ImageEditorFrame::loadingTimeOutSlot()
{
    if (m_isSaving)
        showTip(trId("ID_ImageEditor_StillSaving"));
    else
        ImageWindow::loadingTimeOutSlot();
}

void ImageEditorFrame::whenSaved(std::function<void()> then)
{
    if (m_isSaving || isImageContentChange())
        save(std::move(then));
    else
        then();
}

void ImageEditorFrame::upload()
{
    m_isSaving = true;
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    board->beginBoardSwitch(); // a text under the hand belongs to it
    const QString version = versions(currentRecord()).first();
    const QString saved = imageViewer()->getMoleName();
    if (m_savedHere.contains(saved))
        UnsavedBoards::drop(saved, m_savedHere.take(saved));
    keepUnsaved(); // the class may end, or the program, before the server has it
    const int revision = board->revision();
    const int angle = imageViewer()->getImageRotate();

    uploadFileResource([=](bool isSaved) {
        qInfo() << "upload file resource" << (isSaved ? "success" : "fail");
        m_isSaving = false;
        if (isSaved) {
            m_savedHere.insert(saved, version);
            m_unsavedTurns.remove(saved);
        } else {
            m_unsavedTurns.insert(saved, angle);
        }
        KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
        if (isSaved && board && imageViewer()->getMoleName() == saved) {
            m_savedAngle = angle;
            if (board->revision() == revision)
                board->setModified(false);
        } else if (isSaved) {
            m_savedUnseen.insert(saved, revision);
        }
        updateSaveBtnState();

        const bool isAskedForAll = std::exchange(m_savesAgain, false) || m_afterSaving;
        if (!isSaved) {
            m_afterSaving = nullptr;
            if (m_givesWay)
                follow(false);
            else
                comeBackTo(saved);
        } else if (isAskedForAll && isImageContentChange()) {
            upload(); // drawn meanwhile
        } else if (m_afterSaving) {
            std::exchange(m_afterSaving, nullptr)();
        }
        if (m_isBehind)
            catchUp();
    });
}

// Somebody has turned the page before it was clear that this picture can't be saved. Its board still has all.
void ImageEditorFrame::comeBackTo(const QString &moleName)
{
    if (std::exchange(m_isBehind, false))
        syncShareInfo(false); // here it still shows
    for (int index = 0; index < m_shareArray.size() && moleName != currentMoleName(); ++index) {
        if (m_shareArray.at(index)[QStringLiteral("whiteBoardMole")] == moleName)
            switchImage(index);
    }
}

// --- Closing

void ImageEditorFrame::onCloseTriggered()
{
    if (!getAuthority())
        return;
    if (!isImageContentChange()) {
        onLeaving(QMessageBox::NoButton);
        whenSaved([this] { closeUnasked(); });
        return;
    }

    const QPointer<ImageEditorFrame> guard(this);
    auto *box = ThemeMessageBox<0>::create(this, trId("ID_Information"),
        trId("ID_HomeworkImagePreview_AreYouSureToSaveChange"), QMessageBox::Yes | QMessageBox::No,
        QMessageBox::Yes);
    box->button(QMessageBox::Yes)->setText(trId("ID_SAVE"));
    box->button(QMessageBox::No)->setText(trId("ID_HomeworkImagePreview_NoSave"));
    const int answer = box->exec();
    if (!guard || hasClosed() || !getAuthority() || (answer != QMessageBox::Yes && answer != QMessageBox::No))
        return;

    onLeaving(QMessageBox::StandardButton(answer));
    if (answer == QMessageBox::Yes) {
        save([this] { closeUnasked(); });
        return;
    }
    UnsavedBoards::drop(currentMoleName(), versions(currentRecord()).first());
    closeUnasked();
}

void ImageEditorFrame::closeUnasked()
{
    m_isSettled = true;
    keepWithoutList();
    clearNewFeatureNotice();
    beforeClose();
    forgetSaved();
    ImageWindow::onCloseTriggered();
}

// The page that has asked for the pictures knows of all that was saved, unless it has closed. Before, only
// this computer does.
void ImageEditorFrame::forgetSaved()
{
    const QMap<QString, QString> saved = std::exchange(m_savedHere, {});
    if (!m_widgetMgr->getSharingWidget(requester()))
        return;
    for (auto board = saved.cbegin(); board != saved.cend(); ++board)
        UnsavedBoards::drop(board.key(), board.value());
}

// Also when the class ends, or another member closes the window.
void ImageEditorFrame::closeEvent(QCloseEvent *event)
{
    const bool isUnsaved = !m_isSettled && (m_isSaving || isImageContentChange());
    if (!m_isSettled && isImageContentChange())
        keepUnsaved();
    keepWithoutList();
    tellOfClosing(isUnsaved);
    ImageWindow::closeEvent(event);
}

void ImageEditorFrame::tellOfClosing(bool isUnsaved) const
{
    QStringList text;
    if (!m_closedBy.isEmpty())
        text += trId("ID_ImageEditor_ClosedBy").arg(m_closedBy);
    if (isUnsaved && !m_comesBack)
        text += trId(m_isKept ? "ID_ImageEditor_UnsavedKept" : "ID_ImageEditor_UnsavedLost");
    if (text.isEmpty() || !manager())
        return;
    auto *notice = new BalloonTipInRoom(manager()->window(), ClosingNoticeMs); // the classroom may go too
    notice->setMaximumWidth(ClosingNoticeWidth);
    notice->setText(text.join(QLatin1Char('\n')), Qt::PlainText);
    notice->setTopmost();
    notice->show();
}

void ImageEditorFrame::onClosedBy(quint64 uid)
{
    const QPointer<Model> model = Model::getInstance();
    if (m_isListSet && model && uid != Model::getLocalUserId())
        m_closedBy = model->getUserName(uid);
}

// The opener is back in his class: his strokes still are there, but only his page can have them saved.
void ImageEditorFrame::keepWithoutList()
{
    const KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    if (!m_isListSet && isMyOpen() && !m_isAwaited && !m_isLocked && board && !board->isBoardEmpty())
        keepUnsaved();
}

void ImageEditorFrame::keepUnsaved()
{
    m_isKept = UnsavedBoards::keep(
        currentMoleName(), versions(currentRecord()), imageViewer()->getPainter()->snapshot());
}

// The picture has changed since he wrote on it, so the two may not fit.
void ImageEditorFrame::offerOutdated()
{
    const QString name = currentMoleName();
    if (!isEnableEdit() || m_isLocked || m_isAwaited || !getAuthority() || !hasOwnBoard(currentRecord())
        || m_savedHere.contains(name))
        return;
    const auto outdated = UnsavedBoards::findOutdated(name, versions(currentRecord()).first());
    if (outdated.version.isEmpty())
        return;

    if (imageViewer()->getPainter()->lacksSomeOf(outdated.edb)) {
        const QPointer<ImageEditorFrame> guard(this);
        const auto answer
            = ThemeMessageBox<0>::question(this, trId("ID_Information"), trId("ID_ImageEditor_AddUnsaved"));
        const bool isAnswered = answer == QMessageBox::Yes || answer == QMessageBox::No;
        if (!isAnswered || !guard || hasClosed() || m_isAwaited || currentMoleName() != name)
            return;
        if (answer == QMessageBox::Yes)
            imageViewer()->getPainter()->addBoardData(outdated.edb);
    }
    UnsavedBoards::drop(name, outdated.version);
    if (isImageContentChange())
        keepUnsaved();
}
