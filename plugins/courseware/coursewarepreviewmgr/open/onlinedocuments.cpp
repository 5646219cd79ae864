// Online documents, which several people write together.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/onlinedoctoken.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "coursewarepreviewwidget/previewbuttons.h"
#include "documentEditor/documenteditorform.h"

#include <ExtensionHost/extension.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>

#include <QDebug>
#include <QElapsedTimer>

namespace {

// Opens online documents in a preview window and reports each opening to the usage statistics. The
// manager first completes the stored request with name and course mark, then has the window build
// the editor form from the permission object. The form's signals are connected before its page
// address and token are set, which comes last. Renames and requests for earlier versions come back
// from the form to the window, which hands the latter to the manager.
QString placeOf(const FileKey &key)
{
    // The class mark is tested first, so a class file of kind CloudFile counts as a class file and
    // not as one of the cloud disk. Kinds not named here end up as IM.
    if (key.isClassFile || key.kind == FileKey::JsonVideo)
        return QStringLiteral("班级文件");
    if (key.kind == FileKey::CloudFile)
        return QStringLiteral("云盘");
    return key.kind == FileKey::HomeworkFile ? QStringLiteral("作业") : QStringLiteral("IM");
}

void trackOpened(const FileKey &key, quint64 authorUid, qint64 seconds, const QString &fileName)
{
    // Whoever is not the author is reported as a collaborator, even with the right to read only.
    const bool isAuthor = authorUid == KvoEngine::CoreEngine::instance()->userId();
    QMap<QString, QVariant> event{
        {QStringLiteral("operation_type"), QStringLiteral("打开")},
        {QStringLiteral("event_duration"), uint(qMax<qint64>(1, seconds))},
        {QStringLiteral("file_id"), key.userFileId},
        {QStringLiteral("entry_mode"), placeOf(key)},
        {QStringLiteral("user_type"), isAuthor ? QStringLiteral("创建者") : QStringLiteral("协作者")},
    };
    KvoTrack::instance()->setCloudFileOpParams(event);
    KvoTrack::instance()->track(QStringLiteral("UseCDocuments"), event);
    qInfo() << "KvoTrack UseCDocuments IM:" << key.userFileId << seconds << authorUid << key.kind
            << key.isClassFile << fileName;
}

} // namespace

void CoursewarePreviewMgr::openDocumentFile(
    FileKey fileKey, QJsonObject obj, QString path, qulonglong sourceId, qulonglong authorUid, int permission)
{
    // Measures how long opening takes, up to the window being shown, not how long the document is
    // read.
    QElapsedTimer clock;
    clock.start();

    // This is a copy; the changes below reach the stored request only through the insert.
    PreviewRequest request = m_previewRequests.value(fileKey);
    const QString name = obj.value(QStringLiteral("fileName")).toString();
    if (!name.isEmpty()) // who may not open it learns no name
        request.fileName = name + QStringLiteral(".edoc");
    // Homework counts as a course file whatever the object says. Going through QVariant accepts 1,
    // "1" and true alike, and a missing field gives 0.
    request.isCourseFile = fileKey.kind == FileKey::HomeworkFile
        || obj.value(QStringLiteral("isCourseFile")).toVariant().toInt() != 0;
    m_previewRequests.insert(fileKey, request);

    auto *window = createPreviewWidget(fileKey);
    // Set before the form is built, so the window already knows path, author and source while
    // creating it.
    window->setShareInfo(path, authorUid, sourceId);
    window->setContentWidget(window->createDocumentEditorForm(obj, path, permission));
    showPreviewCentered(window);
    trackOpened(fileKey, authorUid, clock.elapsed() / 1000, request.fileName);
}

QWidget *CoursewarePreviewWidget::createDocumentEditorForm(
    QJsonObject permissionInfo, QString path, int permission)
{
    m_fileTypeName = QStringLiteral("协作文档");
    m_suffix = QStringLiteral("edoc");
    // Applies the window's own value again now that the suffix is edoc. PreviewButtons below reads
    // the same two members, so the suffix has to be set before both.
    setCanShare(m_canShare);
    setDownloadButtonVisible(false);
    // A missing or different permission text means no right to write.
    const bool mayWrite
        = permissionInfo.value(QStringLiteral("permission")).toString() == QLatin1String("write");
    const bool hasRights = m_fileKey.comesFrom(FileKey::OrganisationDisk); // which say so themselves
    const PreviewButtons buttons(m_fileKey, m_suffix, m_canShare);
    // A reader of an ordinary document gets no print button even if buttons.print is true; on an
    // organisation's disk buttons.print decides alone.
    setPrintButtonVisible((mayWrite || hasRights) && buttons.print);
    resizeWithinScreen({1200, 800});

    auto *form = new DocumentEditorForm(this);
    m_form.isLoaded = [form] { return form->isHtmlReady(); };
    m_form.totalPage = [form] { return form->totalPage(); };
    // Connected before setFileLocation, so that nothing the page reports while loading is missed.
    followDocument(form);
    if (hasRights && !buttons.download) // one right is for both: to download and to edit
        form->setOnlyReads();

    const QUrl page(KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->epptHost(), path}));
    form->setFileLocation(page, onlineDocToken(permissionInfo, permission, page));
    return form;
}

// Its page renames it, and offers earlier versions.
void CoursewarePreviewWidget::followDocument(DocumentEditorForm *form)
{
    // The new name goes to the window only; the stored request is not touched here.
    connect(form, &DocumentEditorForm::signalUpdateOnlineDocName, this,
        [this](const QString &docName) { setFileName(docName); });
    connect(form, &DocumentEditorForm::signalOnlineDocOpenHistoryFile, this,
        &CoursewarePreviewWidget::onlineDocOpenHistoryFile);
    form->setUserFileId(m_fileKey.userFileId);
}

void CoursewarePreviewWidget::onlineDocOpenHistoryFile(const QString &fileInfo)
{
    qInfo() << "fileInfo:----" << fileInfo;
    // Without a registered manager the request ends with the log line.
    if (auto *manager = Extension::instance()->getObject<ICoursewareMgr>())
        manager->openHistoryFile(fileInfo, 0, this);
}
