// The frame's pictures: the list, the one that shows, and its way to the other members.

#include "imageeditorframe.h"

#include "common/statusbytes.h"
#include "common/textid.h"
#include "unsavedboards.h"

#include <KvoCommon/imageviewer.h>
#include <KvoCommon/pictureloader.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QFile>
#include <QPushButton>

namespace {

// Keeps a list of pictures, shows one of them and holds it in step with the class. A member's own
// list begins with startList(), is filled into m_shareArray and goes out with finishList().
// fetchCurrent() then loads the current record, show() joins picture and strokes, and
// syncShareInfo() sends the result through writeTail(). What others send arrives in readTail(),
// which applies their view, turns the page or gives way to another opener's list. m_tail is the
// status they share; while m_isPreparing, m_givesWay or m_isBehind is set, this window's own index
// and view stay out of it.
constexpr int SmallestWidth = 600; // reference units
constexpr int CrossingMs = 1000;

QString textOf(const QJsonValue &record, const QString &key)
{
    // Goes through QVariant so that an id is the same as a number and as text: 12 and "12" both
    // give "12". A missing key gives an empty string.
    return record[key].toVariant().toString();
}

struct LostList
{
    std::function<void(ImageEditorFrame &)> giveBack;
    // Current when the connection went. If the class is on another board at the return, readTail()
    // notes that one as incomplete.
    QString shownBoard;
};

// By file id: of windows that went with their connection.
QHash<QString, LostList> &lostLists()
{
    static QHash<QString, LostList> lists;
    return lists;
}

} // namespace

ImageEditorFrame::ImageEditorFrame(WidgetType type, QWidget *parent)
    : ImageWindow(type, ImageToolBar::Editing, parent)
    , m_loader(new PictureLoader(this))
{
    const auto turnPageBy = [this](int step) { switchImage(m_currentImageIndex + step); };
    connect(toolBar()->leftSwitchBtn, &QPushButton::clicked, this, [turnPageBy] { turnPageBy(-1); });
    connect(toolBar()->rightSwitchBtn, &QPushButton::clicked, this, [turnPageBy] { turnPageBy(1); });
    connect(toolBar()->saveBtn, &QPushButton::clicked, this, [this] { saveBtnSlot(); });
    connect(imageViewer(), &ImageViewer::signalDataModified, this, &ImageEditorFrame::updateSaveBtnState);
    connect(this, &ImageEditorFrame::signalError, this, &ImageEditorFrame::showError);
    connect(this, &ImageEditorFrame::signalDownloadFileResourceFinish, this,
        [](bool isSuccess) { qInfo() << "download file resource" << (isSuccess ? "success" : "fail"); });
    m_opening.setSingleShot(true);
    // Repeats the list if another one has crossed it. The flag is reset first, so several
    // crossings lead to one repetition.
    connect(&m_opening, &QTimer::timeout, this, [this] {
        if (std::exchange(m_wasCrossed, false))
            syncShareInfo(true);
    });
    updateSwitchBtnState();
}

ImageEditorFrame::~ImageEditorFrame()
{
    clearNewFeatureNotice();
}

// Nobody else works in a window that the class doesn't see.
void ImageEditorFrame::setAuthority(bool authority)
{
    ImageWindow::setAuthority(authority || !m_sharingEnabled);
    updateSwitchBtnState();
}

void ImageEditorFrame::onBasicBreakDown()
{
    // Taken before the base class reacts to the loss. readTail() looks for it under the same file
    // id when the window comes back.
    if (m_isListSet && m_sharingEnabled)
        lostLists().insert(fileId(), {keepList(), currentMoleName()});
    m_comesBack = m_sharingEnabled;
    ImageWindow::onBasicBreakDown();
}

// --- The list

