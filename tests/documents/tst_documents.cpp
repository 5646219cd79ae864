/*
 * Lets one to three members of a class open a document and checks that page, place, drawings and
 * window state reach the others, also when a connection, the relay or the cloud fails. Members are
 * worked through named commands with JSON arguments, which Reader wraps for the document. What one
 * member does arrives at the others later, so the tests poll with the QTRY macros; a fixed wait
 * stands where there is nothing to poll for, such as where something must not happen.
 * initTestCase() joins the shared cloud to the sample folder, while tests that rewrite the file on
 * disk or stop the cloud bring their own.
 */
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <pdf/documents.h>

#include <KvoBase/wholefile.h>

#include <QTemporaryDir>
#include <QTest>
#include <QUrl>

#include <atomic>
#include <csignal>
#include <memory>

namespace {

// Pages are counted from 0, and classReadsTogether goes to page 5, so the sample folder's copy
// needs six pages or more. Other tests write short versions of their own under this name.
const QString Document = QStringLiteral("The water cycle.pdf");
constexpr int Near = 6; // page units: less than a line of text

// A document in the hands of one member.
class Reader
{
public:
    // Keeps only a reference, so the member must live longer. A test that replaces a member has to
    // make a new Reader, which is why some are made on the spot.
    explicit Reader(TestMember &member)
        : m_member(member)
    { }

    // Does not wait until the document can be read; poll isReady() before scrolling or drawing.
    void open(bool extended = false) { m_member.ask("open", {{"file", Document}, {"extended", extended}}); }
    bool isReady() { return !id().isEmpty() && describe().value("ready").toBool(); }
    // Takes the member's first window, so it fits only while the document is that one. With no
    // window, the empty array yields an undefined value, and that an empty string.
    QString id() { return m_member.ask("windows").toArray().first().toObject().value("id").toString(); }
    int page() { return place(0); }
    int pageCount() { return describe().value("pages").toInt(); }
    // On the same page, 100 and 106 are the same place, 100 and 107 are not. Each place() asks the
    // member anew, so the values may stem from different moments during a scroll; callers poll
    // where something is still moving.
    bool isAt(Reader &other) { return place(0) == other.place(0) && qAbs(place(1) - other.place(1)) <= Near; }
    bool isBoardEmpty() { return describe().value("boardEmpty").toBool(); }

    void click(const char *widget) { m_member.ask("click", {{"window", id()}, {"widget", widget}}); }
    void press(const char *key) { m_member.ask("documentKey", {{"window", id()}, {"key", key}}); }
    void scrollTo(int value) { m_member.ask("scrollDocument", {{"window", id()}, {"value", value}}); }
    void draw()
    {
        m_member.ask("click", {{"widget", "penButton"}});
        m_member.ask("drag",
            {{"window", id()}, {"widget", "scrollArea"},
                {"path", QJsonArray{QJsonArray{60, 60}, QJsonArray{120, 90}, QJsonArray{180, 60}}}});
        // The pen is put down again, so that later clicks and drags do not draw.
        m_member.ask("click", {{"widget", "pointerButton"}});
    }

private:
    QJsonObject describe() { return m_member.ask("document", {{"window", id()}}).toObject(); }
    // A missing place reads as 0, the same as the first page, so page 0 says something only once
    // isReady() holds.
    int place(int part) { return describe().value("place").toArray().at(part).toInt(); }

    TestMember &m_member;
};

// The teacher opens the document, on which the student may write, too.
void openForBoth(TestMember &teacher, TestMember &student)
{
    Reader(teacher).open();
    QTRY_VERIFY(Reader(teacher).isReady() && Reader(student).isReady());
    letWrite(teacher, student);
}

} // namespace

