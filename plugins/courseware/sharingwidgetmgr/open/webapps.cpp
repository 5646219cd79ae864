// Web applications, edu pages and the study room.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/thememessagebox.h"
#include "common/windowids.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"
#include "webapps/edawidget.h"
#include "webapps/edurlwidget.h"
#include "webapps/studyroomwidget.h"
#include "webapps/webappcatalogue.h"

#include <KvoBase/webproxyerror.h>
#include <KvoUtils/kvoutils.h>

#include <QJsonDocument>

namespace {

// The catalogue is built on the first call, not while the program loads. The openers registered
// below at load time can therefore name it without depending on the order in which static objects
// are made.
WebAppCatalogue &webApps()
{
    static WebAppCatalogue apps;
    return apps;
}

// All the pages here open through the manager's createCoursewareWidget, which still asks whether a
// new window may open. Web apps have no file of their own and leave fileUrl empty; games pass
// theirs.
void openPage(const ResolvedFile &file, const WebAppCatalogue::Page &page, const QString &fileUrl = {})
{
    file.manager()->createCoursewareWidget(file.key, file.id, file.name, page.url, fileUrl, page.windowsize);
}

// All that shared pages open have one window, which is called what it shows.
void openForSharedPage(ResolvedFile file, const WebAppCatalogue::Page &page)
{
    // The file is taken by value, so the new name stays in this copy, which the lambda below
    // copies again for a later call.
    if (!page.name.isEmpty())
        file.name = page.name;
    // With page A in the shared window, a request for page B goes through openInPlaceOf, and
    // openPage runs from its callback. A second request for A, or one with no such window open,
    // goes straight to openPage. The cast gives null for a window of another type, which counts as
    // none.
    const auto *open = qobject_cast<EdaWidget *>(file.manager()->getSharingWidget(file.id));
    if (open && open->appUrl() != page.url)
        file.opener.openInPlaceOf(file.id, [=] { openPage(file, page); });
    else
        openPage(file, page);
}

void openWebApp(
    const ResolvedFile &file, const QString &edaId, const QString &checkSum, const QString &edaIdV2)
{
    QObject *scope = file.opener.classScope();
    // The callback holds copies of the file and both ids, so it doesn't rely on the caller's
    // references. The scope is held by a QPointer, which turns null when the object is destroyed.
    checkWebAppIsLegal(
        scope, file.key.ownerUid, edaId, checkSum, [=, scope = QPointer<QObject>(scope)](bool legal) {
            if (legal) {
                const WebAppCatalogue::Page page = webApps().page(edaId, edaIdV2);
                file.id == WindowIds::WebApp ? openForSharedPage(file, page) : openPage(file, page);
            } else {
                constexpr int NotAllowed = 105;
                ThemeMessageBox<0>::warning(file.manager(),
                    KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
                    WebProxyError::convertGeneralError(0, NotAllowed));
                // The scope may have gone while the warning was shown. Nothing more is done with
                // the file then.
                if (!scope)
                    return;
            }
            file.restoreFromPackage();
        });
}

// These constants exist for their initialisers: each registers, at load time, what is to happen on
// one signal of CoursewareFileDetail. The parameters after the file have to match those of the
// signal.
const bool opensApps = FileOpeners::add(&CoursewareFileDetail::signalEdaFile, openWebApp);
const bool opensGames = FileOpeners::add(&CoursewareFileDetail::signalSgfFile,
    [](const ResolvedFile &file, const QString &confType, const QString &type, const QString &fileUrl) {
        const WebAppCatalogue::Page page = webApps().pageForType(confType, type);
        // An empty address means that there is nothing to show for this type, so no window opens
        // and restoreFromPackage is left out as well.
        if (page.url.isEmpty())
            return;
        openPage(file, page, fileUrl);
        file.restoreFromPackage();
    });
const bool opensEduPages = FileOpeners::add(
    &CoursewareFileDetail::signalEdurlFile, [](const ResolvedFile &file, const QString &content) {
        file.manager()->createEdurlWidget(file.key, file.id, file.name, content);
        file.restoreFromPackage();
    });

} // namespace

void SharingWidgetMgr::createCoursewareWidget(
    FileKey fileKey, QString fileId, QString filename, QString appUrl, QString fileUrl, QString sizeString)
{
    // This is asked before the window is made, so that a refusal leaves no unused child of the
    // manager behind.
    if (!m_opener.canOpenNew(fileId))
        return;

    auto *window = new EdaWidget(fileKey, this);
    // The lambda refers to the arguments and the local pointer of this call. It is good only while
    // openNewWindow runs and must not be kept for later.
    m_opener.openNewWindow(
        window, {QSize(), NewWindow::Courseware | NewWindow::AtCursor}, [&](const QRect &area) {
            window->openCourseware(fileId, filename, area, appUrl, fileUrl, sizeString, true);
        });
}

void SharingWidgetMgr::createEdurlWidget(FileKey fileKey, QString fileId, QString filename, QString content)
{
    qInfo() << "createEdurlWidget" << m_authority;
    if (!m_opener.canOpenNew(fileId))
        return;

    auto *window = new EdurlWidget(fileKey, this);
    m_opener.bindSharingWidgetSignal(window);
    m_opener.openNewWindow(window, {QSize(), NewWindow::DragTip | NewWindow::FirstStatus},
        [&](const QRect &area) { window->createEdurl(fileId, filename, area, content); });
}

void SharingWidgetMgr::openStudyRoomWidget()
{
    // The study room has one fixed id, unlike files, whose ids come with them. If no more windows
    // may open, the second check isn't reached.
    if (!m_opener.checkCanOpenMore({StudyRoomWidget::FileId})
        || !m_opener.canOpenNew(StudyRoomWidget::FileId))
        return;

    auto *window = new StudyRoomWidget(this);
    m_opener.openNewWindow(window, {StudyRoomWidget::OpeningSize, NewWindow::Tool},
        [&](const QRect &area) { window->open(area); });
}

void SharingWidgetMgr::openEdaByWebShare(const QString &content)
{
    QJsonParseError error;
    const QJsonDocument document = QJsonDocument::fromJson(content.toUtf8(), &error);
    if (error.error != QJsonParseError::NoError) {
        qWarning() << "Failed to parse EDA content:" << error.errorString();
        return;
    }
    // Valid JSON can still be an array such as [1], which has no keys to read.
    if (!document.isObject()) {
        qWarning() << "EDA content is not a valid JSON object";
        return;
    }

    constexpr quint64 WebAppsOwner = 1000001;
    const QJsonObject app = document.object();
    // A key that is absent or isn't a string gives an empty string. With
    // {"edaid":"a","checksum":"c"} the third id is empty, and the check in openWebApp still gets
    // "a" and "c".
    openEda(FileKey(FileKey::CloudFile, 0, WebAppsOwner), app.value(QStringLiteral("edaid")).toString(),
        app.value(QStringLiteral("checksum")).toString(), app.value(QStringLiteral("edaid_v2")).toString());
}

void SharingWidgetMgr::openEda(
    const FileKey &key, const QString &edaId, const QString &checkSum, const QString &edaIdV2)
{
    // The shared id stands in for the name too, until openForSharedPage puts the page's own name
    // there. This id is also what makes openWebApp choose the shared window.
    openWebApp({m_opener, key, WindowIds::WebApp, WindowIds::WebApp}, edaId, checkSum, edaIdV2);
}
