/*
 * Lets several members act at random in one class and compares what their programs report until
 * all agree or time runs out. The relay between them is halted with SIGSTOP and woken with
 * SIGCONT, so that members act without hearing of each other and their changes collide. The first
 * test has the programs choose their own actions and compares the common state after each round.
 * In the second a Lesson chooses windows and actions from one seeded generator and adds the
 * contents of the windows to the comparison, with one member joining anew each time. Views are
 * compared as JSON, and describe() turns them into lines for the report of a failure.
 */
#include "livekinds.h"
#include "seeds.h"

#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QJsonDocument>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

#include <csignal>

// Members do what comes to their minds, and all must see the same.
class TestSameClass : public QObject
{
    Q_OBJECT

private slots:
    void endsTheSameForAll_data();
    void endsTheSameForAll();
    void isTheSameAtEachMoment_data() { addSeeds("13-14"); }
    void isTheSameAtEachMoment();

private:
    CloudServer m_cloud;
};

// One line for each window and one for each other key, so two views can be compared line by line.
// A document takes only an array or an object, so each value is wrapped: 3 under "page" becomes
// "page [3]".
static QStringList describe(const QJsonObject &common)
{
    QStringList lines;
    for (const QJsonValue &window : common["windows"].toArray())
        lines.append(window.toString());
    for (const QString &key : common.keys()) {
        if (key != "windows")
            lines.append(key + ' ' + QJsonDocument(QJsonArray{common[key]}).toJson(QJsonDocument::Compact));
    }
    return lines;
}

void TestSameClass::endsTheSameForAll_data()
{
    addSeeds("0-1");
}

// Each without waiting for the others.
void TestSameClass::endsTheSameForAll()
{
    QFETCH(int, seed);
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    TestMember *const members[] = {&teacher, &anna, &ben};
    for (TestMember *student : {&anna, &ben}) {
        letWrite(teacher, *student);
    }
    // Looked up once, as nothing in this test ends the relay.
    const pid_t relay = relayOf(TestMember::room());

    QStringList before;
    for (int round = 0; round < 20; ++round) {
        // Every other time nobody hears of the others before he is done.
        const bool together = round % 2;
        if (together)
            ::kill(relay, SIGSTOP);
        // Different for each member, round and seed as long as there are fewer than 100 rounds:
        // seed 1, round 2, member 1 gives (100 + 2) * 3 + 1 = 307. The factor 3 is the number of
        // members.
        for (int i = 0; i < 3; ++i)
            members[i]->tell("act", {{"seed", (seed * 100 + round) * 3 + i}, {"times", together ? 2 : 10}});
        // The answer comes after the actions told before, so all are done when the relay wakes up.
        // Without this a slow member could hear of the others too early.
        for (TestMember *member : members)
            member->ask("state");
        ::kill(relay, SIGCONT);

        QStringList views[3];
        const auto isSame = [&] {
            for (int i = 0; i < 3; ++i)
                views[i] = describe(members[i]->ask("common").toObject());
            return views[0] == views[1] && views[1] == views[2];
        };
        if (!waitUntil(isSame)) {
            qWarning("seed %d, round %d, before:\n  %s", seed, round, qPrintable(before.join("\n  ")));
            for (const QStringList &view : views)
                qWarning("now:\n  %s", qPrintable(view.join("\n  ")));
            QFAIL("not the same class");
        }
        // The last state on which all agreed, printed if the next round fails.
        before = views[0];
    }
}

namespace {

// What all members have of a class with windows of these kinds.
class Lesson
{
public:
    Lesson(TestMember &teacher, QRandomGenerator &random)
        : m_teacher(teacher)
        , m_random(random)
    {
        // Added to the live kinds that m_kinds starts with, so the shuffle draws from all three
        // lists.
        for (const auto &more : {WindowKinds::Kinds, WindowKinds::ExtendedKinds})
            m_kinds.insert(m_kinds.end(), more.begin(), more.end());
        std::shuffle(m_kinds.begin(), m_kinds.end(), m_random);
        bool hasBrowser = false;
        // Lets one browser stay: exchange() returns false for the first that is asked about and
        // true from then on. The flag is captured by reference, as remove_if() may copy the
        // condition.
        const auto isOut = [&](const WindowKinds::Kind &kind) {
            return kind.isBrowser && std::exchange(hasBrowser, true);
        };
        m_kinds.erase(std::remove_if(m_kinds.begin(), m_kinds.end(), isOut), m_kinds.end());
        // Only after the surplus browsers are gone, so they don't take up places. At least five
        // kinds must be left, or the rest would be empty ones.
        m_kinds.resize(KindsAtOnce);
    }

    const WindowKinds::Kind &anyKind() { return m_kinds[size_t(m_random.bounded(int(m_kinds.size())))]; }

    bool hasWindow(const WindowKinds::Kind &kind) const { return m_ids.contains(kind.name); }

