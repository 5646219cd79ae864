// All see the same picture, also when another member turns the page or opens a list of his own.

#include "imageeditorbase.h"

#include "common/statusbytes.h"
#include "common/textid.h"
#include "unsavedboards.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <QPushButton>

namespace {

const QString TurnsKey = QStringLiteral("turns"); // beside what the page has asked for

} // namespace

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
        const int shown = std::exchange(m_tail.index, m_currentImageIndex);
        if (!m_isAwaited)
            m_tail.takeView(*imageViewer());
        else if (shown != m_currentImageIndex) // until it shows here
            m_tail.showWhole(m_turns.value(currentMoleName()));
        rememberTurn();
    }
    m_tail.write(status);
}

// The class may turn back to a picture while nobody is there who knows how it lay.
void ImageEditorBase::rememberTurn()
{
    const QJsonObject record = m_shareArray.at(m_tail.index).toObject();
    const QString board = record.value(QStringLiteral("whiteBoardMole")).toString();
    s_pictureOn.insert(board, versions(record).first());
    if (m_turns.value(board, -1) == m_tail.rotation)
        return;
    m_turns.insert(board, m_tail.rotation);
    keepRequest();
}

void ImageEditorBase::keepRequest()
{
    if (!m_isListSet || !m_sharingEnabled)
        return;
    QJsonObject turns;
    for (auto turn = m_turns.cbegin(); turn != m_turns.cend(); ++turn)
        turns.insert(turn.key(), turn.value());
    QJsonObject kept = request();
    kept.insert(TurnsKey, turns);
    UnsavedBoards::keepRequest(fileId(), kept);
}

void ImageEditorBase::goOnWithRequest()
{
    const QJsonObject kept = UnsavedBoards::findRequest(fileId());
    if (kept.isEmpty() || m_isListSet)
        return;
    const QJsonObject turns = kept.value(TurnsKey).toObject();
    for (auto turn = turns.begin(); turn != turns.end(); ++turn) {
        if (!m_turns.contains(turn.key()))
            m_turns.insert(turn.key(), turn.value().toInt());
    }
    takeUp(kept, m_currentImageIndex);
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
    rememberTurn();
    if (received.isFirst) {
        openWindow(fileId(), filename(), area(), SmallestWidth);
        m_isBack = isMyOpen() && isMyClient();
    }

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
        save(m_afterSaving); // he may wait for it to close
    }
    if (!m_isBehind)
        catchUp();
    return true;
}

void ImageEditorBase::showAsClass()
{
    if (!m_isAwaited && !m_isBehind && !m_givesWay)
        applyView(m_tail);
}

void ImageEditorBase::catchUp()
{
    m_isBehind = false;
    const QString board = currentMoleName();
    const bool isOther = std::exchange(m_currentImageIndex, m_tail.index) != m_tail.index;
    if (m_isListSet && isOther && board == currentMoleName())
        clearBoard(); // else the next picture would have its strokes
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
    returnSaved();
    UnsavedBoards::dropRequest(fileId());
    clearNewFeatureNotice();
    takeListOfClass();
    if (isSaved && imageViewer()->getMoleName() != currentMoleName())
        clearBoard();
    fetchCurrent();
    if (const QPointer<Model> model = Model::getInstance())
        showTip(trId("ID_ImageEditor_TakenOver").arg(model->getUserName(m_openerUid)));
}

void ImageEditorBase::takeListOfClass()
{
    m_isListSet = m_isPreparing = m_enableEdit = m_givesWay = m_isBehind = false;
    m_isFollowing = true;
    m_replaced = {};
    m_boardsInClass.clear();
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
