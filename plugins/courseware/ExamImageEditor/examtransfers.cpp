// The files of the window's pictures, to this computer and back to the cloud.

#include "common/textid.h"
#include "examimageeditorwidget.h"
#include "imagewindows/picturefetcher.h"
#include "imagewindows/preparedpicture.h"

#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCommon/imageviewer.h>
#include <KvoCommon/picturefiles.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainterBase/kvopainter.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QDebug>
#include <QFile>
#include <QUrl>

namespace {

constexpr int PreparedExam = 7; // business type

} // namespace

// Reduces a full address to its path, so that one file is named alike whatever host it came from:
// with a host, "/a/b%20c.png?x=1" gives "/a/b%20c.png", still encoded and without the query. Text
// without a host is returned as it is.
QString ExamImageEditorWidget::pathOf(const QString &address)
{
    const QUrl url(address);
    return url.host().isEmpty() ? address : url.path(QUrl::FullyEncoded); // part of an address again
}

// The order counts: fetchSaved() takes the first as the picture that was saved last. The second is
// the one that was given.
QStringList ExamImageEditorWidget::versions(const QJsonObject &record) const
{
    return {pathOf(addressIn(record, SavedKey)), pathOf(addressIn(record, GivenKey))};
}

// Runs in two steps: fetchSaved() finds the strokes and what lies below them, then fetchBelow()
// brings that picture and shows it. If the first step fails, the finish signal says false, the
// error is shown and "then" isn't called.
void ExamImageEditorWidget::downloadFileResource(std::function<void()> then)
{
    m_fetcher->cancel(); // what it brings would be taken for the current one's
    // Comes after the cancelling, so that an earlier download is stopped even when there is no
    // picture to fetch now.
    if (currentRecord().isEmpty())
        return;
    fetchSaved([=](const QString &error, const QJsonObject &found, const Picture &saved) {
        if (error.isEmpty()) {
            fetchBelow(found, saved, then);
            return;
        }
        emit signalDownloadFileResourceFinish(false);
        showMissing(error);
    });
}

// Who brings the strokes finds them in the picture as it was saved last, which also says what lies below
// them. Without a board, or with one that was drawn elsewhere or for its writer alone, it lies below itself.
void ExamImageEditorWidget::fetchSaved(const Found &then)
{
    // Stays empty for those who bring no strokes; the board read below then decides nothing but
    // the defaults.
    const QString path = bringsStrokes() ? versions(currentRecord()).first() : QString();
    m_fetcher->fetch({path}, [=](const QString &error) {
        if (!error.isEmpty()) {
            then(error, currentRecord(), {});
            return;
        }
        m_fetcher->readBoard(path, [=](const QByteArray &edb) {
            // Bytes that are no board leave both board and skin empty, so the cases below work on
            // an empty skin instead of failing.
            const auto board = EdbFile::fromBytes(edb);
            Picture saved;
            saved.board = board ? edb : QByteArray();
            saved.skin = board ? board->background : QJsonObject();
            const QJsonObject carried = withBelow(addressIn(saved.skin, BelowKey));
            // Three cases. If the board's mole fits the record built on the address that its skin
            // names, that record is taken. Otherwise, unless the current mole is among the whole
            // boards, the saved picture becomes its own lower layer. In what remains, and without
            // a list, the current record stays as it is.
            QJsonObject found = currentRecord();
            if (hasList() && moleName(carried) == moleName(saved.skin))
                found = carried;
            else if (hasList() && !m_exam.wholeBoards.contains(currentMoleName()))
                found = withBelow(addressIn(found, SavedKey));
            // The history grows by the version just read: with [a, b] in the skin and c as the
            // path it becomes [a, b, c]. Without a board it starts with the path alone.
            QJsonArray past = saved.skin.value(UnsavedBoards::VersionsKey).toArray();
            past.append(path);
            saved.skin.insert(UnsavedBoards::VersionsKey, past);
            then(error, found, saved);
        });
    });
}

// The picture comes by value and the callback is mutable because board, skin and path are
// completed only when the lower picture has arrived.
void ExamImageEditorWidget::fetchBelow(
    const QJsonObject &found, Picture picture, const std::function<void()> &then)
{
    m_fetcher->fetch({pathOf(addressIn(found, BelowKey))}, [=](const QString &error) mutable {
        if (hasList() && !error.isEmpty()) // the saved picture has all marks, too
            m_shareArray.replace(m_currentImageIndex, withBelow(addressIn(found, SavedKey)));
        else
            layOn(found);
        // Read anew from the current record, not from "found": the steps above may have replaced
        // the record, or layOn() may have kept the old one.
        const QString below = pathOf(addressIn(currentRecord(), BelowKey));
        picture.path = PictureFetcher::localPath(below);
        // The file decides, not the error: after a failed fetch the record may point to the saved
        // picture, which can be here already.
        const bool isHere = QFile::exists(picture.path);
        emit signalDownloadFileResourceFinish(isHere);
        if (!isHere) {
            showMissing(error);
            return;
        }
        // Strokes belong to the picture they were drawn on. If the record ended up with another
        // mole, they would lie on the wrong one, so they are dropped.
        if (moleName(picture.skin) != currentMoleName())
            picture.board.clear();
        // The skin is built afresh from what is shown now; only the history collected in
        // fetchSaved() is carried over.
        picture.skin = {{BelowKey, below}, {QStringLiteral("whiteBoardMole"), currentMoleName()},
            {UnsavedBoards::VersionsKey, picture.skin.value(UnsavedBoards::VersionsKey)}};
        showPicture(picture, then);
    });
}

