// How soon the class sees a question of an exam, against a shared web page; and its pictures in the editor,
// against the editor opened by itself, once a bare script of the page has ended. Run it in a release build:
// scripts/with-display build/release/bin/bench_lmsresources

#include <sharingwidget/sharingwidget.h>
#include <sharingwidgetmgr/classroom.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/kvosettings.h>
#include <KvoCommon/imageviewer.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/screensharereceiver.h>

#include <QApplication>
#include <QColor>

#include <cstdio>

namespace {

constexpr int Rounds = 7;
constexpr int RestMs = 1100; // a sender makes one complete picture a second
const QString PagePath = QStringLiteral("/client/lmsbleach/tasks/question.html");
const QColor PageColour("#2f2838");

// Looks at one pixel near the left edge, half way down, and lets each channel be off by up to 4:
// red is 47, so 43 to 51 will do. Cells painted before the page has its background don't pass.
bool isOfPage(const QPixmap &cell)
{
    const QColor colour = cell.toImage().pixelColor(1, cell.height() / 2);
    return qAbs(colour.red() - PageColour.red()) < 5 && qAbs(colour.green() - PageColour.green()) < 5
        && qAbs(colour.blue() - PageColour.blue()) < 5;
}

// The student: replies when he sees the page.
int follow(const QString &room, const QString &cloud)
{
    // lead() does the same in its process, so that the page and the question both travel as cells
    // and can be seen through SSCellDraw.
    KvoSettings::instance()->setSetting(QStringLiteral("UseStreamWebShare"), false, false);
    useCloud(cloud);
    Classroom classroom(QSize(1280, 900), memberOf(room, false));
    const auto end = onBare([](const QString &) { QCoreApplication::quit(); });
    // A QPointer turns null when its receiver is deleted. A plain pointer could equal a new
    // receiver at the same address, which would then be ignored and never get a reply.
    QPointer<ScreenShareReceiver> known;
    QObject::connect(Model::getInstance(), &Model::pptSharingInform, qApp,
        [&](const QByteArray &, qulonglong, const QString &id) {
            const QWidget *window = classroom.manager->getSharingWidget(id);
            auto *receiver = window ? window->findChild<ScreenShareReceiver *>() : nullptr;
            // A window can send several statuses. Only the first one with a new receiver may
            // connect, or one page would bring several replies.
            if (!receiver || receiver == known)
                return;
            known = receiver;
            // The context of the connection: deleting it after the first matching cell ends the
            // connection, so there is one reply for each receiver. As a child it also goes when
            // the receiver does.
            auto *first = new QObject(receiver);
            QObject::connect(receiver, &ScreenShareReceiver::SSCellDraw, first,
                [first](ushort, QRect, const QPixmap &cell) {
                    if (!isOfPage(cell))
                        return;
                    delete first;
                    reply();
                });
        });
    return QApplication::exec();
}

// The window must be open, since it is used without a check.
void close(const Classroom &classroom, const char *fileId)
{
    classroom.manager->getSharingWidget(QLatin1String(fileId))->closeForClass(SharingWidget::Decided);
}

// Links to the same page that measurePages opens as a web share, so the two times differ only by
// the way it is opened.
void openQuestion(const Classroom &classroom)
{
    classroom.manager->openTestResourceShare(ExamResource,
        QStringLiteral(R"({"type": "question", "title": "Angles", "link": "%1"})").arg(PagePath));
}

bool measurePages(const Classroom &classroom, const QString &room, const QString &cloud)
{
    // The student comes only now, after measureEditor, which needs nobody to watch.
    Follower follower({room, cloud});
    std::vector<double> pages, questions;
    for (int round = 0; round < Rounds; ++round) {
        // The rest lies outside the measured part, here and before the question.
        wait(RestMs);
        pages.push_back(milliseconds([&] {
            classroom.manager->openWebShare(cloud + PagePath, false, Web, false);
            follower.waitForReply();
        }));
        close(classroom, "browser");
        wait(RestMs);
        questions.push_back(milliseconds([&] {
            openQuestion(classroom);
            follower.waitForReply();
        }));
        close(classroom, "ExamResource");
    }
    // Whatever the word, a bare message makes the student quit.
    sendBare("end");
    return compare("a student sees a question", median(questions), median(pages));
}

void waitForEditor(const Classroom &classroom)
{
    const auto isReady = [&] {
        // There is no window until the editor opens, so it is checked before its viewer is asked
        // for a picture.
        const QWidget *editor = classroom.manager->getSharingWidget(QStringLiteral("ExamImage"));
        return editor && editor->findChild<ImageViewer *>()->hasPicture();
    };
    // Sleeps until there are events, then looks again, so the wait ends right after the event that
    // brings the picture. It has no time limit.
    while (!isReady())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

bool measureEditor(const Classroom &classroom)
{
    openQuestion(classroom);
    const auto *page
        = classroom.manager->getSharingWidget(QStringLiteral("ExamResource"))->findChild<KvoWebView *>();
    // Scripts may run only once the page is there. Its window stays open through all rounds, so
    // the pointer remains good until the close at the end.
    while (!page->isLoadFinish())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);

    // The page has its pictures a moment after it has loaded.
    const QString press = QStringLiteral("(function press() { document.images.length ? "
                                         "document.images[0].click() : setTimeout(press, 1); })()");
    // For the bare run, which hands this to the editor directly; in the other run the click in the
    // page has to open it.
    const QString exam = QStringLiteral(R"({"examId": 1, "questionId": 4, "examStage": 1, "index": 0,)"
                                        R"( "list": ["homework/page1.png", "homework/page2.png"]})");
    std::vector<double> bare, pressed;
    for (int round = 0; round < Rounds; ++round) {
        bare.push_back(milliseconds([&] {
            // The empty script makes the bare run go to the page and back too, so the comparison
            // leaves out what any script costs.
            page->webPage()->runJavaScript(QStringLiteral("0"),
                [&](const QVariant &) { classroom.manager->onOpenExamImageEditorOld(exam, true); });
            waitForEditor(classroom);
        }));
        // Otherwise the next waitForEditor would find the old picture and return at once.
        close(classroom, "ExamImage");
        pressed.push_back(milliseconds([&] {
            page->webPage()->runJavaScript(press);
            waitForEditor(classroom);
        }));
        close(classroom, "ExamImage");
    }
    close(classroom, "ExamResource");
    return compare("a picture of the page is in the editor", median(pressed), median(bare), 1.2);
}

int lead(const QString &room)
{
    KvoSettings::instance()->setSetting(QStringLiteral("UseStreamWebShare"), false, false);
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    useCloud(cloud.address());
    Classroom classroom(QSize(1280, 900), memberOf(room, true));
    // Kept in a variable so that the pages are measured even when the editor was too slow.
    const bool isQuick = measureEditor(classroom);
    return measurePages(classroom, room, cloud.address()) && isQuick ? 0 : 1;
}

} // namespace

int main(int argc, char *argv[])
{
    return runTwoMembers(argc, argv, follow, lead);
}
