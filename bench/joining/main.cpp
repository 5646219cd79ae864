// How long a member waits for a board with 20,000 lines: who joins, and who comes back after a minute of
// drawing without a line; and how long the others wait meanwhile. Run it in a release build:
// scripts/with-display build/release/bin/bench_joining

#include <support/joinclass.h>
#include <support/quietmoment.h>
#include <support/relay.h>
#include <support/result.h>

#include <KvoPainter/boardlayer.h>
#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QUuid>

#include <cstdio>

namespace {

constexpr int Lines = 20000;
// Has to divide PointsOfLine: 48 points in 12 pieces are 4 in each. Points after the last full
// piece would never be put into the layer.
constexpr int Pieces = 12; // of a line that takes half a second
constexpr int PointsOfLine = 48;
constexpr int LinesInAMinute = 60;
constexpr int MostMs = 1000;
constexpr int MostOthersMs = 100;

const QString Channel = QStringLiteral("WhiteBoard-bench");
const QString Window = QStringLiteral("newSharewidget!&globalData!&0");

// As a pen does.
void draw(BoardLayer &layer, int lines, int pieces)
{
    for (int line = 0; line < lines; ++line) {
        BeginStroke stroke;
        stroke.id = layer.document().nextId();
        stroke.size = 3;
        stroke.start = {line % 100 * 600, line / 100 * 300};
        layer.edit(stroke);
        AddPoints edit{stroke.id, 1, {}};
        for (int i = 1; i <= PointsOfLine; ++i) {
            edit.points.append(stroke.start + QPoint(i * 10, i % 4 * 17));
            if (i % (PointsOfLine / pieces) == 0) {
                layer.edit(edit);
                // The second field is the index of the first point that the edit adds. The start
                // is point 0, so the first piece begins at 1, and after 4 points the next begins
                // at 5.
                edit = {stroke.id, 1 + i, {}};
            }
        }
        // Finishes the line with the points the document already holds, without the start, hence
        // again from index 1.
        layer.finishLine({stroke.id, 1, layer.document().item(stroke.id)->points.mid(1)});
    }
}

// The number of lines alone isn't enough, because a line is there from its first point on. So the
// last one must also have all its 49 points. The count is compared first, which keeps an empty
// board from being asked for its last line.
bool isWhole(const BoardLayer &layer, int lines)
{
    const auto &items = const_cast<BoardLayer &>(layer).document().items();
    return int(items.size()) == lines && items.rbegin()->second.points.size() == 1 + PointsOfLine;
}

void waitUntil(const std::function<bool()> &holds)
{
    while (!holds())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 10);
}

// Another member: says how long he waited.
int joinAndComeBack(const QString &room)
{
    QElapsedTimer timer;
    timer.start();
    joinClass(room, 2);
    BoardLayer layer;
    layer.open(Channel, BoardLayer::Receive | BoardLayer::Send);
    waitUntil([&] { return isWhole(layer, Lines); });
    const qint64 joined = timer.elapsed();

    cutConnection(ClassroomLink::addressOf(room));
    bool isBack = false;
    QObject::connect(Model::getInstance(), &Model::connectionChanged, [&](bool isConnected) {
        isBack = isConnected;
        if (!isConnected) {
            // Drawn inside the handler, so while the connection is down. The timer starts anew
            // afterwards, so the drawing isn't counted.
            draw(layer, LinesInAMinute, Pieces);
            timer.start();
        }
    });
    // The layer holds its own new lines as soon as they are drawn, so the count can be right while
    // still cut off. Only isBack makes this wait for the connection.
    waitUntil([&] { return isBack && isWhole(layer, Lines + LinesInAMinute); });
    // measure() splits this at the space, so nothing else may go to the standard output here.
    printf("%lld %lld\n", joined, timer.elapsed());
    Model::leave();
    return 0;
}

bool measure()
{
    const QString room = QUuid::createUuid().toString();
    joinClass(room, 1);
    BoardLayer layer;
    layer.open(Channel, BoardLayer::Receive | BoardLayer::Send);
    const auto model = Model::getInstance();
    waitUntil([&] { return model->isUpToDate(); });
    int answers = 0;
    QObject::connect(model, &Model::pptSharingInform, [&answers] { ++answers; });
    // Sends a small status that comes back to this member too, and returns the milliseconds until
    // it does. That stands for what the others in the class wait.
    const auto hearBack = [&] {
        QElapsedTimer timer;
        timer.start();
        model->requestMolePalette(Window, "00", 0, true, 0, true);
        waitUntil([&, before = answers] { return answers > before; });
        return timer.elapsed();
    };
    draw(layer, Lines, 1);
    // Nobody draws hours of lines at once: that has to be over, also for the relay.
    while (hearBack() > MostOthersMs / 10) { }

    QProcess other;
    other.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    other.start(QCoreApplication::applicationFilePath(), {room});
    qint64 others = 0;
    // Asks again and again while the other member joins, is cut off and comes back, and keeps the
    // longest wait. Waiting runs the event loop, which also notices the end of that process.
    while (other.state() != QProcess::NotRunning)
        others = qMax(others, hearBack());
    const QList<QByteArray> waited = other.readAllStandardOutput().split(' ');
    Model::leave();
    const int joined = waited.value(0).toInt(), back = waited.value(1).toInt();
    // If the other process ended early there aren't two numbers. The missing ones read as 0, which
    // is below the limit, so the count has to be checked too.
    return printResult(waited.size() == 2 && joined < MostMs && back < MostMs && others < MostOthersMs,
        "%d lines: %d ms for who joins, %d ms for who comes back (below %d), %lld ms for others (below %d)",
        Lines, joined, back, MostMs, others, MostOthersMs);
}

} // namespace

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    // With an argument this is the other member, and the argument is the room.
    if (argc == 2)
        return joinAndComeBack(QString::fromLocal8Bit(argv[1]));
    return holdsInAQuietMoment(measure) ? 0 : 1;
}