class TestDocuments : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void classReadsTogether();
    void comesOnceTheCloudIsBack();
    void studentReadsAlone();
    void whoHasWrittenOnLeadsTheClass();
    void noBlankOfATextTurnsSlides();
    void textGoesOnAfterALostLine();
    void placeIsTheClassesAfterALostLine();
    void opensAsAPackageHoldsIt();
    void tellsWhoOpensItAgainThatItHasChanged();
    void whoComesBackReadsTheNewVersion_data();
    void whoComesBackReadsTheNewVersion();
    void asksBeforeWritingIsLost_data();
    void asksBeforeWritingIsLost();
    void extendedScreenFollows();
    void extendedScreenSurvivesALostLine();
    void assistantLeadsTheExtendedScreenAlone();
    void smallWindowKeepsItsFrame();
    void badPlacesMoveNobody();
    void openerComesBackToTheClassesView();
    void indigestibleDocumentStopsNobody();

private:
    // Stays up for the whole run. The two tests that give it another answer for the document's
    // path are declared last, and QtTest keeps the order of declaration, so whatever stays of
    // those answers cannot meet a test of the sample.
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestDocuments::initTestCase()
{
    m_cloud.setHandler(m_folder);
}

void TestDocuments::classReadsTogether()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());

    teacher.scrollTo(900);
    QTRY_COMPARE(teacher.page(), 1);
    QTRY_VERIFY(student.isAt(teacher));

    teacher.draw();
    QVERIFY(!teacher.isBoardEmpty());
    QTRY_VERIFY(!student.isBoardEmpty());

    // Joins after the scrolling and drawing, so both must come to this member from the state of
    // the class and not from messages heard as they were sent.
    TestMember lateMember(2, m_cloud);
    Reader late(lateMember);
    QTRY_VERIFY(late.isReady());
    QTRY_VERIFY(late.isAt(teacher));
    QTRY_VERIFY(!late.isBoardEmpty());
    QVERIFY(student.isAt(teacher)); // nobody was pulled along

    teacherMember.ask("keyboard", {{"text", " "}}); // he has put the pen down, and reads on
    QTRY_COMPARE(teacher.page(), 2);
    teacher.click("btn_nextPage_2");
    QTRY_COMPARE(teacher.page(), 3);
    QTRY_VERIFY(student.isAt(teacher) && late.isAt(teacher));

    // The list of its pages opens over the document in full screen too.
    teacherMember.ask("fullScreen", {{"on", true}});
    teacher.click("label_page_2");
    // Rows are 28 pixels high, so y = 5 * 28 + 10 = 150 lies in the sixth row, from 140 to 167,
    // which is page 5.
    teacherMember.ask(
        "click", {{"window", teacher.id()}, {"widget", "pageList"}, {"at", QJsonArray{40, 5 * 28 + 10}}});
    QTRY_COMPARE(teacher.page(), 5);
    teacherMember.takePicture("documents");

    // Another page may come while it is open.
    teacher.click("label_page_2");
    // Turns back to page 4 with the list open. The same click on the sixth row must still find the
    // list and lead to page 5 again.
    teacher.press("Left");
    QTRY_COMPARE(teacher.page(), 4);
    teacherMember.ask(
        "click", {{"window", teacher.id()}, {"widget", "pageList"}, {"at", QJsonArray{40, 5 * 28 + 10}}});
    QTRY_COMPARE(teacher.page(), 5);
}

void TestDocuments::comesOnceTheCloudIsBack()
{
    auto cloud = std::make_unique<CloudServer>();
    cloud->setHandler(m_folder);
    TestMember teacherMember(0, *cloud);
    Reader teacher(teacherMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady());
    // Read while the server exists; the new one must listen on the same port, because the members
    // go on using the address that they started with.
    const quint16 port = quint16(QUrl(cloud->address()).port());
    TestMember studentMember(1, *cloud);
    cloud.reset();
    Reader student(studentMember);
    QTRY_VERIFY(!student.id().isEmpty());
    // Polling cannot show that something does not happen, so the document gets a second in which
    // it must not become ready.
    QTest::qWait(1000);
    QVERIFY(!student.isReady());
    cloud = std::make_unique<CloudServer>(port);
    cloud->setHandler(m_folder);
    QTRY_VERIFY(student.isReady());
}

