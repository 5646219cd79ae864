// All see the same picture, also when another member turns the page or opens a list of his own.

#include "imageeditorbase.h"

#include "common/statusbytes.h"
#include "common/textid.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <QPushButton>

void ImageEditorBase::syncShareInfo(bool isJsonArrayChange)
{
    if (isJsonArrayChange && !m_givesWay && !m_isPreparing)
        m_tail.content.setArray(sharedList());
    const bool isLocalDeliver = getWidgetType() == ExamImageEditor;
    sendSharingInfo(MOLE::Palette, isLocalDeliver, false, false);
}

void ImageEditorBase::writeTail(StatusWriter &status)
{
    if (!m_tail.content.isArray())
        m_tail.content.setArray({});
    if (!m_givesWay && !m_isBehind && !m_isPreparing) {
        m_tail.index = m_currentImageIndex;
        if (!m_isAwaited) // else it would be that of another picture
            m_tail.takeView(*imageViewer());
    }
    m_tail.write(status);
}

bool ImageEditorBase::readTail(StatusReader &status, const Received &received)
{
    ImageViewTail tail;
    if (!tail.read(status, ImageViewTail::List))
        return false;

    if (m_isPreparing) {
        m_tail = tail;
        return true;
    }
    if (m_isListSet && !isMyOpen()) {
        onOtherList(tail, received.sourceUid);
        return true;
    }
    if (getAuthority() && !received.isFirst && tail.showsAs(m_tail))
        return true; // his own comes back, and he has gone on since
    if (m_isListSet && tail.index != m_currentImageIndex && m_shareArray.at(tail.index).isUndefined()) {
        sayAgain(); // a picture that I don't have
        return true;
    }

    // Who has the list knows more of its pictures than the others.
    const bool isNewList = !m_isListSet && !isSameList(m_tail.content.array(), tail.content.array());
    if (isNewList)
        m_shareArray = tail.content.array();
    else
        tail.content = m_tail.content;
    m_tail = tail;
    if (received.isFirst)
        openWindow(fileId(), filename(), area(), SmallestWidth);
    if (received.isBack && m_isListSet && tail.index != m_currentImageIndex)
        m_incompleteBoard = m_shareArray.at(tail.index)[QStringLiteral("whiteBoardMole")].toString();

    m_isFollowing = true;
    m_isBehind = false;
    if (!isNewList && tail.index == m_currentImageIndex) {
        if (hasFailed())
            fetchCurrent();
        else if (imageViewer()->getMoleName() == currentMoleName()) // else another one is on its way
            applyView(m_tail);
        return true;
    }
    if (isImageContentChange()) { // somebody else turns the page
        m_isBehind = m_isSaving; // what was drawn since is still to be saved
        save({});
    }
    if (!m_isBehind)
        catchUp();
    return true;
}

void ImageEditorBase::catchUp()
{
    m_isBehind = false;
    m_currentImageIndex = m_tail.index;
    updateSwitchBtnState();
    fetchCurrent();
}

// Whoever may operate the window may open pictures of his own in it, and has the list from then on.
void ImageEditorBase::onOtherList(const ImageViewTail &tail, quint64 sourceUid)
{
    const bool mayHaveCrossed = m_opening.isActive() || sourceUid != m_openerUid;
    if (m_givesWay || !mayHaveCrossed) {
        m_tail = tail;
        giveWay();
        return;
    }
    initOpenerUid();
    sayAgain();
}

void ImageEditorBase::sayAgain()
{
    m_wasCrossed = true;
    if (!m_opening.isActive())
        m_opening.start(0);
}

void ImageEditorBase::giveWay()
{
    if (m_givesWay)
        return;
    whenSaved([this] { follow(true); });
    m_givesWay = m_isListSet; // else nothing was to be saved
}

void ImageEditorBase::follow(bool isSaved)
{
    handBack();
    forgetSaved();
    clearNewFeatureNotice();
    takeListOfClass();
    if (isSaved && imageViewer()->getMoleName() != currentMoleName())
        imageViewer()->clearKvoPainter();
    fetchCurrent();
    if (const QPointer<Model> model = Model::getInstance())
        showTip(trId("ID_ImageEditor_TakenOver").arg(model->getUserName(m_openerUid)));
}

void ImageEditorBase::takeListOfClass()
{
    m_isListSet = m_isPreparing = m_enableEdit = m_givesWay = m_isBehind = false;
    m_isFollowing = true;
    m_unsavedTurns.clear();
    toolBar()->saveBtn->hide();
    m_shareArray = m_tail.content.array();
    m_currentImageIndex = m_tail.index;
    updateSwitchBtnState();
    if (SharingWidget *page = m_widgetMgr->getSharingWidget(requester()))
        page->enableMasKShow(false, {}); // its pictures aren't here any more
}

bool ImageEditorBase::isSameTail(const QByteArray &tail, const QByteArray &other) const
{
    ImageViewTail one = ImageViewTail::fromBytes(tail);
    const ImageViewTail two = ImageViewTail::fromBytes(other);
    if (isSameList(one.content.array(), two.content.array()))
        one.content = two.content;
    return one.showsAs(two);
}
