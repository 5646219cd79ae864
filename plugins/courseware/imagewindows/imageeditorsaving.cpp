// Nothing of what the user has done with a picture is lost: it is kept here until the cloud has it.

#include "imageeditorbase.h"

#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QPushButton>

#include <memory>

bool ImageEditorBase::isImageContentChange() const
{
    const KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    return isEnableEdit() && board && m_current == Current::Writable
        && !board->isSettled(imageViewer()->getMoleName());
}

void ImageEditorBase::updateSaveBtnState()
{
    toolBar()->saveBtn->setEnabled(isImageContentChange());
}

void ImageEditorBase::saveBtnSlot()
{
    toolBar()->saveBtn->setEnabled(false);
    imageViewer()->getPainter()->finishWriting();
    save([this, edb = imageViewer()->getPainter()->snapshot().toEdb().toBytes()] {
        if (hasClosed())
            return; // by others
        imageViewer()->getPainter()->markSaved(edb);
        syncShareInfo(true); // whoever opens the pictures next goes on with this one
        showTip(trId("ID_SaveSuccessfully"));
    });
    track(QStringLiteral("SaveEditedPicture"),
        {{QStringLiteral("is_success"), true}, {QStringLiteral("save_method"), QStringLiteral("主动保存")}});
}

void ImageEditorBase::save(std::function<void()> then)
{
    if (m_list == List::GivesWay)
        return;
    if (m_saver.isSaving())
        startLoading(); // the user may have gone on meanwhile, and waits now
    m_saver.save(std::move(then));
}

void ImageEditorBase::loadingTimeOutSlot()
{
    if (m_saver.isSaving() && isOver())
        m_saver.tellThatItWaits();
    else if (m_saver.isSaving())
        showTip(trId("ID_ImageEditor_StillSaving"));
    else
        ImageWindow::loadingTimeOutSlot();
}

void ImageEditorBase::whenPictureSaved(std::function<void()> then)
{
    if (m_saver.isSaving() || isImageContentChange())
        save(std::move(then));
    else
        then();
}

void ImageEditorBase::whenSaved(std::function<void()> then)
{
    if (KvoPainterBase::KvoPainter *board = imageViewer()->getPainter())
        board->finishWriting();
    whenPictureSaved([this, then = std::move(then)] {
        const QVector<int> changed = changedSinceSaved();
        if (!changed.isEmpty() && m_list == List::Preparing) // where they lie isn't known yet
            m_onceShown = [this, then] { whenSaved(then); };
        else
            saveAgain(changed, then);
    });
}

void ImageEditorBase::noteLeft()
{
    keepSoFar();
    if (hasList() && m_isBoardOwn && m_current != Current::Awaited)
        m_views[imageViewer()->getMoleName()].takeView(*imageViewer());
}

// They may have written on pictures that haven't shown here, as while this member was away.
void ImageEditorBase::followOthers()
{
    constexpr int SendAndReceive = 3;
    for (int index = 0; isEnableEdit() && index < m_shareArray.size(); ++index) {
        const QString board = moleName(m_shareArray.at(index));
        if (hasStrokesInClass(board))
            imageViewer()->getPainter()->registerBoardName(board, SendAndReceive, false);
    }
}

// Whoever has written there, and whenever.
QVector<int> ImageEditorBase::changedSinceSaved()
{
    const KvoPainterBase::KvoPainter *painter = imageViewer()->getPainter();
    const auto isSettled = [painter](const QString &board) {
        const bool isKnown = painter && painter->isTold(board);
        return isKnown ? painter->isSettled(board) : !hasStrokesInClass(board);
    };
    const QString shown = m_current == Current::Awaited ? QString() : imageViewer()->getMoleName();
    QVector<int> changed;
    for (int index = 0; isEnableEdit() && index < m_shareArray.size(); ++index) {
        const QJsonObject record = m_shareArray.at(index).toObject();
        if (moleName(record) != shown && hasOwnBoard(record) && !isSettled(moleName(record)))
            changed.append(index);
    }
    return changed;
}

void ImageEditorBase::saveAgain(QVector<int> pictures, const std::function<void()> &then)
{
    if (pictures.isEmpty() || !getAuthority()) {
        then();
        return;
    }
    const int next = pictures.takeFirst();
    m_onceShown = [=] { whenPictureSaved([=] { saveAgain(pictures, then); }); };
    goTo(next);
}