// Her view was back at her text, where the class had turned the page.
void TestDocuments::whoHasWrittenOnLeadsTheClass()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    openForBoth(teacherMember, studentMember);
    QVERIFY(studentMember.ask("activate").toBool());
    studentMember.ask("writeOnBoard", {{"window", student.id()}, {"text", "Rain"}});
    // Each page is awaited on her side, so her view has surely left page 0, where her text stands,
    // before she types on.
    for (const int page : {1, 2}) {
        teacher.click("btn_nextPage_2");
        QTRY_COMPARE(student.page(), page);
    }
    studentMember.ask("keyboard", {{"text", "s"}});
    QTRY_COMPARE(student.page(), 0);
    QCOMPARE(teacher.page(), 2);

    student.click("btn_nextPage_2");
    // From the teacher's page 2 the button would lead to 3. It counts from her own page 0 instead
    // and takes the teacher back to 1.
    QTRY_COMPARE(teacher.page(), 1);
    QTest::qWait(500); // the board tells a little later that the text has ended
    QCOMPARE(student.page(), 1);
    QVERIFY(teacher.isAt(student));
}

// Which the teacher shows in full screen while a student writes on a document, and then beside it.
void TestDocuments::noBlankOfATextTurnsSlides()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    openForBoth(teacherMember, studentMember);
    const QString document = teacher.id();
    teacherMember.ask("open", {{"file", "Volcanoes.pptx"}});
    QString slides;
    // The deck's id is not known beforehand, so the slides are whichever window of hers is not the
    // document.
    const auto findSlides = [&] {
        for (const QJsonValue &window : studentMember.ask("windows").toArray()) {
            if (window["id"] != document)
                slides = window["id"].toString();
        }
        return !slides.isEmpty() && studentMember.ask("deck", {{"window", slides}})["ready"].toBool();
    };
    QTRY_VERIFY(findSlides());
    QVERIFY(studentMember.ask("activate").toBool());
    // In each round a text is begun on the document, a blank is typed while the slides fill the
    // screen and another after they have gone back. The text lies at another place each time.
    for (const int place : {40, 90, 140}) { // in her small window
        teacherMember.ask("restore", {{"window", document}});
        studentMember.ask("pen", {{"on", false}});
        studentMember.ask("writeOnBoard", {{"window", document}, {"text", "I"}, {"at", place}});
        studentMember.ask("keyboard", {{"text", "t"}});
        teacherMember.ask("restore", {{"window", slides}});
        teacherMember.ask("fullScreen", {{"on", true}});
        QTRY_VERIFY(studentMember.state("fullScreen").toBool());
        // Only in the last round, so the text is tried both with and without a rest before the
        // blank.
        if (place == 140)
            QTest::qWait(1200); // a pause to think
        studentMember.ask("keyboard", {{"text", " r"}});
        teacherMember.ask("fullScreen", {{"on", false}});
        QTRY_VERIFY(!studentMember.state("fullScreen").toBool());
        QTest::qWait(500);
        studentMember.ask("keyboard", {{"text", " rains"}});
    }
    QTest::qWait(500); // slides turn a little later
    // A blank that reached the slides would turn them on, as it does with the document in
    // classReadsTogether. Page 1 is the one that they began on.
    QCOMPARE(studentMember.ask("deck", {{"window", slides}})["page"].toInt(), 1);
}

