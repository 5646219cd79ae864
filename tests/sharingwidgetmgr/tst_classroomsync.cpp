/*
 * Starts a teacher and up to two others as separate processes against a local cloud server, lets
 * one of them act on windows, pages, ink or full screen, and checks what the rest then show.
 * Commands go to a member through ask() or tell(), and since the effect reaches the others later,
 * the QTRY macros poll until it is there. The small helpers boil a member's state down to values
 * that can be compared. The later tests halt the relay process with SIGSTOP, so that members act
 * without hearing of one another, and then wake it with SIGCONT or end it with SIGKILL.
 */
#include <common/statusbytes.h>
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QBuffer>
#include <QImage>
#include <QTest>

#include <csignal>

// Members in processes of their own: what one does with a window, the others see.

namespace {

using Ids = QStringList;

// What a member sees, judged by what lies on his screen: the windows that are in sight and not covered whole,
// the lowest first.
Ids seenBy(TestMember &member)
{
    Ids ids;
    for (const QJsonValue &window : member.ask("windows").toArray()) {
        const QString id = window["id"].toString();
        // Any part in sight counts. Of two windows that overlap both stay in the list, and raising
        // one changes only the order.
        if (member.visiblePart(id) > 0)
            ids.append(id);
    }
    return ids;
}

// All his windows: everything that is to be the same everywhere.
QJsonArray windowsOf(TestMember &member)
{
    QJsonArray windows;
    // JSON arrays compare element by element, so two members agree only if their windows come in
    // the same order with the same six values. The page, the ink and the "geometry" on the screen
    // are not among them; tests ask for those separately.
    for (const QJsonValue &window : member.ask("windows").toArray())
        windows.append(QJsonArray{window["id"], window["name"], window["area"], window["zIndex"],
            window["minimized"], window["maximized"]});
    return windows;
}

int pageOf(TestMember &member, const char *window)
{
    // toInt() gives 0 for an answer that is no number, so a 0 doesn't prove that the window is
    // there. That is why the tests turn to pages above 0 when they wait for one.
    return member.ask("page", {{"window", window}}).toInt();
}

bool isInside(const QJsonValue &inner, const QJsonValue &outer)
{
    const auto rect = [](const QJsonValue &value) {
        return QRect(value[0].toInt(), value[1].toInt(), value[2].toInt(), value[3].toInt());
    };
    // Only the centre has to lie inside. A window at (900, 100) of 150 by 100 has its centre at
    // (974, 149), so it passes in a classroom of 1000 by 600 although it reaches past the right
    // edge.
    return rect(outer).contains(rect(inner).center());
}

} // namespace

class ClassroomSyncTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs these in the order in which they are declared here, not in that of the
    // definitions below.
    void membersSeeTheSame();
    void waitingPictureLeavesAllLists();
    void newKindOpensItsFiles();
    void nothingLeavesWithoutAuthority();
    void latecomerSeesEverything();
    void fullScreenKeepsTheStacking();
    void seatsHideNoWindow();
    void allSeeTheWholeClassroom();
    void lessonPackageComesBackForAll();
    void lessonPackageKeepsPrivatePages();
    void eleventhWindowIsRefused();
    void packageOfTwentyFilesWaitsForRoom();
    void closesCrossEachOther();
    void changesCrossEachOther();
    void raisesCrossEachOther();
    void openingsCrossEachOther();
    void strangeMessagesHarmNobody();
    void cutMemberGetsEverythingBack();
    void classGoesOnWithoutItsRelay();

private:
    // Two windows that overlap, opened by the teacher.
    static void openTwo(TestMember &teacher)
    {
        // "a" covers x 100 to 500 and y 220 to 520, "b" x 300 to 700 and y 320 to 620. They share
        // 200 by 200, and "b", opened last, lies on top; yet some of each stays in sight, so
        // seenBy() lists both.
        teacher.ask("share", {{"window", "a"}, {"name", "a.pdf"}, {"area", QJsonArray{100, 220, 400, 300}}});
        teacher.ask("share", {{"window", "b"}, {"name", "b.pdf"}, {"area", QJsonArray{300, 320, 400, 300}}});
    }
    // All files of the cloud are of this type.
    void describeFiles(const char *type, const char *output)
    {
        // The answer carries the record as a text that is itself JSON, not as a nested object. For
        // "kvo-image" and "IMAGE" it reads
        // {"kvoFileType":"kvo-image","output":{"IMAGE":{"path":"a"}}}.
        const QString record = QStringLiteral(R"({"kvoFileType":"%1","output":{"%2":{"path":"a"}}})")
                                   .arg(QLatin1String(type), QLatin1String(output));
        // The record is captured by value because the handler is called long after this method has
        // returned. The request is ignored, which is what makes all files alike.
        m_cloud.setHandler([record](const CloudRequest &) {
            return CloudAnswer::success(QJsonObject{{"path", "/"}, {"file", record}, {"ownerUid", 7}});
        });
    }
    // The next ones who ask for it wait so long.
    void delayPhoto(const QVector<int> &delaysMs)
    {
        QBuffer buffer;
        QVERIFY(QImage(80, 50, QImage::Format_RGB32).save(&buffer, "PNG"));
        QVector<CloudAnswer> answers;
        // One answer per request, in this order: with {500, 0} the first to ask gets the picture
        // after 500 ms and the second at once, so one member still loads what the other already
        // has.
        for (const int delayMs : delaysMs) {
            CloudAnswer photo;
            photo.delayMs = delayMs;
            photo.body = buffer.data();
            answers.append(photo);
        }
        m_cloud.setAnswers("photo.png", answers);
    }
    static void drag(TestMember &member, const char *window)
    {
        // From the first point to the last it is 30 to the right and 30 down, so the window's area
        // afterwards differs from the one before.
        member.ask("drag",
            {{"window", window}, {"widget", "SharingWidgetTitleBar"},
                {"path", QJsonArray{QJsonArray{40, 10}, QJsonArray{60, 30}, QJsonArray{70, 40}}}});
    }
    static void draw(TestMember &member, const char *window)
    {
        // The pen is on for this one stroke only. Left on, it would turn later drags and clicks of
        // the test into ink.
        member.ask("pen");
        member.ask("drag",
            {{"window", window}, {"widget", "white board of ppt."},
                {"path", QJsonArray{QJsonArray{10, 10}, QJsonArray{60, 40}, QJsonArray{90, 20}}}});
        member.ask("pen", {{"on", false}});
    }

    // One server for all tests, and nothing resets it between them: a handler set in one test is
    // still there in the next until that sets its own.
    CloudServer m_cloud;
};

