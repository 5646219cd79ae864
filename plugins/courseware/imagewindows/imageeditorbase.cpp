// An editor's pictures: the list, and the one that shows.

#include "imageeditorbase.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/windowids.h"

#include <KvoCommon/imageviewer.h>
#include <KvoCommon/pictureloader.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>
#include <LinkEngine/moledatamanagerli.h>

#include <QDebug>
#include <QFile>
#include <QPushButton>

namespace {

constexpr int CrossingMs = 1000;
constexpr int KeptAfterMs = 1000;

QString textOf(const QJsonValue &record, const QString &key)
{
    return record[key].toVariant().toString();
}

void showNothing(ImageViewer &viewer)
{
    if (!viewer.hasPicture())
        return;
    viewer.setPicture({});
    viewer.setupImageAndPainter(0);
}

} // namespace

ImageEditorBase::ImageEditorBase(WidgetType type, QWidget *parent)
    : ImageWindow(type, ImageToolBar::Editing, parent)
    , m_loader(new PictureLoader(this))
    , m_saver(
          this, [this] { return isImageContentChange(); }, [this] { upload(); })
{
    const auto turnPageBy = [this](int step) {
        if (KvoPainterBase::KvoPainter *board = imageViewer()->getPainter())
            board->finishWriting();
        switchImage(m_currentImageIndex + step);
    };
    connect(toolBar()->leftSwitchBtn, &QPushButton::clicked, this, [turnPageBy] { turnPageBy(-1); });
    connect(toolBar()->rightSwitchBtn, &QPushButton::clicked, this, [turnPageBy] { turnPageBy(1); });
    connect(toolBar()->saveBtn, &QPushButton::clicked, this, [this] { saveBtnSlot(); });
    connect(this, &ImageEditorBase::signalError, this, &ImageEditorBase::showError);
    connect(this, &ImageEditorBase::signalDownloadFileResourceFinish, this,
        [](bool isSuccess) { qInfo() << "download file resource" << (isSuccess ? "success" : "fail"); });
    m_keepsSoon.setSingleShot(true);
    m_keepsSoon.setInterval(KeptAfterMs);
    connect(&m_keepsSoon, &QTimer::timeout, this, [this] {
        const bool isBrought = !hasList() && m_standIn.bring();
        keepSoFar();
        if (isBrought)
            offerOther();
    });
    connect(imageViewer(), &ImageViewer::signalDataModified, this, [this] {
        if (!toolBar()->saveBtn->isEnabled()) // else soon, since a full board takes long to compare
            updateSaveBtnState();
        if (!m_keepsSoon.isActive())
            m_keepsSoon.start();
    });
    m_saysAgain.setSingleShot(true);
    connect(&m_saysAgain, &QTimer::timeout, this, [this] { syncShareInfo(true); });
    updateSwitchBtnState();
}

ImageEditorBase::~ImageEditorBase()
{
    clearNewFeatureNotice();
}

// Nobody else works in a window that the class doesn't see.
void ImageEditorBase::setAuthority(bool authority)
{
    ImageWindow::setAuthority(authority || !m_sharingEnabled);
    updateSwitchBtnState();
    if (authority) {
        QTimer::singleShot(0, this, &ImageEditorBase::goOnWithRequest);
        m_keepsSoon.start(); // or brings what was kept
    }
}

// --- The list

void ImageEditorBase::replaceList(std::function<void()> take)
{
    whenSaved([this, take = std::move(take)] {
        if (hasList() && isUnheard())
            return; // the window stays with the pictures of the class
        keepSoFar();
        m_standIn.keep();
        take();
    });
}

void ImageEditorBase::startList(int index, bool enableEdit)
{
    m_saver.reset();
    m_onceShown = nullptr;
    imageViewer()->setEnabled(true);
    m_turned = Turned::Here;
    if (hasList() && m_current != Current::Awaited) // else the board that shows may be another member's
        clearSharedBoard();
    if (m_list != List::Preparing)
        m_replacesOthers = !hasList() && !currentMoleName().isEmpty();
    leavePicture();
    m_list = List::Preparing;
    m_isTakenUp = false;
    m_enableEdit = enableEdit;
    m_currentImageIndex = index == -1 ? 0 : index;
    toolBar()->saveBtn->setVisible(enableEdit);
    toolBar()->saveBtn->setEnabled(false);
}

