// How long saving a full board takes, against writing it alone, and whether it holds up the window.
// Run it in a release build: scripts/with-display build/release/bin/bench_boardsaving

#include "../board/fullboard.h"

#include <support/result.h>

#include <cloud/cloudserver.h>
#include <EdbEditorPreview/edbeditorpreview.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainter.h>

#include <QApplication>
#include <QEventLoop>
#include <QLoggingCategory>
#include <QPushButton>
#include <QSaveFile>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <memory>

namespace {

constexpr int Rounds = 5;
constexpr quint64 Own = 1;

struct Wait
{
    double whole = 0; // ms
    double longestTurn = 0; // in which the window answers nobody
};

// A timer beats each millisecond in the same event loop, and the time between two beats is how
// long nothing else could run. begin() is called with both clocks running, so a click that blocks
// shows in the first turn. ended() is asked at the beats only and has to become true at last,
// since nothing else leaves the loop.
template <class Begin, class Ended>
Wait waitFor(Begin begin, Ended ended)
{
    Wait wait;
    QEventLoop loop;
    QElapsedTimer all, turn;
    QTimer beat;
    beat.setTimerType(Qt::PreciseTimer);
    beat.callOnTimeout([&] {
        wait.longestTurn = std::max(wait.longestTurn, turn.nsecsElapsed() / 1e6);
        turn.start();
        if (ended())
            loop.quit();
    });
    all.start();
    turn.start();
    beat.start(1);
    begin();
    loop.exec();
    wait.whole = all.nsecsElapsed() / 1e6;
    return wait;
}

class Editor
{
public:
    // Waits up to 60 seconds for the Save button to be enabled, as the sign that the board is
    // open. It is then clicked once, so that the first save is over before anything is measured.
    Editor(int kind, const QString &path)
        : m_window(new EdbEditorPreview(
            FileKey(kind, 5, Own, Own, true, false, 0, FileKey::OwnDisk), "board.edb", true, nullptr))
    {
        m_window->show();
        if (kind == FileKey::LocalBoard)
            m_window->openLocalEdb(path);
        else
            m_window->openEdb(path, Own, 5);
        if (!QTest::qWaitFor([this] { return button("m_EditSaveBtn")->isEnabled(); }, 60000))
            qFatal("The board doesn't open");
        button("m_EditSaveBtn")->click();
        QTest::qWait(1000); // it paints itself
    }
    // m_window is a QPointer, so a window that is already gone is null here, and deleting null
    // does nothing.
    ~Editor() { delete m_window; }

    KvoXPainter &board() const { return *m_window->findChild<KvoXPainter *>(); }
    QPushButton *button(const char *name) const { return m_window->findChild<QPushButton *>(name); }

    Wait press(const char *name)
    {
        // Without this the flag could be clear already, and the first beat would end the wait
        // before anything was saved.
        board().setModified(true);
        return waitFor([&] { button(name)->click(); }, [this] { return !board().isModified(); });
    }
    // Leaving the board sends it to the cloud.
    Wait upload(const CloudServer &cloud)
    {
        // The click comes before the clocks start, so the wait covers what follows it, until the
        // server has got an EditFile request and Save As is enabled.
        board().setModified(false);
        button("m_EditCancelBtn")->click();
        const auto isThere = [&] { return !cloud.requests(CloudApi::EditFile).isEmpty(); };
        return waitFor([] {}, [&] { return button("m_EditSaveAsBtn")->isEnabled() && isThere(); });
    }

private:
    const QPointer<EdbEditorPreview> m_window;
};

} // namespace

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    QLoggingCategory::setFilterRules("default.debug=false\ndefault.info=false");
    installHostTexts();
    const QTemporaryDir folder;
    // Set before the engine and the settings are first used here, so that what they store goes to
    // the temporary folder.
    qputenv("XDG_DATA_HOME", folder.path().toLocal8Bit());
    qputenv("QUARNEL_SETTINGS", folder.filePath("settings.ini").toLocal8Bit());
    KvoEngine::CoreEngine::instance()->signIn({Own, "Clara Weiss", {}});

    const QString path = folder.filePath("board.edb");
    QSaveFile saved(path);
    if (!saved.open(QIODevice::WriteOnly) || !fullBoard().write(saved) || !saved.commit())
        qFatal("No board to measure");
    CloudServer cloud;
    cloud.setAnswers("board.edb", {CloudAnswer::file(path)});
    cloud.setAnswers(CloudApi::EditFile, {CloudAnswer::success(QJsonObject())});
    for (const char *server : {"Server/Web", "Server/Api"})
        KvoSettings::instance()->setSetting(server, cloud.address(), false);

    bool good = true;
    std::vector<double> bare, local, cached, turns;
    {
        Editor here(FileKey::LocalBoard, path);
        Editor there(FileKey::CloudFile, cloud.address() + "/board.edb");
        // One snapshot serves all rounds as the measure of plain writing.
        const BoardSnapshot board = here.board().snapshot();
        for (int i = 0; i < Rounds; ++i) {
            QElapsedTimer timer;
            timer.start();
            board.saveBoardFile(folder.filePath("bare.edb"));
            bare.push_back(timer.nsecsElapsed() / 1e6);
            // Each round saves in all three ways, one after the other, so a busy moment of the
            // computer hits them alike.
            for (auto [editor, times] : {std::pair(&here, &local), std::pair(&there, &cached)}) {
                const Wait wait = editor->press("m_EditSaveBtn");
                times->push_back(wait.whole);
                turns.push_back(wait.longestTurn);
            }
        }
        good = atMost("the upload holds the window", there.upload(cloud).longestTurn, Frame);
        here.board().setModified(false);
    }
    // Ten turns are in here, from five rounds of two editors.
    good &= atMost("Save holds the window", median(turns), Frame);
    good &= atMost("save a file of this computer", median(local), 1.3 * median(bare));
    good &= atMost("save a board of the cloud", median(cached), 1.3 * median(bare));
    return good ? 0 : 1;
}
