/*
 * Starts member programs against a cloud run by the test itself, disturbs them, and looks
 * afterwards for marks, short hex strings that each piece of work leaves behind. In the random
 * test a Lesson draws its actions from a seed, records which marks have to survive, and reads them
 * back from the members, first while they are there and then after all have left. The other tests
 * play fixed stories with the same helpers. Computers gives each seat a data folder that outlives
 * its program, so a member started again from the same object finds what was kept. The flag
 * m_refuses links the tests to the cloud's handler: while it is set saving fails, so it has to be
 * cleared before work is looked for in the cloud.
 */
#include "seeds.h"
#include "workkinds.h"

#include <support/relay.h>
#include <support/slowlines.h>

#include <cloud/cloudserver.h>
#include <KvoBase/cloudapi.h>

#include <QDirIterator>
#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QTemporaryDir>

#include <atomic>
#include <csignal>
#include <memory>

using WorkKinds::Kind;

// Members work while lines break, programs die and others close their windows. All that they have done is
// there in the end.
class TestKeptWork : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void nothingIsLost_data() { addSeeds("5"); }
    void nothingIsLost();
    void outsideAClass_data();
    void outsideAClass();
    void whoSavesSecondReplacesNothing_data();
    void whoSavesSecondReplacesNothing();
    void ownBoardIsHandedInOnRequest();
    void marksOutliveTheirClass_data();
    void marksOutliveTheirClass();
    void nextMorningAllIsInItsPlace();
    void listFollowsWhatOthersBring();

private:
    CloudServer m_cloud;
    CoursewareFolder m_folder = CoursewareFolder::sample(WorkKinds::disk());
    // Written by the tests and read by the handler at each request, hence atomic. The tests share
    // it, so one that sets it has to clear it again for the next.
    std::atomic_bool m_refuses{false}; // to keep anything
};

void TestKeptWork::initTestCase()
{
    // Installed once. It looks at m_refuses anew for each request, so a test can change the
    // cloud's mood in the middle of a lesson without a new handler.
    m_cloud.setHandler([this](const CloudRequest &request) {
        // The path for answers counts as saving only if the request has a field "name". Without it
        // the request reaches the folder even while the cloud refuses, as do requests for other
        // paths.
        const bool isSaving = request.path == CloudApi::EditFile || request.path == CloudApi::UploadFile
            || request.path == CloudApi::UploadHomeworkFile
            || (request.path == "lms/app/answers" && request.fields.contains("name"));
        // This path is refused whatever is asked of it, and with an error status instead of the
        // answer notKept(), so members meet two ways of failing.
        if (m_refuses && request.path == "client/document/service")
            return CloudAnswer::refused(503);
        return m_refuses && isSaving ? CloudAnswer::notKept() : m_folder.answer(request);
    });
}

namespace {

// Each member has one of his own, who finds there what he had the last time.
class Computers
{
public:
    // Seat 2 gets the folder "2" each time, so a second start after a kill finds the files of the
    // first. Two programs for one seat would share them.
    std::unique_ptr<TestMember> start(
        int seat, const CloudServer &cloud, const QStringList &arguments = {}) const
    {
        // The variables are those of the test's own process and hold until the next start, so they
        // must be set right before the member is made.
        for (const char *folder : {"XDG_CACHE_HOME", "XDG_DATA_HOME"})
            qputenv(folder, m_folder.filePath(QString::number(seat)).toLocal8Bit());
        return std::make_unique<TestMember>(seat, cloud, arguments);
    }

    // Pictures whose drawings lie there, should the program end: it takes a second.
    int keptPictures(int seat) const
    {
        // A file counts only if it can be read as a board, so one that is half written adds 0.
        // Subfolders are searched as well, so it doesn't matter where below the seat's folder the
        // program puts them.
        int count = 0;
        QDirIterator works(m_folder.filePath(QString::number(seat)), {"*.unsaved"}, QDir::Files,
            QDirIterator::Subdirectories);
        while (works.hasNext())
            count += bool(EdbFile::fromBytes(WholeFile::read(works.next())));
        return count;
    }

private:
    // It is deleted together with this object. A member that has to find his earlier work must be
    // started from the same Computers, and a new object means a clean start.
    const QTemporaryDir m_folder;
};

// One class with a teacher, an assistant and a student. The seed decides what is done and in which
// order, but not how fast the programs are, so a failure may need several runs to show again.
class Lesson
{
public:
    // Seed 5 begins to count marks at 500, so its first is 501, or f001f5. The next seed begins at
    // 600, which leaves a lesson 100 marks of its own.
    Lesson(const CloudServer &cloud, std::atomic_bool &refuses, int seed)
        : m_cloud(cloud)
        , m_refuses(refuses)
        , m_random(quint32(seed))
        , m_marks(seed * 100)
    {
        m_time.start();
        for (const Kind &kind : WorkKinds::Kinds)
            m_kinds.push_back(&kind);
        std::shuffle(m_kinds.begin(), m_kinds.end(), m_random);
        // Shuffled first, so that this keeps eight different kinds chosen by the seed. There must
        // be at least that many in WorkKinds::Kinds, as resize() would fill up with null pointers,
        // which anyKind() dereferences.
        m_kinds.resize(KindsAtOnce);
        // All three have to run before authorize(), which asks the student for his id and waits
        // until he knows of his authority.
        for (int seat = Teacher; seat <= Student; ++seat)
            start(seat);
        authorize(true);
    }

