/*
 * Plays out how members who change one window at the same time come to agree on it, with
 * SharedStatus deciding what each of them sends and takes. In a Lesson a change travels from its
 * member to a common point, is merged into the kept state there and goes on to all members; for
 * the sender it is the confirmation. Lesson time is simulated and drawn from a seed, so a failing
 * seed replays the same events. The last test drives members directly and waits in real time.
 */
#include "sharingwidget/sharedstatus.h"

#include <QRandomGenerator>
#include <QTest>

#include <map>
#include <optional>

namespace {

struct Status
{
    int sender;
    SharedStatus::State window;
    SharedStatus::Changes changes;
};

bool operator==(const SharedStatus::State &one, const SharedStatus::State &other)
{
    return one.area == other.area && one.zIndex == other.zIndex && one.tail == other.tail;
}

// Parts without a flag stay as they are: a status flagged Content that says z-index 1 leaves a
// window with z-index 2 at 2.
void take(const Status &status, SharedStatus::State &window)
{
    if (status.changes & StatusChanges::Place)
        window.area = status.window.area;
    if (status.changes & StatusChanges::Order)
        window.zIndex = status.window.zIndex;
    if (status.changes & StatusChanges::Content)
        window.tail = status.window.tail;
}

// One who sees a window and changes it.
class Member
{
public:
    explicit Member(const SharedStatus::State &seen = {{0, 0, 400, 300}, 1, "0"})
        : window(seen)
    {
        m_shared.receive(seen, {StatusChanges::Everything}, 0, true);
    }

    // The count handed over is that of his earlier statuses still unconfirmed, 0 for the first,
    // since it grows only after it is read.
    Status send(int id) { return {id, window, m_shared.send(window, m_onTheirWay++, true)}; }

    void receive(const Status &status, qint64 age = 0)
    {
        const auto changes = m_shared.receive(status.window, {status.changes, age}, m_onTheirWay, true);
        take({status.sender, status.window, changes}, window);
    }

    void confirm() { --m_onTheirWay; } // a status of his

    SharedStatus::State window;

private:
    SharedStatus m_shared{[](const QByteArray &one, const QByteArray &other) { return one == other; }};
    int m_onTheirWay = 0;
};

// Three members and their lines, which take their time. All statuses reach all in the order in which they
// came together.
class Lesson
{
public:
    explicit Lesson(quint32 seed)
        : m_random(seed)
    {
        // About half the lines are slow, up to 250 ms, the others stay below 5 ms, so that
        // statuses cross.
        for (double &delay : m_delays)
            delay = m_random.bounded(m_random.bounded(2) ? 250.0 : 5.0);
    }

    // Events of equal time run in the order of their entry, since a multimap puts an equal key
    // behind the others. arrival() relies on this when it returns an earlier time again.
    void at(double time, std::function<void()> act) { m_events.emplace(time, std::move(act)); }

    void change(int id, const std::function<void(SharedStatus::State &)> &act)
    {
        act(members[size_t(id)].window);
        send(id);
    }

    void run()
    {
        while (!m_events.empty()) {
            const auto next = m_events.begin();
            // Set before the event runs, because arrival() counts from it.
            m_now = next->first;
            const auto act = std::move(next->second);
            m_events.erase(next);
            act();
        }
    }

    double time(double longest) { return m_random.bounded(longest); }
    int member() { return m_random.bounded(int(members.size())); }

    std::array<Member, 3> members;
    SharedStatus::State kept{{0, 0, 400, 300}, 1, "0"}; // for who comes later
    std::optional<Member> late; // once he is there

private:
    void send(int id)
    {
        const Status status = members[size_t(id)].send(id);
        m_sent[size_t(id)] = arrival(m_sent[size_t(id)], id);
        at(m_sent[size_t(id)], [this, status] { passOn(status); });
    }

    // Runs in the order of arrival, which becomes the one order for all. The kept state takes the
    // status at once, and so does the latecomer, who has no line of his own.
    void passOn(const Status &status)
    {
        take(status, kept);
        if (late)
            late->receive(status);
        for (int id = 0; id < int(members.size()); ++id) {
            m_received[size_t(id)] = arrival(m_received[size_t(id)], id);
            at(m_received[size_t(id)], [this, id, status] {
                if (id != status.sender)
                    members[size_t(id)].receive(status);
                else
                    members[size_t(id)].confirm();
            });
        }
    }