void ImageEditorBase::finishList()
{
    if (isUnheard()) {
        dropList();
        return;
    }
    // The class may forget those of a member who has left. Others could write there until now.
    m_standIn.keep();
    if (m_standIn.end() && !isInList(imageViewer()->getMoleName()))
        tellOfClosing(true);
    m_list = List::Own;
    initOpenerUid();
    m_crossing.setRemainingTime(CrossingMs);
    if (!m_replacesOthers) // who may not have saved them yet
        clearReusedBoards();
    m_tail.showWhole(turnOf(currentMoleName(), 0)); // until it shows here
    syncShareInfo(true);
    if (m_sharingEnabled)
        UnsavedBoards::keepRequest(fileId(), request());
    updateSwitchBtnState();
    fetchCurrent();
}

void ImageEditorBase::dropList()
{
    if (!getAuthority() && !isKnownToClass()) {
        closeUnheard();
        return;
    }
    takeListOfClass();
    fetchCurrent();
}

QJsonObject ImageEditorBase::currentRecord() const
{
    return m_shareArray.at(m_currentImageIndex).toObject();
}

QString ImageEditorBase::moleName(const QJsonValue &record)
{
    return textOf(record, QStringLiteral("whiteBoardMole"));
}

// Several pictures may share a board: their versions tell them apart.
UnsavedBoards::Key ImageEditorBase::keptAs(const QJsonObject &record) const
{
    const QLatin1String owner(m_sharingEnabled ? "" : "-PC"); // what somebody writes for himself stays his
    return {moleName(record) + owner, versions(record)};
}

QJsonArray ImageEditorBase::listOfClass() const
{
    return m_list == List::OfClass || m_list == List::Preparing ? m_tail.content.array() : QJsonArray();
}

bool ImageEditorBase::hasStrokesInClass(const QString &board)
{
    return MoleDataManagerLi::instance()->getMatchFootPath(board, 0, 0, 0, false).contains(board);
}

bool ImageEditorBase::isWrittenOn(const QJsonObject &record)
{
    return hasStrokesInClass(moleName(record)) || !kept(record).work.unsaved().isEmpty();
}

bool ImageEditorBase::isSameList(const QJsonArray &list, const QJsonArray &other) const
{
    const QStringList keys = identifyingKeys();
    const auto isSame = [&keys](const QJsonValue &one, const QJsonValue &two) {
        return std::all_of(keys.begin(), keys.end(),
            [&](const QString &key) { return textOf(one, key) == textOf(two, key); });
    };
    return std::equal(list.begin(), list.end(), other.begin(), other.end(), isSame);
}

void ImageEditorBase::updateSwitchBtnState()
{
    toolBar()->leftSwitchBtn->setEnabled(getAuthority() && m_currentImageIndex > 0);
    toolBar()->rightSwitchBtn->setEnabled(getAuthority() && m_currentImageIndex < m_shareArray.size() - 1);
}

void ImageEditorBase::switchImage(int index)
{
    if (!getAuthority() || !isListShared() || isOver() || index < 0 || index >= m_shareArray.size())
        return;
    pauseButtons({toolBar()->leftSwitchBtn, toolBar()->rightSwitchBtn});
    if (!isImageContentChange()) {
        goTo(index);
        return;
    }
    save([this, index, others = m_tail.index] {
        // Else the right was taken meanwhile, and the class wouldn't come along, or somebody has turned on.
        if (getAuthority() && (m_turned != Turned::Ahead || m_tail.index == others))
            goTo(index);
    });
}

void ImageEditorBase::goTo(int index)
{
    noteLeft();
    m_standIn.keep();
    if (hasList() && m_current != Current::Awaited) // else the one that still shows isn't the current one's
        clearSharedBoard();
    m_currentImageIndex = index;
    m_turned = Turned::Here;
    leavePicture();
    if (!hasList())
        syncShareInfo(false); // the opener brings its strokes
    fetchCurrent();
}

