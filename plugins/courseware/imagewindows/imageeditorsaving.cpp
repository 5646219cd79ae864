// Nothing of what the user has done with a picture is lost: it is kept here until the cloud has it.

#include "imageeditorbase.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "unsavedboards.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoWidgets/balloontipinroom.h>

#include <QDebug>
#include <QPushButton>

namespace {

constexpr int NoticeWidth = 416;

} // namespace

bool ImageEditorBase::isImageContentChange() const
{
    const KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    return isEnableEdit() && board && !m_isLocked
        && (board->isModified() || imageViewer()->getImageRotate() != m_savedAngle);
}

void ImageEditorBase::updateSaveBtnState()
{
    toolBar()->saveBtn->setEnabled(isImageContentChange());
}

void ImageEditorBase::saveBtnSlot()
{
    toolBar()->saveBtn->setEnabled(false);
    save({});
    track(QStringLiteral("SaveEditedPicture"),
        {{QStringLiteral("is_success"), true}, {QStringLiteral("save_method"), QStringLiteral("主动保存")}});
}

// The function only runs when everything is saved, and not when another one follows meanwhile.
void ImageEditorBase::save(std::function<void()> then)
{
    if (m_givesWay)
        return;
    if (then || !m_isOver) // else it is to close
        m_afterSaving = std::move(then);
    m_savesAgain = m_isSaving;
    if (m_isSaving)
        startLoading(); // he may have gone on meanwhile, and waits now
    else
        upload();
}

void ImageEditorBase::loadingTimeOutSlot()
{
    if (m_isSaving && m_isOver)
        tellThatItWaits();
    else if (m_isSaving)
        showTip(trId("ID_ImageEditor_StillSaving"));
    else
        ImageWindow::loadingTimeOutSlot();
}

void ImageEditorBase::whenSaved(std::function<void()> then)
{
    if (m_isSaving || isImageContentChange())
        save(std::move(then));
    else
        then();
}

void ImageEditorBase::upload()
{
    m_isSaving = true;
    m_again.stop();
    KvoPainterBase::KvoPainter *board = imageViewer()->getPainter();
    board->beginBoardSwitch(); // a text under the hand belongs to it
    const QStringList saving = versions(currentRecord());
    const QString saved = imageViewer()->getMoleName();
    const QString before = savedHere();
    if (!before.isEmpty()) {
        m_savedHere.remove(saved, before);
        UnsavedBoards::drop(saved, before);
    }
    keepUnsaved(currentRecord()); // the class may end, or the program, before the server has it
    const int revision = board->revision();
    const int angle = imageViewer()->getImageRotate();

    uploadFileResource([=](bool isSaved) {
        qInfo() << "upload file resource" << (isSaved ? "success" : "fail");
        m_isSaving = false;
        for (const QString &version : isSaved ? saving : QStringList()) // the record keeps one of them
            m_savedHere.insert(saved, version);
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
        if (!isSaved && m_isOver && !m_givesWay) {
            m_again.start();
            tellThatItWaits();
        } else if (!isSaved) {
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
        if (m_isBehind && !hasClosed())
            catchUp();
    });
}

void ImageEditorBase::tellThatItWaits()
{
    if (m_waiting)
        return;
    m_waiting = new BalloonTipInRoom(this);
    m_waiting->disableAutoHide();
    m_waiting->setObjectName(QStringLiteral("waitsForCloud"));
    m_waiting->setMaximumWidth(NoticeWidth);
    m_waiting->setTopmost();
    m_waiting->setText(trId("ID_ImageEditor_TryingAgain"), Qt::PlainText);
    m_waiting->show();
}

// There are other pictures, for which there is time.
void ImageEditorBase::endTrying()
{
    m_isOver = false;
    m_again.stop();
    delete m_waiting;
    imageViewer()->setEnabled(true);
}

// Somebody has turned the page before it was clear that this picture can't be saved. Its board still has all.
void ImageEditorBase::comeBackTo(const QString &moleName)
{
    if (std::exchange(m_isBehind, false))
        syncShareInfo(false); // here it still shows
    for (int index = 0; index < m_shareArray.size() && moleName != currentMoleName(); ++index) {
        if (m_shareArray.at(index)[QStringLiteral("whiteBoardMole")] == moleName)
            switchImage(index);
    }
}

// Which version of the current picture was written on, saved, and kept here. Several may share a board.
QString ImageEditorBase::savedHere() const
{
    for (const QString &version : versions(currentRecord())) {
        if (m_savedHere.contains(currentMoleName(), version))
            return version;
    }
    return {};
}

void ImageEditorBase::keepUnsaved(const QJsonObject &record)
{
    m_isKept = UnsavedBoards::keep(record[QLatin1String("whiteBoardMole")].toString(), versions(record),
        imageViewer()->getPainter()->snapshot());
}

// The picture has changed since he wrote on it, so the two may not fit.
void ImageEditorBase::offerOutdated()
{
    const QString name = currentMoleName();
    if (!isEnableEdit() || m_isLocked || m_isAwaited || !getAuthority() || !hasOwnBoard(currentRecord())
        || !savedHere().isEmpty())
        return;
    const auto outdated = UnsavedBoards::findOutdated(name, versions(currentRecord()).first());
    if (outdated.version.isEmpty())
        return;

    if (imageViewer()->getPainter()->lacksSomeOf(outdated.edb)) {
        const QPointer<ImageEditorBase> guard(this);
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
        keepUnsaved(currentRecord());
}
