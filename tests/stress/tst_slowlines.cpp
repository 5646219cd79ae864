/*
 * Lets several members act over lines that are slowed, stalled or cut, and checks that their
 * actions last and that all end up seeing the same. Each test makes its SlowLines before its
 * members, lets them act without waiting for one another, stays quiet for as long as Delays works
 * out, and then compares. A Window remembers what its last writer and its last mover saw of it,
 * which is what the others are measured by. Several tests end with a member who joins late and has
 * only what the class can tell him.
 */
#include "windowkinds.h"

#include <support/relay.h>
#include <support/slowlines.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>
#include <KvoPainter/edbfile.h>

#include <QJsonDocument>
#include <QTemporaryDir>
#include <QTest>

#include <csignal>
#include <memory>

using namespace WindowKinds;

namespace {

void openHomework(TestMember &member, const QStringList &files)
{
    QJsonArray list;
    for (const QString &file : files)
        list.append(QJsonObject{{"fileId", file}, {"fileId_source", file}, {"fileName", "page.png"}});
    member.ask("editHomework", {{"list", list}});
}

// Opened from a page that only its own member has.
const Kind Homework{"homework", [](TestMember &member) { openHomework(member, {"homework/page1.png"}); },
    button("rotateBtn"), angle};

// The name must be one of Kinds: the result of the search is used without a check for its end.
const Kind &kindNamed(const char *name)
{
    return *std::find_if(
        Kinds.begin(), Kinds.end(), [name](const Kind &kind) { return !qstrcmp(kind.name, name); });
}

// In units that all members share.
QString placeOf(TestMember &member, const QString &window)
{
    // The space after the id keeps a window from matching another whose id begins the same. From
    // "a at 3 4 5" this takes "3 4", the first two fields after " at ". An unknown window gives an
    // empty string.
    for (const QJsonValue &line : member.ask("common").toObject()["windows"].toArray()) {
        if (line.toString().startsWith(window + ' '))
            return line.toString().section(" at ", 1).section(' ', 0, 1);
    }
    return QString();
}

// The shared windows, the lowest first.
QStringList order(TestMember &member)
{
    QStringList shown = member.ask("common").toObject()["shown"].toString().split(", ");
    shown.removeOne("Homework"); // the page that has opened its pictures is the teacher's own
    return shown;
}

QStringList idsOf(TestMember &member)
{
    QStringList ids;
    for (const QJsonValue &window : member.ask("windows").toArray())
        ids.append(window["id"].toString());
    return ids;
}

// A window of the class, and what its members should see of it.
struct Window
{
    // Only a reference, so the Kind must stay where it is for as long as the Window is used.
    const Kind &kind;
    QString id = {};
    // What the last writer saw after his change; null before the first one.
    QJsonValue content = {};
    QString place = {};

    // A window can be there before its content is, and then reads as null.
    bool isReady(TestMember &member) const
    {
        return !member.window(id).isEmpty() && !kind.read(member, id).isNull();
    }
    // Makes sense only after change() and arrange() have filled in content and place. Before a
    // change the content is null, which no ready window equals.
    bool isSeenBy(TestMember &member) const
    {
        return isReady(member) && kind.read(member, id) == content && placeOf(member, id) == place;
    }

