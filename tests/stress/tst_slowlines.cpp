#include <support/slowlines.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QBuffer>
#include <QImage>
#include <QTest>

namespace {

constexpr int Patience = 30000; // ms
const QString Photo = QStringLiteral("photo.png");

QJsonObject with(const QString &window, QJsonObject arguments = {})
{
    arguments.insert("window", window);
    return arguments;
}

// What a member changes in a window of some kind, and what it shows.
struct Content
{
    std::function<QString(TestMember &member)> open; // its id, empty while there is none
    std::function<void(TestMember &member, const QString &window, int round)> change;
    std::function<QJsonValue(TestMember &member, const QString &window)> read; // null: not ready
};

QString firstWindow(TestMember &member)
{
    return member.ask("windows").toArray().first().toObject().value("id").toString();
}

std::function<QString(TestMember &)> file(const char *name)
{
    return [name](TestMember &member) {
        member.ask("open", {{"file", name}});
        const auto isOpen = [&] { return !firstWindow(member).isEmpty(); };
        return QTest::qWaitFor(isOpen, Patience) ? firstWindow(member) : QString();
    };
}

QJsonValue script(TestMember &member, const QString &window, const QString &text)
{
    return member.ask("pageScript", with(window, {{"script", text}}));
}

void writeCell(TestMember &member, const QString &window, int round)
{
    const QJsonArray middle = script(member, window,
        "(({left, top, width, height}) => [left + width / 2, top + height / 2]"
        ".map(x => Math.round(x * devicePixelRatio)))(sheet.elements.B3.getBoundingClientRect())")
                                  .toArray();
    member.ask("click", with(window, {{"widget", "webview"}, {"at", middle}}));
    QTRY_COMPARE(script(member, window, "sheet.selected").toString(), QString("B3"));
    member.ask("typeInPage", with(window, {{"text", QString::number(round)}, {"key", "Return"}}));
}

const QMap<QString, Content> &contents()
{
    static const QMap<QString, Content> contents{
        {"plain",
            {[](TestMember &member) {
                 member.ask("share", {{"window", "plain"}});
                 return QString("plain");
             },
                [](TestMember &member, const QString &window, int round) {
                    member.ask("turnTo", with(window, {{"page", 1 + round % 4}}));
                },
                [](TestMember &member, const QString &window) { return member.ask("page", with(window)); }}},
        {"slides",
            {file("Volcanoes.pptx"),
                [](TestMember &member, const QString &window, int) { member.ask("penDown", with(window)); },
                [](TestMember &member, const QString &window) {
                    return member.ask("deck", with(window)).toObject().value("position");
                }}},
        {"sheet",
            {file("School fair.xlsx"), writeCell,
                [](TestMember &member, const QString &window) {
                    return member.ask("sheet", with(window, {{"cell", "B3"}}));
                }}},
        {"document",
            {file("The water cycle.pdf"),
                [](TestMember &member, const QString &window, int round) {
                    member.ask("scrollDocument", with(window, {{"value", round % 2 ? 1000 : 2000}}));
                },
                [](TestMember &member, const QString &window) {
                    const QJsonObject document = member.ask("document", with(window)).toObject();
                    return document["ready"].toBool() ? QJsonValue(document["place"].toArray().at(0))
                                                      : QJsonValue();
                }}},
        {"picture",
            {[](TestMember &member) {
                 member.ask("showImage", {{"window", "photo"}, {"src", Photo}});
                 return QString("photo");
             },
                [](TestMember &member, const QString &window, int) {
                    member.ask("click", with(window, {{"widget", "rotateBtn"}}));
                },
                [](TestMember &member, const QString &window) {
                    const QJsonObject view = member.ask("imageView", with(window)).toObject();
                    return view["ready"].toBool() ? view["angle"] : QJsonValue();
                }}},
        {"video",
            {file("Counting.mp4"),
                [](TestMember &member, const QString &window, int) {
                    member.ask("click", with(window, {{"widget", "playButton"}}));
                },
                [](TestMember &member, const QString &window) {
                    const QJsonObject player = member.ask("player", with(window)).toObject();
                    return player["loaded"].toBool() ? player["state"] : QJsonValue();
                }}},
    };
    return contents;
}

// In units that all members share.
QString placeOf(TestMember &member, const QString &window)
{
    for (const QJsonValue &line : member.ask("common").toObject()["windows"].toArray()) {
        if (line.toString().startsWith(window + ' '))
            return line.toString().section(" at ", 1).section(' ', 0, 1);
    }
    return QString();
}

bool isOnTop(TestMember &member, const QString &window)
{
    return member.ask("common").toObject()["shown"].toString().section(", ", -1).startsWith(window);
}

void raise(TestMember &member, const QString &window)
{
    member.ask("click", with(window, {{"widget", "SharingWidgetTitleBar"}, {"at", QJsonArray{60, 10}}}));
}

void move(TestMember &member, const QString &window, int distance)
{
    const QJsonArray path{
        QJsonArray{60, 10}, QJsonArray{70, 12}, QJsonArray{60 + distance, 10 + distance / 2}};
    member.ask("drag", with(window, {{"widget", "SharingWidgetTitleBar"}, {"path", path}}));
}

} // namespace

