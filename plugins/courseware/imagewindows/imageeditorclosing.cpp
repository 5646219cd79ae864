#include "imageeditorbase.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>
#include <LinkEngine/model.h>

#include <QPushButton>

#include <algorithm>

namespace {

// What teachers have written on a student's picture, and what was saved there.
bool hasOnlyMarks(KvoPainterBase::KvoPainter &board)
{
    const std::map<BoardId, BoardItem> items = board.snapshot().items;
    return board.hasStayingMarks() && std::all_of(items.begin(), items.end(), [](const auto &entry) {
        return entry.second.isErased() || entry.second.isMark();
    });
}

QMessageBox::StandardButton askToSave(QWidget *window)
{
    auto *box = ThemeMessageBox<0>::create(window, trId("ID_Information"),
        trId("ID_HomeworkImagePreview_AreYouSureToSaveChange"), QMessageBox::Yes | QMessageBox::No,
        QMessageBox::Yes);
    box->button(QMessageBox::Yes)->setText(trId("ID_SAVE"));
    box->button(QMessageBox::No)->setText(trId("ID_HomeworkImagePreview_NoSave"));
    return QMessageBox::StandardButton(box->exec());
}

} // namespace

// What becomes of strokes that aren't saved, by who closes the pictures and by who has written there:
//
//                                     teachers, on a student's picture    anybody else
//     their user                      saved                               asked: saved or given up
//     … after the cloud refused them  asked: saved or left in the class   asked: saved or given up
//     another member                  saved by who has opened them        the same
//     … and that one can't save       kept by who closes, see StandIn     the same
//     the end of a test               saved once the cloud takes them     the same
//     the end of the page or class    kept on this computer               the same
//
// A student gives up his own alone: what others have written is saved then.
void ImageEditorBase::settle(const std::function<void()> &then)
{
    m_editing = Editing::GoesOn; // it may have come back with what others have written since
    const auto close = [this, then] {
        if (endEditing())
            then();
    };
    const bool isTurned = imageViewer()->getImageRotate() != shownBoard().savedTurn;
    const bool savesMarks = m_sharingEnabled && !isTurned && !m_saver.wasRefused();
    if (!isImageContentChange() || (savesMarks && hasOnlyMarks(*imageViewer()->getPainter()))) {
        keepSoFar();
        onLeaving(QMessageBox::NoButton);
        whenSaved(close);
        return;
    }

    const QPointer<ImageEditorBase> guard(this);
    const QString asked = currentMoleName(); // another member may turn the page meanwhile
    const QJsonObject record = currentRecord();
    const QMessageBox::StandardButton answer = askToSave(this);
    if (!guard || hasClosed() || !getAuthority() || (answer != QMessageBox::Yes && answer != QMessageBox::No))
        return;

    onLeaving(answer);
    if (answer == QMessageBox::No)
        kept(record).work.giveUp();
    const bool isGivenUp = answer == QMessageBox::No && currentMoleName() == asked;
    if (isGivenUp && !leaveOthers())
        m_editing = Editing::GivenUp;
    if (isGivenUp && m_saver.wasRefused())
        close();
    else if (m_editing == Editing::GivenUp)
        saveOtherPictures(close);
    else
        whenSaved(close);
}

// False: all that isn't saved is given up.
bool ImageEditorBase::leaveOthers()
{
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    if (!m_sharingEnabled)
        return false;
    board->markSaved(kept(currentRecord()).work.saved());
    if (!board->giveUpOwn())
        return false;
    keepSoFar();
    return true;
}

// Their writers may have gone on there after the page was turned.
void ImageEditorBase::saveOtherPictures(const std::function<void()> &then)
{
    const QVector<int> pictures = changedSinceSaved();
    if (!pictures.isEmpty()) { // the one that is given up doesn't show any more when the window closes
        m_boards[imageViewer()->getMoleName()].isComplete = false;
        imageViewer()->clearKvoPainter();
        m_editing = Editing::GoesOn;
    }
    saveAgain(pictures, then);
}

void ImageEditorBase::finish()
{
    m_saver.insist();
    imageViewer()->setEnabled(false);
    if (m_error)
        m_error->reject(); // saving goes on after it
    whenSaved([this] { closeUnasked(); });
}

void ImageEditorBase::closeUnasked()
{
    if (endEditing())
        closeForClass(Decided);
}

// False: this member's authority went during the save. The window stays, and its user may go on in it.
bool ImageEditorBase::endEditing()
{
    if (!getAuthority())
        return false;
    if (m_editing == Editing::GoesOn)
        m_editing = Editing::Settled;
    m_standIn.keep();
    endList();
    return true;
}

// Its page has what was saved, and nobody goes on with it.
void ImageEditorBase::endList()
{
    returnSaved();
    UnsavedBoards::dropRequest(fileId());
    clearNewFeatureNotice();
}

void ImageEditorBase::maskPage(bool on)
{
    if (SharingWidget *page = m_widgetMgr->getSharingWidget(requester()))
        page->enableMasKShow(on, {});
}

// Once the page that has asked for the pictures has taken them it knows of all that was saved. It may have
// closed, or be a new one: then only this computer does.
void ImageEditorBase::returnSaved()
{
    handBack();
    m_unsaved.leaveToNextWindow(m_request == Request::TakenUp);
}

void ImageEditorBase::keepWork()
{
    const bool goesOn = m_editing == Editing::GoesOn;
    const bool isChanged = goesOn && isImageContentChange();
    if (isChanged)
        keepUnsaved();
    if (goesOn && isMyOpen()) // else whoever closes it for all has done so
        m_standIn.keep();
    QStringList names; // of what their opener has, if he is there
    for (const QJsonValue &record : qAsConst(m_shareArray))
        names.append(keptAs(record.toObject()).name);
    tellOfClosing(m_standIn.end(names) || isChanged || (goesOn && m_saver.isSaving()));
}

void ImageEditorBase::tellOfClosing(bool isUnsaved) const
{
    if ((!isUnsaved && !m_unsaved.areSavedHere()) || !manager())
        return;
    const char *unsaved = m_unsaved.areKept() ? "ID_ImageEditor_UnsavedKept" : "ID_ImageEditor_UnsavedLost";
    const char *saved = requester().isEmpty() ? "ID_ImageEditor_SavedHere" : "ID_ImageEditor_NotTaken";
    UnsavedWork::tell(manager()->window(), trId(isUnsaved ? unsaved : saved)); // the classroom may go too
}

// Another member has closed it for all, who can't save what is written there.
bool ImageEditorBase::closesItself()
{
    if (m_list != List::Own || !getAuthority())
        return false;
    whenSaved([this] { closeUnasked(); });
    return true;
}

void ImageEditorBase::onClosedBy(quint64 uid)
{
    if (hasList())
        UnsavedBoards::dropRequest(fileId());
    else if (uid == Model::getLocalUserId())
        m_editing = Editing::Settled; // the user was asked at another computer
}