    // By a member who may operate the windows. What he has done, for who reads of a failure.
    QString act(TestMember &member, const WindowKinds::Kind &kind)
    {
        // The first time a kind is drawn its window is opened, and only later draws change it.
        if (!hasWindow(kind))
            return open(kind);

        const QString id = m_ids[kind.name];
        const QJsonObject window{{"window", id}};
        const auto did = [&kind](const char *what) { return QString(what) + ' ' + kind.name; };
        // In an extended window it is the teacher who makes the change, whoever's turn it is.
        if (member.window(id)["extended"].toBool()) {
            kind.change(m_teacher, id, ++m_changes);
            return did("had the teacher change");
        }
        // Half of the draws change the content, as 4 falls through for all but the video. For that
        // one it is three of eight.
        switch (m_random.bounded(8)) {
        case 0:
            member.ask("minimise", window);
            return did("minimised");
        case 1:
            member.ask("restore", window);
            return did("restored");
        case 2:
            // Switches from what this member sees now, and concerns the whole class view and not
            // just the window that was drawn.
            member.ask("fullScreen", {{"on", !member.state("fullScreen").toBool()}});
            return "switched full screen";
        case 3:
            // The title bar has to be in sight to be dragged, so full screen and minimising are
            // undone first.
            member.ask("fullScreen", {{"on", false}});
            member.ask("restore", window);
            member.ask("drag",
                {{"window", id}, {"widget", "SharingWidgetTitleBar"},
                    {"path",
                        QJsonArray{QJsonArray{60, 10}, QJsonArray{70, 12},
                            QJsonArray{m_random.bounded(-100, 200), m_random.bounded(-50, 60)}}}});
            return did("dragged");
        case 4:
            if (kind.name == QLatin1String("video")) {
                member.ask("restore", window);
                member.ask("type", {{"window", id}, {"widget", "positionSlider"}, {"key", "Home"}});
                return "sought the start of the video";
            }
            [[fallthrough]];
        default:
            member.ask("restore", window); // nobody changes what he doesn't see
            // The running number makes each change differ from the one before, so a change that
            // didn't arrive shows up in the comparison.
            kind.change(kind.isOpeners ? m_teacher : member, id, ++m_changes);
            return did("changed");
        }
    }

    // Contents are added under the name of their kind, beside the common state. If one can't be
    // read yet, the whole view is replaced by a note on which kind it was.
    QJsonObject seenBy(TestMember &member) const
    {
        QJsonObject view = member.ask("common").toObject();
        view.insert("files", member.state("coursewareCount"));
        for (const WindowKinds::Kind &kind : m_kinds) {
            if (!m_ids.contains(kind.name))
                continue;
            const QString id = m_ids[kind.name];
            const QJsonObject window = member.window(id);
            // Hidden means minimised, or behind another tab in full screen. Its content is left
            // out, but the common state still has to agree.
            const bool isHidden
                = window["minimized"].toBool() || (view["full screen"].toBool() && view["tab"] != id);
            if (isHidden && !window["extended"].toBool())
                continue; // a page that nobody sees sends no pictures
            const QJsonValue content = window.isEmpty() ? QJsonValue() : kind.read(member, id);
            if (content.isNull())
                return {{"not ready", kind.name}};
            view.insert(kind.name, content);
        }
        return view;
    }

    // As near as players come.
    bool hearTheSame(TestMember &one, TestMember &other) const
    {
        if (!m_ids.contains("video"))
            return true;
        const QJsonObject video{{"window", m_ids["video"]}};
        const QJsonObject a = one.ask("player", video).toObject(), b = other.ask("player", video).toObject();
        // The two are asked one after the other, and a playing video moves on in between. With
        // times 5000 and 5300 and positions 20000 and 20250, the difference is -250 + 300 = 50,
        // far below the limit. If it stands still, positions are compared directly.
        const double passed = a["state"] == 1 ? a["time"].toDouble() - b["time"].toDouble() : 0; // it plays
        return qAbs(a["position"].toDouble() - b["position"].toDouble() - passed) < 2500;
    }

private:
    static constexpr int KindsAtOnce = 5; // with more of them most time goes into looking

    QString open(const WindowKinds::Kind &kind)
    {
        const auto idsOf = [this] {
            QStringList ids;
            for (const QJsonValue &window : m_teacher.ask("windows").toArray())
                ids.append(window["id"].toString());
            return ids;
        };
        // The new window is recognised by an id that wasn't there before, so the list has to be
        // taken before opening.
        const QStringList before = idsOf();
        kind.open(m_teacher);
        const auto isOpen = [&] {
            for (const QString &id : idsOf()) {
                if (!before.contains(id))
                    m_ids.insert(kind.name, id);
            }
            return m_ids.contains(kind.name);
        };
        if (!waitUntil(isOpen))
            QTest::qFail(kind.name, __FILE__, __LINE__);
        return QString("had the teacher open ") + kind.name;
    }

