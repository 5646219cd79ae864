/*
 * Brings a board into the cloud, to a place that the user picks or over its own file, and lets the
 * editor go on with the file that results. m_upload describes the upload under way; the answers
 * read from it what they have to do. To a picked place the way leads from beginUpload() through a
 * dialog, writeAndUpload() and startUpload() to onSaveToCloudDiskSucess() or
 * onSaveToCloudDiskFailed(). Over the own file it leads from uploadLastSave() to
 * onEditFileOnline(). Success, failure and cancelling end in saveEnded(), which after a reported
 * success waits for addRecentOpen().
 */
#include "edbeditorpreview.h"

#include "boardfiletype.h"
#include "common/cloudfileoperation.h"
#include "common/cloudfolder.h"
#include "common/recentopen.h"
#include "common/replacedfile.h"
#include "common/textid.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "coursewaredownloader/downloadbutton.h"
#include "coursewarefiledetail/filedetail.h"
#include "kvolineedit.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoHomework/saveedbfilewithcheckrepeat.h>
#include <KvoPainter/kvoxpainter.h>
#include <KvoUtils/timelimiteddata.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/savetoclouddiskwidget.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QFile>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonObject>
#include <QtConcurrent>
#include <QTimer>

namespace {

using SaveDialog = SaveEdbFileWithCheckRepeat;

// Keeps the scheme and the host, so that another path can be put behind them.
QString serverOf(const QString &url)
{
    return QUrl(url).toString(QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
}

} // namespace

// --- Where to. An organisation's disk takes its new boards; whatever else is made of a board goes to the
// user's own.

bool EdbEditorPreview::savesToOrganisation() const
{
    return m_isNewBoard && m_fileKey.sourceKind == FileKey::OrganisationDisk;
}

int EdbEditorPreview::schoolId() const
{
    // Without preview parameters there is no school, which is 0 for the requests.
    return m_fileKey.previewParams ? m_fileKey.previewParams->sid : 0;
}

void EdbEditorPreview::setFolderId(quint64 folderId)
{
    // A board that was opened from an organisation's disk is saved to the user's own one, where
    // its folder's id has no meaning. It starts at the top then, as class files do.
    const bool isOnOtherDisk = m_fileKey.sourceKind == FileKey::OrganisationDisk && !savesToOrganisation();
    m_folderId = m_fileKey.isClassFile || isOnOtherDisk ? 0 : folderId;
    findFolder([] {});
}

// Asks the cloud for the folder's path, and goes on whatever it says.
void EdbEditorPreview::findFolder(const std::function<void()> &then)
{
    if (m_fileKey.isClassFile) {
        m_folderName = trId("ID_Files");
        // Queued, so that the caller has returned before it goes on, as with an answer from the
        // cloud. It is dropped if this window is deleted before.
        QMetaObject::invokeMethod(this, then, Qt::QueuedConnection);
        return;
    }

    const bool isOrganisations = savesToOrganisation();
    const QString disk
        = isOrganisations ? trId("ID_OrgCloudDisk_CompanyCloudDisk") : trId("ID_CloudDisk_CompanyCloudDisk");
    if (m_folderName.isEmpty())
        m_folderName = disk; // until it is known
    const auto onAnswer = [=, folderId = m_folderId](const QSharedPointer<ResponsePod> &response) {
        if (folderId != m_folderId)
            return; // the user has chosen another one meanwhile
        const bool isFound = response->isOk() && response->pareseErrorNo() == 1;
        qInfo("/%s : %s %d %d", isOrganisations ? CloudApi::OrganisationBreadcrumb : CloudApi::Breadcrumb,
            isFound ? "sucess" : "error", response->networkError(), response->pareseErrorNo());
        // A folder of the user's own that can't be found, also for want of a network, is replaced
        // by the top of his disk. An organisation's folder keeps its id, and only the name falls
        // back to the disk's.
        if (!isFound && !isOrganisations)
            m_folderId = 0;
        m_folderName = disk; // the first one is the disk itself
        const QJsonArray path = isFound ? response->getDataJsonArray() : QJsonArray();
        // For a path of the disk, "Maths" and "Unit 1", the user's own disk gives the disk's name
        // with "/Maths/Unit 1" behind it, and an organisation's gives "Unit 1" alone.
        for (int i = 1; i < path.size(); ++i) {
            const QString name = path.at(i).toObject().value(QLatin1String("folderName")).toString();
            m_folderName = isOrganisations ? name : m_folderName + QLatin1Char('/') + name;
        }
        then();
    };
    const auto guard = QSharedPointer<CommonPostParamPod>::create(0, this);
    if (isOrganisations)
        KvoHttpManager::requestOrgBreadcrumb(m_folderId, schoolId(), onAnswer, guard);
    else
        KvoHttpManager::requestBreadcrumb(m_folderId, onAnswer, guard);
}

// --- Into a place that the user picks

void EdbEditorPreview::beginUpload()
{
    ++m_saves;
    // Drops what was left of an earlier upload. The defaults are a new file on the user's own disk
    // that carries the board's changes.
    m_upload.emplace();
    showButtons();
}

void EdbEditorPreview::saveToCloud(int imageMode, bool saveAs)
{
    beginUpload();
    // The user doesn't wait long for a name.
    constexpr int MostMs = 1000;
    auto *patience = new QTimer(this);
    patience->setSingleShot(true);
    // The timer alone opens the dialog. As it fires once, the dialog comes once, whether the
    // answer or the end of the second is first.
    connect(patience, &QTimer::timeout, this, [=] { saveToCloudConfirm(imageMode, saveAs); });
    connect(patience, &QTimer::timeout, patience, &QObject::deleteLater);
    patience->start(MostMs);
    // An early answer makes the timer fire at once. A late one finds it stopped or deleted, and
    // does nothing but leave the folder's name for the next time.
    findFolder([patience = QPointer<QTimer>(patience)] {
        if (patience && patience->isActive())
            patience->start(0);
    });
}

void EdbEditorPreview::saveToCloudConfirm(int imageMode, bool saveAs)
{
    const bool isOrganisations = savesToOrganisation();
    // The suffix is added before it is cut off, so that a dot in the title survives: "Unit 1.2"
    // becomes "Unit 1.2.edb" and then "Unit 1.2" again, not "Unit 1".
    const QString name = QFileInfo(BoardCache::fileNameOf(m_fileName)).completeBaseName();
    const QString storedName = TimeLimitedData::instance()->GetData(name);

    auto *dialog = new SaveDialog(this, m_edbView->hasImage(), 1, saveAs, isOrganisations ? 2 : 1);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFromData(m_fileKey.isClassFile, m_fileKey.courseId, m_fileKey.sourceKind, schoolId());
    dialog->setOriginalFileName(storedName.isEmpty() ? name : storedName);
    dialog->setCloudDiskSaveFolderInfo(m_folderId, isOrganisations, schoolId(), m_folderName);
    dialog->setDefaultCompressLevel(SaveDialog::levelOf(imageMode));
    dialog->setTitleText(isOrganisations      ? trId("ID_SavetoOrgDrive")
            : m_fileKey.isClassFile && saveAs ? trId("ID_EdbEditorPreview_SaveAsToFiles")
            : m_fileKey.isClassFile           ? trId("ID_EdbEditorPreview_SaveToFiles")
            : saveAs                          ? trId("ID_EdbEditorPreview_SaveAsToCloudDisk")
                                              : trId("ID_SavetoDrive"));
    // The dialog can still be read here: WA_DeleteOnClose deletes it later, from the event loop.
    // open() below doesn't wait for it, so everything that follows hangs on these signals.
    connect(dialog, &QDialog::accepted, this, [=] { saveAsChosen(*dialog); });
    connect(dialog, &QDialog::finished, this, &QWidget::raise);
    connect(dialog, &QDialog::rejected, this, [this] { saveEnded(false); });
    dialog->open();
}

void EdbEditorPreview::saveAsChosen(const SaveDialog &dialog)
{
    const SaveDialog::FileType type = dialog.getCloudeSaveFileType();
    // Pictures and documents are painted on the current background. Only a board file has a level
    // of compression for its images.
    const BoardFileType file = type == SaveDialog::Picture ? BoardFileType::picture(backgroundColor())
        : type == SaveDialog::Document
        ? BoardFileType::document(backgroundColor())
        : BoardFileType::board(SaveDialog::imageModeOf(dialog.getImageCompressLevel()));
    // The next dialog starts from the folder that was chosen now.
    m_folderId = dialog.getCloudDiskSaveFolderId();
    m_folderName = dialog.getCloudDiskSaveFolderName();

    BoardUpload &upload = *m_upload;
    upload.name = dialog.getSaveFileName() + file.suffix;
    upload.folderId = m_folderId;
    upload.schoolId = savesToOrganisation() ? quint64(schoolId()) : 0;
    upload.isForClass = m_fileKey.isClassFile;
    if (dialog.getUploadAsType() == SaveDialog::Replacement) {
        upload.target = BoardUpload::OtherFile;
        upload.fileId = dialog.getCloudDiskSaveFildeId();
    }
    // Without the test for 0, a new board that is saved as a new file would count as its own
    // source, since both ids are 0 then.
    const bool isSource = m_fileId != 0 && upload.fileId == m_fileId;
    const bool isInCloud = m_fileKey.kind == FileKey::CloudFile || m_fileKey.kind == FileKey::SharedFile;
    // The user goes on in the file that was just named.
    upload.becomesSource = type == SaveDialog::Board && !isSource && isInCloud;
    // Changes are safe only in a board file, and only if that is the board's own file, the one
    // that it goes on as, or if the board has no other place to be saved to. A copy beside the
    // board's own file leaves its changes unsent.
    upload.carriesChanges = type == SaveDialog::Board
        && (isSource || upload.becomesSource || saveTarget() == SaveTarget::Dialog);

    QMap<QString, QVariant> values = originOf(m_fileKey);
    values.insert(QStringLiteral("file_name"), dialog.getSaveFileName());
    values.insert(QStringLiteral("file_type"),
        type == SaveDialog::Board ? QStringLiteral("Zembra板书") : QStringLiteral("Zembra文件"));
    writeAndUpload(file);
    trackUse(QStringLiteral("保存至云盘"), values);
}

void EdbEditorPreview::onSaveToCloudBtnClicked()
{
    beginUpload();
    // The window may be deleted while the user picks a folder, so no member is touched before this
    // is checked.
    const QPointer<EdbEditorPreview> self(this);
    const std::optional<CloudFolder> folder = pickCloudFolder(this, m_fileKey);
    if (!self)
        return;
    if (!folder) {
        saveEnded(false);
        return;
    }
    // The target stays NewFile and becomesSource stays false: this puts a copy there, and the
    // editor keeps its board.
    m_upload->name = BoardCache::fileNameOf(m_fileName);
    m_upload->folderId = folder->folderId;
    // Without an organisation's disk the folder is on the user's own, which a school id of 0
    // stands for.
    m_upload->schoolId = folder->orgDiskId == 0 ? 0 : folder->sid;
    m_upload->carriesChanges = saveTarget() == SaveTarget::Dialog;
    writeAndUpload(BoardFileType::board(0));
}

void EdbEditorPreview::writeAndUpload(const BoardFileType &type)
{
    m_upload->path = m_cache->outgoingFile(m_upload->name);
    // Only the written file can give the base and be sent. The revision is the one that the file
    // holds, so that changes made during the upload can be told from those that it brings.
    writeBoard(m_upload->path, type, [this](int revision) {
        m_upload->revision = revision;
        m_upload->base = baseOfFile(m_upload->path);
        startUpload();
    });
}

void EdbEditorPreview::startUpload()
{
    const BoardUpload &upload = *m_upload;
    m_saveToCloudWidget->setFromData(upload.isForClass, m_fileKey.courseId);
    m_saveToCloudWidget->setFromData(
        m_fileKey.sourceKind, m_fileKey.sourceId, schoolId(), upload.schoolId != 0, upload.schoolId);
    // Names the file that this one is made of. A board that has no id of its own yet gives that of
    // its key, and "0" means none.
    m_saveToCloudWidget->setOrigin({QString::number(m_fileId != 0 ? m_fileId : m_fileKey.userFileId)});
    // Replacing needs the id of the other file and keeps it. A new file is sent with the name that
    // it shall get.
    if (upload.target == BoardUpload::OtherFile)
        m_saveToCloudWidget->addUploadAsEditItem(upload.path, upload.fileId, upload.folderId);
    else
        m_saveToCloudWidget->addUploadItem(upload.path, upload.folderId,
            QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("00")), true, upload.name);
    m_saveToCloudWidget->show();
    m_saveToCloudWidget->raise();
}