    void act()
    {
        // The limits add up: 55 of 100 actions are work, 5 save, 8 each break a line, change the
        // authority or close a window, 4 each change the cloud or kill a member, 3 kill the relay
        // and 5 let one leave and return.
        const int chance = m_random.bounded(100);
        const int seat = m_random.bounded(Student + 1);
        if (chance < 55)
            work(chooseKind(), seat);
        else if (chance < 60)
            saveOne();
        else if (chance < 68)
            workWhileTheLineBreaks(seat);
        else if (chance < 76)
            authorize(!m_isAuthorized);
        else if (chance < 84)
            closeOne();
        else if (chance < 88)
            refuse(!m_refuses);
        else if (chance < 92)
            kill(seat);
        else if (chance < 95)
            killRelay();
        else
            comeBack(seat);
        // Boxes that the action has brought up are answered before the next one, which may need
        // the same window.
        answerBoxes();
    }

    // All go before the first returns, so for a moment no member is there who could pass the work
    // on. Unlike kill() this forgets nothing: the test calls it only after missing() has found
    // every mark with the members.
    void allLeaveAndComeBack()
    {
        const bool areKilled = m_random.bounded(2);
        note(areKilled ? "all are killed and come back" : "all leave and come back");
        // Both branches of the conditional need the same type, so the answer to "leave" is cast to
        // void.
        for (const auto &member : m_members)
            areKilled ? member->kill() : void(member->ask("leave"));
        for (int seat = Teacher; seat <= Student; ++seat)
            areKilled ? start(seat) : void(m_members[seat]->ask("join"));
    }

    // Each work, and who misses it.
    QStringList missing()
    {
        // The cloud has to take things again first, or work that was held back could not arrive
        // while the loop below waits for it.
        refuse(false);
        QStringList missing;
        for (const Kind *const entry : m_kinds) {
            const Kind &kind = *entry;
            QStringList marks;
            for (const Work &work : m_done) {
                if (work.kind == entry)
                    marks.append(work.mark);
            }
            if (marks.isEmpty())
                continue;
            // The window may have been closed by closeOne(). Opening it again makes the members
            // show what was kept. Kinds without a window are read as they are.
            if (idOf(kind, Teacher).isEmpty() && !kind.window.isEmpty())
                open(kind);
            QStringList seen;
            const auto isThere = [&] {
                // The condition is tried again and again, so the texts of the last look have to
                // go. Those of the final try stay in "seen" for the report below.
                seen.clear();
                for (int seat = Teacher; seat <= Student; ++seat) {
                    // Who lacks the window gets an empty text and so misses every mark, instead of
                    // being asked about a window without an id.
                    const QString id = idOf(kind, seat);
                    seen.append(
                        id.isEmpty() && !kind.window.isEmpty() ? QString() : kind.read(*m_members[seat], id));
                }
                // Here it is enough that one member has the mark, so the three texts become one.
                // The list then has a single entry, and a missing mark is reported for 0 whoever
                // made it.
                if (kind.traits & Kind::IsOnesOwn)
                    seen = QStringList(seen.join(' '));
                return std::all_of(seen.begin(), seen.end(), [&](const QString &text) {
                    return std::all_of(
                        marks.begin(), marks.end(), [&](const QString &mark) { return text.contains(mark); });
                });
            };
            if (waitUntil(isThere))
                continue;
            // Only marks that were absent at the last look are named, as in "f001f5, for 2" after
            // the name of the kind when the student lacks it.
            for (int seat = 0; seat < seen.size(); ++seat) {
                for (const QString &mark : marks) {
                    if (!seen[seat].contains(mark))
                        missing.append(QString("%1 %2, for %3").arg(kind.name, mark).arg(seat));
                }
            }
        }
        return missing;
    }

    QStringList story() const { return m_story; }

private:
    static constexpr int KindsAtOnce = 8; // a class has room for ten windows, pages with pictures have two
    // The order is used: loops run from Teacher to Student, and Student + 1 is the number of
    // members. A new seat belongs before Student.
    enum Seat { Teacher, Assistant, Student };
    // A mark that has to be found in the end. Who made it and when matters only to kill(), which
    // drops what was too fresh to be kept.
    struct Work
    {
        const Kind *kind;
        QString mark;
        int seat;
        qint64 time; // ms
    };