    TestMember &m_teacher;
    // The test's own generator, not a copy, so one sequence decides both on the members and on
    // their actions.
    QRandomGenerator &m_random;
    std::vector<WindowKinds::Kind> m_kinds = WindowKinds::liveKinds();
    // Entries are never removed, as no action here closes a window.
    QMap<QString, QString> m_ids; // by kind
    int m_changes = 0;
};

} // namespace

// Also for who has just come.
void TestSameClass::isTheSameAtEachMoment()
{
    QFETCH(int, seed);
    QRandomGenerator random{quint32(seed)};
    const QTemporaryDir data; // where a picture stays that isn't saved
    // Before the members start, so that their programs take the folder over.
    qputenv("XDG_DATA_HOME", data.path().toLocal8Bit());
    const CoursewareFolder folder = CoursewareFolder::sample();
    m_cloud.setHandler(WindowKinds::cloud(folder));
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud), late(3, m_cloud);
    TestMember *const members[] = {&teacher, &anna, &ben, &late};
    // Her window has a size of its own, and what she sees must agree with the others all the same.
    anna.ask("resize", {{"width", 1000}, {"height", 620}});
    const auto authorize = [&](bool on) {
        teacher.ask("authorize", {{"user", double(anna.userId())}, {"on", on}});
    };

    Lesson lesson(teacher, random);
    const pid_t relay = relayOf(TestMember::room());
    QStringList done;
    const int actions = qEnvironmentVariableIntValue("QUARNEL_ROUNDS");
    for (int i = 0; i < (actions ? actions : 10); ++i) {
        // Away during the action and back afterwards, so she learns of the state only as somebody
        // who has just come.
        late.ask("leave");
        // The last round may have taken it from her, and she may be the one to act.
        authorize(true);
        QTRY_VERIFY(anna.state("authority").toBool());
        TestMember &actor = random.bounded(2) ? teacher : anna;
        TestMember &other = &actor == &teacher ? anna : teacher;
        const WindowKinds::Kind &kind = lesson.anyKind();
        // One round in five. It excludes acting at once, so a single member's work is at stake
        // when his line breaks.
        const bool isLineDying = random.bounded(5) == 0; // and what he does gets nowhere at first
        // Only with a window that is already there: otherwise the first to act would have it
        // opened, and with the relay halted the second would not have it yet.
        const bool areTwoAtOnce = !isLineDying && lesson.hasWindow(kind); // neither hears of the other before
        const auto act = [&](TestMember &member) {
            return (&member == &teacher ? "teacher " : "anna ") + lesson.act(member, kind);
        };
        if (isLineDying || areTwoAtOnce)
            ::kill(relay, SIGSTOP);
        done.append(act(actor));
        if (areTwoAtOnce) {
            done.last() += ", at once " + act(other);
            ::kill(relay, SIGCONT);
        }
        if (isLineDying) {
            done.last() += ", and his line broke";
            // Cut before the relay wakes up, so what was done can't slip through on the old line.
            // If it was Anna, her authority is withdrawn in the same gap.
            actor.tell("cut");
            if (&actor == &anna) {
                done.last() += ", and she lost her authority";
                authorize(false);
            }
            ::kill(relay, SIGCONT);
        }
        if (qEnvironmentVariableIsSet("QUARNEL_STORY"))
            qInfo("%s", qPrintable(done.last()));
        // Opening a window can fail inside the lesson without leaving this function, so it is
        // checked here.
        QVERIFY(!QTest::currentTestFailed());
        late.ask("join");

        // Right after the action all might still agree on the old state because nothing has
        // arrived yet.
        QTest::qWait(2000);
        QJsonObject views[4];
        const auto isSame = [&] {
            for (int j = 0; j < 4; ++j) {
                views[j] = lesson.seenBy(*members[j]);
                // Each is compared with the teacher, and she with herself, so the key is there in
                // every view that is ready.
                if (!views[j].contains("not ready"))
                    views[j].insert("hears the same", lesson.hearTheSame(*members[j], teacher));
            }
            return !views[0].isEmpty()
                && std::all_of(views, views + 4, [&](const auto &view) { return view == views[0]; });
        };
        if (isSame() || waitUntil(isSame))
            continue;
        qWarning("seed %d:\n  %s", seed, qPrintable(done.join("\n  ")));
        // The teacher's view is the measure: lines that a member lacks and lines that only he has
        // are listed separately.
        for (int j = 1; j < 4; ++j) {
            const QStringList one = describe(views[0]), other = describe(views[j]);
            for (const QString &line : one) {
                if (!other.contains(line))
                    qWarning("not for member %d: %s", j, qPrintable(line));
            }
            for (const QString &line : other) {
                if (!one.contains(line))
                    qWarning("only for member %d: %s", j, qPrintable(line));
            }
        }
        QFAIL("not the same class");
    }
}

QTEST_GUILESS_MAIN(TestSameClass)
#include "tst_sameclass.moc"