void EdbEditorPreview::onSaveToCloudDiskSucess(qulonglong fileId)
{
    const BoardUpload upload = *m_upload;
    // There are three ways on. A board without an id takes over that of the new file. Board 7 that
    // was saved as a new file 9, and becomes it, goes on as 9. If 7 itself was replaced, it stays
    // 7 but may become the user's own. In other cases the upload was a copy, and the editor's file
    // stays as it is.
    const bool isNew = upload.becomesSource && m_fileId == 0;
    if (isNew)
        takeOver(fileId, upload.name);

    // Of the board as it was opened: it may go on as another file.
    QMap<QString, QVariant> values = originOf(m_fileKey);
    values.insert(QStringLiteral("file_type"), QStringLiteral("Zembra板书"));
    values.insert(QStringLiteral("file_id"), m_fileKey.sourceId);
    trackUse(isNew ? QStringLiteral("新建") : QStringLiteral("保存至云盘"), values);
    // Settled before goOnAs() or becomeOwn() below can change sourceKind.
    const bool isReported = (m_fileKind == FileKey::CloudFile || m_fileKind == FileKey::SharedFile)
        && m_fileKey.sourceKind != FileKey::ResourceCentre;

    if (upload.becomesSource && !isNew) {
        // Has to come before changesArrived(), which would delete the file at this path. After a
        // later save the path is kept, since that copy holds changes that the upload doesn't.
        if (!isSavedSince(upload))
            m_localCachePath.clear(); // its file stays: opening the former board again offers it
        goOnAs(fileId, upload.name);
        // Asks for m_fileId, so it has to follow goOnAs(), which sets the new one.
        requestSourcePath();
    } else if (!isNew && fileId == m_fileId) { // he may replace it
        becomeOwn();
    }
    changesArrived();
    // Compared after the switch above, so the new file's base is taken as well, but not that of a
    // mere copy. result() waits if the base isn't ready yet.
    if (fileId == m_fileId)
        m_base = upload.base.result();
    showBalloonTip(trId("ID_SaveSuccessfully"));

    if (!isReported) {
        emit ImSignalObject::instance()->signalRefreshCloudDisk();
        saveEnded(true);
        return;
    }
    // A key for the uploaded file itself, as the editor's own key may still name another.
    // addRecentOpen() also ends the save.
    FileKey uploaded(FileKey::CloudFile, fileId);
    uploaded.sourceKind = FileKey::OwnDisk;
    uploaded.previewParams = m_fileKey.previewParams;
    addRecentOpen(uploaded);
}