void ImageEditorFrame::startList(int index, bool enableEdit)
{
    m_afterSaving = nullptr;
    m_isBehind = false;
    m_unsavedTurns.clear();
    forgetSaved();
    // m_shareArray and m_tail still describe the former list here, so this is the board that was
    // current until now. Noting its turn makes show() keep the strokes and the angle of the class
    // instead of loading older ones.
    if (m_isListSet)
        imageViewer()->clearKvoPainter();
    else if (!currentMoleName().isEmpty()
        && currentMoleName() != m_incompleteBoard) // he comes back to his class, where his strokes still are
        m_unsavedTurns.insert(currentMoleName(), m_tail.rotation);
    leavePicture();
    m_isFollowing = false;
    // While the list is being prepared, readTail() just stores what arrives and writeTail() passes
    // it on, so a half-filled list doesn't reach the class.
    m_isListSet = m_isPreparing = true;
    m_enableEdit = enableEdit;
    m_currentImageIndex = index == -1 ? 0 : index;
    toolBar()->saveBtn->setVisible(enableEdit);
    toolBar()->saveBtn->setEnabled(false);
}

void ImageEditorFrame::finishList()
{
    // Has to be reset before syncShareInfo(), which leaves the new list out of the status as long
    // as this is set.
    m_isPreparing = false;
    initOpenerUid();
    m_opening.start(CrossingMs);
    syncShareInfo(true);
    updateSwitchBtnState();
    fetchCurrent();
}

void ImageEditorFrame::dropList()
{
    handBack(); // after a lost connection it names what was saved before
    takeListOfClass();
    fetchCurrent();
}

QJsonObject ImageEditorFrame::currentRecord() const
{
    // An index outside the list gives an undefined value and so an empty record. That is how an
    // empty list gets through fetchCurrent().
    return m_shareArray.at(m_currentImageIndex).toObject();
}

QString ImageEditorFrame::currentMoleName() const
{
    return textOf(currentRecord(), QStringLiteral("whiteBoardMole"));
}

void ImageEditorFrame::updateSwitchBtnState()
{
    toolBar()->leftSwitchBtn->setEnabled(getAuthority() && m_currentImageIndex > 0);
    // For an empty list the limit is -1, so both buttons stay off.
    toolBar()->rightSwitchBtn->setEnabled(getAuthority() && m_currentImageIndex < m_shareArray.size() - 1);
}

void ImageEditorFrame::switchImage(int index)
{
    // The range is checked here, so the switch buttons can pass the index minus or plus 1 without
    // looking.
    if (!getAuthority() || m_givesWay || m_isPreparing || index < 0 || index >= m_shareArray.size())
        return;
    pauseButtons({toolBar()->leftSwitchBtn, toolBar()->rightSwitchBtn});
    if (isImageContentChange())
        save([this, index] { goTo(index); });
    else
        goTo(index);
}

// Every picture has a board of its own. Who has saved it clears the one that he leaves.
void ImageEditorFrame::goTo(int index)
{
    keepWithoutList();
    if (m_isListSet)
        imageViewer()->clearKvoPainter();
    m_currentImageIndex = index;
    m_isFollowing = m_isBehind = false;
    if (!m_isListSet)
        syncShareInfo(false); // the opener brings its strokes
    fetchCurrent();
}

// Whatever is written on it from now on would be taken for the next one's.
void ImageEditorFrame::leavePicture()
{
    // Else a picture that is still being loaded could show up after the page was turned.
    m_loader->cancel();
    m_isLocked = true;
    m_isAwaited = true;
    imageViewer()->setEnableEdit(false);
    updateSaveBtnState();
}

void ImageEditorFrame::fetchCurrent()
{
    qInfo() << "picture" << m_currentImageIndex + 1 << "of" << m_shareArray.size() << currentMoleName();
    leavePicture();
    if (currentRecord().isEmpty())
        showNothing();
    downloadFileResource([this] {
        // Who has the list sends it again with the view of the picture that now shows. Anybody
        // else takes the view from the last status.
        if (m_isListSet)
            syncShareInfo(true);
        else
            applyView(m_tail);
        updateSwitchBtnState();
        updateSaveBtnState();
        QTimer::singleShot(0, this, &ImageEditorFrame::offerOutdated);
    });
}

// --- Showing a picture

void ImageEditorFrame::showNothing()
{
    if (!imageViewer()->hasPicture())
        return;
    imageViewer()->setPicture({});
    imageViewer()->setupImageAndPainter(0);
}