// It opens no window from which the others could tell.
void ClassroomSyncTest::waitingPictureLeavesAllLists()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    const auto count
        = [](TestMember &member) { return member.ask("state").toObject().value("coursewareCount").toInt(); };
    // Set before anything is announced, so that the members find a picture when they ask the cloud
    // about the file.
    describeFiles("kvo-image", "IMAGE");
    teacher.ask("announce", {{"name", "Landscape.png"}});
    QTRY_VERIFY(count(teacher) == 1 && count(student) == 1);
    teacher.ask("click", {{"widget", "restoreButton"}});
    QTRY_VERIFY(count(teacher) == 0 && count(student) == 0);

    // The class's board shows one at a time: the others wait on.
    for (int i = 1; i <= 3; ++i)
        teacher.ask("announce", {{"file", i}, {"name", "Landscape.png"}});
    QTRY_VERIFY(count(teacher) == 3 && count(student) == 3);
    teacher.ask("click", {{"widget", "restoreButton"}});
    teacher.ask("click", {{"widget", "pushButton_extend"}});
    // One of the three has gone to the board, so 3 - 1 = 2 still wait, and the student, who has
    // clicked nothing, counts the same.
    QTRY_COMPARE(count(student), 2);
}

void ClassroomSyncTest::membersSeeTheSame()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    openTwo(teacher);
    QTRY_COMPARE(seenBy(student), Ids({"a", "b"}));
    // Asks both members anew at each call, so that QTRY_VERIFY can repeat it until the change has
    // arrived.
    const auto inStep = [&] { return windowsOf(student) == windowsOf(teacher); };
    QTRY_VERIFY(inStep());

    const QJsonValue before = teacher.window("a")["area"];
    teacher.ask("drag",
        {{"window", "a"}, {"widget", "SharingWidgetTitleBar"},
            {"path", QJsonArray{QJsonArray{40, 10}, QJsonArray{60, 20}, QJsonArray{10, 60}}}});
    // First the teacher's own window has to have moved. Without this wait the next line could be
    // content with both still showing the old state.
    QTRY_VERIFY(teacher.window("a")["area"] != before);
    QTRY_VERIFY(inStep());
    QCOMPARE(seenBy(teacher), Ids({"b", "a"})); // pressed, so on top
    QTRY_COMPARE(seenBy(student), Ids({"b", "a"}));

    // The geometry is x, y, width and height, while the drag counts from the window's own corner.
    // At 400 by 300 it would start at (387, 285), and it pulls the corner 50 to the right and 40
    // down.
    const QJsonArray geometry = teacher.window("a")["geometry"].toArray();
    const int right = geometry.at(2).toInt() - 13; // the frame, inside the shadow
    const int bottom = geometry.at(3).toInt() - 15;
    teacher.ask("drag",
        {{"window", "a"},
            {"path",
                QJsonArray{QJsonArray{right, bottom}, QJsonArray{right + 20, bottom + 20},
                    QJsonArray{right + 50, bottom + 40}}}});
    // The area has differed from "before" since the first drag. It is the geometry, taken after
    // that drag, that shows the resizing.
    QTRY_VERIFY(teacher.window("a")["area"] != before && teacher.window("a")["geometry"] != geometry);
    QTRY_VERIFY(inStep());

    teacher.ask("turnTo", {{"window", "a"}, {"page", 3}});
    QTRY_COMPARE(pageOf(student, "a"), 3);
    draw(teacher, "a");
    QTRY_VERIFY(student.ask("hasInk", {{"window", "a"}}).toBool());
    // The ink on "a" has arrived by now. It belongs to that window alone and must not show on the
    // other.
    QVERIFY(!student.ask("hasInk", {{"window", "b"}}).toBool());

    teacher.ask("minimise", {{"window", "a"}});
    QTRY_COMPARE(seenBy(student), Ids({"b"}));
    teacher.ask("restore", {{"window", "a"}});
    QTRY_COMPARE(seenBy(student), Ids({"b", "a"}));

    teacher.ask("close", {{"window", "a"}});
    QTRY_COMPARE(seenBy(student), Ids({"b"}));
    QTRY_VERIFY(inStep());
}

