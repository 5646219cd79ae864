// Files that the classroom's own board or the client shows.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/boardfile.h"
#include "common/textid.h"
#include "common/unsavedwork.h"
#include "common/webserver.h"
#include "EdbEditorPreview/boardcache.h"
#include "sharingwidgetmgr/fileopeners.h"

#include <KvoUtils/timelimiteddata.h>
#include <LinkEngine/model.h>

#include <QFileInfo>

namespace {

// Without preview parameters the caller gets a default pod, so its fields can be read without
// another check.
FilePreviewParamPod paramsOf(const FileKey &key)
{
    return key.previewParams ? *key.previewParams : FilePreviewParamPod();
}

// Where the board of this class was opened from: it is offered for saving there again.
void rememberBoardFolder(const FileKey &key, const QString &fileName, Model &model)
{
    // Outside a classroom there is no class to remember the folder for, and only files from the
    // user's own disk have a folder to save to again.
    const auto *classroom = model.getCommandClassroomState();
    if (!classroom || !key.comesFrom(FileKey::OwnDisk))
        return;

    constexpr int KeptMinutes = 60;
    const FilePreviewParamPod params = paramsOf(key);
    // User 12 in class "Maths" with id 34 and group 5 gives "12_Maths_34_5". All four values go
    // into one arg() call, which replaces the markers together: a class name that contains "%3"
    // itself isn't filled in again, as it would be with chained calls.
    const QString name
        = QStringLiteral("%1_%2_%3_%4")
              .arg(QString::number(Model::getLocalUserId()), classroom->getName(true),
                  QString::number(classroom->getClassroomId()), QString::number(Model::getLocalGroupId()));
    // completeBaseName() cuts only the last suffix: "algebra.v2.edb" is kept as "algebra.v2".
    TimeLimitedData::instance()->SetData(name, QFileInfo(fileName).completeBaseName(), KeptMinutes,
        params.folderId, params.organizationDiskId != 0, params.sid);
    TimeLimitedData::instance()->saveData();
}

// The class gets what the cloud has.
void tellOfUnsentBoard(const ResolvedFile &file)
{
    const BoardCache cache(BoardCache::CloudBoards);
    const quint64 id = file.key.userFileId;
    // An id of 0 has no cached board to look up, so the cache isn't asked.
    const QString unsent = id == 0 ? QString() : cache.unsentBoard(id);
    // Tells the user only if a cached board exists and isn't outdated compared with the cloud's.
    if (!unsent.isEmpty() && !cache.isOutdated(id, unsent))
        UnsavedWork::tell(file.manager()->window(), trId("ID_Sharing_UnsentBoard").arg(file.name));
}

const bool opensBoards = FileOpeners::add(
    &CoursewareFileDetail::signalEdbFile, [](const ResolvedFile &file, const QString &url) {
        const auto model = Model::getInstance();
        if (!model)
            return;
        // The board is shown first; remembering its folder and the notice about unsent work
        // follow. Without a model none of the three happens.
        model->showEdb(file.id, onWebServer(url), file.name, mayEditBoard(file.key));
        rememberBoardFolder(file.key, file.name, *model);
        tellOfUnsentBoard(file);
    });
const bool opensPictures = FileOpeners::add(
    &CoursewareFileDetail::signalImageFile, [](const ResolvedFile &file, const QString &url) {
        // The id only ends up in the log of openImageInEdb(); the picture is found by its url.
        file.manager()->openImageInEdb(QString::number(file.key.userFileId), url);
        file.restoreFromPackage();
    });
const bool opensEdvFiles = FileOpeners::add(
    &CoursewareFileDetail::signalEdvFile, [](const ResolvedFile &file, const QString &content) {
        emit file.manager()->openEdv(file.id, file.name, content);
        file.restoreFromPackage();
    });
const bool opensEdtFiles = FileOpeners::add(&CoursewareFileDetail::signalEdtFile,
    [](const ResolvedFile &file, const QString &url) { emit file.manager()->openEdt(onWebServer(url)); });
const bool opensEdpxFiles = FileOpeners::add(
    &CoursewareFileDetail::signalEdpxFile, [](const ResolvedFile &file, const QString &url) {
        emit file.manager()->signalOpenEdpxByUrl(onWebServer(url));
    });

} // namespace

void SharingWidgetMgr::openImageInEdb(const QString &fileId, const QString &url)
{
    if (!m_authority)
        return;
    // Logged without its queries, so whatever they carry stays out of the log.
    qInfo() << fileId << withoutQueries(url);
    const auto model = Model::getInstance();
    if (model && !url.isEmpty())
        model->showImage(onWebServer(url));
}