// The editors of a homework and of an activity have the same board for the same picture.
bool ImageEditorBase::isShownElsewhere(const QString &board) const
{
    for (const QLatin1String fileId : {WindowIds::HomeworkImage, WindowIds::StudyActivityImage,
             WindowIds::ExamImage, WindowIds::StudyActivityExamImage}) {
        const auto *other = qobject_cast<ImageEditorBase *>(m_widgetMgr->getSharingWidget(fileId));
        if (other && other != this && other->imageViewer()->getMoleName() == board)
            return true;
    }
    return false;
}

bool ImageEditorBase::isInList(const QString &board) const
{
    return std::any_of(m_shareArray.begin(), m_shareArray.end(), [&](const QJsonValue &record) {
        return moleName(record) == board && hasOwnBoard(record.toObject());
    });
}

// The strokes stay in the class with those that are still on their way, for the next time that the picture is
// opened.
void ImageEditorBase::deinit()
{
    const bool isGivenUp = hasList() && (!m_enableEdit || m_editing == Editing::GivenUp);
    const bool isOthersTask = !hasList() && !(isMyOpen() && isMyClient()) && !m_standIn.isNeeded();
    if ((isGivenUp || !m_isBoardOwn) && !isOthersTask && !isShownElsewhere(imageViewer()->getMoleName()))
        ImageWindow::deinit();
}

// Else the next picture would have the strokes of the one that shows. A board that belongs to one picture is
// never cleared when the page turns: strokes of others may still be on their way, and would be lost.
void ImageEditorBase::clearSharedBoard()
{
    if (!m_isBoardOwn && !isShownElsewhere(imageViewer()->getMoleName()))
        imageViewer()->clearKvoPainter();
}

// Where somebody has turned the page, the class still has what was written on the one before. A picture that
// came without an id has the same board when it was saved, and the strokes are in it by then.
void ImageEditorBase::clearReusedBoards()
{
    KvoPainterBase::KvoPainter *painter = imageViewer()->getPainter();
    for (const QJsonValue &value : qAsConst(m_shareArray)) {
        const QJsonObject record = value.toObject();
        const QString board = moleName(record);
        const QString picture = s_pictureOn.value(board);
        if (picture.isEmpty() || picture == versions(record).first() || hasOwnBoard(record)
            || isShownElsewhere(board))
            continue;
        if (painter)
            painter->clearStrokesOf(board);
        if (hasStrokesInClass(board))
            KvoXPainterBase::clearFootpath({board});
    }
}

// Whatever is written on it from now on would be taken for the next one's.
void ImageEditorBase::leavePicture()
{
    m_loader->cancel();
    m_current = Current::Awaited;
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    if (board)
        board->onceTold({});
    if (!board || !board->isTextLeft()) // that one knows where it belongs
        imageViewer()->setEnableEdit(false);
    updateSaveBtnState();
}

// The others hear of each save, and of who has the list from now on. What they write on meanwhile stays open.
void ImageEditorBase::fetchCurrent()
{
    qInfo() << "picture" << m_currentImageIndex + 1 << "of" << m_shareArray.size() << currentMoleName();
    const bool isShown = !hasList() && m_current == Current::Writable && m_isBoardOwn
        && imageViewer()->getMoleName() == currentMoleName();
    if (!isShown)
        leavePicture();
    if (currentRecord().isEmpty()) {
        showNothing(*imageViewer());
        stopLoading();
    } else if (!isShown) {
        startLoading();
    }
    downloadFileResource([this] {
        if (hasList())
            syncShareInfo(true);
        else
            followView();
        updateSwitchBtnState();
        updateSaveBtnState();
        if (m_onceShown)
            std::exchange(m_onceShown, nullptr)();
        else if (hasList())
            QTimer::singleShot(0, this, &ImageEditorBase::offerOther);
        else
            m_keepsSoon.start(); // or brings what was kept
    });
}

// --- Showing a picture

// Who stands in may know an older file than that of which the class has them.
bool ImageEditorBase::bringsStrokes() const
{
    return hasList() || (getAuthority() && m_standIn.isNeeded() && !hasStrokesInClass(currentMoleName()));
}