// One that has entered itself, and that nothing else here has heard of.
void ClassroomSyncTest::newKindOpensItsFiles()
{
    const QTemporaryDir disk;
    // The record lies beside the file under the same name with ".record" added, and it alone says
    // what kind of file this is. What the file itself holds doesn't matter here.
    for (const auto &[name, content] : {std::pair("Rivers.pages", "any"),
             std::pair("Rivers.pages.record",
                 R"({"kvoFileType": "kvo-pages", "output": {"PAGES": {"path": "Rivers.pages"}}})")}) {
        // Goes out of scope at the end of each round, which closes the file and writes out what is
        // buffered, so both are on the disk before the folder is read.
        QFile file(disk.filePath(name));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(content) > 0);
    }
    const CoursewareFolder folder(disk.path());
    // A cloud for this test alone, so the handler in m_cloud stays as it is. Declared before the
    // members, it is destroyed after them.
    CloudServer cloud;
    cloud.setHandler(folder);

    TestMember teacher(0, cloud), student(1, cloud);
    teacher.ask("open", {{"entry", folder.listing(1000).first()}});
    QTRY_COMPARE(seenBy(student).size(), 1);
    QCOMPARE(student.ask("windows")[0]["name"].toString(), "Rivers.pages");
    // The id is not chosen here, as it is with "share", so it is read from the student. The
    // announcement below uses it again, which makes the waiting file and the window one and the
    // same thing.
    const QJsonValue id = student.ask("windows")[0]["id"];
    teacher.ask("close", {{"window", id}});
    QTRY_VERIFY(windowsOf(student).isEmpty());

    // On the extended screen it may be shown before the class opens it.
    teacher.ask("announce", {{"window", id}, {"name", "Rivers.pages"}});
    QTRY_COMPARE(student.state("coursewareCount").toInt(), 1);
    teacher.ask("open", {{"entry", folder.listing(1000).first()}, {"extended", true}});
    QTRY_COMPARE(windowsOf(student).size(), 1);
    QVERIFY(student.ask("windows")[0]["extended"].toBool());
    teacher.ask("close", {{"window", id}});
    QTRY_VERIFY(windowsOf(student).isEmpty());
    // For the class the file still waits: neither showing it on the extended screen nor closing it
    // there has taken it off the list.
    for (TestMember *member : {&teacher, &student})
        QCOMPARE(member->state("coursewareCount").toInt(), 1);
}

void ClassroomSyncTest::nothingLeavesWithoutAuthority()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    openTwo(teacher);
    QTRY_COMPARE(windowsOf(student).size(), 2);

    student.ask("turnTo", {{"window", "a"}, {"page", 2}});
    student.ask("close", {{"window", "b"}});
    student.ask("share", {{"window", "c"}});
    // He still has "a" and "b", and "c" to himself: 2 + 1 = 3. So without authority his closing of
    // "b" has no effect even on his own screen.
    QCOMPARE(windowsOf(student).size(), 3);

    letWrite(teacher, student);
    student.ask("turnTo", {{"window", "b"}, {"page", 4}});
    // This is also a fence. What a member says arrives in the order in which he said it, so had
    // his earlier page, closing or window gone out, they would be here by now, and the next two
    // checks need not wait.
    QTRY_COMPARE(pageOf(teacher, "b"), 4);
    QCOMPARE(pageOf(teacher, "a"), 0);
    QCOMPARE(windowsOf(teacher).size(), 2);
    student.ask("close", {{"window", "b"}});
    QTRY_COMPARE(windowsOf(teacher).size(), 1);
}

void ClassroomSyncTest::latecomerSeesEverything()
{
    TestMember teacher(0, m_cloud);
    openTwo(teacher);
    teacher.ask("share", {{"window", "c"}, {"area", QJsonArray{800, 320, 300, 200}}});
    teacher.ask("turnTo", {{"window", "b"}, {"page", 2}});
    draw(teacher, "b");
    teacher.ask("minimise", {{"window", "c"}});
    teacher.ask("click", {{"window", "a"}, {"widget", "SharingWidgetTitleBar"}, {"at", QJsonArray{20, 10}}});
    QCOMPARE(seenBy(teacher), Ids({"b", "a"}));

    // He joins only now, after everything has happened, so he can't have it from the messages of
    // the moment: windows, order, page and ink must be kept for him somewhere.
    TestMember late(1, m_cloud);
    QTRY_COMPARE(windowsOf(late), windowsOf(teacher));
    QTRY_COMPARE(seenBy(late), Ids({"b", "a"}));
    QCOMPARE(pageOf(late, "b"), 2);
    QTRY_VERIFY(late.ask("hasInk", {{"window", "b"}}).toBool());

    teacher.ask("fullScreen", {{"on", true}});
    TestMember later(2, m_cloud);
    QTRY_VERIFY(later.state("fullScreen").toBool()); // the windows come one after the other
    // "a" lies on top and fills the classroom, so it covers "b", and "c" is minimised. One of
    // three is left in sight.
    QTRY_COMPARE(seenBy(later), Ids({"a"}));
}