void EdbEditorPreview::onSaveToCloudDiskFailed()
{
    showBalloonTip(trId("ID_EdbEditorPreview_SaveFailed"));
    saveEnded(false);
}

// The board goes on as the file that it has become.
void EdbEditorPreview::takeOver(quint64 fileId, const QString &name)
{
    // The editor, its key and its downloader have to agree on the id before the signal tells
    // others of it.
    m_fileId = fileId;
    m_fileKey.userFileId = fileId;
    m_downloader->setFileKey(m_fileKey);
    showName(name);
    emit signalUploadCloudSucess(m_fileId, m_fileName);
}

// Another user's until now.
void EdbEditorPreview::becomeOwn()
{
    // Any other target means that the board has a place of its own already, and its key stays as
    // it is.
    if (saveTarget() != SaveTarget::Dialog)
        return;
    m_fileKey.kind = FileKey::CloudFile;
    // A class file, or one that went to a school's disk, keeps the source that it has.
    if (!m_fileKey.isClassFile && m_upload->schoolId == 0)
        m_fileKey.sourceKind = FileKey::OwnDisk;
    m_ownerUid = KvoEngine::CoreEngine::instance()->userId();
    m_fileKey.ownerUid = m_fileKey.fileOwnerUid = m_ownerUid;
    m_hasEditPermission = true;
    m_edbView->becomeOwn();
}