    // Opening doesn't tell the id, so it is the one that wasn't listed before. Nothing else may
    // open a window for this member meanwhile. A failed check leaves only this function, so
    // callers have to look at currentTestFailed().
    void open(TestMember &member)
    {
        const QStringList before = idsOf(member);
        kind.open(member);
        const auto isOpen = [&] { return idsOf(member).size() > before.size(); };
        QVERIFY2(waitUntil(isOpen), kind.name);
        for (const QString &id : idsOf(member)) {
            if (!before.contains(id))
                this->id = id;
        }
    }
    // Waits for the writer's own view alone, so the others may not have heard of it yet. The round
    // has to lead to something other than what is shown, or this waits in vain.
    void change(TestMember &member, int round)
    {
        const QJsonValue before = kind.read(member, id);
        kind.change(member, id, round);
        const auto isChanged = [&] {
            // Kept on each try, so content ends as the very value that passed.
            content = kind.read(member, id);
            return !content.isNull() && content != before;
        };
        QVERIFY2(waitUntil(isChanged), kind.name);
    }
    // From below the others, and by every fourth time to another place.
    void arrange(TestMember &member, int round)
    {
        member.ask("restore", with(id));
        // Rounds 0 to 3 move the window one way and 4 to 7 back, so it doesn't wander off. The
        // path ends at 100, 30 in the first case and at 20, -10 in the second.
        const int distance = round % 8 < 4 ? 40 : -40;
        const QJsonArray path{
            QJsonArray{60, 10}, QJsonArray{70, 12}, QJsonArray{60 + distance, 10 + distance / 2}};
        // Rounds 3, 7 and so on only raise the window, which tests the order without a move.
        if (round % 4 != 3)
            member.ask("drag", with(id, {{"widget", "SharingWidgetTitleBar"}, {"path", path}}));
        place = placeOf(member, id);
    }
};

// The lines of a class, as SlowLines takes them.
struct Delays
{
    // Lines are parted by commas and their fields by colons: the first is a delay, the third a
    // gap, and missing ones count as 0. For "40,100,10" the slowest is 100 and there is no gap, so
    // quiet is 300 + 600 = 900 ms.
    explicit Delays(const QByteArray &lines)
    {
        int slowest = 0;
        for (const QByteArray &line : lines.split(',')) {
            slowest = qMax(slowest, line.split(':').value(0).toInt());
            longestGap = qMax(longestGap, line.split(':').value(2).toInt());
        }
        quiet = 300 + 6 * slowest + longestGap;
    }

    int longestGap = 0; // ms
    int quiet = 0; // ms: there and back, twice
};

} // namespace

// Members whose messages take their time act on one window, each before he has heard of the other.
class TestSlowLines : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void bothActionsLast();
    void switchesLast();
    void marksOutliveATurnedPage_data();
    void marksOutliveATurnedPage();
    void wordsOutliveBrokenLines();
    void nobodyIsTurnedBack();

private:
    QStringList savedMarks(const QJsonValue &picture) const;

    std::unique_ptr<QTemporaryDir> m_data; // of the members' programs, where what isn't saved stays
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestSlowLines::initTestCase()
{
    m_cloud.setHandler(WindowKinds::cloud(m_folder));
}

// Runs before each test and each of its rows. With a new directory, unsaved work of the members
// before can't turn up in the next test. It must be set before members start, as they inherit it.
void TestSlowLines::init()
{
    m_data = std::make_unique<QTemporaryDir>();
    qputenv("XDG_DATA_HOME", m_data->path().toLocal8Bit());
}