void TestDocuments::studentReadsAlone()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());

    // Releases the class. The student's buttons are enabled only once that has reached him, so
    // this is polled before he turns pages.
    teacher.click("syncScrollCheckout_2");
    const auto mayUse = [&](const char *button) {
        return studentMember
            .ask("read", {{"window", student.id()}, {"widget", button}, {"property", "enabled"}})
            .toBool();
    };
    QTRY_VERIFY(mayUse("btn_nextPage_2"));
    student.click("btn_nextPage_2");
    QTRY_COMPARE(student.page(), 1);
    student.press("Right");
    QTRY_COMPARE(student.page(), 2);
    QCOMPARE(teacher.page(), 0);

    // Scrolled while the student reads elsewhere, so that the call back has to move him.
    teacher.scrollTo(2000);
    teacher.click("syncScrollCheckout_2"); // back to the class
    QTRY_VERIFY(!mayUse("btn_nextPage_2"));
    QTRY_VERIFY(student.isAt(teacher));
    // Now the key must have no effect, and finger and wheel below bring up a tip that says why.
    student.press("Home");
    QVERIFY(student.isAt(teacher));
    for (const char *way : {"scrollByFinger", "turnWheel"})
        QCOMPARE(studentMember.ask(way, {{"window", student.id()}}).toString(),
            QString("You read together with the class now. The teacher can let you read on by yourself."));

    QVERIFY(!mayUse("toolButtonFitPage"));
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(mayUse("toolButtonFitPage"));

    // Who calls the class back calls it to his page, also when another one has moved the window meanwhile.
    const int page = teacher.page();
    // The class is released, the student goes to the first page and moves the window. The last
    // word about the window is then his, yet calling the class back must not bring the teacher to
    // the student's page.
    teacher.click("syncScrollCheckout_2");
    student.press("Home");
    const auto placeAtTeacher = [&] { return teacherMember.window(teacher.id()).value("geometry"); };
    const QJsonValue before = placeAtTeacher();
    studentMember.ask("drag",
        {{"window", student.id()},
            {"path", QJsonArray{QJsonArray{150, 20}, QJsonArray{160, 30}, QJsonArray{190, 40}}}});
    QTRY_VERIFY(placeAtTeacher() != before);
    teacher.click("syncScrollCheckout_2");
    QTRY_VERIFY(student.page() == page && student.isAt(teacher));

    // He may lose his right before the class has heard where he scrolled.
    student.scrollTo(0);
    // Follows the scrolling at once, without waiting for it to reach the teacher. The student's
    // own place must be given up for the class's.
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", false}});
    QTRY_VERIFY(!mayUse("toolButtonFitPage"));
    QTRY_VERIFY(student.isAt(teacher));
}

// Nobody has ended it yet.
void TestDocuments::textGoesOnAfterALostLine()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    openForBoth(teacherMember, studentMember);
    const QJsonObject board{{"window", teacher.id()}};
    const pid_t relay = relayOf(TestMember::room());
    for (const bool fullScreen : {false, true}) {
        teacherMember.ask("fullScreen", {{"on", fullScreen}});
        for (TestMember *writer : {&teacherMember, &studentMember}) {
            Reader &other = writer == &teacherMember ? student : teacher;
            ::kill(relay, SIGSTOP); // else all read each letter at once
            writer->ask("writeOnBoard", {{"window", teacher.id()}, {"text", "Rain"}});
            // The relay stands still, so the text has reached nobody when the connection is cut;
            // the other board must still be empty.
            writer->tell("cut");
            QVERIFY(other.isBoardEmpty());
            ::kill(relay, SIGCONT);
            // Ending the text has to bring it to the other member over the new connection.
            writer->ask("endText");
            QTRY_VERIFY(!student.isBoardEmpty() && !teacher.isBoardEmpty());
            writer->ask("clearBoard", board);
            QTRY_VERIFY(other.isBoardEmpty());
        }
    }
}

// Also where nobody has turned a page yet.
void TestDocuments::placeIsTheClassesAfterALostLine()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    teacherMember.tell("cut");
    teacher.scrollTo(900); // as his hand goes on a moment longer
    QVERIFY(!teacher.isAt(student));
    ::kill(relay, SIGCONT);
    QTRY_VERIFY(teacher.isAt(student));
}

void TestDocuments::opensAsAPackageHoldsIt()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.scrollTo(2000);
    QTRY_VERIFY(student.page() > 1 && student.isAt(teacher));
    const int page = teacher.page();
    const QString id = teacher.id();
    // Minimised before the package is taken, so that this state must be in it as well as the page.
    teacherMember.ask("minimise", {{"window", id}});
    const QJsonValue package = teacherMember.ask("package");

    // The document has to be gone for everybody, or opening it would only bring the old window
    // back with its page.
    teacherMember.ask("close", {{"window", id}});
    QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty());
    teacherMember.ask("keepPackage", {{"items", package}});
    teacher.open();
    for (Reader *reader : {&teacher, &student}) {
        QTRY_VERIFY(reader->isReady());
        QTRY_COMPARE(reader->page(), page);
    }
    // The id from before still fits, as the document gets the same one when it is opened again.
    for (TestMember *member : {&teacherMember, &studentMember})
        QTRY_VERIFY(member->window(id)["minimized"].toBool());
}