void ImageEditorBase::showPicture(const Picture &picture, const std::function<void()> &then)
{
    const QByteArray edb = bringsStrokes() && !picture.isLocked ? picture.board : QByteArray();
    m_loader->loadFile(picture.path, [=](const ScaledPicture &decoded) {
        if (decoded.isNull()) {
            QFile::remove(picture.path); // the next time it may be whole
            showMissing(trId("ID_DownloadImageError"));
            return;
        }
        show(picture, decoded, edb, then);
    });
}

void ImageEditorBase::show(
    const Picture &picture, const ScaledPicture &decoded, QByteArray edb, const std::function<void()> &then)
{
    QByteArray unsaved;
    if (isEnableEdit() && !picture.isLocked) {
        const UnsavedBoards::Board &own = kept(currentRecord());
        const bool isNews = own.isSaved() || requester().isEmpty(); // the page may know an older one
        const QByteArray saved = isNews ? own.work.saved() : QByteArray();
        if (!own.isSaved())
            unsaved = saved.isEmpty() ? own.work.newest() : own.work.unsaved();
        if (!saved.isEmpty())
            edb = saved;
    }
    const int angle = bringsStrokes() ? KvoXPainterBase::readBoardAngle(unsaved.isEmpty() ? edb : unsaved)
                                      : m_tail.rotation;
    m_standIn.keep();
    m_standIn.watch({}); // until the class has told what is on this one
    ImageWindow::showPicture(decoded, currentMoleName(), turnOf(currentMoleName(), angle));
    m_isBoardOwn = hasOwnBoard(currentRecord());
    if (showsAsClass() && m_tail.index != m_currentImageIndex) { // the others needn't wait for the class
        m_tail.index = m_currentImageIndex;
        m_tail.showWhole(imageViewer()->getImageRotate());
        syncShareInfo(hasList());
    }
    imageViewer()->getPainter()->onceTold([=] {
        joinStrokes(picture, edb, unsaved);
        stopLoading();
        then();
    });
}

// Of the picture's file with those that the class has.
void ImageEditorBase::joinStrokes(const Picture &picture, const QByteArray &edb, const QByteArray &unsaved)
{
    const QString name = currentMoleName();
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    const QByteArray &drawn = unsaved.isEmpty() ? edb : unsaved;
    const QByteArray saved = KvoXPainterBase::fingerprint(edb);
    if (!drawn.isEmpty()) {
        // Who has written there before the class had anything of its file didn't know how it lies.
        const QByteArray nothing = KvoXPainterBase::fingerprint({});
        const bool isFirst = saved != nothing && board->settledAs(name) == nothing;
        if (isFirst || !board->wasWrittenOn(name))
            board->tellPictureTurn(KvoXPainterBase::readBoardAngle(drawn));
        const QByteArray content = unsaved.isEmpty() ? saved : KvoXPainterBase::fingerprint(unsaved);
        if (board->settledAs(name) != content) // else the class has had all of it
            board->addBoardData(drawn);
    }
    if (!edb.isEmpty() || (hasList() && !m_isTakenUp)) // its page may lack what was saved
        board->settle(name, saved);
    board->markSaved(edb);
    const ImageViewTail &left = m_views[name];
    if (hasList() && left.rotation == imageViewer()->getImageRotate())
        left.applyPlace(*imageViewer());
    imageViewer()->setEnableEdit(!picture.isLocked);
    board->setMarksStay(true);
    followOthers();
    if (hasList() || picture.isLocked)
        m_standIn.watch({});
    else
        m_standIn.watch(keptAs(currentRecord()), isMarked(currentRecord()));
    board->setSkinInfo(picture.skin);
    m_current = picture.isLocked ? Current::Locked : Current::Writable;
}

void ImageEditorBase::showMissing(const QString &reason)
{
    if (m_current != Current::Awaited)
        return; // it still shows
    showNothing(*imageViewer()); // the picture before it isn't the current one
    if (m_onceShown)
        std::exchange(m_onceShown, nullptr)();
    else if (m_turned != Turned::Here)
        showFailure(reason);
    else
        emit signalError(reason);
}

void ImageEditorBase::showError(const QString &text)
{
    stopLoading();
    if (m_error || isOver())
        return;
    m_error = ThemeMessageBox<0>::create(
        this, trId("ID_Information"), text, QMessageBox::Ok, QMessageBox::NoButton);
    m_error->exec();
}