// One changes what a window shows, another one takes it from below the others and moves it.
void TestSlowLines::bothActionsLast()
{
    const QByteArray lines = qEnvironmentVariable("QUARNEL_DELAYS", "40,100,10").toLatin1();
    const SlowLines slow(lines);
    const Delays delays(lines);
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    const std::vector<TestMember *> members{&teacher, &anna, &ben};
    // Her window has another size, so equal places show that the shared units hold, not just the
    // same pixels.
    anna.ask("resize", {{"width", 1000}, {"height", 620}});
    letWrite(teacher, anna);

    std::vector<Window> windows;
    std::vector<Kind> kinds = Kinds;
    // Before the loop below, since the windows refer to the elements of this vector, and adding
    // one later could move them.
    kinds.push_back(Homework);
    for (const Kind &kind : kinds) {
        windows.push_back({kind});
        windows.back().open(teacher);
        if (QTest::currentTestFailed())
            return;
    }
    for (const Window &window : windows) {
        for (TestMember *member : members)
            QTRY_VERIFY2(window.isReady(*member), window.kind.name);
    }

    teacher.ask("pushButton", {{"widget", "repeatButton"}}); // the video plays on for as long as the test

    const int rounds = qEnvironmentVariableIntValue("QUARNEL_ROUNDS");
    // An unset or unreadable QUARNEL_ROUNDS gives 0, and then four rounds are played.
    for (int round = 0; round < (rounds ? rounds : 4); ++round) {
        TestMember &mover = round % 2 ? anna : teacher;
        for (Window &window : windows) {
            // In round 0 the teacher moves and Anna writes, in round 1 the other way round. A
            // window that is its opener's alone to change is written by the teacher in each round.
            // Ben only watches.
            TestMember &writer = round % 2 || window.kind.isOpeners ? teacher : anna;
            // Rounds 0 and 3 move first and write second, the others the reverse, so that either
            // action can be the one that comes late.
            if (round % 3 == 0)
                window.arrange(mover, round);
            window.change(writer, round);
            if (round % 3 != 0)
                window.arrange(mover, round);
            if (QTest::currentTestFailed())
                return;
        }

        QTest::qWait(delays.quiet); // they may look the same before all has arrived
        const auto isSame = [&] {
            return std::all_of(members.begin(), members.end(), [&](TestMember *member) {
                // The mover raised the windows one after the other, so his order is the one to be
                // reached.
                return order(*member) == order(mover)
                    && std::all_of(windows.begin(), windows.end(),
                        [&](const Window &window) { return window.isSeenBy(*member); });
            });
        };
        // A line with a gap may deliver nothing for that long, so the patience grows with it.
        if (waitUntil(isSame, Patience + 2 * delays.longestGap))
            continue;
        for (TestMember *member : members) {
            qWarning() << "round" << round << order(*member);
            for (const Window &window : windows) {
                if (!window.isSeenBy(*member))
                    qWarning() << window.kind.name << window.kind.read(*member, window.id) << "for"
                               << window.content << placeOf(*member, window.id) << "for" << window.place;
            }
        }
        QFAIL("an action is lost");
    }

    // He has seen none of the rounds, so a state that the others share but the class doesn't keep
    // would show here.
    TestMember late(3, m_cloud);
    for (const Window &window : windows)
        QTRY_VERIFY2(window.isSeenBy(late), window.kind.name);
    QTRY_COMPARE(order(late), order(teacher));
}

// The teacher presses a switch of a window while Anna changes something else in it, and is heard last.
void TestSlowLines::switchesLast()
{
    const QByteArray lines = "5,300";
    const SlowLines slow(lines);
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);

    struct Part
    {
        const Kind &kind;
        const char *button;
        // Made from kind, which must therefore be declared before it.
        Window window = {kind};
        QJsonValue before = {};

        QJsonValue read(TestMember &member) const
        {
            return member.ask("read", with(window.id, {{"widget", button}, {"property", "checked"}}));
        }
    };
    Part parts[] = {{kindNamed("document"), "syncScrollCheckout_2"},
        {kindNamed("slides"), "syncScrollCheckout_2"}, {kindNamed("video"), "repeatButton"}};
    for (Part &part : parts) {
        part.window.open(teacher);
        QTRY_VERIFY2(part.window.isReady(teacher) && part.window.isReady(anna), part.kind.name);
        part.before = part.read(teacher);
        // Both must start from the same state, or "not as before" would say nothing about the
        // switch at the end.
        QTRY_COMPARE(part.read(anna), part.before);
    }
    // The news of the opening has to be through first, so that only the two actions below can
    // cross.
    QTest::qWait(Delays(lines).quiet);
    for (Part &part : parts) {
        teacher.ask("pushButton", with(part.window.id, {{"widget", part.button}}));
        // No wait after the teacher's press: Anna changes the same window before she can have
        // heard of it.
        part.window.change(anna, 1);
    }
    QTest::qWait(Delays(lines).quiet);
    TestMember late(2, m_cloud);
    for (const Part &part : parts) {
        QTRY_VERIFY2(part.window.isReady(late), part.kind.name);
        for (TestMember *member : {&teacher, &anna, &late})
            QTRY_VERIFY2(part.read(*member) != part.before, part.kind.name);
    }
    // The switch mustn't win at the cost of Anna's change, so the video's content is compared as
    // well.
    const Window &video = parts[2].window;
    for (TestMember *member : {&teacher, &anna, &late})
        QTRY_COMPARE(video.kind.read(*member, video.id), video.content);
}