void TestDocuments::tellsWhoOpensItAgainThatItHasChanged()
{
    const QTemporaryDir disk;
    const QString path = disk.filePath(Document);
    QVERIFY(WholeFile::write(path, TestDocument{{{300, 400}}}.toPdf()));
    CloudServer cloud;
    const CoursewareFolder folder(disk.path());
    cloud.setHandler(folder);
    TestMember member(0, cloud);
    // Opening a file that is open already brings its window back; being minimised beforehand makes
    // that visible to the test.
    const auto openAgain = [&member] {
        const QString window = member.ask("windows").toArray().first()["id"].toString();
        member.ask("minimise", {{"window", window}});
        Reader(member).open();
        QTRY_VERIFY(!member.window(window)["minimized"].toBool());
    };
    const auto notice = [&member] {
        return member.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString();
    };
    Reader reader(member);
    reader.open();
    QTRY_VERIFY(reader.isReady());
    openAgain();
    QCOMPARE(notice(), QString());

    // Rewritten with two pages while the window is open with one. Opening it again brings a
    // notice, and after closing and opening the count is 2.
    QVERIFY(WholeFile::write(path, TestDocument{{{300, 400}, {300, 400}}}.toPdf()));
    openAgain();
    QTRY_VERIFY(notice().contains("has changed since it was opened"));
    member.ask("close", {{"window", reader.id()}});
    QTRY_VERIFY(reader.id().isEmpty());
    reader.open();
    QTRY_VERIFY(reader.isReady());
    QCOMPARE(reader.pageCount(), 2);
}

void TestDocuments::whoComesBackReadsTheNewVersion_data()
{
    QTest::addColumn<bool>("isTurned");
    QTest::newRow("at its first page") << false; // a longer one than before
    QTest::newRow("where the class has gone on") << true;
}

// It was closed and opened again while his computer slept.
void TestDocuments::whoComesBackReadsTheNewVersion()
{
    QFETCH(bool, isTurned);
    const QTemporaryDir disk;
    const QString path = disk.filePath(Document);
    QVERIFY(WholeFile::write(path, TestDocument{{{300, 400}}}.toPdf()));
    CloudServer cloud;
    const CoursewareFolder folder(disk.path());
    std::atomic<bool> isBusy = false; // just as he comes back
    cloud.setHandler([&](const CloudRequest &request) {
        // Refuses a single PDF request: exchange() reads the flag and clears it in one step, and
        // the path is tested first, so that other requests do not use the refusal up. The answer
        // 503 stands for a server that cannot serve for a while.
        const bool isRefused = request.path.endsWith(QLatin1String(".pdf")) && isBusy.exchange(false);
        return isRefused ? CloudAnswer::refused(503) : folder.answer(request);
    });
    TestMember teacherMember(0, cloud), studentMember(1, cloud);
    Reader teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());

    // Asleep first, so he cannot join the new relay until he is woken. relayOf() gives 0 while
    // there is none.
    studentMember.suspend(true);
    ::kill(relayOf(TestMember::room()), SIGKILL); // he hears nothing more of it
    QTRY_VERIFY(relayOf(TestMember::room()) != 0);
    teacherMember.ask("close", {{"window", teacher.id()}});
    QTRY_VERIFY(teacher.id().isEmpty());
    QVERIFY(WholeFile::write(path, TestDocument{{{300, 600}, {300, 400}, {300, 400}}}.toPdf()));
    teacher.open();
    QTRY_VERIFY(teacher.isReady());
    if (isTurned) {
        teacher.scrollTo(1200);
        QTRY_COMPARE(teacher.page(), 1);
        QTest::qWait(500); // the class hears it
    }
    // Set before he wakes, so that his first request for the file is the one refused and he has to
    // ask again.
    isBusy = true;
    studentMember.suspend(false);
    QTRY_COMPARE(student.pageCount(), 3);
    QTRY_VERIFY(student.isAt(teacher));
}