    // 12345 ms are written as "12.3 s". The story is printed when the test fails, or line by line
    // as it happens if QUARNEL_STORY is set.
    void note(const QString &text)
    {
        m_story.append(QString("%1 s: %2").arg(m_time.elapsed() / 1000., 0, 'f', 1).arg(text));
        if (qEnvironmentVariableIsSet("QUARNEL_STORY"))
            qInfo("%s", qPrintable(m_story.last()));
    }

    // The right side is evaluated first, so the new program is made before the old object goes.
    // Callers therefore kill the old one beforehand, or both would use the same folder.
    void start(int seat)
    {
        m_members[seat] = m_computers.start(
            seat, m_cloud, seat == Assistant ? QStringList("--assistant") : QStringList());
    }

    // Empty if he hasn't got the window, or if the kind has none. A kind may give its window by id
    // or by name, so both are compared, and what is returned is the id that this member uses.
    QString idOf(const Kind &kind, int seat)
    {
        for (const QJsonValue &window : m_members[seat]->ask("windows").toArray()) {
            const bool isOne = window["id"] == kind.window || window["name"] == kind.window;
            if (isOne && !kind.window.isEmpty())
                return window["id"].toString();
        }
        return {};
    }

    // QTRY_VERIFY2 returns from this method alone when it fails. The caller goes on, and the test
    // notices by currentTestFailed().
    void open(const Kind &kind)
    {
        note(QString("the teacher opens what belongs to \"%1\"").arg(kind.name));
        kind.open(*m_members[Teacher]);
        for (int seat = Teacher; seat <= Student; ++seat)
            QTRY_VERIFY2(!idOf(kind, seat).isEmpty(), kind.name);
    }

    const Kind &anyKind() { return *m_kinds[size_t(m_random.bounded(KindsAtOnce))]; }

    const Kind &chooseKind()
    {
        const Kind &kind = anyKind();
        if (!kind.window.isEmpty() && idOf(kind, Teacher).isEmpty())
            open(kind);
        return kind;
    }

    void work(const Kind &kind, int seat)
    {
        // Stays within f00000 to ffffff, so a mark has six digits whatever the count and can serve
        // as a colour, too. The number is used up even if the work below doesn't come about.
        const QString mark = QString::number(0xf00000 + ++m_marks % 0x100000, 16);
        const QString id = idOf(kind, seat);
        if (id.isEmpty() && !kind.window.isEmpty())
            return; // he has just come
        // Work that was not done is not recorded, or missing() would look for a mark that nobody
        // made.
        if (!kind.work(*m_members[seat], id, mark))
            return;
        note(QString("%1: %2 %3").arg(seat).arg(kind.name, mark));
        // The new work takes the place of the old, so earlier marks of this kind can't be expected
        // any more, whoever made them.
        if (kind.traits & Kind::IsReplaced)
            forget([&](const Work &work) { return work.kind == &kind; });
        m_done.append({&kind, mark, seat, m_time.elapsed()});
    }

    // The relay is halted, so that the work can't get through before the line is cut. What he did
    // has to reach the others once he is connected again, and so its mark stays in m_done.
    void workWhileTheLineBreaks(int seat)
    {
        // Before the relay is halted, since opening a window waits until all members have it.
        const Kind &kind = chooseKind();
        // Looked up each time, as killRelay() may have ended the one before. The calls below need
        // "::" because Lesson has a kill() of its own.
        const pid_t relay = relayOf(TestMember::room());
        ::kill(relay, SIGSTOP);
        work(kind, seat);
        note(QString("%1 has lost his line").arg(seat));
        m_members[seat]->tell("cut");
        // Only a student who has authority can lose it. The teacher takes it while he can't hear
        // of it, yet what he did before has to count.
        const bool isTaken = seat == Student && m_isAuthorized && m_random.bounded(2);
        if (isTaken) {
            note("the student loses authority meanwhile");
            m_isAuthorized = false;
            // Asked directly and not through authorize(), which would wait for the student to hear
            // of it and so fail while the relay stands still.
            m_members[Teacher]->ask(
                "authorize", {{"user", double(m_members[Student]->userId())}, {"on", false}});
        }
        ::kill(relay, SIGCONT);
        // The student has to have learnt of his loss before the next action. In the other case the
        // lesson goes on while he may still be on his way back.
        if (isTaken)
            waitUntilThere(Student);
    }

    // Done only when the student's own program reports the change, so that what follows meets the
    // authority in m_isAuthorized.
    void authorize(bool on)
    {
        note(on ? "the student gets authority" : "the student loses authority");
        m_isAuthorized = on;
        m_members[Teacher]->ask("authorize", {{"user", double(m_members[Student]->userId())}, {"on", on}});
        QTRY_COMPARE(m_members[Student]->state("authority").toBool(), on);
    }

