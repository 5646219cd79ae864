// How quickly a change in a sheet is at the page of another member, against the bare way: a call of the page,
// a trip through the relay and a script in the other page. Run it in a release build: scripts/with-display
// build/release/bin/bench_sheets

#include <excel/excelshowwidget.h>
#include <excel/excelwebview.h>
#include <sharingwidgetmgr/classroom.h>
#include <support/plainpage.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>

#include <QApplication>

namespace {

constexpr int Changes = 300;
constexpr int StatusSize = 2000; // of a sheet in which a class has worked for a while
const QString FileId = QStringLiteral("1-7");

// Both pages tell of a status as soon as they have it.
constexpr char SheetPage[] = R"(<script>
    nativeBridge.signalSetHtmlStatus.connect(status => client.report('got ' + status.length));
    nativeBridge.loadHtmlFinished();
</script>)";
constexpr char BarePage[] = R"(<script>
    const apply = status => client.report('got ' + status.length);
    client.ready();
</script>)";

PlainPage barePage(const QString &cloud)
{
    return {cloud + QStringLiteral("/bare"), ExcelShowWidget::OpeningSize, ExcelShowWidget::OpeningSize};
}

// The member who watches: answers as soon as his page has the status.
int follow(const QString &room, const QString &cloud)
{
    useCloud(cloud);
    Classroom classroom(QSize(1280, 900), memberOf(room, false));
    const PlainPage plain = barePage(cloud);
    const auto bare = applyBare(plain);
    followWindow<ExcelShowWidget>(classroom.manager, [](const ExcelShowWidget *window) {
        replyToReports(window->webView());
        QObject::connect(window->webView(), &ExcelWebview::ready, qApp, &reply);
    });
    reply();
    return QApplication::exec();
}

int lead(const QString &room)
{
    CloudServer cloud;
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = SheetPage;
    cloud.setAnswers(QStringLiteral("client/eda/h5excel/index.html"), {page});
    page.body = BarePage;
    cloud.setAnswers(QStringLiteral("bare"), {page});
    useCloud(cloud.address());
    Classroom classroom(QSize(1280, 900), memberOf(room, true));

    Follower follower({room, cloud.address()});
    follower.waitForReply(); // its plain page is there
    const PlainPage plain = barePage(cloud.address());
    QObject::connect(
        plain.bridge, &PlainBridge::reported, qApp, [](const QString &status) { sendBare(status.toUtf8()); });
    classroom.manager->createExcelWidget(
        FileKey(), FileId, QStringLiteral("a.xlsx"), QStringLiteral("/a.xlsx"));
    auto *window = qobject_cast<ExcelShowWidget *>(classroom.manager->getSharingWidget(FileId));
    follower.waitForReply(); // the other member has the sheet
    while (!window->webView()->isReady())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);

    std::vector<double> bare, followed;
    for (int round = 0; round < Changes; ++round) {
        const QString status = QString::number(round).repeated(StatusSize).left(StatusSize + round);
        bare.push_back(milliseconds([&] {
            plain.bridge->runJavaScript(QStringLiteral("client.report('%1')").arg(status));
            follower.waitForReply();
        }));
        followed.push_back(milliseconds([&] {
            window->webView()->page()->runJavaScript(
                QStringLiteral("nativeBridge.onSendStatus('%1')").arg(status));
            follower.waitForReply();
        }));
    }
    window->onCloseTriggered();
    return compare("a change is at a student's page", median(followed), median(bare)) ? 0 : 1;
}

} // namespace

int main(int argc, char *argv[])
{
    return runTwoMembers(argc, argv, follow, lead);
}