// The user has saved it under another name. Or somebody has deleted its file meanwhile, or saved another
// content.
void EdbEditorPreview::goOnAs(quint64 newFileId, const QString &name)
{
    // The new file is on the user's own disk. uploadLastSave() chooses its request by sourceKind,
    // and would otherwise send the next save to the organisation's.
    if (m_fileKey.sourceKind == FileKey::OrganisationDisk && m_upload->schoolId == 0)
        m_fileKey.sourceKind = FileKey::OwnDisk;
    becomeOwn();
    m_cache->takeUnsentBoard(newFileId, {}); // the next copy belongs to the new one
    if (m_download)
        m_download->forget();
    m_edbUrl = serverOf(m_edbUrl); // until the cloud has told the new address
    takeOver(newFileId, name);
}

// --- In place of the board's own file

void EdbEditorPreview::uploadLastSave(BoardUpload::Attention attention)
{
    m_upload.emplace();
    m_upload->attention = attention;
    m_upload->target = BoardUpload::Source;
    // Sends what was written last and not the board as it looks now, so the revision is that of
    // the save. Changes made since then stay marked as unsaved.
    m_upload->path = lastSave();
    m_upload->revision = m_savedRevision;
    showButtons();

    const QPointer<EdbEditorPreview> self(this);
    const auto onSaved = [self](int networkError, int errorNo, quint64 fileId, const QString &fileName,
                             const QString &errorString) {
        if (!self)
            return;
        // Another id means that the content went into a new file. The editor has to switch to it
        // before onEditFileOnline(), which asks for the address of m_fileId and reports m_fileKey.
        if (networkError == 0 && errorNo == 1 && fileId != self->m_fileId)
            self->goOnAs(fileId, fileName);
        self->onEditFileOnline({}, networkError, errorNo, errorString);
    };
    // The answer of the request names no file, so the id that was asked for is kept here.
    // orAsNewFile() stands between it and onSaved, and may come back with another one.
    const auto onAnswer
        = [fileId = m_fileId,
              answer = orAsNewFile(m_fileKey, m_base, BoardCache::fileNameOf(m_fileName), m_upload->path,
                  onSaved)](const QString &, int networkError, int errorNo, const QString &errorString) {
              answer(networkError, errorNo, fileId, errorString);
          };
    // Both take the same arguments, so one call below serves either disk.
    const auto request = m_fileKey.sourceKind == FileKey::OrganisationDisk
        ? &FileUploadManager::requestOrgEditFileOnline
        : &FileUploadManager::requestEditFileOnline;
    const quint64 folderId = m_fileKey.previewParams ? m_fileKey.previewParams->folderId : 0;
    // It opens the file at once, and reads it on another thread: the next save needn't wait, and may replace
    // it.
    QString taskId;
    (FileUploadManager::instance()->*request)(taskId, m_fileId, m_fileKey.courseId, m_upload->path,
        m_fileKey.sourceKind, folderId, quint64(schoolId()), onAnswer, m_base);
}