void ClassroomSyncTest::fullScreenKeepsTheStacking()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    openTwo(teacher);
    // Overlaps both others and lies above them, so it is the one that is to fill the classroom.
    teacher.ask("share", {{"window", "c"}, {"area", QJsonArray{200, 370, 400, 300}}});
    teacher.ask("minimise", {{"window", "b"}});
    QTRY_COMPARE(seenBy(student), Ids({"a", "c"}));

    teacher.ask("fullScreen", {{"on", true}});
    for (TestMember *member : {&teacher, &student}) {
        QTRY_COMPARE(seenBy(*member), Ids({"c"}));
        // Each window is measured against the classroom of the same member, since the geometry is
        // that of his own screen and may differ from the other's.
        QTRY_COMPARE(member->window("c")["geometry"], member->state("classroom"));
    }

    teacher.ask("fullScreen", {{"on", false}});
    for (TestMember *member : {&teacher, &student}) {
        QTRY_COMPARE(seenBy(*member), Ids({"a", "c"}));
        QTRY_VERIFY(isInside(member->window("c")["geometry"], member->state("classroom")));
    }
    teacher.ask("restore", {{"window", "b"}});
    QTRY_COMPARE(windowsOf(student), windowsOf(teacher));
    QTRY_COMPARE(seenBy(student), seenBy(teacher));

    // It goes on for all while somebody has a window, though that still loads.
    teacher.ask("fullScreen", {{"on", true}});
    QTRY_VERIFY(student.state("fullScreen").toBool());
    delayPhoto({500, 0});
    // Opened before the other three close, so that there is no moment without a window. From then
    // on the picture is all that keeps the full screen going, and for one of the two it comes only
    // after 500 ms.
    teacher.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    for (const char *window : {"a", "b", "c"})
        teacher.ask("close", {{"window", window}});
    QTRY_VERIFY(!student.window("photo").isEmpty());
    QTRY_COMPARE(windowsOf(student), windowsOf(teacher));
    QVERIFY(student.state("fullScreen").toBool());

    // The drawing tools make way, and come back when nothing is in sight.
    const QJsonObject pen{{"widget", "penButton"}, {"property", "visible"}};
    teacher.ask("fullScreen", {{"on", true}});
    QTRY_VERIFY(!teacher.ask("read", pen).toBool());
    teacher.ask("minimise", {{"window", "photo"}});
    QTRY_VERIFY(teacher.ask("read", pen).toBool());
}

void ClassroomSyncTest::seatsHideNoWindow()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("click", {{"widget", "seatsButton"}}); // away: he has their room for windows
    // At y = 60 it begins far above the 220 of the windows in the other tests, in the room that
    // the teacher has just gained. The student, who has put nothing away, must still see the whole
    // of it, which is 100.
    teacher.ask("share", {{"window", "a"}, {"area", QJsonArray{100, 60, 400, 300}}});
    QTRY_COMPARE(student.visiblePart("a"), 100);
}

void ClassroomSyncTest::allSeeTheWholeClassroom()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    // Only the teacher's window becomes tall and narrow, so the two members have classrooms of
    // different sizes in pixels.
    teacher.ask("resize", {{"width", 700}, {"height", 1000}});
    const auto lowestPlace = [](TestMember &member) { // reference units
        const QJsonValue room = member.state("classroom");
        // The lower edge, scaled as if the classroom were 1280 wide. With y = 80, a height of 420
        // and a width of 700 that is 500 * 1280 / 700, rounded to 914.
        return qRound((room[1].toInt() + room[3].toInt()) * 1280.0 / room[2].toInt());
    };
    // Whole pixels allow no exact match: in a classroom 700 wide one pixel is 1280 / 700, about
    // 1.8 units, so 2 leaves room for one pixel.
    QTRY_VERIFY(qAbs(lowestPlace(teacher) - lowestPlace(student)) <= 2);
}

void ClassroomSyncTest::lessonPackageComesBackForAll()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    openTwo(teacher);
    teacher.ask("turnTo", {{"window", "a"}, {"page", 2}});
    teacher.ask("minimise", {{"window", "b"}});
    QTRY_COMPARE(windowsOf(student), windowsOf(teacher));
    // Taken before the windows close. Later each member is held against this copy and not against
    // the other, since two empty lists would be equal as well.
    const QJsonArray windows = windowsOf(teacher);
    const QJsonValue package = teacher.ask("package");

    teacher.ask("close", {{"window", "a"}});
    teacher.ask("close", {{"window", "b"}});
    QTRY_VERIFY(windowsOf(student).isEmpty());
    teacher.ask("openPackage", {{"items", package}});
    for (TestMember *member : {&teacher, &student}) {
        QTRY_COMPARE(windowsOf(*member), windows);
        QCOMPARE(pageOf(*member, "a"), 2);
    }
}

// He has one page for himself, and one that the class watches. Both run on his second device.
void ClassroomSyncTest::lessonPackageKeepsPrivatePages()
{
    m_cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, m_cloud, {"--client=1"}), student(1, m_cloud);
    const QString url = m_cloud.address() + "/client/bookmark/index_room/";
    constexpr int LocalOnly = 10;
    teacher.ask("openPage", {{"url", url}, {"type", LocalOnly}});
    teacher.ask("openPage", {{"url", url}});
    // The page opened with LocalOnly is the teacher's "browser_local". Only the other one,
    // "browser", may reach the student.
    QTRY_COMPARE(seenBy(student), Ids({"browser"}));
    const QJsonValue package = teacher.ask("package");

    for (const char *window : {"browser", "browser_local"})
        teacher.ask("close", {{"window", window}});
    QTRY_VERIFY(seenBy(student).isEmpty());
    teacher.ask("openPackage", {{"items", package}});
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(seenBy(*member), Ids({"browser"}));
    // The name "browser" says only that some page is back. The address shows that it is the one
    // from the package.
    QTRY_COMPARE(teacher.ask("webAddress", {{"window", "browser"}}).toString(), url);
}

