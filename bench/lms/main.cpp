// How quickly a student has his own page of an activity, or the teacher's as a picture, once a page reports
// that it is time for it: against a browser that shows the page, and live pictures that somebody begins to
// watch. Run it in a release build: scripts/with-display build/release/bin/bench_lms

#include <LMS/activitystatus.h>
#include <LMS/studyactivitysharewidget/studyactivitysharewidget.h>
#include <sharingwidgetmgr/classroom.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoCommon/imbasebridge.h>
#include <KvoHomework/activitypod.h>
#include <KvoHomework/lmsbridge.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/screensharecapture.h>
#include <KvoWidgets/screensharereceiver.h>

#include <QApplication>

#include <cstdio>

namespace {

constexpr int Rounds = 7;
constexpr QSize PageSize(800, 450);
constexpr ushort PlainStream = 99;
constexpr int RestMs
    = 1100; // a sender makes one complete picture a second, and a new page still paints itself

// The page without a window of the class around it.
class PlainPage final
{
public:
    PlainPage()
    {
        auto *bridge = new LMSBridge(QString(), QStringLiteral("1"), &view, &view);
        bridge->setGetActivitiesStatusFunc([] { return ActivityStatus{1, 1, 1, {}, 0}.toJson(); });
        bridge->setGetOnlineTeacherLikePersonFunc(
            [] { return QStringLiteral(R"({"teacherLikePersons": []})"); });
        view.registerObject(bridge, QStringLiteral("lmsWidget"));
        view.registerObject(new LMSBridge(QString(), QString(), &view, &view), QStringLiteral("myHomework"));
        view.registerObject(new LMSBridge(QString(), QString(), &view, &view), QStringLiteral("myExam"));
        view.registerObject(new ImBaseBridge(&view, &view), QStringLiteral("ImMainPageWidget"));
        view.resize(PageSize);
        view.show();
        view.load(QUrl(
            KvoEngine::CoreEngine::instance()->webHost() + QStringLiteral("/client/lmsbleach/lms-room/")));
    }

    KvoWebView view;
};

void waitFor(const KvoWebView &view)
{
    QEventLoop waiting;
    QObject::connect(view.webPage(), &QCefWebPage::loadFinished, &waiting, &QEventLoop::quit);
    if (!view.isLoadFinish())
        waiting.exec();
}

void replyWhenLoaded(const KvoWebView *view)
{
    QObject::connect(view->webPage(), &QCefWebPage::loadFinished, qApp, &reply);
}

void replyWhenSeen(const ScreenShareReceiver *receiver)
{
    auto *first = new QObject(qApp);
    QObject::connect(receiver, &ScreenShareReceiver::SSCellDraw, first, [first] {
        first->deleteLater();
        reply();
    });
}

// The student. "page" and "picture" ask for the bare ones.
int follow(const QString &room, const QString &cloud)
{
    useCloud(cloud);
    Classroom classroom(QSize(1280, 900), memberOf(room, false));
    std::unique_ptr<PlainPage> page;
    std::unique_ptr<ScreenShareReceiver> receiver;
    const quint64 teacher = memberOf(room, true).userId;
    const auto bare = onBare([&](const QString &what) {
        page.reset();
        receiver.reset();
        if (what == QLatin1String("page")) {
            page = std::make_unique<PlainPage>();
            replyWhenLoaded(&page->view);
        } else if (what == QLatin1String("picture")) {
            receiver = std::make_unique<ScreenShareReceiver>(nullptr, 0, teacher, 0, PlainStream, 0, 0, 0);
            replyWhenSeen(receiver.get());
        }
    });
    // Each status of the window brings a new page or a new picture.
    QObject::connect(Model::getInstance(), &Model::pptSharingInform, qApp,
        [&](const QByteArray &data, qulonglong, const QString &id) {
            const QWidget *window = classroom.manager->getSharingWidget(id);
            if (data.isEmpty())
                QCoreApplication::quit();
            else if (const auto *watched = window ? window->findChild<ScreenShareReceiver *>() : nullptr)
                replyWhenSeen(watched);
            else if (const auto *own = window ? window->findChild<KvoWebView *>() : nullptr)
                replyWhenLoaded(own);
        });
    return QApplication::exec();
}

bool measure(Classroom &classroom, Follower &follower)
{
    classroom.manager->openStudyActivityShare({}, {});
    auto *window = qobject_cast<StudyActivityShareWidget *>(
        classroom.manager->getSharingWidget(QStringLiteral("StudyActivity")));
    KvoWebView *page = window->findChild<KvoWebView *>();
    follower.waitForReply();
    waitFor(*page);

    PlainPage plain;
    waitFor(plain.view);
    ScreenShareCaptureParams params;
    params.sourceWidget = &plain.view;
    params.shareType = PlainStream;
    ScreenShareCapture capture(params, nullptr);
    capture.start();

    const auto ask = [&](const char *what) {
        return milliseconds([&] {
            sendBare(what);
            follower.waitForReply();
        });
    };
    const auto report = [&](WebCommon::EnLMSExamStatus status) {
        const QJsonObject activity{{"activityId", 1}, {"activityType", 1}, {"status", status},
            {"selectedExplainerId", QString::number(Model::getLocalUserId())}};
        return milliseconds([&] {
            window->findChild<LMSBridge *>()->activityStatusChange(
                KvoBaseUtils::jsonObjectToString(activity));
            follower.waitForReply();
        });
    };
    std::vector<double> barePages, pages, barePictures, pictures;
    for (int round = 0; round < Rounds; ++round) {
        wait(RestMs);
        barePages.push_back(ask("page"));
        wait(RestMs);
        barePictures.push_back(ask("picture"));
        sendBare("nothing");
        pages.push_back(report(WebCommon::Answering));
        wait(RestMs);
        pictures.push_back(report(WebCommon::Explaining));
    }
    window->closeForClass(SharingWidget::Decided);
    const bool good = compare("a student has a page of his own", median(pages), median(barePages));
    // The bare one runs already. A page is sent only while the class may see it, so this one begins just
    // then.
    return compare("a student sees the teacher's page", median(pictures), median(barePictures), 1.6) && good;
}

int lead(const QString &room)
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    useCloud(cloud.address());
    Classroom classroom(QSize(1280, 900), memberOf(room, true));
    Follower follower({room, cloud.address()});
    return measure(classroom, follower) ? 0 : 1;
}

} // namespace

int main(int argc, char *argv[])
{
    return runTwoMembers(argc, argv, follow, lead);
}