void ImageEditorFrame::showPicture(const Picture &picture, std::function<void(ShowResult)> done)
{
    QByteArray edb;
    // Without the list no board file is read, as the strokes come through the board. A file that
    // can't be opened leaves edb empty and goes through the same check as a damaged one.
    if (m_isListSet && !picture.boardPath.isEmpty() && !picture.isLocked) {
        QFile file(picture.boardPath);
        if (file.open(QIODevice::ReadOnly))
            edb = file.readAll();
        if (!EdbFile::fromBytes(edb)) {
            m_loader->cancel();
            done(DamagedBoard);
            return;
        }
    }
    m_loader->loadFile(picture.path, [=, done = std::move(done)](const ScaledPicture &decoded) {
        if (!decoded.isNull())
            show(picture, decoded, edb);
        done(decoded.isNull() ? NoPicture : Shown);
    });
}

void ImageEditorFrame::show(const Picture &picture, const ScaledPicture &decoded, const QByteArray &edb)
{
    const QByteArray unsaved = isEnableEdit() && !picture.isLocked && !m_savedHere.contains(currentMoleName())
        ? UnsavedBoards::find(currentMoleName(), versions(currentRecord()).first())
        : QByteArray();
    m_savedAngle = edb.isEmpty() ? picture.angle : KvoXPainterBase::readBoardAngle(edb);
    const int drawnAngle = unsaved.isEmpty() ? m_savedAngle : KvoXPainterBase::readBoardAngle(unsaved);
    // With the list, a noted turn comes first, then the angle of the unsaved strokes, then that of
    // the board file, then the picture's own. If the file says 90 and the unsaved strokes 180, the
    // picture shows at 180 while m_savedAngle stays 90.
    const int angle = m_isListSet ? m_unsavedTurns.value(currentMoleName(), drawnAngle) : m_tail.rotation;
    imageViewer()->setEnableEdit(!picture.isLocked);
    ImageWindow::showPicture(decoded, currentMoleName(), angle);

    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    // An unchanged revision means that nothing was drawn since the one noted. take() removes the
    // note, so it counts for one showing.
    if (m_savedUnseen.take(currentMoleName()) == board->revision())
        board->setModified(false);
    // Strokes that the class still has are the newest.
    if (!board->isModified() && !m_unsavedTurns.contains(currentMoleName())) {
        // Unsaved strokes make the board modified, so that they are still to be saved. If they
        // can't be loaded, the saved ones are used instead.
        if (!unsaved.isEmpty() && board->loadBoardData(unsaved))
            board->setModified(true);
        else if (!edb.isEmpty())
            board->loadBoardData(edb);
    }
    // The class may have drawn here without the saved strokes, so these are added to what the
    // board has rather than replacing it.
    if (currentMoleName() == m_incompleteBoard) {
        m_incompleteBoard.clear();
        board->addBoardData(edb);
    }
    board->setSkinInfo(picture.skin);
    m_isLocked = picture.isLocked;
    m_isAwaited = false;
}

// --- Keeping in step

void ImageEditorFrame::syncShareInfo(bool isJsonArrayChange)
{
    // While this window gives way or prepares, the content is the list of the class, which
    // takeListOfClass() may still need.
    if (isJsonArrayChange && !m_givesWay && !m_isPreparing)
        m_tail.content.setArray(sharedList());
    const bool isLocalDeliver = getWidgetType() == ExamImageEditor;
    sendSharingInfo(MOLE::Palette, isLocalDeliver, false, false);
}

void ImageEditorFrame::writeTail(StatusWriter &status)
{
    if (!m_tail.content.isArray())
        m_tail.content.setArray({});
    // Otherwise the index and view go out as they were received, because the class is on another
    // picture than this window.
    if (!m_givesWay && !m_isBehind && !m_isPreparing) {
        m_tail.index = m_currentImageIndex;
        if (!m_isAwaited) // else it would be that of another picture
            m_tail.takeView(*imageViewer());
    }
    m_tail.write(status);
}

