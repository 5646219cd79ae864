// How quickly decks open and the class follows a step, against the bare ways through pages and relay; how
// quickly a click outside a class brings the next slide, against a script call; and whether the pictures of a
// long deck hold up the window. Run it in a release build: scripts/with-display
// build/release/bin/bench_slides

#include <common/playerkind.h>
#include <ppt/h5pptshowwidget.h>
#include <ppt/pptform.h>
#include <ppt/pptpreviewandnotemodel.h>
#include <ppt/pptwebview/pptwebview.h>
#include <sharingwidgetmgr/classroom.h>
#include <support/processortime.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoWidgets/kvowebbridge.h>

#include <QApplication>
#include <QBuffer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPainter>
#include <QPushButton>
#include <QThread>

#include <algorithm>
#include <cstdio>

namespace {

constexpr int Steps = 200;
constexpr int Followers = 3; // one program shows slides some ms later than the next, as long as it runs
constexpr int Openings = 9;
constexpr int Slides = 300;
constexpr QSize DeckSize(640, 360);
constexpr QSize WindowSize(1280, 900);
const QString Deck = QStringLiteral("client/ippt/1.0/?file=courseware/Volcanoes.pptx&video=2");

// Notes how long the longest single event of the GUI thread has worked.
class Application final : public QApplication
{
public:
    using QApplication::QApplication;

    bool notify(QObject *receiver, QEvent *event) override
    {
        if (QThread::currentThread() != thread() || m_isNested)
            return QApplication::notify(receiver, event);
        m_isNested = true;
        const Stopwatch time(GuiThread);
        const bool result = QApplication::notify(receiver, event);
        longest = std::max(longest, time.elapsed());
        m_isNested = false;
        return result;
    }

    double longest = 0; // ms

private:
    bool m_isNested = false;
};

// What the page of the deck calls, for a view that does nothing with it.
class PlainBridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

public slots:
    void loadHtmlFinished() { }
    void edpSlideFinish() { emit ready(); }
    void getAnimationStates(const QString &) { }
    void getDisplayPage(const QString &) { emit shown(); }
    void getHtmlPptStatus(const QString &status) { emit reported(status); }
    void updateTotalPage(int) { }
    void previewAndNoteInfoReady(const QString &) { }
    void updateSlidesThmbsWidth(int) { }
    void pptError(int, const QString &) { }
    QString getPptBaseInfo() { return QStringLiteral("{}"); }

signals:
    void ready();
    void shown();
    void reported(const QString &status);
};

// In a window as large as the class's: all of it is composed anew with each change.
struct PlainView
{
    PlainView()
        : view(&window)
        , bridge(new PlainBridge(&view, &view))
    {
        view.registerObject(bridge, QStringLiteral("myHtmlPpt"));
        view.resize(DeckSize);
        window.resize(WindowSize);
        window.show();
    }

    void open()
    {
        QEventLoop waiting;
        QObject::connect(bridge, &PlainBridge::ready, &waiting, &QEventLoop::quit);
        view.load(QUrl(KvoEngine::CoreEngine::instance()->webHost() + QLatin1Char('/') + Deck));
        waiting.exec();
    }

    QWidget window;
    KvoWebView view;
    PlainBridge *bridge;
};

H5PptWidget *openDeck(SharingWidgetMgr *manager, const QString &fileId)
{
    manager->createH5PptWidget(
        FileKey(), fileId, QStringLiteral("Volcanoes.pptx"), Deck, DeckSize, 10, IpptDeck, QString(), 0);
    return qobject_cast<H5PptWidget *>(manager->getSharingWidget(fileId));
}

void waitUntilReady(const H5PptWidget *window)
{
    QEventLoop waiting;
    QObject::connect(window->webview(), &PPTWebview::ready, &waiting, &QEventLoop::quit);
    if (!window->webview()->isReady())
        waiting.exec();
}

// The member who follows: answers as soon as his page shows the slide.
int follow(const QString &room, const QString &cloud)
{
    useCloud(cloud);
    Classroom classroom(WindowSize, memberOf(room, false));
    PlainView plain;
    plain.open();
    QObject::connect(plain.bridge, &PlainBridge::shown, qApp, &reply);
    const auto bare = onBare([&plain](const QString &status) {
        plain.bridge->runJavaScript(QStringLiteral("syncClient.setSyncStatus('%1')").arg(status));
    });
    followWindow<H5PptWidget>(classroom.manager, [](const H5PptWidget *window) {
        QObject::connect(window->webview(), &PPTWebview::pageChanged, qApp, &reply);
    });
    return QApplication::exec();
}

struct StepTimes
{
    std::vector<double> bare, followed;
};

