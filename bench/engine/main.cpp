// What a window status costs from one member to the other, as a ratio to the bare way: two sockets with a
// process between them that copies. A second member, a process too, sends everything back. QUARNEL_RELAY=FILE
// measures another relay, such as that of an older build.

#include <support/joinclass.h>
#include <support/result.h>

#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <QTimer>
#include <QUuid>

#include <algorithm>
#include <cstdio>
#include <vector>

#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int Rounds = 3000;
constexpr double MostTimes = 4;

const QString name = QStringLiteral("newSharewidget!&window!&0!&0");

QByteArray windowStatus(int size)
{
    // Its numbers: the type, of a text, which may be that long, and no place.
    QByteArray status = QByteArray("\5").leftJustified(32, '\0');
    // The literal keeps its inner zeros, 12 bytes in all. With the 32 before and the 8 after, the
    // fixed part is 52 bytes, and the rest is filled with x. A size below 52 wouldn't shorten it.
    status += QByteArrayLiteral("window\0name\0") + QByteArray(sizeof(quint64), '\0');
    return status.leftJustified(size, 'x');
}

// A stream socket may hand over a large message in pieces, so this reads on until the buffer is
// full. Its size is therefore the length of the message, and both ends must use the same. In a
// forked process _exit skips the exit handlers and buffers taken over from the parent.
void readAll(int descriptor, std::vector<char> &data)
{
    for (size_t done = 0; done < data.size();) {
        const ssize_t got = read(descriptor, data.data() + done, data.size() - done);
        if (got <= 0)
            _exit(0);
        done += size_t(got);
    }
}

void writeAll(int descriptor, const std::vector<char> &data)
{
    for (size_t done = 0; done < data.size();) {
        const ssize_t sent = write(descriptor, data.data() + done, data.size() - done);
        if (sent <= 0)
            _exit(0);
        done += size_t(sent);
    }
}

// Stands in for the relay: waits for either end and passes a whole message to the other. Only one
// message is under way at a time, so it can finish one direction before it looks at the other.
[[noreturn]] void copyBetween(int one, int other, std::vector<char> &data)
{
    pollfd ends[] = {{one, POLLIN, 0}, {other, POLLIN, 0}};
    for (;;) {
        poll(ends, 2, -1);
        for (int i = 0; i < 2; ++i) {
            // Any event counts, also a hang-up; the read then gets nothing and ends the process.
            if (ends[i].revents) {
                readAll(ends[i].fd, data);
                writeAll(ends[1 - i].fd, data);
            }
        }
    }
}

// What it takes when nothing else gets in the way: the time below which a tenth of all lie.
double undisturbed(std::vector<double> values)
{
    // Of 3000 times this is the one at index 300, counted from the quickest. The values come as a
    // copy because nth_element reorders them.
    const auto tenth = values.begin() + long(values.size() / 10);
    std::nth_element(values.begin(), tenth, values.end());
    return *tenth;
}

// Microseconds one way, half of there and back.
double bareTrip(size_t size)
{
    // A message goes from first[0] through the middle process to second[0], where the far one
    // sends it back the same way. Both processes are forked after the sockets are made, and so
    // inherit them.
    std::vector<char> data(size, 'x');
    int first[2];
    int second[2];
    socketpair(AF_UNIX, SOCK_STREAM, 0, first);
    socketpair(AF_UNIX, SOCK_STREAM, 0, second);
    const pid_t middle = fork();
    if (middle == 0)
        copyBetween(first[1], second[1], data);
    const pid_t far = fork();
    if (far == 0) {
        for (;;) {
            readAll(second[0], data);
            writeAll(second[0], data);
        }
    }

    std::vector<double> times;
    for (int i = 0; i < Rounds; ++i) {
        QElapsedTimer timer;
        timer.start();
        writeAll(first[0], data);
        readAll(first[0], data);
        // Nanoseconds there and back, divided by 1000 for microseconds and by 2 for one way:
        // 90,000 ns are 45 us.
        times.push_back(double(timer.nsecsElapsed()) / 2000);
    }
    for (const int descriptor : {first[0], first[1], second[0], second[1]})
        close(descriptor);
    // The children hold their own copies of all four sockets, so closing them here doesn't end
    // their reads. They are killed, and then waited for so that none stays behind as a zombie.
    for (const pid_t child : {far, middle}) {
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }
    return undisturbed(times);
}