void ImageEditorBase::upload()
{
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    if (!board->needsScrollNotice()) // a text is there letter by letter, and its writer goes on
        board->finishWriting(); // a line under the hand belongs to it
    const QJsonObject record = currentRecord();
    const QString saved = imageViewer()->getMoleName();
    const BoardSnapshot state = board->snapshot();
    // The class may end, or the program, before the server has it.
    m_unsaved.keep(keptAs(record), state);
    kept(record).state = UnsavedBoards::Board::Open;
    const int index = m_currentImageIndex;
    const QByteArray content = board->fingerprint(saved);

    uploadFileResource([=](bool isSaved) {
        qInfo() << "upload file resource" << (isSaved ? "success" : "fail");
        const bool isShown = imageViewer()->getMoleName() == saved && m_currentImageIndex == index;
        if (isSaved) { // no page may ever know of it
            const QJsonObject present = m_shareArray.at(index).toObject();
            kept(record).save(
                state, versions(moleName(present) == saved ? present : record) + versions(record));
        }
        KvoPainterBase::KvoPainter *board = imageViewer()->getPainter(); // null: the window has closed
        if (isSaved && board && (isShown || hasOwnBoard(m_shareArray.at(index).toObject())))
            board->settle(saved, content);
        updateSaveBtnState();

        const bool isRefused = !m_saver.end(isSaved);
        if (isRefused)
            stopLoading(); // it waits again when others have closed it while its user read why
        if (isRefused && m_list == List::GivesWay)
            follow(false);
        else if (isRefused)
            comeBackTo(saved);
        if (m_turned == Turned::Ahead && !hasClosed())
            catchUp();
    });
    if (m_saver.isWaiting())
        stopLoading(); // the user can close the window meanwhile
}

// Somebody has turned the page before it was clear that this picture can't be saved. Its board still has all.
void ImageEditorBase::comeBackTo(const QString &board)
{
    if (m_turned == Turned::Ahead) {
        m_turned = Turned::ByAnother;
        syncShareInfo(false); // here it still shows
    }
    for (int index = 0; index < m_shareArray.size() && board != currentMoleName(); ++index) {
        if (moleName(m_shareArray.at(index)) == board)
            switchImage(index);
    }
}

void ImageEditorBase::keepUnsaved()
{
    m_unsaved.keep(keptAs(currentRecord()), imageViewer()->getPainter()->snapshot());
}

// The class forgets its strokes when it ends, and private pictures are in no class at all.
void ImageEditorBase::keepSoFar()
{
    if (m_editing != Editing::GoesOn || !imageViewer()->getPainter()) // null: the window has closed
        return;
    updateSaveBtnState();
    if (m_saver.isSaving())
        m_keepsSoon.start();
    else if (isImageContentChange())
        keepUnsaved();
    else if (!hasList() && m_standIn.isNeeded())
        m_standIn.keep();
    else if (isEnableEdit() && m_current == Current::Writable
        && imageViewer()->getPainter()->wasWrittenOn(imageViewer()->getMoleName()))
        kept(currentRecord()).work.giveUp(); // it is as it was saved
}

// The picture has changed since it was written on, so the two may not fit.
void ImageEditorBase::offerOther()
{
    const UnsavedBoards::Key picture = keptAs(currentRecord());
    if ((hasList() && !m_enableEdit) || m_current != Current::Writable || !getAuthority() || hasClosed()
        || !hasOwnBoard(currentRecord()) || kept(currentRecord()).isSaved())
        return;
    std::unique_ptr<KeptWork> other = UnsavedBoards::findOther(picture);
    QJsonObject skin;
    imageViewer()->getPainter()->getSkinInfo(skin);
    const bool isSavedKnown = !hasList() || UnsavedBoards::knowsSaved(skin, *other);
    const QByteArray edb = isSavedKnown ? other->unsaved() : other->newest();
    if (edb.isEmpty() && !hasList())
        return; // what was saved is offered to who opens the picture
    if (!edb.isEmpty() && imageViewer()->getPainter()->lacksSomeOf(edb)) {
        const QPointer<ImageEditorBase> guard(this);
        const auto answer = ThemeMessageBox<0>::offerUnsaved(
            this, trId("ID_Information"), trId("ID_ImageEditor_AddUnsaved"), QMessageBox::Yes);
        if (const QPointer<Model> model = Model::getInstance(); model && answer == QMessageBox::No) {
            const std::shared_ptr<KeptWork> putOff = std::move(other);
            connect(model, &QObject::destroyed,
                [putOff] {}); // held, and so not found again, until the class ends
        }
        const bool isSettled = answer == QMessageBox::Yes || answer == QMessageBox::Discard;
        if (!isSettled || !guard || hasClosed() || m_current == Current::Awaited
            || keptAs(currentRecord()).name != picture.name)
            return;
        if (answer == QMessageBox::Yes)
            imageViewer()->getPainter()->addBoardData(edb);
    }
    if (isImageContentChange())
        keepUnsaved();
    if (hasList() || !m_standIn.isNeeded()) // else nobody can save it
        other->drop();
}