void EdbEditorPreview::onEditFileOnline(QString taskId, int networkError, int errorNo, QString errorString)
{
    qInfo() << "onEditFileOnline------------>" << taskId << networkError << errorNo << errorString;
    const bool isSaved = networkError == 0 && errorNo == 1;
    // The user isn't told of a failure that he didn't wait for. m_isUndecided isn't set, so
    // BoardLeaving still counts the changes as decided and sends them without a question.
    if (!isSaved && m_upload->attention == BoardUpload::Unseen) {
        saveEnded(true);
        return;
    }
    if (!isSaved) {
        showBalloonTip(m_fileKey.sourceKind == FileKey::OrganisationDisk
                ? trId("ID_EdbEditorPreview_SaveToOrgFailed")
                : trId("ID_EdbEditorPreview_SaveFailed"));
        // From now on BoardLeaving::asks() is true for these changes, and the user is asked before
        // another attempt when he closes the window.
        m_isUndecided = true;
        saveEnded(false);
        return;
    }

    changesArrived();
    if (m_download)
        m_download->forget();
    // A window that is about to close needs no new address.
    if (!m_closeAfterSave)
        requestSourcePath();
    addRecentOpen(m_fileKey);
}

// The cloud may keep the new content at another address.
void EdbEditorPreview::requestSourcePath()
{
    // The id is noted with the question, since the board may go on as another file before the
    // answer comes.
    const auto onAnswer = [this, fileId = m_fileId](const QSharedPointer<ResponsePod> &response) {
        KvoHttpResponseParser::parseRequestDownloadSoureceFile(
            response, [=](const QString &path, int networkError, int errorNo, const QString &errorString) {
                onSourceFilePathFinished(fileId, path, networkError, errorNo, errorString);
            });
    };
    KvoHttpManager::requestDownloadSoureceFile(
        m_fileId, 0, 0, false, 0, 0, onAnswer, QSharedPointer<CommonPostParamPod>::create(0, this));
}

