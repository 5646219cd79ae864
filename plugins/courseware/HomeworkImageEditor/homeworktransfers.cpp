// The files of the window's pictures, to this computer and back to the cloud.

#include "attachedfiles.h"
#include "common/textid.h"
#include "homeworkimageeditorwidget.h"
#include "homeworkrecord.h"
#include "homeworkupload.h"
#include "imagewindows/picturefetcher.h"
#include "lmsgetfilesinfohttppod.h"

#include <KvoBase/webproxyerror.h>
#include <KvoCommon/imageviewer.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>

#include <QFile>
#include <QFileInfo>

using HomeworkRecord::text;

// Starts the two-stage load of the current picture: fetchBoard gets the file with the strokes,
// then fetchPicture the picture that belongs below them. With an empty record the attached files
// are still set, but nothing is fetched and "then" isn't handed on.
void HomeworkImageEditorWidget::downloadFileResource(std::function<void()> then)
{
    m_fetcher->cancel(); // what it brings would be taken for the current one's
    m_files->setFiles(HomeworkRecord::attachedFiles(currentRecord()));
    if (!currentRecord().isEmpty())
        fetchBoard(then, First);
}

// First stage. A damaged board file leads back here through onDamagedBoard, so "attempt" tells how
// far things have gone: First, then BoardFetchedAnew, then WithoutBoard, which asks for no board
// file.
void HomeworkImageEditorWidget::fetchBoard(const std::function<void()> &then, Attempt attempt)
{
    QJsonObject record = currentRecord();
    const QString path = text(record, "edb_src");
    // The record says that there are strokes but names no file for them, so there is nothing to
    // try: it goes straight to the last attempt.
    if (bringsStrokes() && HomeworkRecord::hasBoard(record) && path.isEmpty())
        attempt = WithoutBoard;
    // Set in each round, so a lock from an earlier load goes when the board is tried again. The
    // record is a copy and has to be put back, else the lock would be lost.
    HomeworkRecord::setLocked(record, attempt == WithoutBoard);
    m_shareArray.replace(m_currentImageIndex, record);

    // A window that doesn't bring strokes still needs the board file when "source_src" is empty,
    // since the file itself names the picture it was drawn on. If that path is known, the board is
    // skipped and fetchPicture gets on without it.
    const bool isNeeded = HomeworkRecord::hasBoard(record) && attempt != WithoutBoard
        && (bringsStrokes() || text(record, "source_src").isEmpty());
    const QString board = isNeeded ? path : QString();
    // The lambda copies "then" and "attempt", which are only references here and may be gone when
    // the answer comes.
    m_fetcher->fetch({board}, [=](const QString &error) {
        if (error.isEmpty()) {
            fetchPicture(PictureFetcher::localPath(board), then, attempt);
            return;
        }
        emit signalDownloadFileResourceFinish(false);
        showMissing(error);
    });
}

// Second stage: reads the board file, settles which picture goes with it, fetches that one and
// shows both. An empty boardFile means that no strokes were asked for.
void HomeworkImageEditorWidget::fetchPicture(
    const QString &boardFile, const std::function<void()> &then, Attempt attempt)
{
    QJsonObject record = currentRecord();
    const QByteArray edb = PictureFetcher::readBoardFile(boardFile);
    if (!boardFile.isEmpty()) {
        // Bytes that can't be read as a board end this round. onDamagedBoard starts the next one
        // from fetchBoard, so nothing after this may run.
        const auto board = EdbFile::fromBytes(edb);
        if (!board) {
            onDamagedBoard(boardFile, then, attempt);
            return;
        }
        // Strokes belong on the picture that their file names, whatever the page calls the source.
        const QString drawnOn = text(board->background, "url");
        // If the record says a.jpg and the board file b.jpg, b.jpg is fetched below and stays in
        // the record. A board without a url leaves the record's own path.
        if (!drawnOn.isEmpty())
            record.insert(QStringLiteral("source_src"), drawnOn);
        m_shareArray.replace(m_currentImageIndex, record);
    }

    // "src" is the picture as saved, with the strokes already in it. Under a board that can be
    // read it would show them twice, so then the bare "source_src" is taken.
    const bool isWithStrokes = HomeworkRecord::hasBoard(record) && attempt != WithoutBoard;
    const QString path = text(record, isWithStrokes ? "source_src" : "src");
    if (path.isEmpty()) {
        qInfo() << "edb and pic are empty";
        showMissing(trId("ID_DownloadImageError"));
        return;
    }
    m_fetcher->fetch({path}, [=](const QString &error) {
        emit signalDownloadFileResourceFinish(error.isEmpty());
        if (!error.isEmpty()) {
            showMissing(error);
            return;
        }
        Picture picture;
        picture.path = PictureFetcher::localPath(path);
        picture.board = edb;
        picture.isLocked = attempt == WithoutBoard;
        // Address and id have to name the same picture, so both follow isWithStrokes.
        picture.skin = {{QStringLiteral("url"), path},
            {QStringLiteral("fileId"), text(record, isWithStrokes ? "fileId_source" : "fileId")}};
        showPicture(picture, then);
    });
}