void ClassroomSyncTest::eleventhWindowIsRefused()
{
    m_cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    for (int i = 0; i < 10; ++i)
        teacher.ask("share", {{"window", QString::number(i)}});

    const QJsonObject document{{"file", "The water cycle.pdf"}};
    // With tell the test does not wait for the command to finish. The dialog that it brings up
    // stays until somebody presses a button, and the test has to read it meanwhile.
    teacher.tell("open", document);
    QTRY_VERIFY(teacher.ask("dialog")["texts"].toArray().contains(
        "No more than 10 windows can be open at the same time. Please close one first."));
    teacher.takePicture("eleventh");
    teacher.ask("press", {{"button", "OK"}});
    QTRY_VERIFY(teacher.ask("dialog").isNull());

    teacher.ask("close", {{"window", "3"}});
    teacher.ask("open", document);
    QTRY_COMPARE(student.ask("windows").toArray().last()["name"], document["file"]);
    // 10 - 1 + 1: the same document that was refused before has taken the room of "3".
    QCOMPARE(windowsOf(student).size(), 10);

    // A link takes the place of the page that is open.
    teacher.ask("close", {{"window", "4"}});
    const QString url = m_cloud.address() + "/client/bookmark/index_room/";
    teacher.ask("openPage", {{"url", url}});
    // 10 - 1 = 9, and the page makes it 10 again, so the link below meets a full classroom and
    // must still open.
    QTRY_COMPARE(windowsOf(student).size(), 10);
    teacher.ask("open", {{"file", "Plate tectonics.edlink"}});
    QTRY_VERIFY(teacher.ask("webAddress", {{"window", "browser"}}).toString() != url);

    // Two open files at the same moment.
    teacher.ask("authorize", {{"user", double(student.userId())}});
    for (const char *window : {"5", "6"})
        teacher.ask("close", {{"window", window}});
    QTRY_VERIFY(student.state("authority").toBool() && windowsOf(student).size() == 8);
    // A halted relay keeps its connections but passes nothing on. Each of the two therefore counts
    // from 8 windows and finds room for his two files, which would make 8 + 4 = 12 together.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    for (TestMember *member : {&teacher, &student}) {
        for (const char *file : {"School fair.xlsx", "Volcanoes.pptx"})
            member->ask("open", {{"file", file}});
        QTRY_COMPARE(windowsOf(*member).size(), 10);
    }
    ::kill(relay, SIGCONT);
    // True if no dialog is open. Otherwise it presses OK and returns false, so that the QTRY
    // around it asks again, in case another dialog follows.
    const auto read = [](TestMember &member) {
        const bool isRead = member.ask("dialog").isNull();
        if (!isRead)
            member.ask("press", {{"button", "OK"}});
        return isRead;
    };
    // At least one of them has to be told that his file found no room after all.
    QTRY_VERIFY(!teacher.ask("dialog").isNull() || !student.ask("dialog").isNull());
    QTRY_VERIFY(read(teacher) && read(student) && windowsOf(student).size() == 10);
    QTRY_COMPARE(windowsOf(teacher), windowsOf(student));
    teacher.ask("share", {{"window", "tool"}}); // besides: it is no file
    QTRY_COMPARE(windowsOf(student).size(), 11);
    QVERIFY(teacher.ask("dialog").isNull());
}

void ClassroomSyncTest::packageOfTwentyFilesWaitsForRoom()
{
    describeFiles("kvo-pages", "PAGES");
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    // coursewareCount takes in the open windows here as well as the waiting files: allHave(10, 20)
    // expects 10 windows and a count of 30 at each of the three members.
    const auto allHave = [&](int windows, int waiting) {
        for (TestMember *member : {&teacher, &anna, &ben}) {
            if (windowsOf(*member).size() != windows
                || member->state("coursewareCount").toInt() != windows + waiting)
                return false;
        }
        return true;
    };
    const auto showAll = [&] {
        teacher.ask("click", {{"widget", "restoreButton"}});
        // Sent with tell, since this click ends in a dialog that the next lines have to find and
        // close.
        teacher.tell("click", {{"widget", "pushButton_extend"}});
        QTRY_VERIFY(!teacher.ask("dialog").isNull()); // no more than ten
        teacher.ask("press", {{"button", "OK"}});
        QTRY_VERIFY(teacher.ask("dialog").isNull());
    };

    for (int i = 0; i < 10; ++i)
        teacher.ask("share", {{"window", QString::number(i)}});
    for (int i = 1; i <= 20; ++i)
        teacher.ask("announce", {{"file", i}, {"name", QStringLiteral("Part %1.pdf").arg(i)}});
    QTRY_VERIFY(allHave(10, 20));
    showAll();
    // There was no room, so nothing has opened and nothing has left the list.
    QVERIFY(allHave(10, 20));

    for (const char *window : {"2", "5", "7"})
        teacher.ask("close", {{"window", window}});
    // All must have heard of the three closings before the files are opened, so that they count
    // from the same 7 windows.
    QTRY_VERIFY(allHave(7, 20));
    showAll();
    // Three of the twenty fill the room, 7 + 3 = 10, and 20 - 3 = 17 wait on. The dialog in
    // showAll() speaks for those.
    QTRY_VERIFY(allHave(10, 17));
    teacher.takePicture("package");
    QTRY_COMPARE(windowsOf(anna), windowsOf(teacher));
    QTRY_COMPARE(windowsOf(ben), windowsOf(teacher));

    // Two do it at the same moment.
    teacher.ask("authorize", {{"user", double(anna.userId())}});
    for (const char *window : {"1", "3", "4"})
        teacher.ask("close", {{"window", window}});
    QTRY_VERIFY(anna.state("authority").toBool() && allHave(7, 17));
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    for (TestMember *member : {&teacher, &anna}) {
        member->ask("click", {{"widget", "restoreButton"}});
        member->tell("click", {{"widget", "pushButton_extend"}});
        QTRY_VERIFY(!member->ask("dialog").isNull());
        member->ask("press", {{"button", "OK"}});
        QTRY_COMPARE(windowsOf(*member).size(), 10);
    }
    ::kill(relay, SIGCONT);
    // Both have opened the same three, and these count once: 7 + 3 = 10 windows and 17 - 3 = 14
    // waiting. Six different ones would have made 13 and 11.
    QTRY_VERIFY(allHave(10, 14));
}