// Members whose messages take their time act on one window, each before he has heard of the other.
class TestSlowLines : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void bothActionsLast_data();
    void bothActionsLast();

private:
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestSlowLines::initTestCase()
{
    QImage photo(800, 500, QImage::Format_RGB32);
    photo.fill(Qt::darkGreen);
    CloudAnswer picture;
    QBuffer buffer(&picture.body);
    photo.save(&buffer, "PNG");
    m_cloud.setHandler([this, picture](const CloudRequest &request) {
        return request.path == Photo ? picture : m_folder.answer(request);
    });
}

void TestSlowLines::bothActionsLast_data()
{
    QTest::addColumn<QString>("kind");
    for (const QString &kind : contents().keys())
        QTest::newRow(qPrintable(kind)) << kind;
}

// One changes what the window shows, another one moves it or, every fourth time, takes it from below another.
void TestSlowLines::bothActionsLast()
{
    QFETCH(QString, kind);
    const Content content = contents().value(kind);
    const QByteArray delays = qEnvironmentVariable("QUARNEL_DELAYS", "40,100,10").toLatin1();
    const SlowLines lines(delays);
    int slowest = 0;
    int longestGap = 0;
    for (const QByteArray &line : delays.split(',')) {
        slowest = qMax(slowest, line.split(':').value(0).toInt());
        longestGap = qMax(longestGap, line.split(':').value(2).toInt());
    }
    const int quiet = 300 + 6 * slowest + longestGap; // there and back, twice
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    TestMember *const members[] = {&teacher, &anna, &ben};
    anna.ask("resize", {{"width", 1000}, {"height", 620}});
    teacher.ask("authorize", {{"user", double(anna.userId())}});
    QTRY_VERIFY(anna.state("authority").toBool());
    const QString window = content.open(teacher);
    for (TestMember *member : members)
        QTRY_VERIFY_WITH_TIMEOUT(
            !member->window(window).isEmpty() && !content.read(*member, window).isNull(), Patience);
    const QString other = "other";
    teacher.ask("share", {{"window", other}, {"area", QJsonArray{960, 500, 300, 200}}});
    QTRY_VERIFY(!anna.window(other).isEmpty() && !ben.window(other).isEmpty());

    const int rounds = qEnvironmentVariableIntValue("QUARNEL_ROUNDS");
    for (int round = 0; round < (rounds ? rounds : 4); ++round) {
        TestMember &writer = round % 2 ? teacher : anna;
        TestMember &mover = round % 2 ? anna : teacher;
        const bool isRaise = round % 4 == 3;
        if (isRaise) {
            writer.ask("restore", {{"window", other}});
            QTest::qWait(quiet);
            QVERIFY(!isOnTop(mover, window));
        }
        const auto arrange = [&] {
            if (isRaise)
                raise(mover, window);
            else
                move(mover, window, round % 8 < 4 ? 40 : -40);
        };
        const QJsonValue before = content.read(writer, window);
        QJsonValue written;
        const auto write = [&] {
            content.change(writer, window, round);
            const auto isWritten = [&] { return (written = content.read(writer, window)) != before; };
            QVERIFY(QTest::qWaitFor(isWritten));
        };
        QString place;
        if (round % 3 == 0) {
            arrange();
            place = placeOf(mover, window);
            write();
        } else {
            write();
            arrange();
            place = placeOf(mover, window);
        }
        if (QTest::currentTestFailed())
            return;
        const auto isSame = [&] {
            return std::all_of(std::begin(members), std::end(members), [&](TestMember *member) {
                return content.read(*member, window) == written && placeOf(*member, window) == place
                    && isOnTop(*member, window);
            });
        };
        QTest::qWait(quiet); // they may look the same before all has arrived
        if (!QTest::qWaitFor(isSame, 2000 + 2 * longestGap)) {
            qWarning() << "round" << round << "written" << written << "place" << place;
            for (TestMember *member : members)
                qWarning() << content.read(*member, window) << placeOf(*member, window)
                           << isOnTop(*member, window);
            QFAIL("an action is lost");
        }
    }

    TestMember late(3, m_cloud);
    const auto seesTheSame = [&] {
        return !late.window(window).isEmpty() && content.read(late, window) == content.read(teacher, window)
            && placeOf(late, window) == placeOf(teacher, window) && isOnTop(late, window);
    };
    QTRY_VERIFY_WITH_TIMEOUT(seesTheSame(), Patience);
}

QTEST_MAIN(TestSlowLines)
#include "tst_slowlines.moc"