// It may have come damaged; else its picture shows as it was saved, and nobody writes on it.
void HomeworkImageEditorWidget::onDamagedBoard(
    const QString &boardFile, const std::function<void()> &then, Attempt attempt)
{
    // The local copy has to go first, or the next round could read the same damaged bytes. Damage
    // on First leads to one new download, any later damage to WithoutBoard.
    QFile::remove(boardFile);
    fetchBoard(then, attempt == First ? BoardFetchedAnew : WithoutBoard);
}

// Saves the picture on show with its strokes. The user may turn to another picture or get another
// list while this runs, so index and list number are kept from the start, and "finished" gets true
// only if the saved picture is still in its place.
void HomeworkImageEditorWidget::uploadFileResource(std::function<void(bool isSaved)> finished)
{
    const int index = m_currentImageIndex;
    const int list = m_listNumber;
    QJsonObject record = currentRecord();
    // The upload replaces "src" by the new picture with strokes in it, so the path of the bare one
    // would be lost without this.
    if (!HomeworkRecord::hasBoard(record)) // from now on it is the one below the strokes
        record.insert(QStringLiteral("source_src"), text(record, "src"));
    // The board file as last saved holds the angle of that time. If the viewer now shows another,
    // the picture was turned since.
    const QString boardFile = PictureFetcher::localPath(text(record, "edb_src"));
    const QByteArray before = PictureFetcher::readBoardFile(boardFile);
    if (KvoXPainterBase::readBoardAngle(before) != imageViewer()->getImageRotate())
        HomeworkRecord::clearMarks(record); // what the page knows of went as it was turned
    // Without a name known for the id, the last part of the path serves: "a/b/page3.jpg" gives
    // "page3.jpg". HomeworkUpload adds an ending only where it is lacking.
    QString fileName = getFileSaveNameByFileId(text(record, "fileId"));
    if (fileName.isEmpty())
        fileName = QFileInfo(text(record, "src")).fileName();

    startLoading();
    auto *upload = new HomeworkUpload(record, fileName, sid(), this);
    connect(upload, &HomeworkUpload::saved, this, [=](const QJsonObject &saved, const QJsonArray &files) {
        stopLoading();
        keepFilesInfo(files);
        // The range is checked before at(), as the list may have become shorter. An equal
        // whiteBoardMole shows that the place still holds the same picture.
        const bool isStillThere = list == m_listNumber && index < m_shareArray.size()
            && text(m_shareArray.at(index).toObject(), "whiteBoardMole") == text(saved, "whiteBoardMole");
        if (isStillThere)
            m_shareArray.replace(index, saved);
        // Sent also when the picture has left the list: it was saved all the same.
        emit signalUploadFileResourceFinish(true, saved);
        finished(isStillThere);
    });
    connect(upload, &HomeworkUpload::failed, this, [=](const QString &text) {
        // A slot of these signals may destroy the window. The guard is null then, and "finished"
        // isn't called.
        const QPointer<HomeworkImageEditorWidget> guard(this);
        emit signalUploadFileResourceFinish(false, record);
        emit signalError(text);
        if (guard)
            finished(false);
    });
    upload->start(imageViewer()->getPainter()->snapshot());
}

// --- Files that belong to a picture

void HomeworkImageEditorWidget::responseHomeworkFile(const QString &fileId)
{
    if (!getAuthority())
        return;
    // The request is answered also when nothing was reached, so the loading sign goes away in that
    // case too.
    startLoading(trId("ID_Loading"));
    LMSGetFilesInfoHttpPod::request({fileId}, sid(), this)
        ->getFuture()
        .then(this, [this](const LMSGetFilesInfoHttpPod::Answer &answer) {
            stopLoading();
            openHomeworkFile(*std::get<1>(answer));
        });
}

void HomeworkImageEditorWidget::openHomeworkFile(const KvoNetworkResult &result)
{
    // With no records in the answer this is an empty object, since QJsonArray::at() gives an
    // undefined value past the end.
    const QJsonObject file = result.getDataJsonArray().at(0).toObject();
    const QString reason = result.isOk() ? AttachedFiles::whyNotOpen(file)
                                         : WebProxyError::convertUploadHomeworkFileError(
                                             result.qtNetworkError(), result.getErrorNo(), QString());
    if (!reason.isEmpty()) {
        emit signalError(reason);
        return;
    }
    // Name and ending come apart: "report" and "pdf" make "report.pdf". Without an ending no dot
    // is added.
    QString name = text(file, "file_save_name");
    const QString extension = text(file, "file_extension");
    if (!extension.isEmpty())
        name += QLatin1Char('.') + extension;
    manager()->openHomeworkFile(text(file, "file_id").toULongLong(),
        KvoEngine::CoreEngine::instance()->userId(), name, text(file, "fileSize").toInt(),
        text(file, "transition_files"), text(file, "transition_data"), {});
}