void followSteps(Classroom &classroom, const QString &room, const QString &cloud, StepTimes &times)
{
    Follower follower({room, cloud});
    follower.waitForReply(); // its plain page is there

    PlainView plain;
    plain.open();
    H5PptWidget *window = openDeck(classroom.manager, QStringLiteral("1-7"));
    follower.waitForReply(); // it shows the first slide, perhaps before this one
    waitUntilReady(window);
    QObject::connect(
        plain.bridge, &PlainBridge::reported, qApp, [](const QString &status) { sendBare(status.toUtf8()); });

    for (int round = 0; round < Steps; ++round) {
        const bool forward = round % 2 == 0;
        times.bare.push_back(milliseconds([&] {
            plain.bridge->runJavaScript(forward ? QStringLiteral("syncClient.apiNode('gotoNextSlide')")
                                                : QStringLiteral("syncClient.apiNode('gotoPreviousSlide')"));
            follower.waitForReply();
        }));
        times.followed.push_back(milliseconds([&] {
            if (forward)
                window->onPenPageDownButtonDblClicked();
            else
                window->onPenPageUpButtonDblClicked();
            follower.waitForReply();
        }));
    }
    window->onCloseTriggered();
}

bool measureSteps(Classroom &classroom, const QString &room, const QString &cloud)
{
    StepTimes times;
    for (int i = 0; i < Followers; ++i)
        followSteps(classroom, room, cloud, times);
    return compare("a student's page shows the new slide", median(times.followed), median(times.bare));
}

bool measureOpening(Classroom &classroom)
{
    std::vector<double> bare, opened;
    for (int round = 0; round < Openings; ++round) {
        bare.push_back(milliseconds([] { PlainView().open(); }));
        H5PptWidget *window = nullptr;
        opened.push_back(milliseconds([&] {
            window = openDeck(classroom.manager, QStringLiteral("%1-7").arg(round + 2));
            waitUntilReady(window);
        }));
        window->onCloseTriggered();
        QCoreApplication::processEvents();
    }
    return compare("a deck opens", median(opened), median(bare));
}

bool measureClicks()
{
    PPTForm form(nullptr, IpptDeck);
    form.webview()->setFixedSize(DeckSize);
    form.show();
    QEventLoop waiting;
    QObject::connect(form.webview(), &PPTWebview::pageChanged, &waiting, &QEventLoop::quit);
    form.setFileData(KvoEngine::CoreEngine::instance()->webHost() + QLatin1Char('/') + Deck, 10, QString());
    waiting.exec();

    std::vector<double> bare, clicked;
    for (int round = 0; round < Steps; ++round) {
        bare.push_back(milliseconds([&] {
            form.webview()->page()->runJavaScript(QStringLiteral("syncClient.apiNode('gotoNextSlide')"));
            waiting.exec();
        }));
        form.findChild<QPushButton *>(QStringLiteral("btn_prev"))->click();
        waiting.exec();
        clicked.push_back(milliseconds([&] {
            form.findChild<QPushButton *>(QStringLiteral("btn_next"))->click();
            waiting.exec();
        }));
        form.findChild<QPushButton *>(QStringLiteral("btn_prev"))->click();
        waiting.exec();
    }
    return compare("a click outside a class shows the new slide", median(clicked), median(bare));
}

bool measureThumbnails(CloudServer &cloud, Application &application)
{
    QImage picture(1280, 720, QImage::Format_RGB32);
    QPainter painter(&picture);
    QLinearGradient colors(0, 0, 1280, 720);
    colors.setColorAt(0, Qt::darkBlue);
    colors.setColorAt(1, Qt::yellow);
    painter.fillRect(picture.rect(), colors);
    painter.end();
    CloudAnswer answer;
    QBuffer buffer(&answer.body);
    picture.save(&buffer, "PNG");
    cloud.setAnswers(QStringLiteral("thumbnail.png"), {answer});

    QJsonArray slides;
    for (int i = 0; i < Slides; ++i)
        slides.append(QJsonObject{{QStringLiteral("index"), i}, {QStringLiteral("showIndex"), i + 1},
            {QStringLiteral("show"), true},
            {QStringLiteral("thmb"), QJsonObject{{QStringLiteral("src"), QStringLiteral("thumbnail.png")}}}});

    PptPreviewAndNoteModel model(nullptr);
    model.setThumbnailBaseUrl(cloud.address() + QLatin1Char('/'), DeckV10);
    double list = 0;
    const auto show = [&](const QJsonArray &deck) {
        QEventLoop waiting;
        int arrived = 0;
        QObject::connect(&model, &QAbstractItemModel::dataChanged, &waiting, [&] {
            if (++arrived == deck.size())
                waiting.quit();
        });
        application.longest = 0;
        const Stopwatch time(GuiThread);
        model.setPreviewAndNoteInfo(QString::fromUtf8(QJsonDocument(deck).toJson()), DeckV10);
        list = time.elapsed();
        waiting.exec();
    };
    show({slides.first()}); // a client in class has used the network before
    show(slides);
    return atMost("the longest event while thumbnails come", std::max(list, application.longest), Frame);
}

int lead(const QString &room)
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    useCloud(cloud.address());
    Classroom classroom(WindowSize, memberOf(room, true));

    bool good = measureThumbnails(cloud, static_cast<Application &>(*qApp));
    good &= measureSteps(classroom, room, cloud.address());
    good &= measureOpening(classroom);
    good &= measureClicks();
    return good ? 0 : 1;
}

} // namespace

int main(int argc, char *argv[])
{
    return runTwoMembers<Application>(argc, argv, follow, lead);
}

#include "main.moc"
