// From a resolved file to the window, board or client feature that shows it.

#include "sharingwidgetmgr.h"

#include "common/boardfile.h"
#include "common/playerkind.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/webserver.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "ppt/deckaddress.h"
#include "sharingwidget/sharingwidget.h"
#include "windowfileid.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoUtils/timelimiteddata.h>
#include <LinkEngine/model.h>

#include <QFileInfo>

namespace {

// A key without parameters yields default ones, so callers can read the fields without a check.
FilePreviewParamPod paramsOf(const FileKey &key)
{
    return key.previewParams ? *key.previewParams : FilePreviewParamPod();
}

// Where the board of this class was opened from: it is offered for saving there again.
void rememberBoardFolder(const FileKey &key, const QString &fileName, Model &model)
{
    const auto *classroom = model.getCommandClassroomState();
    // Without a classroom there is nothing to name the entry after, and a board from elsewhere has
    // no folder on the user's own disk to go back to.
    if (!classroom || !key.comesFrom(FileKey::OwnDisk))
        return;

    constexpr int KeptMinutes = 60;
    const FilePreviewParamPod params = paramsOf(key);
    // User, class and group are all in the name, so that one entry doesn't replace that of another
    // class or group: user 7 in class Maths with id 12 and group 3 gives 7_Maths_12_3. The numbers
    // are made strings first because this form of arg takes strings only. It fills all places in
    // one pass, so a class name that contains %3 stays as it is.
    const QString name
        = QStringLiteral("%1_%2_%3_%4")
              .arg(QString::number(Model::getLocalUserId()), classroom->getName(true),
                  QString::number(classroom->getClassroomId()), QString::number(Model::getLocalGroupId()));
    // completeBaseName cuts only the last suffix: algebra.one.edb is kept as algebra.one. Of the
    // organization's disk only whether there is one is stored, not its id.
    TimeLimitedData::instance()->SetData(name, QFileInfo(fileName).completeBaseName(), KeptMinutes,
        params.folderId, params.organizationDiskId != 0, params.sid);
    TimeLimitedData::instance()->saveData();
}

} // namespace

// Connects one outcome of a resolver: opens what it found and releases it.
template <class... Values, class Open>
void SharingWidgetMgr::onResolved(
    CoursewareFileDetail *detail, void (CoursewareFileDetail::*signal)(FileKey, Values...), Open open)
{
    // Opening may ask the user something, and the class may end meanwhile, its resolvers with it.
    connect(detail, signal, this,
        [resolver = QPointer<QObject>(detail), open](const FileKey &key, const Values &...values) {
            // Runs to its end before the resolver is released, also when it returns early without
            // opening a window.
            open(key, values...);
            // The QPointer is null if the resolver was destroyed during the call above.
            // deleteLater rather than delete, because the resolver is still emitting the signal
            // that led here.
            if (resolver)
                resolver->deleteLater();
        });
}

// Connects a resolver's outcomes before it reports one: Qt doesn't repeat a signal for a
// connection made later. Whatever kind the file turns out to be, it is opened under the one id
// worked out here.
void SharingWidgetMgr::initConverter(CoursewareFileDetail *detail, const FileKey &fileKey,
    const QString &fileName, bool homework, bool dragged, bool notSharedOverMessages)
{
    const quint64 localUid = KvoEngine::CoreEngine::instance()->userId();
    // The three flags are part of what the id is made from, so they have to be known before the
    // file is resolved.
    const QString fileId = windowFileId(fileKey, localUid, {homework, dragged, notSharedOverMessages});

    // Failures don't pass through onResolved, so they get their own connections to deleteLater.
    // These come after the handlers, since Qt calls slots in the order in which they were
    // connected. signalSupport has none: it leaves the resolver alive for the outcome that opens
    // the file.
    connect(detail, &CoursewareFileDetail::signalFileError, this, &SharingWidgetMgr::onFileError);
    connect(detail, &CoursewareFileDetail::signalNotSupport, this, &SharingWidgetMgr::onFileNotSupport);
    connect(detail, &CoursewareFileDetail::signalFileError, detail, &QObject::deleteLater);
    connect(detail, &CoursewareFileDetail::signalNotSupport, detail, &QObject::deleteLater);
    connect(detail, &CoursewareFileDetail::signalSupport, this, &SharingWidgetMgr::onFileSupported);

    connectDocuments(detail, fileId, fileName);
    connectSlides(detail, fileId, fileName);
    connectMedia(detail, fileId, fileName);
    connectPages(detail, fileId, fileName);
    connectBoards(detail, fileId, fileName);
}