void TestDocuments::asksBeforeWritingIsLost_data()
{
    QTest::addColumn<bool>("isExtended");
    QTest::newRow("window") << false;
    QTest::newRow("extended screen") << true;
}

void TestDocuments::asksBeforeWritingIsLost()
{
    QFETCH(bool, isExtended);
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    const auto pressClose = [&] {
        // tell() and not ask(), as the click may open a dialog that the test itself answers
        // afterwards.
        teacherMember.tell("click", {{"widget", isExtended ? "closeButton" : "SharingWidgetClose"}});
    };
    teacher.open(isExtended);
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw();
    QTRY_VERIFY(!student.isBoardEmpty());

    // "No" must leave window and writing, which the next round's first check shows; "Yes" closes
    // the document for both.
    for (const char *answer : {"No", "Yes"}) {
        QVERIFY(!student.isBoardEmpty());
        pressClose();
        QTRY_VERIFY(teacherMember.ask("dialog").isObject());
        teacherMember.takePicture("writing is lost");
        teacherMember.ask("press", {{"button", answer}});
        QTRY_VERIFY(teacherMember.ask("dialog").isNull());
    }
    QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty());

    // Opened again without any writing, it has to close with no question, for nobody answers a
    // dialog here.
    teacher.open(isExtended);
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QVERIFY(student.isBoardEmpty());
    pressClose();
    QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty());
}

void TestDocuments::extendedScreenFollows()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    teacher.open(true);
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QVERIFY(studentMember.window(student.id()).value("extended").toBool());

    teacher.scrollTo(2000);
    QTRY_VERIFY(teacher.page() > 0);
    QTRY_VERIFY(student.isAt(teacher));
    studentMember.takePicture("extended follows");

    const auto letReadFreely = [&](bool free) {
        teacherMember.ask("extendedDocument", {{"window", teacher.id()}, {"freeRead", free}});
    };
    const QJsonObject pageSwitch{{"window", student.id()}, {"widget", "pageSwitch"}, {"property", "visible"}};
    letReadFreely(true);
    QTRY_VERIFY(studentMember.ask("read", pageSwitch).toBool());
    studentMember.takePicture("extended free");
    student.scrollTo(0);
    QTRY_COMPARE(student.page(), 0);
    // He has gone to page 0 by himself, so being at the teacher's place again shows that he was
    // fetched back.
    letReadFreely(false);
    QTRY_VERIFY(student.isAt(teacher) && !studentMember.ask("read", pageSwitch).toBool());
}

void TestDocuments::extendedScreenSurvivesALostLine()
{
    // A pointer, because the teacher is killed and started anew below. isLed() makes its Reader on
    // each call for the same reason.
    auto teacher = std::make_unique<TestMember>(0, m_cloud);
    TestMember studentMember(1, m_cloud);
    Reader student(studentMember);
    const auto isLed = [&] {
        Reader leader(*teacher);
        return leader.isReady() && student.isReady() && student.isAt(leader);
    };
    Reader(*teacher).open(true);
    QTRY_VERIFY(isLed());
    Reader(*teacher).scrollTo(2000);
    Reader(*teacher).draw();
    QTRY_VERIFY(student.page() > 0 && isLed());
    const int page = student.page();
    // The mark is set on this very window, so a window that was closed and opened anew in between
    // would be without it.
    const QJsonObject window{{"window", student.id()}, {"property", "marked"}};
    studentMember.ask("mark", window);

    const QJsonObject button{{"widget", "free-readButton"}, {"property", "checked"}};
    teacher->ask("click", button);
    // Cut just after free reading was switched on, so the class may not have heard of it. The
    // button keeps its state, and switching it off has to lead the student again.
    teacher->ask("cut");
    QVERIFY(teacher->ask("read", button).toBool());
    teacher->ask("click", button);
    QTRY_VERIFY(isLed());
    QCOMPARE(Reader(*teacher).page(), page);
    QTRY_VERIFY(!Reader(*teacher).isBoardEmpty());

    teacher->kill();
    teacher = std::make_unique<TestMember>(0, m_cloud);
    QTRY_VERIFY(isLed());
    QCOMPARE(Reader(*teacher).page(), page);
    QVERIFY(studentMember.ask("read", window).toBool()); // it has never closed
    teacher->takePicture("extendedAgain");
    QVERIFY(!student.isBoardEmpty());

    Reader(*teacher).scrollTo(0);
    QTRY_VERIFY(student.page() == 0 && isLed());

    // Closed, and the relay ends before it has read that.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // Both windows must go all the same, so the closing has to be told anew to the relay that
    // comes next.
    teacher->tell("click", {{"widget", "closeButton"}});
    QTRY_VERIFY(teacher->ask("dialog").isObject());
    teacher->ask("press", {{"button", "Yes"}});
    ::kill(relay, SIGKILL);
    for (TestMember *member : {&studentMember, teacher.get()})
        QTRY_COMPARE(member->ask("windows").toArray().size(), 0);
}

