/*
 * Plays short scenes in which a teacher's and a student's program work on the same texts,
 * pictures, answers and boards, and checks that what was saved, or exists in one copy, is still
 * there at the end. A row of the test picks one Way by its index and hands it the one Lesson that
 * is built before the first row. The lesson holds the cloud, the files behind it and both members,
 * so a row meets whatever an earlier one has left open or switched. Most steps poll until both
 * programs show the expected state, since one member's action reaches the other with a delay.
 */
#include "workkinds.h"

#include <lms/activity.h>
#include <support/relay.h>

#include <cloud/cloudserver.h>
#include <KvoBase/cloudapi.h>

#include <QDirIterator>
#include <QTemporaryDir>

#include <atomic>
#include <csignal>

namespace {

// Two members who are there from the first row to the last, each with a computer of his own.
class Lesson
{
public:
    // The handler is in place before the first member starts, so no request of theirs meets a
    // cloud without answers. Both members must run before authorize(), which asks one of them and
    // watches the other.
    Lesson()
    {
        folder.setTeacher(1000);
        cloud.setHandler([this](const CloudRequest &request) {
            CloudAnswer answer = folder.answer(request);
            // The folder has dealt with the request before the delay is put on its answer. With
            // slowness at 1500, an EditFile request is answered 1500 ms late and other paths at
            // once.
            answer.delayMs = request.path == CloudApi::EditFile ? int(slowness) : 0;
            return answer;
        });
        teacher = start(0);
        student = start(1);
        authorize();
    }

    // The seat picks the computer: its cache and data directories go into this process's
    // environment just before the member is made, for his program to inherit. Starting a seat
    // again therefore finds what an earlier program kept there, and other seats don't see it.
    std::unique_ptr<TestMember> start(int seat, const QStringList &arguments = {}) const
    {
        for (const char *place : {"XDG_CACHE_HOME", "XDG_DATA_HOME"})
            qputenv(place, m_computers.filePath(QString::number(seat)).toLocal8Bit());
        return std::make_unique<TestMember>(seat, cloud, QStringList("--room=" + room) + arguments);
    }
    // Waits for the student's own program to know of the right, as the teacher's request alone
    // doesn't show that it has arrived. A student who was started anew needs this again.
    void authorize()
    {
        teacher->ask("authorize", {{"user", double(student->userId())}, {"on", true}});
        QTRY_VERIFY(student->state("authority").toBool());
    }

    void write(const QString &name, const QByteArray &text) const
    {
        QVERIFY(WholeFile::write(disk.filePath(name), text));
    }
    // The entry comes from the listing for this very member. A name that isn't listed opens
    // nothing and fails nothing here; the caller notices when no window or text appears.
    void open(TestMember &member, const QString &name) const
    {
        for (const QJsonValue &file : folder.listing(member.userId())) {
            if (file["fileName"] == name)
                member.ask("open", {{"entry", file}});
        }
    }
    // Asks the folder directly, not through the cloud server, so slowness doesn't hold it up. It
    // gives what is stored, whatever the windows show.
    QByteArray read(const QString &name)
    {
        CloudRequest request;
        request.path = "courseware/" + name;
        return folder.answer(request).content();
    }

    // On that computer, whole.
    bool hasUnsavedBoard(int seat) const
    {
        QDirIterator files(m_computers.filePath(QString::number(seat)), {"*.edb"}, QDir::Files,
            QDirIterator::Subdirectories);
        while (files.hasNext()) {
            // next() gives the whole path, so this looks at the directory: a board elsewhere on
            // that computer isn't taken for an unsaved one.
            if (files.next().contains("/undecided/"))
                return true;
        }
        return false;
    }