// The colours of what was drawn on a homework picture, as its page got it back.
QStringList TestSlowLines::savedMarks(const QJsonValue &picture) const
{
    CloudRequest request;
    request.path = QLatin1String(CloudApi::HomeworkFilesInfo);
    request.fields.insert("fileIds", "[\"" + picture["edb"].toString() + "\"]");
    const QJsonDocument files = QJsonDocument::fromJson(m_folder.answer(request).body);
    request.path = files["data"][0]["file_save_path"].toString();
    const auto board = EdbFile::fromBytes(m_folder.answer(request).content());
    QStringList marks;
    for (const BoardEdit &edit : board ? board->edits : QVector<BoardEdit>()) {
        if (const auto *line = std::get_if<BeginStroke>(&edit))
            marks.append(QColor(line->color).name());
    }
    // Strokes of different members may be saved in any order, and only their presence matters.
    marks.sort();
    return marks;
}

// The delays also set how long a row takes: for "0,3000" quiet is 18 300 ms, and the test waits
// for that twice. The last row has no delay but stops the relay and cuts the line.
void TestSlowLines::marksOutliveATurnedPage_data()
{
    QTest::addColumn<QByteArray>("lines");
    QTest::addColumn<bool>("isCut");
    QTest::newRow("the student's line is slow") << QByteArray("0,500") << false;
    QTest::newRow("the teacher's line is slow") << QByteArray("400,0") << false;
    QTest::newRow("the student's line is dead for a while") << QByteArray("0,3000") << false;
    QTest::newRow("the student's line is cut") << QByteArray("0,0") << true;
}

// A student writes on a picture, and the teacher turns to the next one before she has heard of it.
void TestSlowLines::marksOutliveATurnedPage()
{
    QFETCH(QByteArray, lines);
    QFETCH(bool, isCut);
    const QString window = "HomeworkImage";
    const SlowLines slow(lines);
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    openHomework(teacher, {"homework/page1.png", "homework/page2.png"});
    const auto isReady = [&](TestMember &member) {
        return !member.window(window).isEmpty() && !member.ask("isBusy", with(window)).toBool()
            && member.ask("imageView", with(window))["ready"].toBool();
    };
    QTRY_VERIFY(isReady(teacher) && isReady(anna) && anna.window(window)["authority"].toBool());
    QTest::qWait(Delays(lines).quiet);

    const auto draw = [&](TestMember &member, const char *colour, double height) {
        QVERIFY(member.ask("drawLine", with(window, {{"colour", colour}, {"place", QJsonArray{0.2, height}}}))
                    .toBool());
    };
    draw(teacher, "#f00001", 0.2);
    // Stopped before Anna draws, the relay passes none of her strokes on, and her line is cut
    // while they are still under way. It runs again a second after the teacher has turned the
    // page.
    const pid_t relay = relayOf(TestMember::room());
    if (isCut)
        ::kill(relay, SIGSTOP);
    draw(anna, "#f00002", 0.4);
    draw(anna, "#f00003", 0.6);
    if (isCut)
        anna.tell("cut");
    teacher.ask("click", with(window, {{"widget", "rightSwitchBtn"}}));
    if (isCut) {
        QTest::qWait(1000);
        ::kill(relay, SIGCONT);
    }
    QTest::qWait(Delays(lines).quiet);
    QTRY_VERIFY(isReady(teacher) && isReady(anna));
    // Strokes that arrive after the turn belong to the picture before and mustn't land on the one
    // now shown.
    QCOMPARE(teacher.ask("boardContent", with(window)).toArray().size(), 0); // of the next picture

    teacher.tell("close", with(window));
    QTRY_VERIFY(teacher.window(window).isEmpty());
    const QJsonValue picture = teacher.ask("editedPictures")["homework"][0];
    // The teacher's own mark and both of Anna's, though hers came when that picture was no longer
    // on show.
    QCOMPARE(savedMarks(picture), (QStringList{"#f00001", "#f00002", "#f00003"}));
}