// Nobody else could turn or close what the teacher has left there.
void TestDocuments::assistantLeadsTheExtendedScreenAlone()
{
    TestMember teacherMember(0, m_cloud), assistantMember(2, m_cloud, {"--assistant"}),
        studentMember(1, m_cloud);
    Reader teacher(teacherMember), assistant(assistantMember), student(studentMember);
    const auto mayClose = [](TestMember &member) {
        return member.ask("read", {{"widget", "closeButton"}, {"property", "visible"}}).toBool();
    };
    teacher.open(true);
    QTRY_VERIFY(assistant.isReady() && student.isReady());
    QVERIFY(!mayClose(assistantMember));

    teacherMember.ask("leave");
    QTRY_VERIFY(mayClose(assistantMember) && assistant.isReady());
    assistant.scrollTo(2000);
    QTRY_VERIFY(assistant.page() > 0 && student.isAt(assistant));
    assistant.draw();
    QTRY_VERIFY(!student.isBoardEmpty());

    // He comes back to where the assistant has led the class, and closing is no longer open to the
    // assistant.
    teacherMember.ask("join");
    QTRY_VERIFY(teacher.isReady() && teacher.isAt(student) && !mayClose(assistantMember));
    teacher.scrollTo(0);
    QTRY_VERIFY(
        student.page() == 0 && student.isAt(teacher) && assistant.isReady() && assistant.isAt(teacher));

    teacherMember.ask("leave");
    QTRY_VERIFY(mayClose(assistantMember) && assistant.isReady());
    assistantMember.tell("click", {{"widget", "closeButton"}});
    QTRY_VERIFY(!assistantMember.ask("dialog").isNull()); // it was drawn on
    assistantMember.tell("press", {{"button", "Yes"}});
    QTRY_VERIFY(student.id().isEmpty() && assistant.id().isEmpty());
}

void TestDocuments::smallWindowKeepsItsFrame()
{
    TestMember teacherMember(0, m_cloud);
    Reader teacher(teacherMember);
    teacherMember.ask("electronic");
    teacherMember.ask("resize", {{"width", 900}, {"height", 700}});
    teacher.open();
    QTRY_VERIFY(teacher.isReady());

    const QJsonArray place = teacherMember.window(teacher.id()).value("geometry").toArray();
    // The array holds x, y, width and height. A window of 800 by 600 is thus taken at (788, 586),
    // just inside its lower right corner.
    const QPoint corner(place[2].toInt() - 12, place[3].toInt() - 14);
    teacherMember.ask("drag",
        {{"window", teacher.id()},
            {"path",
                QJsonArray{QJsonArray{corner.x(), corner.y()}, QJsonArray{corner.x() - 40, corner.y() - 40},
                    QJsonArray{100, 100}}}});
    QTRY_VERIFY(teacherMember.window(teacher.id()).value("geometry").toArray()[2].toInt() < place[2].toInt());

    // Where there is room for two of three, the page buttons stay.
    const auto isVisible = [&](const char *widget) {
        return teacherMember
            .ask("read", {{"window", teacher.id()}, {"widget", widget}, {"property", "visible"}})
            .toBool();
    };
    QVERIFY(isVisible("label_page"));
    teacherMember.ask("resize", {{"width", 600}, {"height", 500}});
    QTRY_VERIFY(!isVisible("label_page"));
    QVERIFY(isVisible("btn_prevPage") && isVisible("btn_nextPage"));
    teacher.click("toolButtonClose");
    QTRY_COMPARE(teacherMember.ask("windows").toArray().size(), 0);
}