    // The first window that is neither the main one nor the browser, or an empty string. The
    // scenes keep one such window open at a time, otherwise it would be unclear which one is
    // meant.
    static QString windowOf(const std::unique_ptr<TestMember> &member)
    {
        for (const QJsonValue &window : member->ask("windows").toArray()) {
            if (window["id"] != Window && window["id"] != "browser")
                return window["id"].toString();
        }
        return {};
    }
    // Empty both for an empty text and for no window at all, so waiting for an empty text alone
    // doesn't prove that a window is there.
    static QString textAt(const std::unique_ptr<TestMember> &member)
    {
        const QString id = windowOf(member);
        return id.isEmpty() ? id : WorkKinds::readCode(*member, id);
    }
    // Replaces the whole text. It is put between single quotes in the script as it is, so it must
    // have no quote, backslash or line break.
    void setText(const std::unique_ptr<TestMember> &member, const QString &text)
    {
        const QString script = "(editor => editor ? (editor.CodeMirror.setValue('%1'), true) : false)"
                               "(document.querySelector('.CodeMirror'))";
        // The script gives false until the page has its editor, so it is repeated until the text
        // has really been set.
        QTRY_VERIFY(WorkKinds::pageScript(*member, windowOf(member), script.arg(text)).toBool());
        // Nobody goes on before both have the new text; otherwise the next step could act on the
        // old one.
        QTRY_VERIFY(textAt(teacher) == text && textAt(student) == text);
    }
    bool isAsked() { return teacher->ask("dialog").isObject(); }
    void answer(const char *button)
    {
        QTRY_VERIFY(isAsked());
        teacher->tell("press", {{"button", button}});
        // Waits for the question to go, so that the next isAsked() can't see this one again.
        QTRY_VERIFY(!isAsked());
    }
    // Closing either succeeds at once or brings a question, depending on what is unsaved. It waits
    // for one of the two before it decides, as looking too early would find neither.
    void closeText(const char *answerIfAsked)
    {
        teacher->ask("close", {{"window", windowOf(teacher)}});
        QTRY_VERIFY(windowOf(teacher).isEmpty() || isAsked());
        if (isAsked())
            answer(answerIfAsked);
        QTRY_VERIFY(windowOf(teacher).isEmpty() && windowOf(student).isEmpty());
    }

    // A member who is started again has to come back to the same class.
    const QString room = TestMember::room(); // in all rows
    const QTemporaryDir disk;
    // Built from the path of disk, which must therefore be declared before it.
    CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path(), WorkKinds::disk());
    std::atomic_int slowness{0}; // ms
    // Declared after folder and slowness, which its handler uses, and before the members, who are
    // thus gone before their cloud.
    CloudServer cloud;
    std::unique_ptr<TestMember> teacher, student;

private:
    const QTemporaryDir m_computers;
};

constexpr int KeptMs = 1200; // until this computer has all that was written

// Closing without saving mustn't lose the teacher's text when a student has written over it: the
// next new file offers it again, and "Yes" brings back the first text, not rest.
void replaceNewText(Lesson &lesson, const QString &rest)
{
    const QString text = "an hour of work, and some more";
    lesson.teacher->ask("newCodeFile");
    QTRY_VERIFY(!lesson.windowOf(lesson.student).isEmpty());
    lesson.setText(lesson.teacher, text);
    QTest::qWait(KeptMs);
    lesson.setText(lesson.student, rest);
    // Gives the student's replacement, too, the time to be kept. Closing earlier could hide that
    // it had pushed out the teacher's text.
    QTest::qWait(KeptMs);
    lesson.closeText("Don't save");

    lesson.teacher->ask("newCodeFile");
    lesson.answer("Yes");
    QTRY_COMPARE(lesson.textAt(lesson.student), text);
    lesson.closeText("Don't save");
}