// --- What goes wrong

void ClassroomSyncTest::closesCrossEachOther()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud), watcher(2, m_cloud);
    letWrite(teacher, student);

    // Who comes first is a matter of chance, hence several rounds. They use the same two names
    // again, so each round has to end with no window anywhere before the next begins.
    for (int i = 0; i < 5; ++i) {
        openTwo(teacher);
        QTRY_COMPARE(windowsOf(student).size(), 2);
        QTRY_COMPARE(windowsOf(watcher).size(), 2);
        // Neither waits for the other.
        student.tell("turnTo", {{"window", "a"}, {"page", 1}});
        teacher.tell("close", {{"window", "a"}});
        student.tell("close", {{"window", "b"}});
        teacher.tell("close", {{"window", "b"}});
        for (TestMember *member : {&teacher, &student, &watcher})
            QTRY_COMPARE(windowsOf(*member), QJsonArray());
    }

    openTwo(teacher);
    QTRY_COMPARE(windowsOf(student).size(), 2);
    student.ask("close", {{"window", "a"}});
    const auto toast = [](TestMember &member) {
        return member.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString();
    };
    QTRY_COMPARE(toast(teacher), QString("Mia Berg has closed “a.pdf”."));
    // The teacher, who had opened the window, is told. The watcher is not, though his toast may
    // show some other text, so only the word is looked for.
    QVERIFY(!toast(watcher).contains("closed"));

    // Who hears of it too late reads nothing, least of all that it was himself.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // The halted relay is killed before it can read this. The teacher thus comes back with
    // something to say about a window that the class has closed meanwhile, and that must not bring
    // it back.
    teacher.ask("turnTo", {{"window", "b"}, {"page", 1}});
    // He stands still before the relay dies, so he can't follow the others to the next one. That
    // makes two members in the wait below, and they close "b" without him.
    teacher.suspend(true);
    ::kill(relay, SIGKILL);
    QTRY_COMPARE(student.state("members").toArray().size(), 2);
    student.ask("close", {{"window", "b"}});
    QTRY_COMPARE(windowsOf(watcher), QJsonArray());
    teacher.suspend(false);
    QTRY_COMPARE(windowsOf(teacher), QJsonArray());
    teacher.ask("share", {{"window", "c"}, {"name", "c.pdf"}, {"area", QJsonArray{100, 220, 400, 300}}});
    QTRY_COMPARE(windowsOf(student).size(), 1);
    student.ask("close", {{"window", "c"}});
    QString next; // they come one after the other
    // Keeps the text that ended the wait. A toast about "b" would come before the one about "c",
    // so stopping at the first that names either of them shows whether "b" was announced late.
    QTRY_VERIFY((next = toast(teacher)).contains("b.pdf") || next.contains("c.pdf"));
    QCOMPARE(next, QString("Mia Berg has closed “c.pdf”."));
}

void ClassroomSyncTest::changesCrossEachOther()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("authorize", {{"user", double(student.userId())}});
    openTwo(teacher);
    QTRY_VERIFY(student.state("authority").toBool());
    QTRY_COMPARE(windowsOf(student).size(), 2);

    pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    teacher.ask("turnTo", {{"window", "a"}, {"page", 1}});
    student.ask("turnTo", {{"window", "a"}, {"page", 2}});
    ::kill(relay, SIGCONT);
    // Which page wins is left open; what counts is that they agree. They stand at 1 and 2 when the
    // relay wakes, so they can't be equal before something has been exchanged.
    QTRY_COMPARE(pageOf(teacher, "a"), pageOf(student, "a"));

    // A status that only moves a window says nothing of its page, but here two have said something else. The
    // line of who has moved it may break before he hears of the page.
    for (const bool doesLineBreak : {false, true}) {
        for (TestMember *mover : {&teacher, &student}) {
            TestMember &reader = mover == &teacher ? student : teacher;
            // Gives 2, 1, 4 and 3 in turn. No two rounds share a page, so none can pass on what an
            // earlier one has left behind.
            const int page = 1 + 2 * doesLineBreak + (mover == &teacher);
            ::kill(relay, SIGSTOP);
            reader.ask("turnTo", {{"window", "a"}, {"page", page}});
            drag(*mover, "a");
            const QJsonValue area = mover->window("a")["area"];
            // Sent with tell, because the relay that would take him back stands still until the
            // next line.
            if (doesLineBreak)
                mover->tell("cut");
            ::kill(relay, SIGCONT);
            // Page and area must hold together at both members: neither change may undo the other.
            for (TestMember *member : {&teacher, &student})
                QTRY_VERIFY(pageOf(*member, "a") == page && member->window("a")["area"] == area);
            QTRY_COMPARE(windowsOf(teacher), windowsOf(student));
        }
    }

    // Who has moved it comes back when another page shows already.
    ::kill(relay, SIGSTOP);
    drag(student, "a");
    const QJsonValue area = student.window("a")["area"];
    student.suspend(true);
    teacher.ask("turnTo", {{"window", "a"}, {"page", 5}});
    ::kill(relay, SIGKILL);
    QTRY_COMPARE(teacher.state("members").toArray().size(), 1);
    student.suspend(false);
    for (TestMember *member : {&teacher, &student})
        QTRY_VERIFY(pageOf(*member, "a") == 5 && member->window("a")["area"] == area);
    // The relay was killed, so the class now has another process, and the old number must get no
    // more signals.
    relay = relayOf(TestMember::room());

    // The window that opens next under the name is another one.
    ::kill(relay, SIGSTOP);
    teacher.ask("minimise", {{"window", "b"}});
    student.ask("close", {{"window", "b"}});
    ::kill(relay, SIGCONT);
    QTRY_COMPARE(windowsOf(teacher).size(), 1);
    teacher.ask("share", {{"window", "b"}});
    QTRY_COMPARE(windowsOf(student).size(), 2);
    // If the minimising that crossed the closing were kept under the name, the new "b" would come
    // up minimised here.
    QVERIFY(!student.window("b")["minimized"].toBool());
}