// Somebody may have written on the saved picture before he knew better: then it lies below itself, too.
void ExamImageEditorWidget::layOn(const QJsonObject &found)
{
    if (currentRecord().isEmpty() || isUnheard())
        return;
    // Asks whether the current record already treats the saved picture as its lower layer. Only
    // together with strokes on it does this keep the record; an equal mole needs no change anyway.
    const bool isSaved = currentMoleName() == moleName(withBelow(addressIn(found, SavedKey)));
    if (moleName(found) != currentMoleName() && !(isSaved && isWrittenOn(currentRecord())))
        m_shareArray.replace(m_currentImageIndex, found);
}

void ExamImageEditorWidget::uploadFileResource(std::function<void(bool isSaved)> finished)
{
    // These values are kept now because preparing and sending take time, and the window may show
    // other pictures when the answer comes.
    const QJsonObject record = currentRecord();
    const int exam = m_exam.id;
    const int question = m_exam.question;
    const int index = m_currentImageIndex;
    const QString key = m_exam.imageKeys.value(index);
    // Receivers of the two signals may delete the window, hence the guard: "finished" is called
    // only if it still exists.
    const auto fail = [=](const QString &text) {
        const QPointer<ExamImageEditorWidget> guard(this);
        emit signalUploadFileResourceFinish(false, {QString(), ImageInfo::Failed, index, key});
        emit signalError(text);
        if (guard)
            finished(false);
    };

    startLoading();
    // The upload keeps the file type of the picture below the strokes.
    const QString suffix = PictureFiles::fileSuffix(pathOf(addressIn(record, BelowKey)));
    PreparedPicture::prepare(imageViewer()->getPainter()->snapshot(), PreparedPicture::Within, suffix, this,
        [=](const std::shared_ptr<PreparedPicture> &files) {
            if (!files) {
                fail(trId("ID_Download_CannotSave"));
                return;
            }
            // Holds "files" by its shared pointer, so the prepared picture lives until the answer
            // has come and can still be renamed below.
            const auto onSent = [=](const QString &url) {
                stopLoading();
                const ImageInfo image{url, ImageInfo::Uploaded, index, key};
                // The index alone doesn't identify a picture once the list has changed. If index 2
                // now has another key, the new address goes to the stored entry of the old exam
                // and question, not to the picture now shown there.
                if (m_exam.imageKeys.value(index) == key)
                    noteSaved(index, url);
                else // other pictures have come meanwhile
                    m_exam.uploads.changeExamImageItem(exam, question, image);
                if (!m_exam.editedImageKeys.contains(key))
                    m_exam.editedImageKeys.append(key);
                // What is here needn't be fetched again.
                QFile::rename(files->picturePath, PictureFetcher::localPath(pathOf(url)));
                emit signalUploadFileResourceFinish(true, image);
                finished(true);
            };
            send(files, onSent, fail);
        });
}

// Sends the file in one of two ways, depending on the business type; both end in the same onReply,
// which calls either "sent" or "failed". If the window is gone by then, neither is called.
void ExamImageEditorWidget::send(const std::shared_ptr<PreparedPicture> &files,
    const std::function<void(const QString &url)> &sent,
    const std::function<void(const QString &error)> &failed)
{
    const QPointer<ExamImageEditorWidget> guard(this);
    const auto onReply = [=](const QJsonObject &data, int networkError, int errorNo, const QString &) {
        const QString url = data.value(QLatin1String("imageUrl")).toString();
        if (!guard)
            return;
        // Success needs all three: no network error, the service's code 1 (not 0) and an address.
        // An answer without an address counts as a failure.
        if (networkError == 0 && errorNo == 1 && !url.isEmpty()) {
            sent(url);
            return;
        }
        qInfo() << "upload files failed" << networkError << errorNo;
        failed(WebProxyError::convertUploadExamFileError(networkError, errorNo));
    };

    if (m_exam.businessType == PreparedExam) {
        QString taskId;
        FileUploadManager::instance()->requestUploadExamFile(
            taskId, files->picturePath,
            [onReply](const QString &, const QJsonObject &data, int networkError, int errorNo,
                const QString &text) { onReply(data, networkError, errorNo, text); },
            QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("06")), 0, false);
        return;
    }
    KvoHttpManager::requestUploadExamFileData(
        files->picturePath,
        [onReply](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::commonParseDataObjectAndErrors(response, onReply);
        },
        nullptr, true, QStringLiteral("测验"), QSharedPointer<CommonPostParamPod>::create(0, this));
}
