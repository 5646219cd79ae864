// Online documents in an editor.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/onlinedoctoken.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "documentEditor/documenteditorwidget/documenteditorwidget.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "sharingwidgetmgr/windowfileid.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <LinkEngine/model.h>

#include <QJsonArray>
#include <QPushButton>

namespace {

const bool registered = WindowFactory::add(SharingWidget::DocumentEditor, {"edoc", WindowKind::ShowsItsName},
    [](const WindowFactory::Received &window) {
        return new DocumentEditorWidget(FileKey(), window.manager);
    });

const bool opensFiles = FileOpeners::add(&CoursewareFileDetail::signalDocumentFile,
    [](const ResolvedFile &file, const QJsonObject &document, const QString &path, qulonglong, qulonglong,
        int permission) {
        file.manager()->createDocumentEditorWidget(file.key, file.id, document, path, permission);
        file.restoreFromPackage();
    });

// Others have written there, and this class hasn't.
bool isOfOtherClass(const QJsonObject &document)
{
    const QPointer<Model> model = Model::getInstance();
    const QJsonArray writers = document.value(QStringLiteral("courseIds")).toArray();
    return model && !writers.isEmpty() && !writers.contains(QString::number(model->getCourseId()));
}

// Yes: this class sees what another one has written. No: it gets a copy without that. Students don't decide
// it: whose words those are, they needn't even know.
int askHowToOpen(QWidget *parent, const QString &fileId, const QString &name)
{
    if (!Model::getInstance()->teaches())
        return QMessageBox::No;
    if (parent->findChild<KvoMessageBox *>(fileId))
        return QMessageBox::NoButton; // a double click has opened it twice
    auto *box = ThemeMessageBox<0>::create(parent, trId("ID_Question"),
        trId("ID_documenteditor_OtherClass").arg(name), QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    box->setObjectName(fileId);
    box->button(QMessageBox::Yes)->setText(trId("ID_documenteditor_ShowAll"));
    box->button(QMessageBox::No)->setText(trId("ID_documenteditor_CopyForClass"));
    return box->exec();
}

// The one in which this class has written before, if there is one. Whoever opens it, it is the author's:
// all have it in one window. scope: goes with the class.
void openCopy(SharingWidgetMgr *manager, QObject *scope, const FileKey &source, const QString &name)
{
    const QPointer<Model> model = Model::getInstance();
    const quint64 uid = KvoEngine::CoreEngine::instance()->userId();
    const auto onCopied = [=](qulonglong userFileId, qulonglong fileId, const QString &fileKey,
                              const QString &path, int networkError, int errorNo, const QString &error) {
        if (networkError != 0 || errorNo != 1) {
            ThemeMessageBox<0>::warning(manager, trId("ID_Information"), error);
            return;
        }
        askOnlineDocPermission(scope, fileKey, [=](const QJsonObject &info, int permission) {
            FileKey key = source;
            key.userFileId = userFileId;
            key.sourceId = fileId;
            manager->createDocumentEditorWidget(key, windowFileId(key, uid, {}), info, path, permission);
        });
    };
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), uid}, {QStringLiteral("folderId"), QStringLiteral("0")},
            {QStringLiteral("docName"),
                QString(name + QLatin1Char(' ') + model->getCommandClassroomState()->getName(true))},
            {QStringLiteral("courseId"), model->getCourseId()},
            {QStringLiteral("copyOf"), source.userFileId}},
        [onCopied](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::parseOnlineDocCreate(response, onCopied);
        },
        QLatin1String(CloudApi::OnlineDocCreate), QSharedPointer<CommonPostParamPod>::create(0, scope),
        nullptr);
}

} // namespace

void SharingWidgetMgr::createDocumentEditorWidget(
    FileKey fileKey, QString fileId, QJsonObject dataObj, QString path, int errNo)
{
    if (!m_opener.canOpenNew(fileId))
        return;
    if (isOfOtherClass(dataObj)) {
        const QString name = dataObj.value(QStringLiteral("fileName")).toString();
        const QPointer<QObject> scope(m_classScope.get()); // the class may end meanwhile
        const int answer = askHowToOpen(this, fileId, name);
        if (scope && answer == QMessageBox::No)
            openCopy(this, scope, fileKey, name);
        if (!scope || answer != QMessageBox::Yes || !m_opener.canOpenNew(fileId)) // others may have opened it
            return;
    }

    auto *window = new DocumentEditorWidget(fileKey, this);
    m_opener.bindSharingWidgetSignal(window);
    if (m_opener.openNewWindow(window,
            {DocumentEditorWidget::OpeningSize, NewWindow::MinimumSize | NewWindow::FirstStatus},
            [&](const QRect &area) { window->createDocumentEditor(fileId, errNo, dataObj, path, area); }))
        window->setFocus();
}

void SharingWidgetMgr::openEmptyDocumentEditor()
{
    createDocumentEditorWidgetAsTool();
}

// The window gets the id that the cloud gives the document, and its name says when it was made.
void SharingWidgetMgr::createDocumentEditorWidgetAsTool()
{
    auto *engine = KvoEngine::CoreEngine::instance();
    const QString fileId = QStringLiteral("%1-%2").arg(engine->timestamp()).arg(engine->userId());
    if (!m_opener.canOpenNew(fileId))
        return;

    auto *window = new DocumentEditorWidget(FileKey(), this);
    m_opener.bindSharingWidgetSignal(window);
    if (m_opener.openNewWindow(window, {DocumentEditorWidget::ToolSize, NewWindow::MinimumSize},
            [&](const QRect &area) { window->createDocumentEditorAsTool(fileId, area); }))
        window->setFocus();
}