    void saveOne()
    {
        // Takes a kind as it is and opens nothing: without a window or a button to save with, the
        // action is simply left out.
        const Kind &kind = anyKind();
        const QString id = idOf(kind, Teacher);
        if (!kind.saveButton || id.isEmpty())
            return;
        note(QString("the teacher saves what belongs to \"%1\"").arg(kind.name));
        m_members[Teacher]->tell("pushButton", {{"window", id}, {"widget", kind.saveButton}});
    }

    // Only who has to save it is asked.
    void closeOne()
    {
        const Kind &kind = anyKind();
        const int seat = m_random.bounded(2) ? Teacher : Assistant;
        const QString id = idOf(kind, seat);
        // missing() opens the window again and expects all marks, so only kinds that are kept may
        // be closed.
        if (!(kind.traits & Kind::IsKept) || id.isEmpty())
            return;
        note(QString("%1 closes what belongs to \"%2\"").arg(seat).arg(kind.name));
        m_members[seat]->tell("close", {{"window", id}});
        // Closing counts only when it is closed for all three, not just for the one who did it.
        const auto isClosed = [&] {
            return idOf(kind, Teacher).isEmpty() && idOf(kind, Assistant).isEmpty()
                && idOf(kind, Student).isEmpty();
        };
        // Ends as soon as the window is gone or a box has been answered. In the second case the
        // window gets another 3 seconds below to close.
        for (const QDeadlineTimer deadline(Patience); !isClosed() && !answerBoxes();) {
            if (deadline.hasExpired())
                QTest::qFail(kind.name, __FILE__, __LINE__);
            QTest::qWait(50);
        }
        // Not a failure, only a line in the story. The window is then there for later actions and
        // for missing().
        if (!waitUntil(isClosed, 3000))
            note("it stays open");
    }

    void refuse(bool on)
    {
        // Only real changes get into the story; missing() calls this whether or not the cloud is
        // refusing.
        if (m_refuses == on)
            return;
        note(on ? "the cloud refuses to keep anything" : "the cloud is well again");
        m_refuses = on;
    }

    // What he has just done may be gone with him.
    void kill(int seat)
    {
        // If he is killed at 12.0 s, his work from after 9.0 s is no longer expected, while that
        // from 8.5 s must survive. Work of the others stays expected whatever its age. A mark that
        // work() dropped as replaced doesn't return to the list, even if its successor is
        // forgotten here.
        constexpr int OnItsWayMs = 3000;
        note(QString("%1 is killed").arg(seat));
        forget(
            [&](const Work &work) { return work.seat == seat && work.time > m_time.elapsed() - OnItsWayMs; });
        m_members[seat]->kill();
        start(seat);
        waitUntilThere(seat);
    }

    // SIGKILL leaves the relay no time to put anything in order. Nothing is forgotten, because the
    // members still run and have their work, and each has to find his way back into the class.
    void killRelay()
    {
        note("the relay is killed");
        ::kill(relayOf(TestMember::room()), SIGKILL);
        for (int seat = Teacher; seat <= Student; ++seat)
            waitUntilThere(seat);
    }

    // His program runs on, unlike in kill(), so all he did is still expected.
    void comeBack(int seat)
    {
        note(QString("%1 leaves and comes back").arg(seat));
        m_members[seat]->ask("leave");
        m_members[seat]->ask("join");
        waitUntilThere(seat);
    }

    void waitUntilThere(int seat)
    {
        // Teacher and assistant may always operate the windows, the student as m_isAuthorized
        // says. That field must therefore be up to date before this is called.
        const bool mayOperate = seat != Student || m_isAuthorized;
        const auto isThere = [&] {
            const QJsonObject state = m_members[seat]->ask("state").toObject();
            // He is back when he sees all three members, himself included, and not as soon as his
            // program answers.
            return state["members"].toArray().size() == Student + 1
                && state["authority"].toBool() == mayOperate;
        };
        if (!waitUntil(isThere))
            QTest::qFail("a member doesn't come back", __FILE__, __LINE__);
    }

    // False: there were none.
    bool answerBoxes()
    {
        bool areThere = false;
        for (int seat = Teacher; seat <= Student; ++seat) {
            // One box may follow another, so each member is asked until he has none left.
            for (;;) {
                const QJsonValue box = m_members[seat]->ask("dialog");
                if (!box.isObject())
                    break;
                areThere = true;
                const QStringList buttons = box["buttons"].toVariant().toStringList();
                note(QString("%1 reads \"%2\"")
                         .arg(seat)
                         .arg((box["texts"].toVariant().toStringList() + buttons).join(" | ")));
                // The last button is taken unless one of them saves: "Cancel", "OK" gives "OK",
                // while "Save", "Cancel" gives "Save". With both "Save" and "Yes" the latter wins,
                // being tried last. Work would be lost by right if a box were answered with a
                // refusal to save.
                QString answer = buttons.last();
                for (const char *saves : {"Save", "Yes"}) {
                    if (buttons.contains(saves))
                        answer = saves;
                }
                m_members[seat]->tell("press", {{"button", answer}});
                // Gives the box time to go, or the next look could find it again and press twice.
                QTest::qWait(100);
            }
        }
        return areThere;
    }

