#include "imageeditorbase.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardlayer.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>
#include <LinkEngine/model.h>

#include <QPushButton>

namespace {

QMessageBox::StandardButton askToSave(QWidget *window, bool isOwnAlone)
{
    const char *question = isOwnAlone ? "ID_HomeworkImagePreview_SaveOwnChange"
                                      : "ID_HomeworkImagePreview_AreYouSureToSaveChange";
    auto *box = ThemeMessageBox<0>::create(
        window, trId("ID_Information"), trId(question), QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes);
    box->button(QMessageBox::Yes)->setText(trId("ID_SAVE"));
    box->button(QMessageBox::No)->setText(trId("ID_HomeworkImagePreview_NoSave"));
    return QMessageBox::StandardButton(box->exec());
}

} // namespace

// What becomes of strokes that aren't saved, by who closes the pictures. Who teaches decides about all of
// them, a student in class about those that he alone has drawn.
//
//                                     about which he decides              the others
//     their user                      asked: saved or given up            saved
//     … after the cloud refused them  asked: saved or given up            asked: saved or left in the class
//     another member                  saved by who has opened them        the same
//     … and that one can't save       kept by the class and who closes    the same
//     the end of a test               saved once the cloud takes them     the same
//     the end of the page or class    kept on this computer               the same
//
// What somebody keeps in place of who has opened them, see StandIn.
void ImageEditorBase::settle(const std::function<void()> &then)
{
    m_editing = Editing::GoesOn; // it may have come back with what others have written since
    const auto close = [this, then] {
        if (endEditing())
            then();
    };
    if (!isImageContentChange() || (!m_saver.wasRefused() && hasOnlyOthers())) {
        keepSoFar();
        onLeaving(QMessageBox::NoButton);
        whenSaved(close);
        return;
    }

    const QPointer<ImageEditorBase> guard(this);
    const QString asked = currentMoleName(); // another member may turn the page meanwhile
    const QJsonObject record = currentRecord();
    const QMessageBox::StandardButton answer = askToSave(this, !decidesOnAll());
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

// Else about what he has drawn, which is all on pictures that nobody else sees.
bool ImageEditorBase::decidesOnAll() const
{
    const QPointer<Model> model = Model::getInstance();
    return m_sharingEnabled && model && model->teaches();
}

// A student has drawn nothing since it was saved: the class hears of that first. Empty ones are nobody's.
bool ImageEditorBase::hasOnlyOthers()
{
    if (!m_sharingEnabled || decidesOnAll())
        return false;
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    board->markSaved(kept(currentRecord()).work.saved());
    const std::map<BoardId, BoardItem> items = board->snapshot().items;
    bool hasOthers = false;
    for (const auto &[id, item] : items) {
        if (item.isErased())
            continue;
        if (BoardLayer::isOwnAlone(item))
            return false;
        hasOthers = true;
    }
    return hasOthers;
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
    m_unsaved.leaveToNextWindow(m_isTakenUp);
}

void ImageEditorBase::keepWork()
{
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    if (board && m_editing == Editing::GivenUp) // also for who has stood in
        board->settle(imageViewer()->getMoleName(), board->fingerprint(imageViewer()->getMoleName()));
    const bool goesOn = m_editing == Editing::GoesOn;
    const bool isChanged = goesOn && isImageContentChange();
    if (isChanged)
        keepUnsaved();
    if (goesOn && (isMyOpen() || m_keepsSoon.isActive())) // else it is kept already, or by who closes it
        m_standIn.keep();
    QStringList settled; // by their opener, if he is there
    for (const QJsonValue &record : qAsConst(m_shareArray)) {
        if (board && board->isTold(moleName(record)) && board->isSettled(moleName(record)))
            settled.append(keptAs(record.toObject()).name);
    }
    tellOfClosing(m_standIn.end(settled) || isChanged || (goesOn && m_saver.isSaving()));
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