// Anna writes in a text as her line breaks: the class has nothing of it yet. When Ben's line breaks, too, he
// tells his text before he has heard hers, and all others get his later.
void TestSlowLines::wordsOutliveBrokenLines()
{
    const QByteArray lines = "0,250,450";
    const SlowLines slow(lines);
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    for (const TestMember *student : {&anna, &ben})
        teacher.ask("authorize", {{"user", double(student->userId())}});
    Window code{kindNamed("code")};
    code.open(teacher);
    const auto text = [&](TestMember &member) { return code.kind.read(member, code.id).toString(); };
    // The word is a number that is looked for in the text. The writer must already have the right,
    // which was given above without waiting for it.
    const auto write = [&](TestMember &member, int word) {
        QTRY_VERIFY(code.isReady(member) && member.window(code.id)["authority"].toBool());
        code.kind.change(member, code.id, word);
        QTRY_VERIFY(text(member).contains(QString::number(word)));
    };
    // Having the word isn't enough: the texts must also be equal to the teacher's, or two versions
    // could live on side by side.
    const auto haveAll = [&](const std::vector<TestMember *> &members, int word) {
        return std::all_of(members.begin(), members.end(), [&](TestMember *member) {
            return code.isReady(*member) && text(*member).contains(QString::number(word))
                && text(*member) == text(teacher);
        });
    };
    for (TestMember *member : {&teacher, &anna, &ben}) {
        write(*member, int(member->userId()));
        QTRY_VERIFY(haveAll({&teacher, &anna, &ben}, int(member->userId())));
    }

    // In the first round Ben's line is cut as well and the word is 2000; in the second Anna loses
    // her right and the word is 2001. Both words were written while she was allowed to, so both
    // must reach everybody.
    for (const bool isTaken : {false, true}) { // Anna's right to write, before she is back
        QTest::qWait(Delays(lines).quiet); // each has told the whole text
        const int word = 2000 + isTaken;
        write(anna, word);
        if (isTaken)
            teacher.ask("authorize", {{"user", double(anna.userId())}, {"on", false}});
        else
            ben.tell("cut");
        anna.tell("cut");
        QTRY_VERIFY2(haveAll({&teacher, &anna, &ben}, word), qPrintable(text(anna)));
        QTRY_COMPARE(anna.state("authority").toBool(), !isTaken);
    }
    // Her words must be in what the class hands to a newcomer, not just in the windows that were
    // open.
    TestMember late(3, m_cloud);
    QTRY_VERIFY(haveAll({&anna, &ben, &late}, 2001));
}

// What Anna turned on a line that stood still comes when the class has gone on.
void TestSlowLines::nobodyIsTurnedBack()
{
    constexpr int StandstillMs = 2000;
    const SlowLines slow("0," + QByteArray::number(StandstillMs));
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    teacher.ask("authorize", {{"user", double(anna.userId())}});
    Window deck{kindNamed("slides")};
    deck.open(teacher);
    QTRY_VERIFY(deck.isReady(teacher) && deck.isReady(anna) && anna.state("authority").toBool());
    // The teacher's three changes below replace this as the expected content, so Anna's slide is
    // the outdated one when it finally arrives.
    deck.change(anna, 0);
    for (int i = 0; i < 3; ++i)
        deck.change(teacher, i);
    const auto isTurned = [&] { return deck.kind.read(teacher, deck.id) != deck.content; };
    // Here waiting in vain is the success: for 4000 ms, twice the standstill, the teacher's slide
    // must not move.
    QVERIFY(!waitUntil(isTurned, 2 * StandstillMs));
    // Anna herself has to give up her late slide and follow the class.
    QTRY_COMPARE(deck.kind.read(anna, deck.id), deck.content);
}

QTEST_MAIN(TestSlowLines)
#include "tst_slowlines.moc"