// Other members may be of another version, or hostile.
void TestDocuments::badPlacesMoveNobody()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Reader teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.scrollTo(900);
    QTRY_VERIFY(student.page() == 1 && student.isAt(teacher));

    for (const int page : {9999, -7})
        teacherMember.ask("sendPlace", {{"window", teacher.id()}, {"page", page}});
    // The messages keep their order, so page 3 shows that the student has got over the two bad
    // ones and still listens.
    teacherMember.ask("sendPlace", {{"window", teacher.id()}, {"page", 3}}); // arrives after them
    QTRY_COMPARE(student.page(), 3);
}

// Not to the one that he has chosen last himself.
void TestDocuments::openerComesBackToTheClassesView()
{
    CloudAnswer answer;
    answer.body = TestDocument{QVector<QSize>(3, QSize(300, 400))}.toPdf();
    m_cloud.setAnswers("courseware/" + Document, {answer});
    const QTemporaryDir folder;
    const auto join = [&] { // with settings of his own, as on another computer
        // The member takes over the environment when it starts, so the variable is set only for
        // that moment and the assistant keeps the usual settings. Both starts use the same folder,
        // so the second finds what the first has stored.
        qputenv("QUARNEL_SETTINGS", QFile::encodeName(folder.filePath("settings.ini")));
        auto member = std::make_unique<TestMember>(0, m_cloud);
        qunsetenv("QUARNEL_SETTINGS");
        return member;
    };
    std::unique_ptr<TestMember> teacher = join();
    TestMember assistantMember(1, m_cloud, {"--assistant"});
    Reader assistant(assistantMember);
    const auto showsWholePage = [&](TestMember &member) {
        return member
            .ask("read",
                {{"window", assistant.id()}, {"widget", "toolButtonFitPage"}, {"property", "checked"}})
            .toBool();
    };
    Reader(*teacher).open();
    QTRY_VERIFY(Reader(*teacher).isReady() && assistant.isReady());
    Reader(*teacher).click("toolButtonFitPage");
    QTRY_VERIFY(showsWholePage(assistantMember));
    // From here on the teacher's own last choice is the whole page, while the class's view is not.
    assistant.click("toolButtonFitPage");
    QTRY_VERIFY(!showsWholePage(*teacher));

    teacher->kill();
    teacher = join();
    QTRY_VERIFY(Reader(*teacher).isReady());
    // Gives a late change from his settings the time to appear, on his side or the assistant's.
    QTest::qWait(300);
    QVERIFY(!showsWholePage(*teacher) && !showsWholePage(assistantMember));
}

// Qt PDF would read it for ever.
void TestDocuments::indigestibleDocumentStopsNobody()
{
    TestDocument endless{{{300, 400}}};
    endless.endlessPageTree = true;
    CloudAnswer answer;
    answer.body = endless.toPdf();
    m_cloud.setAnswers("courseware/" + Document, {answer});

    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    // Opened in a window and on the extended screen, which makes two windows for each member.
    Reader(teacherMember).open();
    teacherMember.ask("open", {{"file", Document}, {"extended", true}});
    const auto count = [](TestMember &member) { return member.ask("windows").toArray().size(); };
    QTRY_VERIFY(count(teacherMember) == 2 && count(studentMember) == 2);
    teacherMember.ask("share", {{"window", "lesson"}}); // the class goes on
    QTRY_COMPARE(count(studentMember), 3);

    // The windows say why, and close for everybody.
    QTRY_COMPARE_WITH_TIMEOUT(count(teacherMember), 1, 60000);
    // What is left is the shared lesson. The wait before this is up to 60 seconds in place of the
    // usual five.
    QTRY_COMPARE(count(studentMember), 1);
    for (TestMember *member : {&teacherMember, &studentMember})
        QTRY_COMPARE(member->state("extendedPages").toInt(), 0);
}

QTEST_MAIN(TestDocuments)
#include "tst_documents.moc"