    // None overtakes the one before.
    double arrival(double before, int id)
    {
        // With 120 before, now 100 and a delay of 10 the result is 120, though the status alone
        // would come between 110 and 113.
        return qMax(before, m_now + m_delays[size_t(id)] * (1 + m_random.bounded(0.3)));
    }

    QRandomGenerator m_random;
    std::multimap<double, std::function<void()>> m_events;
    double m_now = 0; // ms
    std::array<double, 3> m_delays{}, m_sent{}, m_received{};
};

void move(SharedStatus::State &window)
{
    window.area.translate(7, 0);
}

void raise(SharedStatus::State &window)
{
    ++window.zIndex;
}

void write(SharedStatus::State &window)
{
    window.tail += "1";
}

void rearrange(SharedStatus::State &window)
{
    move(window);
    raise(window);
    write(window);
}

} // namespace

// Members who change a window before they have heard of each other.
class TestSharedStatus : public QObject
{
    Q_OBJECT

private slots:
    void losesNothingOfTwo();
    void endsTheSameForAll();
    void standsStillInBetween();
};

// One member raises before 400 ms and moves after it, while his neighbour writes twice. No part is
// changed by two members, so every change must survive: x goes from 0 to 7, the z-index from 1 to
// 2, the tail from "0" to "011".
void TestSharedStatus::losesNothingOfTwo()
{
    for (quint32 seed = 0; seed < 5000; ++seed) {
        Lesson lesson(seed);
        const int mover = lesson.member();
        const int writer = (mover + 1) % 3;
        lesson.at(lesson.time(400), [&] { lesson.change(mover, raise); });
        lesson.at(400 + lesson.time(50), [&] { lesson.change(mover, move); });
        for (int i = 0; i < 2; ++i)
            lesson.at(lesson.time(800), [&] { lesson.change(writer, write); });
        lesson.run();

        const SharedStatus::State expected{{7, 0, 400, 300}, 2, "011"};
        for (const Member &member : lesson.members)
            QVERIFY2(member.window == expected, qPrintable(QString::number(seed)));
        QVERIFY2(lesson.kept == expected, qPrintable(QString::number(seed)));
    }
}

void TestSharedStatus::endsTheSameForAll()
{
    for (quint32 seed = 0; seed < 5000; ++seed) {
        Lesson lesson(seed);
        for (int i = 0; i < 8; ++i) {
            // Even seeds press the changes into 50 ms, odd ones spread them over a second. Here
            // members overwrite each other, so no fixed result is expected, only the same one
            // everywhere.
            lesson.at(lesson.time(seed % 2 ? 1000 : 50), [&] {
                const std::array<void (*)(SharedStatus::State &), 4> changes{move, raise, write, rearrange};
                lesson.change(lesson.member(), changes[size_t(lesson.time(changes.size()))]);
            });
        }
        const double joining = lesson.time(seed % 2 ? 1000 : 400);
        lesson.at(joining, [&] { lesson.late.emplace(lesson.kept); });
        // He has changed something himself, too late: he is told once more.
        lesson.at(joining + lesson.time(100), [&] {
            lesson.late->receive({3, lesson.kept, StatusChanges::Everything});
        });
        lesson.run();
        QVERIFY2(lesson.late->window == lesson.kept, qPrintable(QString::number(seed)));
        for (const Member &member : lesson.members)
            QVERIFY2(member.window == lesson.kept, qPrintable(QString::number(seed)));
    }
}

// A member hears of two changes that crossed each other, and his program hangs after the first one.
void TestSharedStatus::standsStillInBetween()
{
    Member anna, ben, hanging, awake;
    anna.window.zIndex = 2;
    const Status raised = anna.send(0);
    hanging.receive(raised);
    awake.receive(raised);
    ben.window.tail = "01";
    const Status written = ben.send(1);

    // Both get the same status after the same wait, only the age differs. An age as long as the
    // wait puts Ben's message back to before it, so z-index 2 stays; age 0 makes it news, and his
    // z-index 1 counts.
    constexpr int Pause = StatusChanges::NewsTakesMs + 100;
    QTest::qSleep(Pause);
    hanging.receive(written, Pause);
    QCOMPARE(hanging.window.zIndex, 2U);
    QCOMPARE(hanging.window.tail, QByteArray("01"));
    awake.receive(written); // Ben has said so just now
    QCOMPARE(awake.window.zIndex, 1U);
}

// A QCoreApplication is enough, no screen is needed.
QTEST_GUILESS_MAIN(TestSharedStatus)
#include "tst_sharedstatus.moc"