    template <typename Condition>
    void forget(const Condition &condition)
    {
        m_done.erase(std::remove_if(m_done.begin(), m_done.end(), condition), m_done.end());
    }

    const CloudServer &m_cloud;
    std::atomic_bool &m_refuses;
    QRandomGenerator m_random;
    // Pointers into WorkKinds::Kinds, so that a work can be matched to its kind by comparing
    // addresses.
    std::vector<const Kind *> m_kinds;
    // Declared before m_members and so destroyed after them: the folders must outlast the programs
    // that use them.
    const Computers m_computers;
    std::array<std::unique_ptr<TestMember>, Student + 1> m_members;
    bool m_isAuthorized = false;
    QVector<Work> m_done;
    int m_marks; // the cloud still has those of earlier lessons
    QElapsedTimer m_time;
    QStringList m_story;
};

} // namespace

void TestKeptWork::nothingIsLost()
{
    QFETCH(int, seed);
    Lesson lesson(m_cloud, m_refuses, seed);
    // Unset, 0 or not a number means 30 actions. The loop ends early on a failure, since helpers
    // that fail don't stop the test themselves.
    const int actions = qEnvironmentVariableIntValue("QUARNEL_ROUNDS");
    for (int i = 0; i < (actions ? actions : 30) && !QTest::currentTestFailed(); ++i)
        lesson.act();

    // First the members must have everything while the class goes on, then again after all were
    // away. The first look also makes sure that nothing is still on its way when they go.
    for (const bool haveAllLeft : {false, true}) {
        if (haveAllLeft)
            lesson.allLeaveAndComeBack();
        // After an earlier failure the search is skipped, as it would only wait in vain. The story
        // is printed in either case.
        const QStringList missing = QTest::currentTestFailed() ? QStringList() : lesson.missing();
        if (missing.isEmpty() && !QTest::currentTestFailed())
            continue;
        qWarning("seed %d:\n  %s", seed, qPrintable(lesson.story().join("\n  ")));
        QFAIL(qPrintable("missing:\n  " + missing.join("\n  ")));
    }
}

void TestKeptWork::outsideAClass_data()
{
    QTest::addColumn<int>("kind");
    for (size_t kind = 0; kind < WorkKinds::KindsOutside.size(); ++kind)
        QTest::newRow(WorkKinds::KindsOutside[kind].name) << int(kind);
}

// The cloud keeps nothing, and then his program is killed.
void TestKeptWork::outsideAClass()
{
    QFETCH(int, kind);
    constexpr int KeptMs = 7000; // boards are large
    const Kind &work = WorkKinds::KindsOutside[size_t(kind)];
    const QString mark = "f0f0f1";
    // New folders for each row, so nothing that another kind left on the disk can be found here.
    const Computers computers;
    auto member = computers.start(0, m_cloud);
    work.open(*member);
    // Tried until it succeeds, which shows that the program is ready. The mark that counts is made
    // only afterwards, when the cloud already refuses.
    QTRY_VERIFY(work.work(*member, {}, "f0f0f0"));
    m_refuses = true;
    QVERIFY(work.work(*member, {}, mark));
    // The cloud never gets the second mark, so after the restart it can only come from what the
    // program has kept in its own folder by now.
    QTest::qWait(KeptMs);
    member->kill();
    m_refuses = false;

    member = computers.start(0, m_cloud);
    work.open(*member);
    // The box may come late, so it is looked for at each try and answered before the text is read.
    const auto isThere = [&] {
        if (member->ask("dialog").isObject())
            member->tell("press", {{"button", "Yes"}}); // it has found something
        return work.read(*member, {}).contains(mark);
    };
    QTRY_VERIFY(isThere());
    member->kill(); // else it asks whether to save
}

void TestKeptWork::whoSavesSecondReplacesNothing_data()
{
    QTest::addColumn<int>("kind");
    for (size_t kind = 0; kind < WorkKinds::SharedFiles.size(); ++kind)
        QTest::newRow(WorkKinds::SharedFiles[kind].name) << int(kind);
}

