// How long others wait for the cloud while it answers what takes long: the list of files of a teacher with
// thousands of corrected boards, and a document in which a class has written for weeks. Run it in a release
// build: scripts/with-display build/release/bin/bench_cloud

#include <support/progress.h>
#include <support/quietmoment.h>
#include <support/result.h>

#include <KvoBase/cloudapi.h>
#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QDir>
#include <QElapsedTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalSocket>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QProcess>
#include <QTemporaryDir>
#include <QUrlQuery>

#include <algorithm>
#include <memory>
#include <thread>

namespace {

constexpr int Students = 25;
constexpr int Boards = 200; // of each
constexpr int Changes = 400'000;
constexpr int LongestText = 50'000; // letters
constexpr double LongestWaitMs = 100;

const QString Document = QStringLiteral("weeks.edoc");

// Writes 25 times 200, so 5000 small files, and one list with an entry for each of them. The key
// is the path below handed-in, such as "1001/Worksheet 0.edb", so both must be built from the same
// string.
void makeBoards(const QDir &data)
{
    QJsonObject correctors;
    for (int student = 1001; student <= 1000 + Students; ++student) {
        const QString uid = QString::number(student);
        data.mkpath(QStringLiteral("handed-in/") + uid);
        for (int board = 0; board < Boards; ++board) {
            const QString copy = uid + QStringLiteral("/Worksheet %1.edb").arg(board);
            WholeFile::writeUnsynced(data.filePath(QStringLiteral("handed-in/") + copy), "board");
            correctors.insert(copy,
                QJsonObject{{QStringLiteral("UID"), QStringLiteral("1000")},
                    {QStringLiteral("userName"), QStringLiteral("Clara Weiss")}});
        }
    }
    WholeFile::write(data.filePath(QStringLiteral("correctors.json")), QJsonDocument(correctors).toJson());
}

// Words that several write, and take back again.
void makeDocument(const QDir &data)
{
    // The document is two files: a record that describes it, and next to it the changes, one JSON
    // object on each line.
    data.mkpath(QStringLiteral("documents"));
    const QString path = data.filePath(QStringLiteral("documents/") + Document);
    WholeFile::write(path + QStringLiteral(".record"),
        QJsonDocument(QJsonObject{{QStringLiteral("kvoFileType"), QStringLiteral("kvo-edoc")},
                          {QStringLiteral("name"), Document}, {QStringLiteral("fileKey"), Document}})
            .toJson());
    QFile changes(path);
    if (!changes.open(QIODevice::WriteOnly))
        return;
    // Follows the length of the text after all changes so far, so that each edit falls inside the
    // text. It has to change together with what is appended to the edit.
    int letters = 0;
    for (int i = 1; i <= Changes; ++i) {
        // The product is taken in 64 bits, since 400,000 times 7919 is above what an int holds.
        // The remainder by letters + 1 can be the very end of the text, and also works for an
        // empty one. Change 1 is at 0 and makes 2 letters; change 2 is at 15838 % 3 = 1 and makes
        // 4.
        const int at = int(qint64(i) * 7919 % (letters + 1));
        QJsonArray edit;
        // A place of 0 isn't written: such an edit begins with its text or its negative count.
        if (at > 0)
            edit.append(at);
        // Takes back only when the text is over its limit and four letters follow the place. So
        // the length swings about the limit: 50,002 goes to 49,998, and two insertions bring it
        // back to 50,002. Too near the end, it inserts instead.
        if (letters > LongestText && letters - at >= 4) {
            edit.append(-4);
            letters -= 4;
        } else {
            edit.append(QStringLiteral("a "));
            letters += 2;
        }
        // Compact JSON has no line breaks of its own, so the one added here ends the change. Times
        // are a second apart and five members take turns: change 7 is from 1002, client 2.
        changes.write(QJsonDocument(QJsonObject{{QStringLiteral("time"), 1.7e12 + i * 1000.0},
                                        {QStringLiteral("uid"), QString::number(1000 + i % 5)},
                                        {QStringLiteral("author"), QStringLiteral("Mia Berg")},
                                        {QStringLiteral("client"), QString::number(i % 5)},
                                        {QStringLiteral("number"), i}, {QStringLiteral("edit"), edit}})
                          .toJson(QJsonDocument::Compact)
            + '\n');
    }
}

// A running cloud program and the client's side of it. The constructor returns only when the
// program has told its address, so ask() can be used at once.
class Cloud
{
public:
    explicit Cloud(const QTemporaryDir &folder)
    {
        const QString socket = folder.filePath(QStringLiteral("socket"));
        m_program.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        m_program.start(QStringLiteral(CLOUD_PROGRAM), {socket, folder.filePath(QStringLiteral("data"))});
        // The program needs a moment until it listens on the socket, so this tries again until a
        // connection stands. The first pass has nothing to wait for yet and goes straight on to
        // connect.
        while (!m_line.waitForConnected(10)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            m_line.connectToServer(socket);
        }
        while (!m_line.canReadLine())
            m_line.waitForReadyRead();
        // The first line the program sends is a JSON object, and its "Server/Web" is the address
        // that ask() puts before each path.
        m_address = QJsonDocument::fromJson(m_line.readLine())[QStringLiteral("Server/Web")].toString();
    }
    ~Cloud()
    {
        m_line.abort();
        m_program.kill();
        // Waits for the end, because the next Cloud starts on the same socket path and the same
        // data.
        m_program.waitForFinished();
    }