// The lambdas here and in the methods below capture by copy. That is needed, because fileId and
// fileName are references that may be gone by the time the resolver answers.
void SharingWidgetMgr::connectDocuments(
    CoursewareFileDetail *detail, const QString &fileId, const QString &fileName)
{
    using Detail = CoursewareFileDetail;
    using Context = QSharedPointer<OpaqueCommonPod>;

    onResolved(
        detail, &Detail::signalPdfFile, [=](const FileKey &key, const QString &url, const Context &context) {
            // The key decides between the extended screen and the classroom, and both ways use the
            // same window id.
            if (key.isExpansionScreen)
                createExtendedPdfWidget(key, fileId, fileName, url, context);
            else
                createPdfWidget(key, fileId, fileName, url, context);
            // Has to follow the create call: it is given only the id, under which the window has
            // just been made.
            restoreFromPackage(key, fileId);
        });
    onResolved(detail, &Detail::signalExcelFile, [=](const FileKey &key, const QString &url) {
        if (key.isExpansionScreen)
            createExcelExtendWidget(key, fileId, fileName, url);
        else
            createExcelWidget(key, fileId, fileName, url);
        restoreFromPackage(key, fileId);
    });
    onResolved(detail, &Detail::signalTextFile, [=](const FileKey &key, const QString &url) {
        createCodeEditorWidget(key, fileId, fileName, url);
        restoreFromPackage(key, fileId);
    });
    // The two numbers without a name aren't needed. An error number doesn't stop the opening but
    // is handed on to the editor's creation.
    onResolved(detail, &Detail::signalDocumentFile,
        [=](const FileKey &key, const QJsonObject &document, const QString &path, qulonglong, qulonglong,
            int errNo) {
            createDocumentEditorWidget(key, fileId, document, path, errNo);
            restoreFromPackage(key, fileId);
        });
}

void SharingWidgetMgr::connectSlides(
    CoursewareFileDetail *detail, const QString &fileId, const QString &fileName)
{
    using Detail = CoursewareFileDetail;

    // Shared by the three kinds of deck below, which differ in address, kind, file keys and
    // createEppt. A change to the choice of screen or to the restoring thus reaches all three.
    const auto openDeck = [=](const FileKey &key, const QString &url, const QSize &size, int totalPage,
                              PlayerKind kind, const QString &fileKeys, int createEppt) {
        if (key.isExpansionScreen)
            createH5PptExtendWidget(key, fileId, fileName, url, size, totalPage, kind, fileKeys, createEppt);
        else
            createH5PptWidget(key, fileId, fileName, url, size, totalPage, kind, fileKeys, createEppt);
        restoreFromPackage(key, fileId);
    };

    onResolved(detail, &Detail::signalH5pptFile,
        [=](const FileKey &key, const QString &url, const QSize &size, int totalPage) {
            openDeck(key, url, size, totalPage, PlainDeck, QString(""), 0);
        });
    onResolved(detail, &Detail::signalH5IpptFile,
        [=](const FileKey &key, const QString &url, const QSize &size, int totalPage,
            const QString &version) {
            // The version travels inside the address, as openDeck has no parameter for it.
            openDeck(key, ipptAddress(url, version), size, totalPage, IpptDeck, QString(""), 0);
        });
    onResolved(detail, &Detail::signalH5EpptFile,
        [=](const FileKey &key, const QString &url, const QSize &size, const QString &fileKeys) {
            // This signal carries no page count, so 0 is passed. The keys and createEppt matter
            // for this kind alone; the other two pass an empty string and 0.
            openDeck(key, epptAddress(url, key), size, 0, EpptDeck, fileKeys, key.createEppt);
        });
    // Doesn't go through openDeck, because these decks have create methods of their own that take
    // neither kind nor keys.
    onResolved(detail, &Detail::signalH5pptV10File,
        [=](const FileKey &key, const QString &url, const QSize &size, int totalPage) {
            if (key.isExpansionScreen)
                createPptV10ExtendWidget(key, fileId, fileName, url, size, totalPage);
            else
                createPptV10Widget(key, fileId, fileName, url, size, totalPage);
            restoreFromPackage(key, fileId);
        });
}

void SharingWidgetMgr::connectMedia(
    CoursewareFileDetail *detail, const QString &fileId, const QString &fileName)
{
    using Detail = CoursewareFileDetail;
    using Context = QSharedPointer<OpaqueCommonPod>;

    onResolved(detail, &Detail::signalVideoFile,
        [=](const FileKey &key, const QString &url, const QString &thumbnailUrl, const QSize &resolution,
            const QString &m3u8Url, const QVariant &access) {
            // The access data comes as a QVariant. If it holds nothing that converts to M3u8Info,
            // value() gives a default one instead of failing.
            createVideoWidget(key, fileId, fileName, url, resolution, thumbnailUrl, m3u8Url, false,
                access.value<M3u8Info>());
            restoreFromPackage(key, fileId);
        });
    onResolved(detail, &Detail::signalAudioFile,
        [=](const FileKey &key, const QString &url, const Context &context) {
            createAudioWidget(key, fileId, fileName, url, QString(""), context);
            restoreFromPackage(key, fileId);
        });
}