bool ImageEditorFrame::readTail(StatusReader &status, const Received &received)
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
    // With three records, an index of 5 finds nothing. The sender seems to go by another list, so
    // this one is sent again and the status is dropped.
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
    if (received.isFirst) {
        openWindow(fileId(), filename(), area(), SmallestWidth);
        // Removes the entry even when somebody else has the window by now, so an old list can't
        // turn up at a later return.
        const LostList lost = lostLists().take(fileId());
        if (lost.giveBack && isMyOpen() && isMyClient()) // once the window may be operated
            QTimer::singleShot(0, this, [this, lost] {
                if (currentMoleName() != lost.shownBoard)
                    m_incompleteBoard = currentMoleName();
                lost.giveBack(*this);
                if (SharingWidget *page = m_widgetMgr->getSharingWidget(requester()))
                    page->enableMasKShow(true, {});
            });
    }

    m_isFollowing = true;
    m_isBehind = false;
    if (!isNewList && tail.index == m_currentImageIndex) {
        // A status for the picture that is already current also serves to try again after a
        // failure.
        if (hasFailed())
            fetchCurrent();
        else if (imageViewer()->getMoleName() == currentMoleName()) // else another one is on its way
            applyView(m_tail);
        return true;
    }
    if (isImageContentChange()) { // somebody else turns the page
        // Read before save() below starts, so it is true just when an earlier save is still
        // running. Then the old picture stays current for now, and m_tail remembers where the
        // class is.
        m_isBehind = m_isSaving; // what was drawn since is still to be saved
        save({});
    }
    if (!m_isBehind)
        catchUp();
    return true;
}

void ImageEditorFrame::catchUp()
{
    m_isBehind = false;
    m_currentImageIndex = m_tail.index;
    updateSwitchBtnState();
    fetchCurrent();
}

// Whoever may operate the window may open pictures of his own in it, and has the list from then on.
void ImageEditorFrame::onOtherList(const ImageViewTail &tail, quint64 sourceUid)
{
    // A foreign list that comes 300 ms after finishList() may have been sent before this one was
    // known, so this one stands and is repeated. After the 1000 ms, one sent by its opener is
    // newer, and this window gives way.
    const bool mayHaveCrossed = m_opening.isActive() || sourceUid != m_openerUid;
    if (m_givesWay || !mayHaveCrossed) {
        m_tail = tail;
        giveWay();
        return;
    }
    initOpenerUid();
    sayAgain();
}

void ImageEditorFrame::sayAgain()
{
    m_wasCrossed = true;
    // A running timer sends it when it ends. Otherwise 0 sends it from the event loop, after the
    // status at hand has been dealt with.
    if (!m_opening.isActive())
        m_opening.start(0);
}

void ImageEditorFrame::giveWay()
{
    if (m_givesWay)
        return;
    // May run follow() inside this call, which resets m_isListSet. Hence the flag is set
    // afterwards and from that value. Until the save is done, later statuses just update m_tail,
    // and follow() goes by the last one.
    whenSaved([this] { follow(true); });
    m_givesWay = m_isListSet; // else nothing was to be saved
}

void ImageEditorFrame::follow(bool isSaved)
{
    // Comes first, since takeListOfClass() replaces m_shareArray, where the records of this
    // member's list are.
    handBack();
    forgetSaved();
    clearNewFeatureNotice();
    takeListOfClass();
    // A board that the class is looking at keeps its strokes, and so does one that couldn't be
    // saved.
    if (isSaved && imageViewer()->getMoleName() != currentMoleName())
        imageViewer()->clearKvoPainter();
    fetchCurrent();
    if (const QPointer<Model> model = Model::getInstance())
        showTip(trId("ID_ImageEditor_TakenOver").arg(model->getUserName(m_openerUid)));
}

void ImageEditorFrame::takeListOfClass()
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

bool ImageEditorFrame::isSameList(const QJsonArray &list, const QJsonArray &other) const
{
    const QStringList keys = identifyingKeys();
    const auto isSame = [&keys](const QJsonValue &one, const QJsonValue &two) {
        return std::all_of(keys.begin(), keys.end(),
            [&](const QString &key) { return textOf(one, key) == textOf(two, key); });
    };
    // Length and order count as well, but other values in a record may differ without making it
    // another list.
    return std::equal(list.begin(), list.end(), other.begin(), other.end(), isSame);
}

bool ImageEditorFrame::isSameTail(const QByteArray &tail, const QByteArray &other) const
{
    ImageViewTail one = ImageViewTail::fromBytes(tail);
    const ImageViewTail two = ImageViewTail::fromBytes(other);
    // Levels out differences in values that don't identify a picture, so that showsAs() doesn't
    // take them for a change.
    if (isSameList(one.content.array(), two.content.array()))
        one.content = two.content;
    return one.showsAs(two);
}