// The teacher marks a picture, saves that, and opens it again after a student has closed it.
void spoilMarks(Lesson &lesson, const char *command, const QJsonObject &arguments = {})
{
    // Counts across the rows, so each gets a colour and a picture address of its own: f0f111, then
    // f0f112, then f0f113. Marks of an earlier row can't be mistaken for its own. Starting above
    // 10 keeps the number at two digits and the colour at six.
    static int pictures = 0;
    const QString window = "HomeworkImage", id = "homework/page1.png",
                  mark = QString("f0f1%1").arg(++pictures + 10);
    const QJsonObject picture{{"fileId", id}, {"fileId_source", id + '?' + mark}, {"fileName", "page.png"}};
    const auto open = [&] {
        lesson.teacher->ask("editHomework", {{"list", QJsonArray{picture}}, {"byClient", true}});
    };
    const auto hasMark = [&](const std::unique_ptr<TestMember> &member) {
        return !member->window(window).isEmpty() && WorkKinds::readBoard(*member, window).contains(mark);
    };
    const auto maySave = [&] {
        return lesson.teacher
            ->ask("read", {{"window", window}, {"widget", "saveBtn"}, {"property", "enabled"}})
            .toBool();
    };
    open();
    QTRY_VERIFY(WorkKinds::drawOnPicture(*lesson.teacher, window, mark));
    QTRY_VERIFY(maySave() && hasMark(lesson.student));
    lesson.teacher->ask("pushButton", {{"window", window}, {"widget", "saveBtn"}});
    // The student may act only when the save is over; before that, the scene would be about a save
    // under way.
    QTRY_VERIFY(!maySave() && !lesson.teacher->ask("isBusy", {{"window", window}}).toBool());

    QJsonObject way = arguments;
    way.insert("window", window);
    way.insert("place", WorkKinds::placeOf(mark));
    lesson.student->tell(command, way);
    // A fixed wait, because nothing is supposed to change: polling would succeed at once, before
    // the student's command had arrived.
    QTest::qWait(KeptMs);
    QVERIFY(hasMark(lesson.teacher) && hasMark(lesson.student));
    lesson.student->takePicture(QString("marks stay, %1").arg(command));
    lesson.student->tell("close", {{"window", window}});
    QTRY_VERIFY(lesson.teacher->window(window).isEmpty());
    open();
    // The window was closed in between, so this mark comes from what was saved and not from a
    // board that was still open.
    QTRY_VERIFY(hasMark(lesson.teacher));
    lesson.teacher->tell("close", {{"window", window}});
    QTRY_VERIFY(lesson.teacher->window(window).isEmpty());
}

struct Way
{
    const char *name;
    std::function<void(Lesson &)> play;
};