void EdbEditorPreview::onSourceFilePathFinished(
    qulonglong fileId, QString url, int networkError, int errorNo, QString errorString)
{
    qInfo() << "onSourceFilePathFinished----------------------->" << errorNo << networkError << errorString
            << withoutQueries(url);
    // Without a usable answer for the current file the old address stays.
    if (fileId != m_fileId || networkError != 0 || errorNo != 1 || url.isEmpty())
        return;
    // The answer has only the path. The server comes from the former address, which is why
    // goOnAs() keeps that part of it.
    m_edbUrl = KvoBaseUtils::urlSplicing({serverOf(m_edbUrl), url});
    m_downloader->setFileUrl(m_edbUrl);
}

// --- What comes behind

bool EdbEditorPreview::isSavedSince(const BoardUpload &upload) const
{
    // Tells whether this computer holds more than the upload carried. With revision 5 sent and 6
    // saved it does; it is also assumed while m_saves counts another save beside this one.
    return m_savedRevision > upload.revision || m_saves > 1;
}

// The upload has brought what it carries.
void EdbEditorPreview::changesArrived()
{
    // A picture or a mere copy has made nothing safe, so marks and local files stay.
    if (!m_upload->carriesChanges)
        return;
    // Takes the revision that was sent, as the board may have changed during the upload.
    takeOffMark(m_upload->revision);
    // After a later save the local files hold changes that haven't arrived, and must not be
    // removed.
    if (m_hasUnuploadedChanges && !isSavedSince(*m_upload)) {
        m_hasUnuploadedChanges = false;
        // exchange() empties the member at once, so nobody here uses the path while another thread
        // removes its file.
        removeLater(std::exchange(m_localCachePath, {}));
        removeLater(std::exchange(m_localSaveFile, {}));
        if (m_fileId != 0)
            m_cache->takeUnsentBoard(m_fileId, {}); // the next copy is based on what has arrived
    }
    // Holds the cache and the id but not this window, which may close before it runs. It is queued
    // behind the removals, because noteArrival() looks for the copies that are left.
    QtConcurrent::run(m_writer.get(), [cache = m_cache, fileId = m_fileId] { cache->noteArrival(fileId); });
}

// A large file takes longer than a frame. What is written to its place afterwards stays.
void EdbEditorPreview::removeLater(const QString &path)
{
    if (!path.isEmpty())
        QtConcurrent::run(m_writer.get(), [path] { QFile::remove(path); });
}

void EdbEditorPreview::addRecentOpen(FileKey key)
{
    // The key is a copy, so the editor's own stays a class file.
    key.isClassFile = false;
    const quint64 permissions = key.previewParams ? key.previewParams->orgFileAuth : 0;
    // The save ends only when the report has been answered, so that the window isn't closed by
    // saveEnded() before that.
    reportRecentOpen(key, permissions, this, [this] { saveEnded(true); });
}

void EdbEditorPreview::showBalloonTip(const QString &text)
{
    auto *tip = new BalloonTipInRoom(this);
    // The window comes to the front again once the tip has gone.
    connect(tip, &BalloonTipInRoom::signalHide, this, &QWidget::raise);
    tip->setText(text, Qt::AutoText);
    tip->setTopmost();
    tip->show();
}