// Two have the same file open. What both have made of it is there in the end, and each can tell where.
void TestKeptWork::whoSavesSecondReplacesNothing()
{
    QFETCH(int, kind);
    const WorkKinds::SharedFile &file = WorkKinds::SharedFiles[size_t(kind)];
    // The folder is shared by the tests and keeps this setting, so it is set for both cases and
    // not just for homework.
    m_folder.setTeacher(file.isHomework ? 1000 : 0);
    const Computers computers;
    const auto teacher = computers.start(0, m_cloud), student = computers.start(1, m_cloud);
    teacher->ask("authorize", {{"user", double(student->userId())}, {"on", true}});
    const auto open = [&](TestMember &member) { QTRY_VERIFY(file.open(member, file.fileName)); };
    const auto save = [&](TestMember &member, const QString &mark) {
        QTRY_VERIFY(file.work(member, mark));
        member.ask("tips");
        file.save(member);
        // Waits until a file in the cloud has the mark, so the two savings below can't overtake
        // each other.
        QTRY_VERIFY(!WorkKinds::savedWith(mark).isEmpty());
    };
    // For kind 2 these are f2f00a and f2f00b. The number keeps the rows apart, since savedWith()
    // could otherwise find a file of an earlier row.
    const QStringList marks{QString("f%1f00a").arg(kind), QString("f%1f00b").arg(kind)};
    if (file.isHomework) { // it is the student's before his teacher gets it
        QTRY_VERIFY(student->ask("openHandedIn", {{"file", file.fileName}}).toBool());
        save(*student, "f0f00c");
    }
    // Both open the file before either saves. So the teacher's copy knows nothing of the student's
    // mark when she saves it.
    open(*student);
    open(*teacher);
    save(*student, marks[0]);
    save(*teacher, marks[1]);
    // Who saves first keeps the name, and the second must end up under another one.
    QCOMPARE(WorkKinds::savedWith(marks[0]), file.fileName);
    const QString second = WorkKinds::savedWith(marks[1]);
    QVERIFY(second != file.fileName);
    QString texts; // long names lack their middle
    // Tips are gathered over all tries, so one that has gone by the next look still counts. Only
    // the name up to its first space is compared: for "Notes 2.edb" the text has to contain “Notes
    // after "as". Without a space the whole name is taken.
    QTRY_VERIFY2((texts += QJsonDocument(teacher->ask("tips").toArray()).toJson())
                     .contains("as “" + second.left(second.indexOf(' '))),
        qPrintable(texts));
    for (const auto *member : {&teacher, &student})
        (*member)->kill(); // else they ask whether to save
}

void TestKeptWork::marksOutliveTheirClass_data()
{
    QTest::addColumn<bool>("isExam");
    QTest::newRow("homework") << false;
    QTest::newRow("exam") << true;
}

// A teacher's program ends while she writes on a picture. An assistant marks it, too, before she comes back.
void TestKeptWork::marksOutliveTheirClass()
{
    QFETCH(bool, isExam);
    const QString window = isExam ? "ExamImage" : "HomeworkImage";
    const QString source = "homework/page3.png";
    QJsonObject picture = isExam
        ? QJsonObject{{"url", source}, {"source", source}}
        : QJsonObject{{"fileId", source}, {"fileId_source", source}, {"fileName", "page.png"}};
    const Computers computers;
    // Uses "picture" by reference. When the teacher opens it for the second time, she thus gets
    // the version that the assistant has saved meanwhile.
    const auto openPicture = [&](int seat) {
        auto member = computers.start(seat, m_cloud, seat ? QStringList("--assistant") : QStringList());
        if (isExam) {
            const QJsonObject exam{{"examId", 5}, {"questionId", 1}, {"examStage", 1}, {"index", 0},
                {"list", QJsonArray{picture}}};
            member->ask("editExam", {{"exam", exam}});
        } else {
            member->ask("editHomework", {{"list", QJsonArray{picture}}});
        }
        return member;
    };
    // The class ends, too, so whoever comes next can get nothing from it, only from the cloud or
    // from his own folder.
    const auto endDay = [](TestMember &member) {
        member.kill();
        endClass(TestMember::room());
    };
    const auto draw = [&](TestMember &member, const QString &mark) {
        QTRY_VERIFY(WorkKinds::drawOnPicture(member, window, mark));
    };

    std::unique_ptr<TestMember> teacher = openPicture(0);
    draw(*teacher, "f0f00a");
    // The drawing needs about a second to reach her disk, so she must not be killed at once.
    QTest::qWait(2000); // she goes on looking at it
    endDay(*teacher);

    const std::unique_ptr<TestMember> assistant = openPicture(1);
    draw(*assistant, "f0f00b");
    assistant->tell("close", {{"window", window}});
    // Closing asks whether to save, and the window goes only after the answer. Its absence then
    // shows that saving is done.
    QTRY_VERIFY(assistant->ask("dialog").isObject());
    assistant->tell("press", {{"button", "Save"}});
    QTRY_VERIFY(assistant->window(window).isEmpty());
    // For an exam only the address changes and the source stays, while homework is replaced as a
    // whole by what the assistant's program hands back.
    const QJsonValue edited = assistant->ask("editedPictures");
    if (isExam)
        picture["url"] = edited["exam"]["questionList"][0]["imgList"][0]["imgUrl"];
    else
        picture = edited["homework"][0].toObject();
    endDay(*assistant);

    teacher = openPicture(0);
    // Her own marks were never saved to the cloud. The box offers those from her folder although
    // the picture has changed since, and "Yes" must bring them back.
    QTRY_VERIFY(teacher->ask("dialog")["buttons"].toArray().contains("Delete it"));
    teacher->takePicture("marks from yesterday");
    teacher->tell("press", {{"button", "Yes"}});
    QTRY_VERIFY(WorkKinds::readBoard(*teacher, window).contains("f0f00a"));
    teacher->kill(); // else it asks whether to save
}