// stays_data() makes a row of each entry and passes on its index, so a new scene needs no other
// change.
const std::vector<Way> Ways{
    {"a student rubs marks out", [](Lesson &lesson) { spoilMarks(lesson, "rubOut"); }},
    {"a student clears a marked picture", [](Lesson &lesson) { spoilMarks(lesson, "clearByUser"); }},
    {"a student turns a marked picture",
        [](Lesson &lesson) {
            spoilMarks(lesson, "click", {{"widget", "rotateBtn"}});
        }},
    {"a student empties a new text", [](Lesson &lesson) { replaceNewText(lesson, {}); }},
    {"a student writes something else there", [](Lesson &lesson) { replaceNewText(lesson, "ha ha"); }},
    {"a student empties a text while it is being saved",
        [](Lesson &lesson) {
            lesson.write("Slow.txt", "begun");
            lesson.open(*lesson.teacher, "Slow.txt");
            QTRY_COMPARE(lesson.textAt(lesson.student), "begun");
            lesson.setText(lesson.teacher, "done");
            lesson.slowness = 1500;
            lesson.teacher->ask("close", {{"window", lesson.windowOf(lesson.teacher)}});
            lesson.answer("Save");
            // The request has arrived and its answer is held back for 1500 ms. The student empties
            // the text in that gap, when the teacher has already chosen to save "done".
            QTRY_VERIFY(!lesson.cloud.requests(CloudApi::EditFile).isEmpty());
            lesson.setText(lesson.student, {});
            QTRY_VERIFY(lesson.windowOf(lesson.teacher).isEmpty());
            // Later rows share this cloud and would otherwise save slowly, too.
            lesson.slowness = 0;
            QCOMPARE(lesson.read("Slow.txt"), "done");
        }},
    {"a page is shown that a student has replaced",
        [](Lesson &lesson) {
            lesson.write("Plan.html", "<p>saved</p>");
            lesson.open(*lesson.teacher, "Plan.html");
            QTRY_COMPARE(lesson.textAt(lesson.student), "<p>saved</p>");
            lesson.setText(lesson.student, "ha ha");
            lesson.teacher->ask(
                "click", {{"window", lesson.windowOf(lesson.teacher)}, {"widget", "previewButton"}});
            // Null as long as there is no browser window, so the comparison below goes on waiting
            // instead of asking a page that isn't there.
            const auto shown = [&] {
                return lesson.teacher->window("browser").isEmpty()
                    ? QJsonValue()
                    : WorkKinds::pageScript(*lesson.teacher, "browser", "document.body.textContent");
            };
            QTRY_COMPARE(shown(), QJsonValue("ha ha"));
            // The page shows the student's words from the open text, while the file keeps the
            // saved ones: showing a page doesn't save it.
            QCOMPARE(lesson.read("Plan.html"), "<p>saved</p>");
            lesson.teacher->ask("close", {{"window", "browser"}});
            QTRY_VERIFY(lesson.teacher->window("browser").isEmpty());
            lesson.closeText("Don't save");
        }},
    {"a student opens a text while its writer is asked",
        [](Lesson &lesson) {
            lesson.write("Lent.txt", "saved");
            lesson.open(*lesson.student, "Lent.txt");
            QTRY_COMPARE(lesson.textAt(lesson.teacher), "saved");
            lesson.setText(lesson.student, "unsaved saved"); // not all of it is the teacher's
            QTest::qWait(KeptMs);
            lesson.student->tell("close", {{"window", lesson.windowOf(lesson.student)}});
            // isAsked() and answer() look at the teacher, so the student's question is handled by
            // hand here.
            QTRY_VERIFY(lesson.student->ask("dialog").isObject());
            lesson.student->tell("press", {{"button", "Don't save"}});
            QTRY_VERIFY(lesson.windowOf(lesson.teacher).isEmpty());
            QTest::qWait(KeptMs); // its page tells the last words
            lesson.open(*lesson.teacher, "Lent.txt");
            QTRY_VERIFY(lesson.isAsked());
            // The teacher's question is still open. The student must get the saved file now, and
            // the "Yes" that follows mustn't put the kept words into it: they go to "Lent(1).txt",
            // and both windows show "saved".
            lesson.open(*lesson.student, "Lent.txt");
            QTRY_COMPARE(lesson.textAt(lesson.student), "saved");
            lesson.answer("Yes");
            QTRY_COMPARE(lesson.textAt(lesson.teacher), "saved");
            QTRY_COMPARE(lesson.read("Lent(1).txt"), "unsaved saved");
            lesson.closeText("Don't save");
        }},
    {"a student changes the answer that was handed in",
        [](Lesson &lesson) {
            Activity teacher(*lesson.teacher), student(*lesson.student);
            WorkKinds::openExercise(*lesson.teacher);
            QTRY_VERIFY(student.worksIn(Answering));
            student.type("70 degrees");
            student.press("Hand in");
            const auto answer = [] {
                const QJsonObject all = CloudData::list("answers");
                return all.isEmpty() ? QJsonValue() : all.begin().value()[0];
            };
            QTRY_COMPARE(answer()["text"].toString(), "70 degrees");
            // Typed after handing in: the teacher sees "70 degrees Hm" marked as not handed in,
            // while the cloud and finally the student's own field have "70 degrees".
            student.type(" Hm");
            teacher.press("End");
            const auto seen
                = [&] { return teacher.script("document.querySelector('#answers').textContent").toString(); };
            QTRY_VERIFY(seen().contains("not handed in: 70 degrees Hm"));
            lesson.teacher->takePicture("answer with what came later");
            QCOMPARE(answer()["text"].toString(), "70 degrees");
            QTRY_COMPARE(student.typed(), "70 degrees");
            lesson.student->takePicture("answer that counts");
        }},
    {"marks come a day late",
        [](Lesson &lesson) {
            const auto save = [&](const char *mark, int age) {
                const QString script = "keepMarks('row', [{picture: '%1', time: Date.now() - %2}]); true";
                QVERIFY(Activity(*lesson.teacher).script(script.arg(mark).arg(age)).toBool());
            };
            const auto marks = [] {
                const QJsonObject all = CloudData::list("corrections");
                // Only the end of the key is known here, so the entry is searched for by it.
                for (auto work = all.begin(); work != all.end(); ++work) {
                    if (work.key().endsWith("/row"))
                        return work.value().toArray();
                }
                return QJsonArray();
            };
            save("newer", 0);
            QTRY_COMPARE(marks(), QJsonArray{"newer"});
            // 86 400 000 ms, a day. The late mark is added, and the newer one keeps its place
            // before it.
            save("older", 24 * 60 * 60 * 1000);
            QTRY_COMPARE(marks(), QJsonArray({"newer", "older"}));
        }},
    {"a board opens in class that was left unsaved at home",
        [](Lesson &lesson) {
            const WorkKinds::SharedFile &board = WorkKinds::SharedFiles[1];
            const QString sample = QCoreApplication::applicationDirPath() + "/../courseware/Rain.edb";
            // QFile::copy doesn't overwrite, so no earlier row may have put a "Rain.edb" there.
            QVERIFY(QFile::copy(sample, lesson.disk.filePath("Rain.edb")));
            {
                // A second program on the teacher's computer, seat 0. What it leaves unsaved lies
                // where the teacher's program in class can find it.
                const auto before = lesson.start(0, {"--client=1"});
                QTRY_VERIFY(board.open(*before, "Rain.edb"));
                QTRY_VERIFY(board.work(*before, "f0f3aa"));
                // The board has to be on the disk before the kill, which leaves the program no
                // time to write anything.
                QTRY_VERIFY(lesson.hasUnsavedBoard(0));
                before->kill();
            }
            lesson.open(*lesson.teacher, "Rain.edb");
            QTRY_VERIFY(lesson.teacher->ask("tips").toArray().contains(
                "What you last changed in “Rain.edb” isn't saved, so the class doesn't see it. Open it in "
                "“My files” to save it."));
            lesson.teacher->takePicture("unsaved board in class");
        }},
    {"the last one who writes in an absent teacher's text loses his line or his program",
        [](Lesson &lesson) {
            // In the first round the relay stands still and the student's line is cut before he
            // leaves; in the second his program is simply killed. The texts differ, so that
            // savedWith() can't find the first round's words in the second.
            for (const QString text : {"f0f0f0", "f0f0f1"}) {
                const bool keepsProgram = text == "f0f0f0";
                lesson.write(text + ".txt", "saved");
                lesson.open(*lesson.teacher, text + ".txt");
                QTRY_COMPARE(lesson.textAt(lesson.student), "saved");
                lesson.teacher->ask("leave");
                // Not setText(), which would also wait for the teacher's text, and the teacher has
                // left.
                QTRY_VERIFY(WorkKinds::writeCode(*lesson.student, lesson.windowOf(lesson.student), text));
                QTest::qWait(KeptMs);
                const pid_t relay = relayOf(lesson.room);
                // kill() with 0 or a negative number would signal whole groups of processes, this
                // test among them.
                QVERIFY(relay > 0);
                if (keepsProgram) {
                    ::kill(relay, SIGSTOP);
                    lesson.student->ask("cut", {{"wait", false}});
                    QTRY_COMPARE(lesson.student->state("coursewareCount").toInt(), 0);
                    lesson.student->ask("leave");
                }
                lesson.student->kill();
                endClass(lesson.room);
                // The same seat, so the new program finds what the killed one had kept. The
                // teacher's return and the right to write then restore the lesson for the next
                // round and row.
                lesson.student = lesson.start(1);
                QTRY_VERIFY(!WorkKinds::savedWith(text).isEmpty());
                lesson.teacher->ask("join");
                lesson.authorize();
            }
        }},
};

} // namespace

// Somebody has saved something, or has the only copy of it. Whatever others do, and the program by itself, it
// stays.
class TestSavedWork : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { m_lesson = std::make_unique<Lesson>(); }
    void stays_data();
    void stays();
    void cleanupTestCase() { m_lesson.reset(); }

private:
    std::unique_ptr<Lesson> m_lesson;
};

void TestSavedWork::stays_data()
{
    // An index, since a test column needs a type known to Qt's meta-types, which Way isn't.
    QTest::addColumn<int>("way");
    for (size_t way = 0; way < Ways.size(); ++way)
        QTest::newRow(Ways[way].name) << int(way);
}

void TestSavedWork::stays()
{
    QFETCH(int, way);
    Ways[size_t(way)].play(*m_lesson);
}

QTEST_GUILESS_MAIN(TestSavedWork)
#include "tst_savedwork.moc"