    // Posts an empty body; the fields travel in the address. The caller owns the reply and has to
    // drop it before the Cloud goes, since the network manager in it is the reply's parent.
    std::unique_ptr<QNetworkReply> ask(const char *path, const QList<QPair<QString, QString>> &fields)
    {
        QUrl url(m_address + QLatin1Char('/') + QLatin1String(path));
        QUrlQuery query;
        query.setQueryItems(fields);
        url.setQuery(query);
        QNetworkRequest request(url);
        request.setHeader(QNetworkRequest::ContentTypeHeader, QStringLiteral("application/octet-stream"));
        return std::unique_ptr<QNetworkReply>(m_network.post(request, QByteArray()));
    }

private:
    QProcess m_program;
    QLocalSocket m_line;
    QString m_address;
    QNetworkAccessManager m_network;
};

void waitFor(const QNetworkReply &reply)
{
    // The reply finishes only through the event loop, so this keeps it running, and sleeps between
    // events instead of spinning.
    while (!reply.isFinished())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

// Another member asks for small things all the time.
bool leavesOthersAlone(
    const char *what, Cloud &cloud, const char *path, const QList<QPair<QString, QString>> &fields)
{
    const auto askSmall = [&cloud] {
        QElapsedTimer time;
        time.start();
        waitFor(*cloud.ask("desktop/arrived", {{QStringLiteral("UID"), QStringLiteral("1001")}}));
        return double(time.nsecsElapsed()) / 1e6;
    };
    // Without this, the first request measured would also pay for connecting.
    askSmall(); // now there is a connection
    QElapsedTimer time;
    time.start();
    const auto reply = cloud.ask(path, fields);
    double longest = 0;
    // Small requests go one after the other for as long as the large one is open, and the slowest
    // counts. Waiting for them also runs the event loop, which lets the large reply finish.
    while (!reply->isFinished())
        longest = std::max(longest, askSmall());
    // An error fails the check, or a request that is refused at once would pass as a quick one.
    return printResult(longest <= LongestWaitMs && reply->error() == QNetworkReply::NoError,
        "%s: %lld ms, others wait for %.0f ms; at most %.0f ms", what, time.elapsed(), longest,
        LongestWaitMs);
}

} // namespace

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const QTemporaryDir folder;
    const QDir data(folder.filePath(QStringLiteral("data")));
    data.mkpath(QStringLiteral("."));
    tellOf("%d boards, a document with %d changes", Students * Boards, Changes);
    makeBoards(data);
    makeDocument(data);

    const QList<QPair<QString, QString>> teacher{
        {QStringLiteral("UID"), QStringLiteral("1000")}, {QStringLiteral("isTeacher"), QStringLiteral("1")}};
    const QList<QPair<QString, QString>> document{
        {QStringLiteral("UID"), QStringLiteral("1000")}, {QStringLiteral("fileKey"), Document}};
    // The cloud is started inside the check, so it has nothing in memory from an earlier one.
    const bool isListQuick = holdsInAQuietMoment([&] {
        Cloud cloud(folder);
        return leavesOthersAlone("list of files", cloud, "desktop/files", teacher);
    });
    const auto open = [&](const char *what) {
        Cloud cloud(folder);
        return leavesOthersAlone(what, cloud, CloudApi::OnlineDocPermission, document);
    };
    // The folder goes before the cloud starts, and inside the check, so each run of it finds no
    // texts from before.
    const bool isFirstQuick = holdsInAQuietMoment([&] {
        QDir(data.filePath(QStringLiteral("texts"))).removeRecursively();
        return open("document, for the first time");
    });
    // Has to come after the first opening, because it leaves the texts folder as that left it.
    const bool isNextQuick = holdsInAQuietMoment([&] { return open("document, the next day"); });
    // All three have been measured by now, so one that fails doesn't hide the results of the
    // others.
    return isListQuick && isFirstQuick && isNextQuick ? 0 : 1;
}
