// How quickly a change in a sheet is at the page of another member, against the bare way: a call of the page,
// a trip through the relay and a script in the other page. Run it in a release build: scripts/with-display
// build/release/bin/bench_sheets

#include <excel/excelshowwidget.h>
#include <excel/excelwebview.h>
#include <sharingwidgetmgr/classroom.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>

#include <cloud/cloudserver.h>
#include <KvoBase/kvosettings.h>
#include <KvoServerProxy/signallistener.h>
#include <KvoWidgets/kvowebbridge.h>
#include <mole/molename.h>
#include <shell/client.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QProcess>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int Changes = 300;
constexpr int StatusSize = 2000; // of a sheet in which a class has worked for a while
constexpr double Allowed = 1.3;
const QString FileId = QStringLiteral("1-7");
const QString Bare = MOLE::antCaveName(QStringLiteral("bare"));
const QString Reply = MOLE::antCaveName(QStringLiteral("reply"));

// Both pages tell of a status as soon as they have it.
constexpr char SheetPage[] = R"(<script>
    nativeBridge.signalSetHtmlStatus.connect(status => nativeBridge.onSendStatus('got ' + status.length));
    nativeBridge.loadHtmlFinished();
</script>)";
constexpr char BarePage[] = R"(<script>
    const apply = status => client.report('got ' + status.length);
    client.ready();
</script>)";

class PlainBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

public slots:
    void ready() { emit loaded(); }
    void report(const QString &status) { emit reported(status); }

signals:
    void loaded();
    void reported(const QString &status);
};

struct PlainView
{
    explicit PlainView(const QString &cloud)
        : bridge(new PlainBridge(&view, &view))
    {
        view.registerObject(bridge, QStringLiteral("client"));
        view.resize(ExcelShowWidget::OpeningSize);
        view.show();
        QEventLoop waiting;
        QObject::connect(bridge, &PlainBridge::loaded, &waiting, &QEventLoop::quit);
        view.load(QUrl(cloud + QStringLiteral("/bare")));
        waiting.exec();
    }

    KvoWebView view;
    PlainBridge *bridge;
};

ClassroomSession memberOf(const QString &room, bool leads)
{
    ClassroomSession session;
    session.room = room;
    session.userId = leads ? 7 : 8;
    session.role = leads ? ClassroomSession::Teacher : ClassroomSession::Student;
    return session;
}

void useCloud(const QString &address)
{
    for (const char *server : {"Server/Web", "Server/Api"})
        KvoSettings::instance()->setSetting(QLatin1String(server), address, false);
}

double median(std::vector<double> times)
{
    std::nth_element(times.begin(), times.begin() + long(times.size() / 2), times.end());
    return times[times.size() / 2];
}

template <class Step>
double milliseconds(Step step)
{
    QElapsedTimer timer;
    timer.start();
    step();
    return double(timer.nsecsElapsed()) / 1e6;
}

// The member who watches: answers as soon as his page has the status.
int follow(const QString &room, const QString &cloud)
{
    useCloud(cloud);
    Classroom classroom(QSize(1280, 900), memberOf(room, false));
    Model *model = Model::getInstance();
    const PlainView plain(cloud);
    const auto reply = [model] { model->requestAntMove(Reply, "x"); };
    QObject::connect(plain.bridge, &PlainBridge::reported, qApp, reply);
    const SignalListener<MoleAntMoveItem> bare(
        [&](const std::shared_ptr<MoleAntMoveItem> &item) {
            if (item->getBody()->name == Bare.toStdString())
                plain.bridge->runJavaScript(QStringLiteral("apply('%1')")
                                                .arg(QString::fromStdString(item->getBody()->datas.front())));
        },
        qApp);
    QObject::connect(model, &Model::pptSharingInform, qApp,
        [&, known = false](const QByteArray &data, qulonglong, const QString &id) mutable {
            if (data.isEmpty()) {
                QCoreApplication::quit();
                return;
            }
            auto *window = qobject_cast<ExcelShowWidget *>(classroom.manager->getSharingWidget(id));
            if (known || !window)
                return;
            known = true;
            QObject::connect(window->webView(), &ExcelWebview::ready, qApp, reply);
            QObject::connect(window->webView(), &ExcelWebview::statusChanged, qApp, reply);
        });
    reply();
    return QApplication::exec();
}

} // namespace

int main(int argc, char *argv[])
{
    Client::prepareApplication();
    const QApplication application(argc, argv);
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &) {});
    const QStringList arguments = QCoreApplication::arguments();
    if (arguments.value(1) == QLatin1String("--follow"))
        return follow(arguments.value(2), arguments.value(3));

    CloudServer cloud;
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = SheetPage;
    cloud.setAnswers(QStringLiteral("client/eda/h5excel/index.html"), {page});
    page.body = BarePage;
    cloud.setAnswers(QStringLiteral("bare"), {page});
    useCloud(cloud.address());
    const QString room = QStringLiteral("bench sheets %1").arg(QCoreApplication::applicationPid());
    Classroom classroom(QSize(1280, 900), memberOf(room, true));

    Model *model = Model::getInstance();
    QEventLoop waiting;
    const SignalListener<MoleAntMoveItem> replies(
        [&waiting](const std::shared_ptr<MoleAntMoveItem> &item) {
            if (item->getBody()->name == Reply.toStdString())
                waiting.quit();
        },
        qApp);
    QProcess follower;
    follower.setStandardErrorFile(QProcess::nullDevice());
    QObject::connect(&follower, &QProcess::errorOccurred, [] {
        std::fputs("The member that follows has gone.\n", stderr);
        std::exit(1);
    });
    follower.start(arguments.first(), {QStringLiteral("--follow"), room, cloud.address()});
    waiting.exec(); // its plain page is there

    const PlainView plain(cloud.address());
    QObject::connect(plain.bridge, &PlainBridge::reported, qApp,
        [model](const QString &status) { model->requestAntMove(Bare, status.toUtf8()); });
    classroom.manager->createExcelWidget(
        FileKey(), FileId, QStringLiteral("a.xlsx"), QStringLiteral("/a.xlsx"));
    auto *window = qobject_cast<ExcelShowWidget *>(classroom.manager->getSharingWidget(FileId));
    waiting.exec(); // the other member has the sheet
    while (!window->webView()->isReady())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);

    std::vector<double> bare, followed;
    for (int round = 0; round < Changes; ++round) {
        const QString status = QString::number(round).repeated(StatusSize).left(StatusSize + round);
        bare.push_back(milliseconds([&] {
            plain.bridge->runJavaScript(QStringLiteral("client.report('%1')").arg(status));
            waiting.exec();
        }));
        followed.push_back(milliseconds([&] {
            window->webView()->page()->runJavaScript(
                QStringLiteral("nativeBridge.onSendStatus('%1')").arg(status));
            waiting.exec();
        }));
    }
    window->onCloseTriggered();
    follower.waitForFinished();

    const double ratio = median(followed) / median(bare);
    const bool holds = ratio <= Allowed;
    std::printf("a change is at a student's page: %.2f ms; bare: %.2f ms; ratio %.2f; at most %.1f: %s\n",
        median(followed), median(bare), ratio, Allowed, holds ? "holds" : "FAILS");
    return holds ? 0 : 1;
}

#include "main.moc"