// Under "Homework" a student finds the boards that he has made himself, too.
void TestKeptWork::ownBoardIsHandedInOnRequest()
{
    const QString name = "Volcano talk.edb";
    m_folder.setTeacher(1000);
    TestMember student(1, m_cloud);
    EdbFile board;
    board.page = {1280, 720};
    CloudRequest upload;
    upload.path = CloudApi::UploadFile;
    upload.fields = {{"UID", QString::number(student.userId())}, {"fileName", name}};
    upload.body = board.toBytes();
    // Goes straight to the folder without a program, so the board is there as the student's own
    // before he looks for it.
    m_folder.answer(upload);

    const auto isHandedIn = [&] {
        for (const QJsonValue &copy : m_folder.lists(1000, true, {})["handedIn"].toArray()) {
            if (copy["fileName"] == name)
                return true;
        }
        return false;
    };
    // The order counts: opening alone is tried first, while the board has not been handed in yet.
    for (const auto &[answer, mark] : {std::pair("Only open it", "f0f0b0"), {"Hand it in", "f0f0b1"}}) {
        QTRY_VERIFY(student.ask("openHandedIn", {{"file", name}}).toBool());
        student.tell("press", {{"button", answer}});
        QTRY_COMPARE(isHandedIn(), answer == QLatin1String("Hand it in")); // he may have written on it before
        QTRY_VERIFY(student.ask("editOutside").toBool());
        QVERIFY(WorkKinds::drawOutside(student, mark));
        WorkKinds::closeAndSave(student);
        QTRY_COMPARE(WorkKinds::savedWith(mark), name);
        // Looked at again after saving. For "Only open it" the check above may pass before
        // anything has happened, and saving must not hand the board in either.
        QCOMPARE(isHandedIn(), answer == QLatin1String("Hand it in"));
    }
}

void TestKeptWork::listFollowsWhatOthersBring()
{
    // A folder and a cloud of its own, so files can be put there behind the program's back.
    const QTemporaryDir disk;
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sampleWithFiles(disk.path(), WorkKinds::disk()));
    TestMember member(1, cloud);
    member.ask("openHandedIn"); // the window of files
    // The window stays open throughout. The second file shows that the list goes on following
    // after its first change.
    for (const char *name : {"Plan.pdf", "Late news.pdf"}) {
        QVERIFY(WholeFile::write(disk.filePath(name), "%PDF"));
        QTRY_VERIFY(member.ask("listedOutside").toArray().contains(name));
    }
}