// The same measure through the class: each status that comes back is timed and sets off the next
// one, so just one is under way. The other member has to be there already, or the loop never ends.
double classTrip(int size)
{
    const auto model = Model::getInstance();
    const QByteArray data = windowStatus(size);
    std::vector<double> times;
    QElapsedTimer timer;
    QEventLoop loop;
    const auto send = [&] {
        timer.start();
        model->requestMolePalette(name, data, 0, false, 0, true);
    };
    // The loop is the receiver, so the connection ends with this call. Otherwise the next size
    // would still reach this handler, whose variables are gone.
    QObject::connect(model, &Model::pptSharingInform, &loop, [&] {
        times.push_back(double(timer.nsecsElapsed()) / 2000);
        // Nothing is sent after the last one, so no late status gets into the times of the next
        // size.
        if (times.size() == Rounds)
            loop.quit();
        else
            send();
    });
    send();
    loop.exec();
    return undisturbed(times);
}

// The second member's whole life: returns each status unchanged until member 1 goes offline, then
// quits.
int sendEverythingBack(const QString &room)
{
    joinClass(room, 2);
    const auto model = Model::getInstance();
    QObject::connect(model, &Model::pptSharingInform,
        [model](const QByteArray &data) { model->requestMolePalette(name, data, 0, false, 0, true); });
    QObject::connect(model, &Model::onlineStateChanged, [model](quint64 uid) {
        if (uid == 1 && !model->isOnline(1))
            QCoreApplication::quit();
    });
    return QCoreApplication::exec();
}

} // namespace

int main(int argc, char *argv[])
{
    const std::vector<int> sizes{200, 20000, 1000000};
    std::vector<double> bare;
    // Only the process started without an argument measures; the one it starts gets the room as
    // its argument. A fork takes along just the thread that calls it, so this comes before the
    // application.
    if (argc == 1) {
        for (const int size : sizes)
            bare.push_back(bareTrip(size_t(size))); // before Qt has threads
    }

    QCoreApplication application(argc, argv);
    if (argc == 2)
        return sendEverythingBack(QString::fromLocal8Bit(argv[1]));

    const QString room = QUuid::createUuid().toString();
    joinClass(room, 1);
    QProcess far;
    far.setProcessChannelMode(QProcess::ForwardedChannels);
    // If the other member ended during a measurement, no status would come back and the loop would
    // wait forever. So its end stops the program, for as long as this connection stands.
    const auto connection
        = QObject::connect(&far, QOverload<int, QProcess::ExitStatus>::of(&QProcess::finished), [] {
              fputs("The other member has gone.\n", stderr);
              exit(1);
          });
    far.start(QCoreApplication::applicationFilePath(), {room});
    QEventLoop arrival;
    QObject::connect(Model::getInstance(), &Model::onlineStateChanged, &arrival, [&arrival](quint64 uid) {
        if (uid == 2)
            arrival.quit();
    });
    arrival.exec();

    bool good = true;
    for (size_t i = 0; i < sizes.size(); ++i) {
        const double trip = classTrip(sizes[i]);
        // A bare trip of 50 us allows less than 200: 190 is 3.80 times and passes. With &= a size
        // that fails doesn't keep the next from being measured.
        good &= printResult(trip < MostTimes * bare[i],
            "status of %7d bytes: %.2f times the bare way (%.0f to %.0f us); below %.0f", sizes[i],
            trip / bare[i], trip, bare[i], MostTimes);
    }
    // From here the other member is meant to go: it quits when this one leaves, and that must not
    // count as a failure.
    QObject::disconnect(connection);
    Model::leave();
    far.waitForFinished();
    return good ? 0 : 1;
}
