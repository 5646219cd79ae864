/*
 * Takes a request for a file from the first checks to the point where its type is known and an
 * opener can show it. openCloudFile refuses or drops what may not open, openChecked marks the
 * window as limited, and resolverFor makes a resolver, records it and connects it through
 * initConverter. The record lasts until somebody takes it or the resolver is destroyed, and
 * meanwhile counts as a window to come. stopResolving ends all this at once, before another class
 * begins.
 */
#include "openingfiles.h"

#include "cloudfilerequest.h"
#include "common/filetypes.h"
#include "common/textid.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "fileopeners.h"
#include "sharingwidgetmgr.h"
#include "windowfileid.h"

#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>

#include <QTimer>

#include <algorithm>

namespace {

constexpr int EdtPauseMs = 2000;

// The id depends on the user and the form as well as on the key, so compare ids only when they
// were made with the same form.
QString idOfItsWindow(const FileKey &key, const WindowIdForm &form = {})
{
    return windowFileId(key, KvoEngine::CoreEngine::instance()->userId(), form);
}

// Pages for the whole class are the teacher's, and not for group work.
bool mayOpenClassPage()
{
    const auto model = Model::getInstance();
    // Without a model there is no class to protect, and the page may open.
    return !model || (model->getGroupId(0) == 0 && model->isTeacher(0));
}

} // namespace

OpeningFiles::OpeningFiles(SharingWidgetMgr *manager, WindowOpener &opener)
    : m_manager(manager)
    , m_opener(opener)
{ }

// Each becomes a key, passes its checks and is handed to a resolver of its own.
void OpeningFiles::openCloudFile(const CloudFileRequest &file, QWidget *parent)
{
    if (file.hasSuffix("edx") && !mayOpenClassPage()) {
        m_manager->showTips(trId("ID_The_FileNotSupport"), parent);
        return;
    }

    const auto model = Model::getInstance();
    const FileKey key = file.toKey(model ? model->getClassroomId() : 0, parent);
    const bool isEdt = file.hasSuffix("edt");
    // A second click within the pause is dropped without a message. The id goes into the set only
    // after openChecked, so a request refused by the checks below doesn't block the next try.
    if (isEdt && m_openingEdtFiles.contains(key.userFileId))
        return;
    if (file.isForExtendedScreen() && !FileTypes::fitsExtendedScreen(file.fileName)) {
        emit m_manager->extendFileNoSupport(trId("ID_Exten_CanNot_AddFile"));
        return;
    }
    if (m_opener.checkExist(QString::number(file.fileId), false))
        return;
    // A file that is open comes forward, however many others are.
    const QString windowId = idOfItsWindow(key);
    // A file that is still being resolved counts as open, so asking again for it isn't stopped by
    // the limit. For the extended screen this is never so, and the limit is checked each time.
    const bool isOpen
        = !file.isForExtendedScreen() && (m_manager->getSharingWidget(windowId) || isOnItsWay(windowId));
    if (!isOpen && !m_opener.checkCanOpenFile(file.fileName))
        return;

    openChecked(key, file.fileName, 1);
    if (isEdt) {
        m_openingEdtFiles.insert(key.userFileId);
        QTimer::singleShot(
            EdtPauseMs, m_manager, [this, id = key.userFileId] { m_openingEdtFiles.remove(id); });
    }
}

void OpeningFiles::openChecked(
    const FileKey &key, const QString &fileName, int mode, const QString &waitingId)
{
    // The mark is set before the resolver starts, so it is there however soon the answer comes. It
    // stays when the file has opened, until stopResolving clears the set.
    m_limited.insert(idOfItsWindow(key));
    resolverFor(key, fileName, waitingId)->openFile(key, mode);
}

CoursewareFileDetail *OpeningFiles::resolverFor(
    const FileKey &key, const QString &fileName, const QString &waitingId)
{
    auto *detail = new CoursewareFileDetail(m_manager, true, {});
    initConverter(detail, key, fileName, false, false, false);
    const bool takesWindow = !key.isExpansionScreen && FileTypes::takesWindow(fileName);
    // This id is made with the default form, while initConverter makes its own from three flags,
    // all false here. The two must agree, or isOnItsWay would look for another window than the one
    // that opens.
    m_files.insert(detail, {idOfItsWindow(key), takesWindow, waitingId});
    // The pointer serves as a key and is not followed, since the resolver is already being
    // destroyed. If the entry was taken before, this does nothing.
    QObject::connect(detail, &QObject::destroyed, m_manager, [this, detail] { take(detail); });
    return detail;
}

void OpeningFiles::initConverter(CoursewareFileDetail *detail, const FileKey &fileKey,
    const QString &fileName, bool homework, bool dragged, bool notSharedOverMessages)
{
    const QString fileId = idOfItsWindow(fileKey, {homework, dragged, notSharedOverMessages});

    QObject::connect(
        detail, &CoursewareFileDetail::signalFileError, m_manager, &SharingWidgetMgr::onFileError);
    QObject::connect(
        detail, &CoursewareFileDetail::signalNotSupport, m_manager, &SharingWidgetMgr::onFileNotSupport);
    // After an error the resolver has no more to do. deleteLater lets the other receivers of the
    // same signal finish first.
    QObject::connect(detail, &CoursewareFileDetail::signalFileError, detail, &QObject::deleteLater);
    QObject::connect(detail, &CoursewareFileDetail::signalNotSupport, detail, &QObject::deleteLater);
    QObject::connect(detail, &CoursewareFileDetail::signalSupport, m_manager,
        [this](const FileKey &, const QString &fileType) { onFileSupported(fileType); });

    FileOpeners::connectAll(detail, {m_opener, fileKey, fileId, fileName});
}

void OpeningFiles::onFileSupported(const QString &fileType)
{
    static const QStringList withoutWindow = {"kvo-edb", "kvo-image", "kvo-edt"};

    emit m_manager->hideCloudDisk();
    if (!withoutWindow.contains(fileType))
        m_opener.showAll();
}

void OpeningFiles::stopResolving()
{
    m_limited.clear();
    const auto resolvers
        = m_manager->findChildren<CoursewareFileDetail *>(QString(), Qt::FindDirectChildrenOnly);
    for (CoursewareFileDetail *resolver : resolvers) {
        // The record is taken by hand because the next line also cuts the destroyed handler that
        // would have removed it. With the manager disconnected, a late error or type no longer
        // reaches it.
        take(resolver);
        resolver->disconnect(m_manager);
        resolver->deleteLater();
    }
}

// --- Those on their way

bool OpeningFiles::isWaitedFor(const QString &waitingId) const
{
    // Ask with an id that isn't empty: the empty one matches files that the members don't list.
    return std::any_of(
        m_files.begin(), m_files.end(), [&](const File &file) { return file.waitingId == waitingId; });
}

bool OpeningFiles::isOnItsWay(const QString &windowId) const
{
    return std::any_of(m_files.begin(), m_files.end(),
        [&](const File &file) { return file.takesWindow && file.windowId == windowId; });
}

int OpeningFiles::newWindows(const WindowStack &open) const
{
    QSet<QString> ids; // somebody may have clicked twice
    for (const File &file : m_files) {
        // Files on their way to A, A and B, with B already open, make one new window: B is passed
        // over, and the set keeps A once.
        if (file.takesWindow && !open.find(file.windowId))
            ids.insert(file.windowId);
    }
    return ids.size();
}