// 7a writes in a text together, and a student hands in a worksheet. 7b gets the same text, and the teacher
// marks pictures there until the computer is switched off. After 7a somebody had only closed the lid.
void TestKeptWork::nextMorningAllIsInItsPlace()
{
    // Two rooms have a relay each, so one can be ended while the other only sleeps.
    const QString sevenA = TestMember::room() + " 7a", sevenB = TestMember::room() + " 7b";
    const QTemporaryDir disk;
    CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path(), WorkKinds::disk());
    folder.setTeacher(1000);
    CloudServer cloud;
    cloud.setHandler(folder);
    // Writes the same file anew with one stroke in the colour of the mark, so the mark tells which
    // day's worksheet somebody has.
    const auto putWorksheet = [&disk](const QString &mark) {
        EdbFile task;
        task.page = {1280, 720};
        task.edits = {BeginStroke{{1, 1}, {}, {}, 9, QColor('#' + mark).rgb(), {6400, 6400}}};
        QVERIFY(WholeFile::write(disk.filePath("Worksheet.edb"), task.toBytes()));
    };
    QVERIFY(WholeFile::write(disk.filePath("Exercise.py"), "print(1)"));
    putWorksheet("f0f0a0");

    const Computers computers;
    const auto start
        = [&](int seat, const QString &room) { return computers.start(seat, cloud, {"--room=" + room}); };
    const auto codeOf = [](TestMember &member) {
        for (const QJsonValue &window : member.ask("windows").toArray()) {
            if (window["name"] == "Exercise.py")
                return window["id"].toString();
        }
        return QString();
    };
    const auto textAt = [&](TestMember &member) {
        const QString id = codeOf(member);
        // Empty as long as the window isn't there, which lets QTRY_COMPARE go on trying.
        return id.isEmpty() ? id : WorkKinds::readCode(member, id);
    };
    const auto openTask = [](TestMember &student) {
        const QJsonObject task{{"file", "Worksheet.edb"}, {"isHandedIn", false}};
        QTRY_VERIFY(student.ask("openHandedIn", task).toBool());
        QTRY_VERIFY(student.ask("editOutside").toBool());
    };
    // He has to be in the class first, as before that he would have no windows in any case. Then
    // none may appear for half a second, so success takes at least that long.
    const auto findsNothingOpen = [](TestMember &member) {
        constexpr int OpeningMs = 500;
        return waitUntil([&] { return !member.state("members").toArray().isEmpty(); })
            && !waitUntil([&] { return !member.ask("windows").toArray().isEmpty(); }, OpeningMs);
    };

    std::unique_ptr<TestMember> teacher, student;
    {
        // Needed only while the two start. The relay that comes up for 7a in this time is the one
        // that gets SIGUSR1 below.
        const SlowLines relayThatCanSleep("0");
        teacher = start(0, sevenA);
        student = start(1, sevenA);
    }
    teacher->ask("open", {{"file", "Exercise.py"}});
    QTRY_COMPARE(textAt(*teacher), "print(1)");
    QTRY_VERIFY(WorkKinds::writeCode(*teacher, codeOf(*teacher), "solved"));
    QTRY_VERIFY(textAt(*student).contains("solved"));
    openTask(*student);
    QVERIFY(WorkKinds::drawOutside(*student, "f0f0a1"));
    WorkKinds::closeAndSave(*student);
    QTRY_COMPARE(WorkKinds::savedWith("f0f0a1"), "Worksheet.edb");
    teacher->ask("leave");
    student->ask("leave");

    // The old member has to go before the new one is made, as both use the folder of seat 0. A
    // plain assignment would do it the other way round.
    teacher = nullptr;
    teacher = start(0, sevenB);
    WorkKinds::openPictures(*teacher);
    QTRY_VERIFY(WorkKinds::drawOnPicture(*teacher, "HomeworkImage", "f0f0a2"));
    WorkKinds::openExam(*teacher);
    QTRY_VERIFY(WorkKinds::drawOnPicture(*teacher, "ExamImage", "f0f0a3"));
    teacher->ask("open", {{"file", "Exercise.py"}});
    // The text as it is on the disk: "solved" was written in 7a and must not show up here.
    QTRY_COMPARE(textAt(*teacher), "print(1)");
    // One drawing on homework and one on an exam must both lie on her disk before she is killed,
    // or there would be nothing to find in the morning.
    QTRY_COMPARE(computers.keptPictures(0), 2);
    ::kill(relayOf(sevenB), SIGTERM);
    teacher->kill();
    // The lock goes when the relay has ended. Only then may the journal be touched, or the relay
    // could still write to it and change its time again.
    QTRY_VERIFY(!QFileInfo::exists(ClassroomLink::addressOf(sevenB) + ".lock"));

    QFile journal(journalOf(sevenB));
    const QDateTime lately
        = QDateTime::currentDateTime().addSecs(-30 * 60); // after a breakdown it would count
    // The time can be set only on an open file. The relay was ended by SIGTERM and not by SIGKILL,
    // so even a journal only half an hour old must not bring the windows back.
    QVERIFY(
        journal.open(QIODevice::ReadWrite) && journal.setFileTime(lately, QFileDevice::FileModificationTime));
    ::kill(relayOf(sevenA), SIGUSR1);
    putWorksheet("f0f0a4");

    // His program has run on since yesterday and only joins again, whereas the teacher's is
    // started anew below.
    student->ask("join");
    QVERIFY(findsNothingOpen(*student));
    openTask(*student);
    const QString board = QJsonDocument(student->ask("boardContent", {{"outside", true}}).toArray()).toJson();
    // He has to get today's worksheet, not the copy he drew on yesterday, although its name is the
    // same.
    QVERIFY2(board.contains("f0f0a4") && !board.contains("f0f0a1"), qPrintable(board));
    // The same folder as before the kill. The class starts empty, but her drawings return as soon
    // as she opens the pictures.
    teacher = start(0, sevenB);
    QVERIFY(findsNothingOpen(*teacher));
    WorkKinds::openPictures(*teacher);
    QTRY_VERIFY(WorkKinds::readBoard(*teacher, "HomeworkImage").contains("f0f0a2"));
    WorkKinds::openExam(*teacher);
    QTRY_VERIFY(WorkKinds::readBoard(*teacher, "ExamImage").contains("f0f0a3"));
    teacher->kill(); // else it asks whether to save
}

QTEST_GUILESS_MAIN(TestKeptWork)
#include "tst_keptwork.moc"