void SharingWidgetMgr::connectPages(
    CoursewareFileDetail *detail, const QString &fileId, const QString &fileName)
{
    using Detail = CoursewareFileDetail;

    // The only page here that gets neither the window id nor the file name, and nothing is
    // restored for it from a package.
    onResolved(detail, &Detail::signalEgameFile,
        [=](const FileKey &key, const QString &url) { createEgameWidget(key, url); });
    onResolved(detail, &Detail::signalEdurlFile, [=](const FileKey &key, const QString &content) {
        createEdurlWidget(key, fileId, fileName, content);
        restoreFromPackage(key, fileId);
    });
    onResolved(detail, &Detail::signalEdxFile, [=](const FileKey &key, const QString &content) {
        openMultWebShare(content, false, Edx);
        restoreFromPackage(key, fileId);
    });
    onResolved(detail, &Detail::signalEdlinkFile, [=](const FileKey &key, const QString &url) {
        createLinkWidget(key, fileId, fileName, url);
        restoreFromPackage(key, fileId);
    });
    // The id and name go to openWebApp, and no restoring follows here as it does for the links
    // above.
    onResolved(detail, &Detail::signalEdaFile,
        [=](const FileKey &key, const QString &edaId, const QString &checkSum, const QString &edaIdV2) {
            openWebApp(key, edaId, checkSum, edaIdV2, fileId, fileName);
        });
    onResolved(detail, &Detail::signalSgfFile,
        [=](const FileKey &key, const QString &confType, const QString &type, const QString &fileUrl) {
            // The page to show depends on the two types; the file's own address is passed beside
            // it. A type without a page opens no window, and the resolver is still released by
            // onResolved.
            const WebApps::Page page = m_webApps.pageForType(confType, type);
            if (page.url.isEmpty())
                return;
            createCoursewareWidget(key, fileId, fileName, page.url, fileUrl, page.windowsize);
            restoreFromPackage(key, fileId);
        });
}

// What the classroom's own board or the client shows.
void SharingWidgetMgr::connectBoards(
    CoursewareFileDetail *detail, const QString &fileId, const QString &fileName)
{
    using Detail = CoursewareFileDetail;

    onResolved(detail, &Detail::signalEdbFile, [=](const FileKey &key, const QString &url) {
        const auto model = Model::getInstance();
        if (!model)
            return;
        // The board is shown by the model and not in a sharing window, so the right to edit has to
        // be settled here and passed along.
        model->showEdb(fileId, onWebServer(url), fileName, mayEditBoard(key));
        rememberBoardFolder(key, fileName, *model);
    });
    onResolved(detail, &Detail::signalImageFile, [=](const FileKey &key, const QString &url) {
        // The board gets the image under the file's own number, while the package is asked with
        // the window id: a userFileId of 42 is passed as the string 42.
        openImageInEdb(QString::number(key.userFileId), url);
        restoreFromPackage(key, fileId);
    });
    onResolved(detail, &Detail::signalEdvFile, [=](const FileKey &key, const QString &content) {
        emit openEdv(fileId, fileName, content);
        restoreFromPackage(key, fileId);
    });
    // For this kind and the next only the address counts. Key, id and name are left out, so a
    // receiver of these signals can't tell which file it was.
    onResolved(detail, &Detail::signalEdtFile,
        [=](const FileKey &, const QString &url) { emit openEdt(onWebServer(url)); });
    onResolved(detail, &Detail::signalEdpxFile,
        [=](const FileKey &, const QString &url) { emit signalOpenEdpxByUrl(onWebServer(url)); });
}

void SharingWidgetMgr::onFileSupported(const FileKey &, const QString &fileType)
{
    // These are shown without a sharing window, so they give no reason to bring minimised windows
    // back.
    static const QStringList withoutWindow = {"kvo-edb", "kvo-image", "kvo-edt"};

    emit hideCloudDisk();
    // When all windows are minimised, a new one would open among hidden ones, so the state is
    // ended first. With a board, type kvo-edb, they stay minimised.
    if (m_allMinimized && !withoutWindow.contains(fileType))
        setWidgetMinimize(false, true, false, true);
}