void ClassroomSyncTest::raisesCrossEachOther()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("authorize", {{"user", double(student.userId())}});
    openTwo(teacher);
    teacher.ask("share", {{"window", "c"}, {"area", QJsonArray{200, 370, 400, 300}}});
    QTRY_VERIFY(student.state("authority").toBool());
    QTRY_COMPARE(windowsOf(student).size(), 3);

    const auto raise = [](TestMember &member, const char *window) {
        member.ask(
            "click", {{"window", window}, {"widget", "SharingWidgetTitleBar"}, {"at", QJsonArray{20, 10}}});
    };
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    raise(teacher, "a");
    raise(student, "b");
    ::kill(relay, SIGCONT);
    // From a, b, c each has raised another window without knowing of the other's click. Both rise
    // above "c", and between the two all members must settle on the same order.
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(seenBy(*member), Ids({"c", "a", "b"}));

    raise(teacher, "a"); // though no other has a higher number
    QTRY_COMPARE(seenBy(student), Ids({"c", "b", "a"}));
}

// Of what only one member can show the class.
void ClassroomSyncTest::openingsCrossEachOther()
{
    describeFiles("kvo-pages", "PAGES"); // a page that can be loaded is enough
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    letWrite(teacher, student);
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    for (TestMember *member : {&teacher, &student}) {
        member->ask("openPhone");
        member->ask("openPage", {{"url", m_cloud.address()}});
    }
    ::kill(relay, SIGCONT);
    QTRY_COMPARE(student.ask("phone").toString(), QString("waiting"));
    // The script "1" gives 1 wherever a page runs. No answer means that the student has given up
    // his own page for the teacher's, as he has with the phone.
    QTRY_VERIFY(student.ask("pageScript", {{"window", "browser"}, {"script", "1"}}).isNull());
    QCOMPARE(teacher.ask("phone").toString(), QString("guide"));
    QTRY_COMPARE(teacher.ask("pageScript", {{"window", "browser"}, {"script", "1"}}).toInt(), 1);

    // Who closes what all have closes it for all, though it still loads at him.
    delayPhoto({3000, 0});
    // The teacher comes first, so the answer that takes 3000 ms is meant for him. The student has
    // the picture at once and can already move it.
    for (TestMember *member : {&teacher, &student})
        member->ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(student.ask("imageView", {{"window", "photo"}})["ready"].toBool());
    const QJsonValue area = teacher.window("photo")["area"];
    drag(student, "photo");
    QTRY_VERIFY(teacher.window("photo")["area"] != area);
    teacher.ask("close", {{"window", "photo"}});
    QTRY_VERIFY(student.window("photo").isEmpty());
}

void ClassroomSyncTest::strangeMessagesHarmNobody()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    openTwo(teacher);
    QTRY_COMPARE(windowsOf(student), windowsOf(teacher));

    const auto status = [](int type, const QString &id) {
        StatusWriter writer;
        // Type and second number take 8 bytes and the six numbers 24, so the texts begin at byte
        // 32. If each text ends with a zero byte, as in "huge", a status for "a" has 44 bytes, and
        // left(40) cuts into the last number.
        writer.int32(type).uint32(9);
        for (int i = 0; i < 6; ++i)
            writer.int32(100);
        return writer.text(id).text("x").uint64(1).data();
    };
    // The same layout put together by hand, with 0x7f7f7f7f for each of the six numbers. The
    // length 4 has to be given, or the text would end at its first zero byte.
    const QByteArray huge = StatusWriter().int32(17).uint32(0xffffffff).data() + QByteArray(24, '\x7f');
    // The first of each pair is the window that the message is sent for, the second what it
    // carries: too short, cut off, with huge numbers, of another type, naming another window, or
    // empty.
    const QList<QPair<const char *, QByteArray>> messages = {{"a", "x"}, {"a", status(17, "a").left(40)},
        {"a", huge + QByteArray("a\0a\0", 4) + QByteArray(8, 1)}, {"n", "x"}, {"n", status(999, "n")},
        {"n", status(21, "n")}, {"n", status(17, "other")}, {"", status(17, "")}, {"unknown", {}}};
    // The commands are JSON, which holds no raw bytes, so the data travels as Base64.
    for (const auto &message : messages)
        teacher.ask("sendStatus",
            {{"window", message.first}, {"data", QString::fromLatin1(message.second.toBase64())}});

    teacher.ask("turnTo", {{"window", "b"}, {"page", 1}});
    // Once this page has arrived, the student has been through all the messages sent before it and
    // still follows the class.
    QTRY_COMPARE(pageOf(student, "b"), 1);
    QCOMPARE(windowsOf(student), windowsOf(teacher));
}

