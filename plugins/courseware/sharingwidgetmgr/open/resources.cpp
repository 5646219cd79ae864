// Resources of exams, and test papers.

#include "LMS/resourcesharewindow.h"
#include "sharingwidgetmgr/newwindow.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoUtils/bizutils.h>

#include <QJsonDocument>

namespace {

// What its page asks for opens in the class.
template <class Window>
Window *newWindow(SharingWidgetMgr *manager)
{
    auto *window = new Window(manager);
    QObject::connect(window, &ResourceShareWindow::signalOpenExamImageEditor, manager,
        &SharingWidgetMgr::onOpenExamImageEditorOld);
    QObject::connect(window, &ResourceShareWindow::signalOpenUrlInClassroom, manager,
        &SharingWidgetMgr::onOpenUrlByWebShare);
    return window;
}

template <class Window>
SharingWidget *received(const WindowFactory::Received &window)
{
    return newWindow<Window>(window.manager);
}

const bool registeredResource = WindowFactory::add(
    SharingWidget::ExamResource, {"test", WindowKind::ShowsItsName}, received<ExamResourceShareWidget>);
const bool registeredPaper = WindowFactory::add(SharingWidget::TestPaperResource,
    {"exam", WindowKind::ShowsItsName}, received<TestPaperResourceShareWidget>);

// In place of the one that is open.
template <class Window>
void openResource(WindowOpener &opener, QLatin1String fileId, const QString &name, const QString &url)
{
    if (!opener.hasAuthority())
        return;
    SharingWidget *before = opener.manager()->getSharingWidget(fileId);
    if (before && before->isNoticeExamImageEditor(false))
        return; // somebody writes on its pictures
    opener.openInPlaceOf(fileId, [=, &opener] {
        Window *window = newWindow<Window>(opener.manager());
        opener.openNewWindow(window,
            {BizUtils::getInRoomCloudDiskShiTiShiJuanInitialSize(), NewWindow::MinimumSize},
            [&](const QRect &area) { window->openAsOwner(name, url, area); });
    });
}

} // namespace

void SharingWidgetMgr::openTestResourceShare(TestResourceType type, QString request)
{
    const QJsonObject resource = QJsonDocument::fromJson(request.toUtf8()).object();
    const auto text = [&resource](const char *key) { return resource.value(QLatin1String(key)).toString(); };
    const bool isQuestion = text("type") == QLatin1String("question") || type == ExamResource;
    const bool isPaper = text("type") == QLatin1String("paper") || type == TestPaper;
    if (!m_opener.canOpenInSingleRoom(isQuestion ? WindowIds::ExamResource : WindowIds::TestPaper)
        || resource.isEmpty())
        return;
    if (isQuestion)
        createExamResourceShareWidgetAsTool(text("title"), text("link"));
    else if (isPaper)
        createTestPaperResourceShareWidgetAsTool(text("title"), text("link"));
}

void SharingWidgetMgr::createExamResourceShareWidgetAsTool(QString name, QString url, QSize /*size*/)
{
    openResource<ExamResourceShareWidget>(m_opener, WindowIds::ExamResource, name, url);
}

void SharingWidgetMgr::createTestPaperResourceShareWidgetAsTool(QString name, QString url, QSize /*size*/)
{
    openResource<TestPaperResourceShareWidget>(m_opener, WindowIds::TestPaper, name, url);
}
