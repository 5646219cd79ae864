// All see the same picture, also when another member turns the page or opens another list.

#include "imageeditorbase.h"

#include "common/statusbytes.h"
#include "common/textid.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <QPushButton>

#include <algorithm>

void ImageEditorBase::syncShareInfo(bool isJsonArrayChange)
{
    if (isJsonArrayChange && isListShared())
        m_tail.content.setArray(sharedList());
    const bool isLocalDeliver = getWidgetType() == ExamImageEditor;
    sendSharingInfo(MOLE::Palette, isLocalDeliver);
}

void ImageEditorBase::writeTail(StatusWriter &status)
{
    if (!m_tail.content.isArray())
        m_tail.content.setArray({});
    if (showsAsClass()) {
        const int shown = std::exchange(m_tail.index, m_currentImageIndex);
        if (m_current != Current::Awaited)
            m_tail.takeView(*imageViewer());
        else if (shown != m_currentImageIndex) // until it shows here
            m_tail.showWhole(turnOf(currentMoleName(), 0));
        notePicture();
    }
    m_tail.write(status);
}

void ImageEditorBase::notePicture()
{
    const QJsonObject record = m_shareArray.at(m_tail.index).toObject();
    s_pictureOn.insert(moleName(record), versions(record).first());
}

// Strokes and turn come from the board. Who turns to another picture doesn't know yet how that one lies.
int ImageEditorBase::turnOf(const QString &board, int otherwise) const
{
    const KvoPainterBase::KvoPainter *painter = imageViewer()->getPainter();
    return painter ? painter->pictureTurn(board, otherwise) : otherwise;
}

void ImageEditorBase::followView()
{
    m_tail.rotation = turnOf(imageViewer()->getMoleName(), m_tail.rotation);
    applyView(m_tail);
}

// Who is back in the class has his pictures again with the right to operate the window.
void ImageEditorBase::goOnWithRequest()
{
    const bool isBack = getAuthority() && isMyOpen() && isMyClient() && !hasList();
    const QJsonObject kept = isBack ? UnsavedBoards::findRequest(fileId()) : QJsonObject();
    if (kept.isEmpty())
        return;
    m_standIn.watch({}); // what is written there comes with the list
    takeUp(kept, m_currentImageIndex);
    m_isTakenUp = true;
}

bool ImageEditorBase::hasPictureOf(const QJsonArray &list) const
{
    return std::any_of(list.begin(), list.end(), [this](const QJsonValue &picture) {
        return std::any_of(m_shareArray.begin(), m_shareArray.end(),
            [&](const QJsonValue &own) { return isSameList({own}, {picture}); });
    });
}

bool ImageEditorBase::readTail(StatusReader &status, const Received &received)
{
    ImageViewTail tail;
    if (!tail.read(status, ImageViewTail::List))
        return false;

    if (m_list == List::Preparing) {
        m_tail = tail;
        return true;
    }
    const bool isOthersList
        = !isMyOpen() || (received.facts.isFromOtherClient && !hasPictureOf(tail.content.array()));
    if (hasList() && isOthersList) {
        onOtherList(tail, received.sourceUid);
        return true;
    }
    if (getAuthority() && !received.isFirst && tail.showsAs(m_tail))
        return true; // this member's own comes back, perhaps outdated
    if (hasList() && tail.index != m_currentImageIndex && m_shareArray.at(tail.index).isUndefined()) {
        sayAgain(); // a picture that I don't have
        return true;
    }

    // The member with the list knows more of its pictures than the others.
    const bool isNewList = !hasList() && !isSameList(m_tail.content.array(), tail.content.array());
    if (isNewList)
        m_shareArray = tail.content.array();
    else
        tail.content = m_tail.content;
    m_tail = tail;
    notePicture();
    if (received.isFirst)
        openWindow(fileId(), filename(), area(), SmallestWidth);

    m_turned = Turned::ByAnother;
    if (!isNewList && tail.index == m_currentImageIndex) {
        if (hasFailed())
            fetchCurrent();
        else if (imageViewer()->getMoleName() == currentMoleName()) // else another one is on its way
            followView();
        return true;
    }
    leaveText(m_shareArray);
    if (isImageContentChange()) { // somebody else turns the page
        if (m_saver.isSaving()) // what was drawn since is still to be saved
            m_turned = Turned::Ahead;
        save();
    }
    if (m_turned != Turned::Ahead)
        catchUp();
    return true;
}

// Its writer goes on there, also while a picture of that list shows. Several pictures may share a board.
void ImageEditorBase::leaveText(const QJsonArray &next)
{
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    if (board && moleName(next.at(m_tail.index)) != imageViewer()->getMoleName())
        board->leaveText();
}

void ImageEditorBase::showAsClass()
{
    if (m_current != Current::Awaited && showsAsClass())
        followView();
}

void ImageEditorBase::catchUp()
{
    noteLeft();
    m_turned = Turned::ByAnother;
    const bool isOther = std::exchange(m_currentImageIndex, m_tail.index) != m_tail.index;
    if (isOther && hasList() && m_current != Current::Awaited)
        clearSharedBoard();
    updateSwitchBtnState();
    fetchCurrent();
}

// Each member who may operate the window may open other pictures in it, and has the list from then on.
void ImageEditorBase::onOtherList(const ImageViewTail &tail, quint64 sourceUid)
{
    const bool mayHaveCrossed = !m_crossing.hasExpired() || sourceUid != m_openerUid;
    if (m_list == List::GivesWay || !mayHaveCrossed) {
        m_tail = tail;
        giveWay();
        return;
    }
    initOpenerUid();
    sayAgain();
}

void ImageEditorBase::giveWay()
{
    if (m_list == List::GivesWay)
        return;
    leaveText(m_tail.content.array());
    whenPictureSaved([this] { follow(true); });
    if (hasList()) // else nothing was to be saved
        m_list = List::GivesWay;
}

void ImageEditorBase::follow(bool isSaved)
{
    endList();
    takeListOfClass();
    // The member with the list may not know of the saved file yet, and then goes on with the strokes.
    if (isSaved && imageViewer()->getMoleName() != currentMoleName()
        && !isInList(imageViewer()->getMoleName()))
        clearSharedBoard();
    fetchCurrent();
    if (const QPointer<Model> model = Model::getInstance())
        showTip(trId("ID_ImageEditor_TakenOver").arg(model->getUserName(m_openerUid)));
}

void ImageEditorBase::takeListOfClass()
{
    m_list = List::OfClass;
    m_turned = Turned::ByAnother;
    toolBar()->saveBtn->hide();
    m_shareArray = m_tail.content.array();
    m_currentImageIndex = m_tail.index;
    updateSwitchBtnState();
    maskPage(false);
}

bool ImageEditorBase::isSameTail(const QByteArray &tail, const QByteArray &other) const
{
    ImageViewTail one = ImageViewTail::fromBytes(tail);
    const ImageViewTail two = ImageViewTail::fromBytes(other);
    if (isSameList(one.content.array(), two.content.array()))
        one.content = two.content;
    return one.showsAs(two);
}
