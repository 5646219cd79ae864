// How quickly a file outside a class is there after the click, against the bare steps: the cloud's answer,
// and the same form in a plain window. Then what ten open previews cost that nobody touches. Run it in a
// release build: scripts/with-display build/release/bin/bench_preview

#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <excel/excelform.h>
#include <excel/excelwebview.h>
#include <support/outsideclass.h>
#include <support/processortime.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvohttpmanager.h>
#include <shell/client.h>

#include <QApplication>
#include <QJsonObject>
#include <QVBoxLayout>

#include <memory>

namespace {

constexpr int Rounds = 20;
constexpr int IdlePreviews = 10;
constexpr int IdleMs = 3000;
constexpr int MostIdleMs = 300; // a single ring that turns takes as much

// The form must still be loading when this is called; a page that finished before would leave it
// waiting without end.
void waitForPage(const ExcelForm *form)
{
    QEventLoop waiting;
    QObject::connect(form->webView()->page(), &QCefWebPage::loadFinished, &waiting, &QEventLoop::quit);
    waiting.exec();
}

// The id is how the new window is recognised, as windows of earlier calls may still be there. Each
// call therefore needs an id that hasn't been used before.
CoursewarePreviewWidget *openPreview(ICoursewareMgr &manager, quint64 id)
{
    CoursewarePreviewWidget *window = nullptr;
    manager.previewFile(id, 7, QStringLiteral("a.xlsx"), false, 0, 1, 1, nullptr, 0, 0, id, 1, {}, {}, {}, 0,
        0, 0, 0, 0, 0, {}, 0, 0, 0);
    // The window appears only some events after the call, so the top-level widgets are searched
    // again after each batch until one is visible and has this id.
    while (!window) {
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        for (QWidget *widget : QApplication::topLevelWidgets()) {
            auto *preview = qobject_cast<CoursewarePreviewWidget *>(widget);
            if (preview && preview->isVisible() && preview->fileKey().userFileId == id)
                window = preview;
        }
    }
    waitForPage(window->findChild<ExcelForm *>());
    return window;
}

std::unique_ptr<QWidget> openBare()
{
    QEventLoop answer;
    // Only the arrival of the answer counts here; its content isn't read, as the address of the
    // sheet is fixed below.
    KvoHttpManager::requestTransFileDetail(
        1, 7, false, 0, 1, false, 0, [&answer](const QSharedPointer<ResponsePod> &) { answer.quit(); }, {});
    answer.exec();

    auto window = std::make_unique<QWidget>();
    auto *layout = new QVBoxLayout(window.get());
    auto *form = new ExcelForm(window.get());
    layout->addWidget(form);
    // The same folder that main() has the cloud name for previews: path /f/ and rootPath a.
    form->loadExcel(QStringLiteral("/f/a/index.html"));
    window->resize(866, 570);
    window->show();
    waitForPage(form);
    return window;
}

} // namespace

int main(int argc, char *argv[])
{
    Client::prepareApplication();
    const QApplication application(argc, argv);
    hideLog();

    CloudServer cloud;
    CloudAnswer page;
    page.contentType = "text/html";
    // Next to no content, so that the times are about opening a file and not about drawing a
    // sheet.
    page.body = "<!doctype html><p>A sheet<script>onload = () => nativeBridge.loadHtmlFinished()</script>";
    cloud.setAnswers(QStringLiteral("client/eda/h5excel/index.html"), {page});
    // The cloud's answer carries this record as a string, so it is JSON within JSON.
    const QString record = QStringLiteral(R"({"kvoFileType":"kvo-xls","output":{"HTML5":{"rootPath":"a"}}})");
    cloud.setAnswers(CloudApi::FileDetail,
        {CloudAnswer::success(
            QJsonObject{{QStringLiteral("path"), QStringLiteral("/f/")}, {QStringLiteral("file"), record}})});
    useCloud(cloud.address());

    const OutsideClass client;
    openBare(); // starts the browser

    quint64 id = 0;
    std::vector<double> bare, previewed;
    for (int round = 0; round < Rounds; ++round) {
        // The window returned is dropped within the timed step, so taking it down counts here, as
        // close() does for the preview.
        bare.push_back(milliseconds([] { openBare(); }));
        previewed.push_back(milliseconds([&] { openPreview(*client.manager, ++id)->close(); }));
    }
    const bool isQuick = compare("a file is there", median(previewed), median(bare));

    const auto idleCost = [] {
        // A second for leftovers, so that the stopwatch starts after them and sees only what goes
        // on for good.
        wait(1000); // what opening has left to do
        const Stopwatch time(Program);
        wait(IdleMs);
        return time.elapsed();
    };
    // Taken before the ten previews open, in the same process, so that the difference to the
    // second value is what they cost.
    const double without = idleCost();
    // These are not closed, unlike those of the rounds above. The ids go on from there: after 20
    // rounds they are 21 to 30.
    for (int i = 0; i < IdlePreviews; ++i)
        openPreview(*client.manager, ++id);
    const double with = idleCost();
    // The limit is for all ten together: if 40 ms are used without them, less than 340 ms may be
    // used with them.
    const bool areStill = printResult(with < without + MostIdleMs,
        "%d previews that nobody touches, processor time in %d ms: %.0f ms; without them: %.0f ms; "
        "at most %d ms more",
        IdlePreviews, IdleMs, with, without, MostIdleMs);
    return isQuick && areStill ? 0 : 1;
}
