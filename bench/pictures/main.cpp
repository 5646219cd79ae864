// How long pictures outside a class keep the user waiting: a photo of 24 megapixels, the next one, and a
// click in a large folder. Run it in a release build: scripts/with-display build/release/bin/bench_pictures

#include <support/outsideclass.h>
#include <support/photo.h>
#include <support/quietmoment.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <KvoCommon/imagepreview.h>
#include <KvoCommon/imageviewer.h>
#include <shell/client.h>

#include <QAbstractButton>
#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>

namespace {

constexpr double MostAgainstQt = 1.3;
constexpr int Passes = 7; // the quickest counts
constexpr int FileCount = 5000;

// Null while no preview is open. With several open it would return whichever comes first, so
// reportPhotos() keeps to one at a time.
ImagePreview *viewer()
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (auto *viewer = qobject_cast<ImagePreview *>(window))
            return viewer;
    }
    return nullptr;
}

// The key changes with the picture's content. It is 0 without a window and, in Qt, also for a null
// picture, so a window that is still empty doesn't count as showing something.
qint64 shownPicture()
{
    return viewer() ? viewer()->findChild<ImageViewer *>()->picture().full().cacheKey() : 0;
}

struct Times
{
    // Starts so high that the first pass replaces it. The two minimums are kept apart and may come
    // from different passes.
    double all = 1e9;
    double longestBlock = 1e9; // of the GUI thread

    // Until another picture is on the screen.
    template <class Open>
    void measure(Open open)
    {
        QCoreApplication::processEvents(); // what is left of the one before
        const qint64 before = shownPicture();
        const Stopwatch time(Program);
        double longest = 0;
        // Wraps each piece of work on the GUI thread and keeps the longest, so that one long block
        // shows even if the total is short.
        const auto run = [&longest](auto step) {
            const Stopwatch stepTime(GuiThread);
            step();
            longest = std::max(longest, stepTime.elapsed());
        };
        run(open);
        // Compares with the picture from before the step, so this doesn't return if the step
        // leaves the same picture in place.
        while (shownPicture() == before)
            run([] { QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents); });
        // repaint() paints right away instead of queueing an event, so the painting is part of
        // both times.
        run([] { viewer()->repaint(); });
        all = std::min(all, time.elapsed());
        longestBlock = std::min(longestBlock, longest);
    }

    bool report(const char *what, double bare) const
    {
        return printResult(all < MostAgainstQt * bare && longestBlock < Frame,
            "%s: %.0f ms, %.2f times Qt's decode and scale; the GUI thread is busy for %.1f ms at most", what,
            all, all / bare, longestBlock);
    }
};

bool reportPhotos(ICoursewareMgr &manager, const QString &path)
{
    // Both entries name the same file, so the first and the next photo are the same work and one
    // bare time serves for both.
    const QString gallery = QStringLiteral(R"({"index": 0, "list": [{"url": "photo"}, {"url": "photo"}]})");
    Times first, next;
    double bare = 1e9;
    for (int pass = 0; pass < Passes; ++pass) {
        first.measure([&] { manager.imgsView(gallery, true, nullptr); });
        next.measure([] { viewer()->findChild<QAbstractButton *>(QStringLiteral("next"))->click(); });
        // Needs the size at which the viewer shows the photo, so it comes before the window is
        // deleted.
        bare = std::min(bare, bareLoad(path, viewer()->findChild<ImageViewer *>()->size()));
        // The next pass then opens a new window, with no picture left from this one.
        delete viewer();
    }
    const bool isFirstQuick = first.report("first photo", bare);
    // report() stands before &&, so that the second line is printed even when the first photo was
    // too slow.
    return next.report("next photo", bare) && isFirstQuick;
}

bool reportClick(ICoursewareMgr &manager, QWidget *client)
{
    QJsonArray files;
    for (int id = 1; id <= FileCount; ++id) {
        files.append(QJsonObject{{QStringLiteral("userFileId"), id}, {QStringLiteral("fileId"), id},
            {QStringLiteral("fileName"), QStringLiteral("Picture %1.png").arg(id)},
            {QStringLiteral("fileSize"), 100}, {QStringLiteral("ownerUid"), 7},
            {QStringLiteral("fileSource"), 1}, {QStringLiteral("sid"), 1}, {QStringLiteral("folderId"), 12}});
    }
    const QString text = QString::fromUtf8(QJsonDocument(files).toJson());

    double reading = 1e9, click = 1e9;
    for (int pass = 0; pass < Passes; ++pass) {
        // Reading the same text alone, with the result thrown away. It is taken off the click
        // below: 20 ms for a click and 12 ms for reading leave 8 ms to compare with a frame.
        const Stopwatch readingTime(GuiThread);
        QJsonDocument::fromJson(text.toUtf8());
        reading = std::min(reading, readingTime.elapsed());
        const Stopwatch clickTime(GuiThread);
        manager.viewFileList(text, FileCount - 1, false, 0, client);
        click = std::min(click, clickTime.elapsed());
    }
    return printResult(click - reading < Frame,
        "click among %d pictures: %.1f ms, of which their JSON takes %.1f ms", FileCount, click, reading);
}

} // namespace

int main(int argc, char *argv[])
{
    Client::prepareApplication();
    const QApplication application(argc, argv);
    hideLog();

    const QTemporaryDir folder;
    const QString path = makePhoto(folder);
    CloudServer cloud;
    cloud.setAnswers(QStringLiteral("photo"), {CloudAnswer::file(path)});
    useCloud(cloud.address());

    OutsideClass client;

    const bool arePhotosQuick = holdsInAQuietMoment([&] { return reportPhotos(*client.manager, path); });
    // Kept in a variable of its own, so it runs even when the photos were too slow.
    const bool isClickQuick
        = holdsInAQuietMoment([&] { return reportClick(*client.manager, &client.window); });
    return arePhotosQuick && isClickQuick ? 0 : 1;
}