void ClassroomSyncTest::cutMemberGetsEverythingBack()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    openTwo(teacher);
    teacher.ask("share", {{"window", "c"}, {"area", QJsonArray{800, 320, 300, 200}}});
    draw(teacher, "b");
    teacher.ask("minimise", {{"window", "c"}});
    QTRY_COMPARE(windowsOf(student), windowsOf(teacher));
    QTRY_VERIFY(student.ask("hasInk", {{"window", "b"}}).toBool());
    const QJsonArray windows = windowsOf(teacher);

    for (TestMember *member : {&student, &teacher}) {
        // Waits until nothing is in flight any more, so that the 0 after the cut tells of the cut
        // alone.
        QTRY_COMPARE(member->ask("flights").toInt(), 0);
        // The mark sits on the window at this member. If it is still there after the cut, the
        // window was kept and not closed and built anew.
        member->ask("mark", {{"window", "a"}});
        member->ask("cut");
        QCOMPARE(member->ask("flights").toInt(), 0); // "c" was minimised before
        QVERIFY(member->ask("isMarked", {{"window", "a"}}).toBool()); // with all that it holds
        QTRY_COMPARE(windowsOf(*member), windows);
        QTRY_COMPARE(seenBy(*member), Ids({"a", "b"}));
        QTRY_VERIFY(member->ask("hasInk", {{"window", "b"}}).toBool());
    }
    // The last to be cut was the teacher. The student, who was connected all the while, must have
    // lost nothing through that.
    QCOMPARE(windowsOf(student), windows);
    QVERIFY(student.ask("hasInk", {{"window", "b"}}).toBool());

    teacher.ask("turnTo", {{"window", "a"}, {"page", 2}});
    QTRY_COMPARE(pageOf(student, "a"), 2);

    // Nor does anything go with a relay that hasn't read it yet.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // This reaches only a relay that stands still and is then killed, so the student can get the
    // ink only if the teacher sends it again to the next one.
    draw(teacher, "a");
    ::kill(relay, SIGKILL);
    for (TestMember *member : {&student, &teacher})
        QTRY_VERIFY(member->ask("hasInk", {{"window", "a"}}).toBool());

    // Nor a window that he has just opened, or opens while all others are out of sight: that lies above them.
    delayPhoto({300});
    ::kill(relayOf(TestMember::room()), SIGSTOP);
    teacher.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    teacher.tell("cut");
    // A fixed time, well above the 300 ms of the picture, in which the teacher stays without a
    // connection. Only then does "new" open.
    QTest::qWait(1000);
    teacher.ask("share", {{"window", "new"}, {"area", QJsonArray{200, 270, 300, 200}}});
    ::kill(relayOf(TestMember::room()), SIGCONT);
    for (TestMember *member : {&student, &teacher})
        QTRY_VERIFY(!member->window("photo").isEmpty() && seenBy(*member).endsWith("new"));
    for (const char *window : {"photo", "new"})
        teacher.ask("close", {{"window", window}});

    // What somebody closes without a connection closes once he has one.
    teacher.ask("closeInOutage", {{"window", "b"}});
    teacher.ask("cut");
    // "c" is still minimised, so only "a" is left in sight.
    for (TestMember *member : {&student, &teacher})
        QTRY_COMPARE(seenBy(*member), Ids({"a"}));

    // What he has to himself meanwhile ends no full screen.
    teacher.ask("fullScreen", {{"on", true}});
    QTRY_VERIFY(student.state("fullScreen").toBool());
    ::kill(relayOf(TestMember::room()), SIGSTOP);
    teacher.tell("cut");
    // While the relay stands still he can't get back, and the windows of the class are out of his
    // sight. "own" is then the only one he sees, and closing it must not pass for the class's last
    // window.
    QTRY_COMPARE(seenBy(teacher), Ids());
    teacher.ask("share", {{"window", "own"}});
    teacher.ask("close", {{"window", "own"}});
    ::kill(relayOf(TestMember::room()), SIGCONT);
    QTRY_COMPARE(seenBy(teacher), Ids({"a"}));
    teacher.ask("turnTo", {{"window", "a"}, {"page", 4}});
    QTRY_COMPARE(pageOf(student, "a"), 4); // after all that he has said before
    QVERIFY(student.state("fullScreen").toBool() && teacher.state("fullScreen").toBool());
}

void ClassroomSyncTest::classGoesOnWithoutItsRelay()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("authorize", {{"user", double(student.userId())}});
    openTwo(teacher);
    teacher.ask("turnTo", {{"window", "a"}, {"page", 3}});
    draw(teacher, "b");
    teacher.ask("fullScreen", {{"on", true}});
    QTRY_COMPARE(seenBy(student), Ids({"b"}));
    const QJsonArray windows = windowsOf(teacher);

    for (TestMember *member : {&teacher, &student})
        member->ask("mark", {{"window", "a"}});
    // Makes sure that the signal has hit a process. Otherwise the rest could pass without any
    // outage.
    QCOMPARE(::kill(relayOf(TestMember::room()), SIGKILL), 0);
    for (TestMember *member : {&teacher, &student}) {
        // The toast comes first because it shows that the member has been through the outage; the
        // checks after it then speak of the new connection.
        QTRY_COMPARE(member->ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
            QString("You are connected to the class again."));
        QVERIFY(member->ask("isMarked", {{"window", "a"}}).toBool());
        QTRY_COMPARE(windowsOf(*member), windows);
        QTRY_COMPARE(seenBy(*member), Ids({"b"}));
        QCOMPARE(pageOf(*member, "a"), 3);
        QTRY_VERIFY(member->ask("hasInk", {{"window", "b"}}).toBool());
        QTRY_COMPARE(member->state("members").toArray().size(), 2);
    }
    student.ask("turnTo", {{"window", "a"}, {"page", 1}}); // still authorised
    QTRY_COMPARE(pageOf(teacher, "a"), 1);
}

// This process opens no windows itself, so it needs no GUI application. The moc file is included
// below because the class with Q_OBJECT is declared in this source file.
QTEST_GUILESS_MAIN(ClassroomSyncTest)
#include "tst_classroomsync.moc"
