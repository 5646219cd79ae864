/*
 * Puts several members into one class and checks that a board reads and looks the same for all of
 * them, whatever is drawn, written, cleared, opened or cut off meanwhile. A member is steered by
 * named commands with JSON arguments: ask() waits for the answer, tell() serves where two should
 * work at once or a menu stays open. What others did arrives later and is awaited with QTRY, while
 * a member's own doing can be checked at once. To let events cross, tests stop the relay process
 * with SIGSTOP and let it go on with SIGCONT.
 */
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>
#include <KvoPainter/edbfile.h>

#include <QFile>
#include <QImage>
#include <QJsonDocument>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include <algorithm>
#include <atomic>
#include <csignal>

// What everybody draws on the board of a window, and on the class's own.
class TestSharedBoard : public QObject
{
    Q_OBJECT

private slots:
    void growsWhileItIsDrawn();
    void endsTheSameForAll_data();
    void endsTheSameForAll();
    void twoEndOneTextAtOnce();
    void twoFillTheClassBoardAtOnce();
    void writerGoesOnInWhatOthersHaveCorrected();
    void studentsLeaveMarks_data();
    void studentsLeaveMarks();
    void isClearedUnderThePen();
    void staysInTouchWhenOpenedAgain();
    void fileBecomesTheLesson();
    void whoWritesHearsWhoClosesTheBoard();
    void leavesOtherPagesAlone();
    void comesBackToWhatShows();
    void fullBoardShowsWhatHangsThere();
    void drawingsStayWithTheirFile();
    void rubbedOutLessonComesBack();
    void penDrawsAfterAQuestion();
    void removedPictureComesBack_data();
    void removedPictureComesBack();
    void showsWhatWasOpenedToWhoComesLate();
    void textGoesOnAfterALostLine();
    void textGoesOnWhenItsWindowIsBack();
    void textsGoOnAfterEachFullScreen();
    void penForAWindowIsNotForTheBoardBehind_data();
    void penForAWindowIsNotForTheBoardBehind();

private:
    // Lives as long as all tests, and a handler stays until another is set. A handler that refers
    // to variables of a test has to be replaced before they go.
    CloudServer m_cloud;
};

static const QJsonObject Window{{"window", "page"}};

// Takes a copy, so the caller's arguments stay as they are. Used for commands that are meant for
// the window "page" and not for the class board behind it.
static QJsonObject with(QJsonObject arguments)
{
    arguments.insert("window", "page");
    return arguments;
}

// The picture travels as base64 text within JSON. Bringing it into one format lets lookAlike()
// compare plain bytes.
static QImage picture(TestMember &member, const QJsonObject &board = Window)
{
    const QByteArray file = member.ask("boardPicture", board).toString().toLatin1();
    return QImage::fromData(QByteArray::fromBase64(file))
        .convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

// A pixel at the edge of a line may differ by a shade between a board that grew and one painted at once.
static bool lookAlike(const QImage &one, const QImage &other)
{
    // Applies to each color channel by itself: 200 and 137 are near enough, 200 and 136 are not.
    constexpr int Shade = 64;
    const auto isNear = [](uchar a, uchar b) { return qAbs(a - b) < Shade; };
    // The size is compared first, or the second image could be read beyond its end. Both come from
    // picture() and so have the same format and the same length of row.
    return one.size() == other.size()
        && std::equal(one.constBits(), one.constBits() + one.sizeInBytes(), other.constBits(), isNear);
}

void TestSharedBoard::growsWhileItIsDrawn()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    letWrite(teacher, anna);
    letWrite(teacher, ben);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());
    // Kept to prove later that something has been drawn at all, since two empty boards look alike
    // too.
    const QImage blank = picture(ben);

    // Draws without lifting the pen. The others have to see the line already now, not when it is
    // finished.
    anna.ask("holdPen", Window);
    const QImage line = picture(anna);
    QVERIFY(!lookAlike(line, blank));
    QTRY_VERIFY(lookAlike(picture(ben), line));

    // His line may break meanwhile.
    const auto draw = [&](bool isCut) {
        // Clears the board, draws one line and returns what the teacher sees. If isCut is set, his
        // connection breaks while the pen is still down.
        teacher.ask("clearBoard", Window);
        teacher.ask("holdPen", Window);
        if (isCut)
            teacher.ask("cut");
        teacher.ask("liftPen", Window);
        return picture(teacher);
    };
    // The same line without a break is the measure for the one drawn next.
    const QImage whole = draw(false);
    draw(true);
    QTRY_VERIFY(lookAlike(picture(teacher), whole));
    // That ben's board isn't blank has to be asked as well, for if the broken line had reached
    // nobody, his board and anna's would still be alike.
    QTRY_VERIFY(!lookAlike(picture(ben), blank) && lookAlike(picture(ben), picture(anna)));
}

void TestSharedBoard::endsTheSameForAll_data()
{
    QTest::addColumn<int>("seed");
    // The seeds are 0, 10 and 20, and ben takes the one after anna's: 0 and 1, 10 and 11, 20 and
    // 21. So the two don't draw the same.
    for (int seed = 0; seed < 3; ++seed)
        QTest::newRow(qPrintable(QString::number(seed))) << 10 * seed;
}

void TestSharedBoard::endsTheSameForAll()
{
    QFETCH(int, seed);
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    letWrite(teacher, anna);
    letWrite(teacher, ben);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());

    // Told, not asked, so that both scribble at the same time and their steps mix on the way.
    anna.tell("scribble", with({{"seed", seed}, {"times", 100}}));
    ben.tell("scribble", with({{"seed", seed + 1}, {"times", 100}}));
    // While one of them still draws, the boards could be alike by chance and differ again a moment
    // later.
    for (TestMember *member : {&anna, &ben})
        QTRY_COMPARE(member->ask("hasScribbled"), 1);
    QTRY_VERIFY(lookAlike(picture(anna), picture(ben)));

    // She has seen none of the steps as they happened and has to come to the same board from what
    // the class has kept.
    TestMember late(3, m_cloud);
    QTRY_VERIFY(!late.window("page").isEmpty());
    QTRY_VERIFY(lookAlike(picture(late), picture(anna)));
}

// How many lines are written on an empty board.
static int linesOn(const QImage &board)
{
    // Counts the places where a row with ink follows a blank one, so rows of blank, ink, ink,
    // blank, ink make two. Blank means that all pixels equal the one in the upper left corner.
    // Starting as blank lets ink in the very first row count.
    int lines = 0;
    bool isBlank = true;
    for (int y = 0; y < board.height(); ++y) {
        const bool wasBlank = isBlank;
        const auto *row = reinterpret_cast<const QRgb *>(board.constScanLine(y));
        isBlank
            = std::all_of(row, row + board.width(), [&](QRgb pixel) { return pixel == board.pixel(0, 0); });
        if (wasBlank && !isBlank)
            ++lines;
    }
    return lines;
}

// Neither has heard of what the other one writes.
void TestSharedBoard::twoEndOneTextAtOnce()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    letWrite(teacher, anna);
    letWrite(teacher, ben); // in a window as large as hers, where the text is at the same place
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());
    anna.ask("writeOnBoard", with({{"text", "Hello"}}));
    anna.ask("endText");
    // Ben must have the finished "Hello" before the relay stops, or he would begin a text of his
    // own instead of going on in hers.
    QTRY_COMPARE(linesOn(picture(ben)), 1);

    // From here on nothing passes between the members. Both add to the same "Hello" and end it
    // without knowing of each other.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    ben.ask("writeOnBoard", with({{"text", " Ben"}}));
    anna.ask("writeOnBoard", with({{"text", " Anna"}}));
    ben.ask("endText");
    anna.ask("endText");
    ::kill(relay, SIGCONT);
    // Which addition comes first depends on whose steps arrive first. Both orders are right, as
    // long as neither word is lost.
    const QSet<QString> either{"Hello Ben Anna", "Hello Anna Ben"};
    for (TestMember *member : {&teacher, &anna, &ben}) {
        const auto texts = [member] { return member->ask("boardContent", Window).toArray(); };
        QTRY_VERIFY(either.contains(texts().first().toString()));
        // Exactly one text: the second ending must not have put a copy beside the first.
        QCOMPARE(texts().size(), 1);
    }
    QTRY_VERIFY(lookAlike(picture(anna), picture(ben)));
    anna.takePicture("one text of two");

    // Who leaves the class has ended it, too.
    const QImage before = picture(ben);
    // No endText follows: leaving the class has to finish the text, so that ben gets it.
    anna.ask("writeOnBoard", with({{"text", ", bye"}}));
    anna.ask("leave");
    QTRY_VERIFY(!lookAlike(picture(ben), before));
}

// Each of them would have had room.
void TestSharedBoard::twoFillTheClassBoardAtOnce()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    // The keys go to whatever has the focus in the member's window, so that window is activated
    // first.
    const auto write = [](TestMember &member, const QString &text) {
        member.ask("activate");
        member.ask("keyboard", {{"text", text}});
    };
    // One size of window for both makes the same x mean the same place on their boards.
    const auto begin = [&write](TestMember &member, int x, const QString &text) {
        member.ask("resize", {{"width", 1000}, {"height", 700}});
        member.ask("click", {{"widget", "textButton"}});
        member.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{x, 100}}});
        write(member, text);
    };
    // One string for the whole content, so that it can be searched, counted and compared.
    const auto content = [](TestMember &member) {
        return QString::fromUtf8(QJsonDocument(member.ask("boardContent").toArray()).toJson());
    };
    begin(teacher, 600, "Weather");
    begin(teacher, 200, "Rain");
    QTRY_VERIFY(content(anna).contains("Rain"));
    // Two pixels from where the teacher has begun "Rain", so the two write at the same spot.
    begin(anna, 202, "Snow");

    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // Fifteen lines from each of them while the relay stands still. Both see enough room for their
    // own, but not for the thirty that come together.
    write(anna, QString("\rHail").repeated(15));
    write(teacher, QString("\rHail").repeated(15));
    ::kill(relay, SIGCONT);
    // No line may be lost, 15 and 15, and both boards must agree on the result.
    QTRY_VERIFY(content(anna).count("Hail") == 30 && content(teacher) == content(anna));
    const auto seen = [](TestMember &member) { // beside that text
        const QImage board = picture(member, {{"widget", "classBoard"}});
        // The right half of the board. "Weather" was begun there at 600 and must have stayed the
        // same for both.
        return board.copy(board.rect().adjusted(board.width() / 2, 0, 0, 0));
    };
    QTRY_VERIFY(lookAlike(seen(anna), seen(teacher)));

    // One of them has ended below what shows.
    write(anna, "!");
    write(teacher, "!");
    QTRY_COMPARE(content(anna), content(teacher));
    // Both have typed the mark, but the writing of one of them was over, so it may stand there
    // once.
    QCOMPARE(content(anna).count("!"), 1);
}

void TestSharedBoard::writerGoesOnInWhatOthersHaveCorrected()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    letWrite(teacher, anna);
    letWrite(teacher, ben); // in a window as large as hers, where the text is at the same place
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());
    // No endText follows, so her text stays open and the cursor stands behind "Hello" while ben
    // changes it.
    anna.ask("writeOnBoard", with({{"text", "Hello"}})); // and rests
    QTRY_VERIFY(linesOn(picture(teacher)) == 1 && linesOn(picture(ben)) == 1);
    const QImage before = picture(teacher);
    ben.ask("writeOnBoard", with({{"text", " Anna"}}));
    ben.ask("endText");
    QTRY_VERIFY(!lookAlike(picture(teacher), before));
    anna.takePicture("corrected text");
    // Ben has made it "Hello Anna". Her letter belongs where her cursor was, behind the fifth
    // letter and not at the end: "Hello! Anna".
    anna.ask("keyboard", {{"text", "!"}});
    teacher.ask("authorize", {{"user", double(anna.userId())}, {"on", false}});
    // Wait until she has lost the right, or giving it back at once could pass unnoticed.
    QTRY_VERIFY(!anna.state("authority").toBool());
    letWrite(teacher, anna);
    anna.ask("keyboard", {{"text", "?"}});
    anna.ask("endText");
    // The cursor has outlasted both the correction and the loss of the right, so the question mark
    // follows the first mark directly.
    QCOMPARE(anna.ask("boardContent", Window).toArray().first().toString(), QString("Hello!? Anna"));
    QTRY_VERIFY(lookAlike(picture(anna), picture(ben)));
    for (TestMember *member : {&teacher, &anna, &ben})
        QCOMPARE(linesOn(picture(*member)), 1);

    // An eraser that only touches it takes it away from its own writer.
    const QJsonObject tap = with({{"tool", "eraser"}, {"path", QJsonArray{QJsonArray{70, 100}}}});
    // A path of one point is a mere touch. From ben, who isn't the writer, the text stays, from
    // anna it goes.
    ben.ask("useTool", tap);
    QCOMPARE(ben.ask("boardContent", Window).toArray().size(), 1);
    anna.ask("useTool", tap);
    QCOMPARE(anna.ask("boardContent", Window).toArray().size(), 0);
}

void TestSharedBoard::studentsLeaveMarks_data()
{
    QTest::addColumn<QJsonObject>("act");
    // Builds the command as data: "do" is its name, and the rest are its arguments. The keys are
    // typed after the drag, as the backspace that deletes what the frame has caught.
    const auto drag = [](const char *tool, const QJsonArray &path, const char *keys = "") {
        return QJsonObject{{"do", "useTool"}, {"tool", tool}, {"path", path}, {"keys", keys}};
    };
    // A zigzag along the heights 60, 100 and 160. The teacher's line is drawn at 60 and anna's at
    // 160, so the path passes over what must stay and what must go.
    const QJsonArray over{QJsonArray{10, 60}, QJsonArray{300, 60}, QJsonArray{10, 100}, QJsonArray{300, 100},
        QJsonArray{10, 160}, QJsonArray{300, 160}};
    QTest::newRow("eraser") << drag("eraser", over);
    QTest::newRow("eraser for whole lines") << drag("whole lines", over);
    QTest::newRow("frame") << drag("frame", {QJsonArray{2, 2}, QJsonArray{350, 250}}, "\b");
    QTest::newRow("clear") << QJsonObject{{"do", "clearByUser"}};
}

// On homework pictures, also when the teacher has left and his line was broken.
void TestSharedBoard::studentsLeaveMarks()
{
    QFETCH(QJsonObject, act);
    TestMember anna(1, m_cloud);
    const auto line = [](int y) {
        return with({{"tool", "pen"}, {"path", QJsonArray{QJsonArray{20, y}, QJsonArray{200, y}}}});
    };
    const auto content = [](TestMember &member) { return member.ask("boardContent", Window).toArray(); };
    {
        // The teacher lives in this block only. After it anna is alone with what he has left
        // behind.
        TestMember teacher(0, m_cloud);
        letWrite(teacher, anna);
        const QJsonObject oneSize{{"width", 1000}, {"height", 700}}; // the text is at the same place
        teacher.ask("resize", oneSize);
        anna.ask("resize", oneSize);
        teacher.ask("share", Window);
        QTRY_VERIFY(!anna.window("page").isEmpty());
        teacher.ask("useTool", line(60));
        teacher.ask("writeOnBoard", with({{"text", "Good"}}));
        teacher.ask("endText");
        // His line and his text. Anna's line, which comes next, makes three.
        QTRY_COMPARE(content(anna).size(), 2);
        anna.ask("useTool", line(160));
        QTRY_COMPARE(content(teacher).size(), 3);
        teacher.ask("leave");
    }
    anna.ask("cut");
    // After the break she still has to know whose the three items are, although the teacher is no
    // longer there to tell.
    QTRY_COMPARE(content(anna).size(), 3);
    // From now on she can't remove what others have drawn, whichever tool she uses.
    anna.ask("letMarksStay", Window);
    // take() removes "do" from the object, so what is left can be passed on as the arguments.
    const QByteArray command = act.take("do").toString().toLatin1();
    anna.ask(command.constData(), with(act));
    QTRY_COMPARE(content(anna).size(), 2); // without his own
    QVERIFY(content(anna).contains("Good"));
    // Typing at the place of "Good" must not change it, and no text may be added: the two items
    // stay as they were.
    anna.ask("writeOnBoard", with({{"text", "!"}}));
    QCOMPARE(content(anna).size(), 2);
    QVERIFY(content(anna).contains("Good"));

    anna.ask("useTool", line(160));
    // Once saved, her new line belongs to what stays. The same act that removed her first line now
    // leaves all three items.
    anna.ask("saveBoard", Window);
    anna.ask(command.constData(), with(act));
    QCOMPARE(content(anna).size(), 3);
}

void TestSharedBoard::isClearedUnderThePen()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    letWrite(teacher, anna);
    letWrite(teacher, ben);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());

    // Much of what anna draws still lies before ben when he clears the board.
    ben.suspend(true);
    // Ben is suspended, so the 500 strokes pile up unread before him.
    anna.ask("scribble", with({{"times", 500}, {"dots", true}}));
    // The timer fires while ask() below waits for its answer. So the command to clear is already
    // sent when ben wakes, and it meets strokes he hasn't taken in.
    QTimer::singleShot(0, qApp, [&ben] { ben.suspend(false); });
    ben.ask("clearBoard", Window);
    // Strokes that come after the clearing have to show on both boards, while those from before it
    // have to vanish from both.
    anna.ask("scribble", with({{"times", 5}, {"dots", true}}));
    QTRY_VERIFY(lookAlike(picture(anna), picture(ben)));
}

// A member without time hears of both at once, and the first window still waits to be deleted.
void TestSharedBoard::staysInTouchWhenOpenedAgain()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty());

    // Closing and sharing again happen while she sleeps, so that she meets both in one go when she
    // wakes.
    anna.suspend(true);
    teacher.ask("close", Window);
    teacher.ask("share", Window);
    anna.suspend(false);
    QTRY_VERIFY(!anna.window("page").isEmpty());

    // A window that is there proves little: the new one must also receive what is drawn, and not
    // the old one that is about to go.
    teacher.ask("scribble", with({{"times", 1}, {"dots", true}}));
    QTRY_VERIFY(anna.ask("hasInk", Window).toBool());
}

// A board of two pages, with a picture on the second.
static bool writeLesson(const QString &path, const QString &task = "How does rain come about?")
{
    // As large in pixels as the place it gets below, 400 x 300, so it isn't stretched.
    QImage photo(400, 300, QImage::Format_RGB32);
    photo.fill(Qt::green);
    EdbFile lesson;
    lesson.page = {1280, 590};
    lesson.pages = 2;
    lesson.color = Qt::white;
    // Heights run on through the pages. The text at 100 is on the first page, and the picture from
    // 700 to 1000 lies 110 below the top of the second, which begins at 590.
    lesson.edits = {PlaceText{{1, 7}, 60, 0xFF0000FF, toBoard(QPointF(100, 100)), 900, task},
        PlacePicture{{2, 7}, toBoard(QPointF(100, 700)), toBoard(QPointF(500, 1000)), 0,
            BoardPicture::fromImage(photo)}};
    QFile file(path);
    // False if the file can't be opened or written. It is closed on return, so the folder can be
    // read right after.
    return file.open(QIODevice::WriteOnly) && lesson.write(file);
}

// Everybody sees and draws the same, whenever he comes, and the file stays as it was. What was on the board
// before comes back.
void TestSharedBoard::fileBecomesTheLesson()
{
    // The folder on the disk is what the cloud offers as courseware, so the lesson is written
    // before the folder is read.
    const QTemporaryDir disk;
    const QString path = disk.filePath("Lesson.edb");
    QVERIFY(writeLesson(path));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    const QJsonObject board{{"widget", "classBoard"}};
    const auto seen = [&board](TestMember &member) { return picture(member, board); };
    // Puts the pen away again, so that later clicks and pictures don't meet a member who is still
    // drawing.
    const auto draw = [](TestMember &member, int y) {
        member.ask("click", {{"widget", "penButton"}});
        member.ask("drag",
            {{"widget", "classBoard"}, {"path", QJsonArray{QJsonArray{40, y}, QJsonArray{200, y + 20}}}});
        member.ask("click", {{"widget", "pointerButton"}});
    };
    const QJsonObject oneSize{{"width", 1000}, {"height", 700}};
    teacher.ask("resize", oneSize);
    anna.ask("resize", oneSize);
    // The line falls by 20, so it ends in the last row of the board. This lets the test notice if
    // the board comes back shifted or cut at its lower edge.
    draw(teacher, teacher.ask("read", {{"widget", "classBoard"}, {"property", "height"}}).toInt() - 21);
    QTRY_VERIFY(lookAlike(seen(anna), seen(teacher)));
    // What the class board has to look like again once the lesson is taken off.
    const QImage before = seen(anna);

    teacher.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    QTRY_VERIFY(teacher.ask("read", {{"widget", "posterBar"}, {"property", "visible"}}).toBool());
    teacher.ask("click", {{"widget", "nextButton"}});
    // The lesson has the pages 0 and 1. One button and one gesture lead to page 2, which is blank,
    // so any ink there comes from the members.
    teacher.ask("moveTwoFingers", {{"widget", "classBoard"}, {"aside", -200}}); // to an empty one
    QTRY_COMPARE(anna.ask("read", {{"widget", "classBoard"}, {"property", "page"}}).toInt(), 2);
    const QImage blank = seen(anna);
    letWrite(teacher, anna);
    draw(anna, 300);
    QTRY_VERIFY(!lookAlike(seen(anna), blank));
    QTRY_VERIFY(lookAlike(seen(teacher), seen(anna)));
    teacher.takePicture("lesson on the board");

    // The tab of the class board lies at 40 and that of the lesson at 140.
    anna.ask("click", {{"widget", "posterTabs"}, {"at", QJsonArray{40, 16}}});
    const auto toast = [&teacher] {
        return teacher.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString();
    };
    QTRY_COMPARE(toast(), QString("Mia Berg shows “Class board” to the class now."));
    QVERIFY(teacher.ask("read", {{"widget", "classBoard"}, {"property", "allInView"}}).toBool());
    teacher.takePicture("class board below its tabs");
    teacher.ask("click", {{"widget", "posterTabs"}, {"at", QJsonArray{140, 16}}});
    // The lesson has kept its page while the class board was shown.
    QTRY_COMPARE(teacher.ask("read", {{"widget", "classBoard"}, {"property", "page"}}).toInt(), 2);
    teacher.ask("cut"); // he gets all steps again, which are no news

    int asked = 0; // the cloud has no time at first
    m_cloud.setHandler([&](const CloudRequest &request) {
        // The count goes up only for requests of this file, as the first half of the condition
        // stops all others. The first of them is refused, the next ones are answered.
        const bool isRefused = request.path.endsWith("Lesson.edb") && asked++ == 0;
        return isRefused ? CloudAnswer::refused(503) : folder.answer(request);
    });
    TestMember late(2, m_cloud);
    late.ask("resize", oneSize);
    // The buttons change the room that is left for the board, and lookAlike() demands pictures of
    // one size.
    letWrite(teacher, late); // then he has the same buttons
    QTRY_VERIFY(asked > 0); // he has caught up with the class
    // Below lies the class's own board, which he can't mean.
    const bool isEmpty = late.ask("read", {{"widget", "classBoard"}, {"property", "empty"}}).toBool();
    // The state of the board was read before the number of requests. If it wasn't empty, the
    // second request must have been made by now, otherwise she was shown the wrong board.
    QVERIFY(isEmpty || asked > 1);
    QTRY_VERIFY(lookAlike(seen(late), seen(teacher)));
    // One refusal and one repetition, both for the latecomer. The teacher's own break of the line
    // has loaded nothing again.
    QCOMPARE(asked, 2);
    QCOMPARE(toast(), QString("You are connected to the class again."));
    m_cloud.setHandler(folder);
    late.ask("cut");
    teacher.ask("share", {{"window", "in front"}}); // whose pages the keys turn
    // A shared window in front takes the key, so the lesson behind it stays on page 2. After that
    // window is closed the same key turns the lesson.
    teacher.ask("type", {{"window", "in front"}, {"key", "PgUp"}});
    QCOMPARE(teacher.ask("read", {{"widget", "classBoard"}, {"property", "page"}}).toInt(), 2);
    teacher.ask("close", {{"window", "in front"}});
    teacher.ask("type", {{"widget", "classroomArea"}, {"key", "PgUp"}});
    QTRY_VERIFY(!lookAlike(seen(teacher), blank));
    QTRY_VERIFY(lookAlike(seen(late), seen(teacher)));

    teacher.ask("click", {{"widget", "removePoster"}});
    QVERIFY(toast().startsWith("What the class has drawn on “Lesson.edb” isn't saved"));
    teacher.takePicture("board taken off");
    // This includes the latecomer, who has joined during the lesson and has to know the class
    // board below it nevertheless.
    for (TestMember *member : {&teacher, &anna, &late})
        QTRY_VERIFY(lookAlike(seen(*member), before));
    QFile file(path);
    QVERIFY(file.open(QIODevice::ReadOnly));
    // Still the text and the picture: what the members drew must not have reached the file.
    QCOMPARE(EdbFile::fromBytes(file.readAll())->edits.size(), 2);

    // The menu stays open until something is chosen, so the test tells and doesn't wait.
    anna.tell("click", {{"widget", "clearButton"}});
    anna.tell("choose", {{"entry", "Class board"}});
    QTRY_VERIFY(!anna.ask("dialog").isNull()); // it holds what the teacher has drawn
    anna.ask("press", {{"button", "Yes"}});
    QTRY_COMPARE(toast(), QString("Mia Berg has cleared drawings on “Class board”."));

    late.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    QTRY_VERIFY(anna.ask("read", {{"widget", "posterBar"}, {"property", "visible"}}).toBool());

    // A selection goes the same way.
    anna.ask("activate");
    anna.ask("click", {{"widget", "selectButton"}});
    const QJsonArray acrossPage{QJsonArray{130, 60}, QJsonArray{860, 400}};
    anna.ask("drag", {{"widget", "classBoard"}, {"path", acrossPage}});
    anna.ask("keyboard", {{"text", "\b"}});
    // The frame holds what others may still need, so deleting it asks first, as clearing does.
    QTRY_VERIFY(!anna.ask("dialog").isNull());
    anna.ask("press", {{"button", "Yes"}});
    QTRY_COMPARE(toast(), QString("Mia Berg has cleared drawings on “Lesson.edb”."));

    // Beside the class board a line begins at its edge. It ends with the right to draw.
    const auto drawBeside = [&](const char *part, int from, int to) {
        // Two pixels from the left edge. The part tells whether the button stays down at the end
        // or the drag goes on from an earlier one.
        const QJsonArray path{QJsonArray{2, from}, QJsonArray{2, to}};
        anna.ask("drag", {{"widget", "classBoard"}, {"path", path}, {part, true}});
    };
    anna.ask("click", {{"widget", "posterTabs"}, {"at", QJsonArray{40, 16}}});
    QTRY_VERIFY(teacher.ask("read", {{"widget", "classBoard"}, {"property", "empty"}}).toBool());
    anna.ask("click", {{"widget", "penButton"}});
    drawBeside("held", 200, 300);
    QTRY_VERIFY(!teacher.ask("read", {{"widget", "classBoard"}, {"property", "empty"}}).toBool());
    // The right is withdrawn while her button is still down. The moves that follow belong to a
    // line that has ended.
    teacher.ask("authorize", {{"user", double(anna.userId())}, {"on", false}});
    QTRY_VERIFY(!anna.state("authority").toBool());
    drawBeside("goesOn", 300, 400);
    letWrite(teacher, anna);
    anna.ask("click", {{"widget", "posterTabs"}, {"at", QJsonArray{140, 16}}});

    anna.ask("click", {{"widget", "removePoster"}});
    QTRY_COMPARE(late.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
        QString("Mia Berg has closed “Lesson.edb”."));
}

// His next letters go nowhere.
void TestSharedBoard::whoWritesHearsWhoClosesTheBoard()
{
    const QTemporaryDir disk;
    QVERIFY(writeLesson(disk.filePath("Lesson.edb")));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    teacher.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    QTRY_VERIFY(anna.ask("read", {{"widget", "posterBar"}, {"property", "visible"}}).toBool());
    anna.ask("activate");
    anna.ask("click", {{"widget", "textButton"}});
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{200, 200}}});
    anna.ask("keyboard", {{"text", "Rain"}});
    const auto toast = [&anna](const char *property) {
        return anna.ask("read", {{"widget", "toast"}, {"property", property}});
    };
    QTRY_VERIFY(!toast("visible").toBool()); // the next one would wait
    // Tab 0 lies at 40 and tab 1 at 140. Her text is hidden and shown again with its board, which
    // is no loss, so no message may appear.
    for (const int tab : {0, 1}) { // as the text does
        teacher.ask("click", {{"widget", "posterTabs"}, {"at", QJsonArray{40 + 100 * tab, 16}}});
        QTRY_COMPARE(anna.ask("read", {{"widget", "posterTabs"}, {"property", "currentIndex"}}).toInt(), tab);
        QVERIFY(!toast("visible").toBool());
    }
    teacher.ask("click", {{"widget", "removePoster"}});
    // Now her text has lost its place for good, and she has to be told although she did nothing
    // herself.
    QTRY_VERIFY(toast("text").toString().endsWith("has closed “Lesson.edb”."));
}

// The class turns to another one while somebody draws, writes or chooses what to clear.
void TestSharedBoard::leavesOtherPagesAlone()
{
    const QTemporaryDir disk;
    QVERIFY(writeLesson(disk.filePath("Lesson.edb")));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    for (TestMember *member : {&teacher, &anna})
        member->ask("resize", {{"width", 1000}, {"height", 700}});
    letWrite(teacher, anna);
    const auto seen = [](TestMember &member) { return picture(member, {{"widget", "classBoard"}}); };
    const auto press = [](TestMember &member, const char *button) {
        member.ask("click", {{"widget", button}});
    };
    // The part says how much of a drag is done: all of it, or pressed and held, or going on from
    // there. With the last two the class can turn the page in the middle of a line.
    const auto draw = [](TestMember &member, int x, const char *part = "whole") {
        member.ask("drag",
            {{"widget", "classBoard"}, {"path", QJsonArray{QJsonArray{x, 200}, QJsonArray{x + 100, 220}}},
                {part, true}});
    };
    const auto showTab = [](TestMember &member, int x) {
        member.ask("click", {{"widget", "posterTabs"}, {"at", QJsonArray{x, 16}}});
    };
    const auto pageOf = [](TestMember &member) {
        return member.ask("read", {{"widget", "classBoard"}, {"property", "page"}}).toInt();
    };
    const auto hasPoster = [](TestMember &member) {
        return member.ask("read", {{"widget", "posterBar"}, {"property", "visible"}}).toBool();
    };

    // A text at the lower edge shows while it is written.
    press(anna, "penButton");
    draw(anna, 300);
    press(anna, "textButton");
    anna.ask("activate");
    // Eight lines from 520 downwards in a window 700 high don't fit below the click, so the board
    // has to make room while she writes.
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{200, 520}}});
    anna.ask("keyboard", {{"text", "One\rtwo\rthree\rfour\rfive\rsix\rseven\reight"}});
    anna.takePicture("text at the lower edge");
    press(anna, "pointerButton");
    QTRY_VERIFY(lookAlike(seen(anna), seen(teacher)));

    // The class board has its place again without the tabs, also when it shows already.
    const QImage alone = seen(anna);
    teacher.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    QTRY_VERIFY(hasPoster(anna));
    // The class board shows already when the tabs vanish. No change of board happens then that
    // would put it into its place by the way.
    showTab(teacher, 40);
    QTRY_COMPARE(anna.ask("read", {{"widget", "posterTabs"}, {"property", "currentIndex"}}).toInt(), 0);
    press(teacher, "removePoster");
    QTRY_VERIFY(!hasPoster(anna));
    QTRY_VERIFY(lookAlike(seen(anna), alone));

    // A line ends with its page.
    teacher.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    QTRY_VERIFY(hasPoster(anna));
    press(teacher, "nextButton");
    // From page 0 to page 2, which is behind the two pages of the lesson and blank.
    press(teacher, "nextButton");
    QTRY_COMPARE(pageOf(anna), 2);
    const QImage blank = seen(anna);
    press(teacher, "previousButton");
    QTRY_COMPARE(pageOf(anna), 1);
    press(anna, "penButton");
    draw(anna, 300, "held");
    press(teacher, "nextButton");
    QTRY_COMPARE(pageOf(anna), 2);
    // Her button is still down from page 1, but the class is on page 2 by now. The rest of the
    // movement must draw nothing there.
    draw(anna, 400, "goesOn");
    press(anna, "pointerButton");
    QVERIFY(lookAlike(seen(anna), blank));

    // What was chosen is cleared.
    press(anna, "penButton");
    draw(anna, 300);
    press(anna, "pointerButton");
    QTRY_VERIFY(!lookAlike(seen(teacher), blank));
    const QImage lesson = seen(teacher);
    anna.tell("click", {{"widget", "clearButton"}});
    anna.tell("choose", {{"entry", "Lesson.edb"}});
    // Page 1 still has the first part of the line that was held, so clearing would take more than
    // what she sees.
    QTRY_VERIFY(!anna.ask("dialog").isNull()); // there is a line on another page
    anna.takePicture("more would be cleared");
    anna.ask("press", {{"button", "No"}});
    // The menu is open while the class changes to the class board. What she picks in it has to
    // count, not what shows at that moment.
    anna.tell("click", {{"widget", "clearButton"}});
    QTRY_VERIFY(lookAlike(seen(teacher), lesson));
    showTab(teacher, 40);
    QTRY_VERIFY(!lookAlike(seen(anna), lesson));
    const QImage own = seen(teacher);
    anna.tell("choose", {{"entry", "Lesson.edb"}});
    QTRY_VERIFY(!anna.ask("dialog").isNull());
    anna.ask("press", {{"button", "Yes"}});
    showTab(teacher, 140);
    QTRY_VERIFY(lookAlike(seen(teacher), blank));
    // The class board was in view as she chose, and it must not have lost anything.
    showTab(teacher, 40);
    QTRY_VERIFY(lookAlike(seen(teacher), own));

    // Also when it hangs there no longer.
    showTab(teacher, 140);
    QTRY_VERIFY(lookAlike(seen(anna), blank));
    press(anna, "penButton");
    draw(anna, 300);
    press(anna, "pointerButton");
    QTRY_VERIFY(!lookAlike(seen(teacher), blank));
    anna.tell("click", {{"widget", "clearButton"}});
    // The lesson is taken off while her menu still offers it. The class keeps its drawings, so
    // clearing has to reach them even now.
    press(teacher, "removePoster");
    QTRY_VERIFY(!hasPoster(anna));
    anna.tell("choose", {{"entry", "Lesson.edb"}});
    QTRY_VERIFY(!anna.ask("dialog").isNull());
    anna.ask("press", {{"button", "Yes"}});
    teacher.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    QTRY_VERIFY(hasPoster(anna));
    press(teacher, "nextButton");
    press(teacher, "nextButton");
    // Back on page 2 after the lesson was opened again. Had the clearing been lost, her line would
    // return here.
    QTRY_COMPARE(pageOf(anna), 2);
    QTRY_VERIFY(lookAlike(seen(anna), blank));

    // Who writes stays there until his text is finished.
    press(anna, "textButton");
    anna.ask("activate");
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{200, 300}}});
    anna.ask("keyboard", {{"text", "One"}});
    press(teacher, "previousButton");
    QTRY_COMPARE(pageOf(anna), 1);
    anna.ask("keyboard", {{"text", " two"}});
    // The page that is read is already the one of the class, but the picture shows that she is
    // still at her text.
    QVERIFY(!lookAlike(seen(anna), seen(teacher)));
    const QImage words = seen(anna);
    // A click beside the text begins another one on the same page and doesn't send her to the
    // others.
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{600, 300}}});
    anna.ask("keyboard", {{"text", "Three"}});
    QVERIFY(!lookAlike(seen(anna), words) && !lookAlike(seen(anna), seen(teacher)));
    // Takes the five letters of "Three" back, so that nothing of the second text is left when Esc
    // ends the writing.
    anna.ask("keyboard", {{"text", "\b\b\b\b\b"}});
    anna.ask("type", {{"widget", "classBoard"}, {"key", "Esc"}});
    QTRY_VERIFY(lookAlike(seen(anna), seen(teacher)));

    // While others show another board he writes on unseen, until he shows one himself.
    press(teacher, "nextButton");
    QTRY_COMPARE(pageOf(anna), 2);
    const QImage before = seen(teacher);
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{200, 400}}});
    // The menu above has cleared the page, so the text written here is new, and its picture is the
    // measure for what follows.
    anna.ask("keyboard", {{"text", "3"}});
    QTRY_VERIFY(!lookAlike(seen(teacher), before));
    const QImage three = seen(teacher);
    showTab(teacher, 40);
    QTRY_VERIFY(lookAlike(seen(anna), own));
    // She sees the class board, yet her letters go into the text on the lesson. The class board
    // must not change.
    anna.ask("keyboard", {{"text", " four"}});
    QVERIFY(lookAlike(seen(anna), own));
    showTab(teacher, 140);
    QTRY_COMPARE(pageOf(anna), 2);
    QTRY_VERIFY(!lookAlike(seen(teacher), three));
    // Five again: the space and the four letters.
    anna.ask("keyboard", {{"text", "\b\b\b\b\b"}});
    QTRY_VERIFY(lookAlike(seen(teacher), three));
    // Now she herself shows another board, which ends her writing. The letters she types after
    // coming back go nowhere.
    showTab(anna, 40);
    QTRY_VERIFY(lookAlike(seen(anna), own));
    showTab(anna, 140);
    QTRY_VERIFY(lookAlike(seen(anna), three));
    anna.ask("keyboard", {{"text", " four"}});
    QVERIFY(lookAlike(seen(anna), three));
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{200, 400}}});
    showTab(teacher, 40);
    QTRY_VERIFY(lookAlike(seen(anna), own));
    // Opening the file counts as showing a board oneself, just like a click on its tab, and ends
    // the writing in the same way.
    anna.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    QTRY_VERIFY(lookAlike(seen(anna), three));
    anna.ask("keyboard", {{"text", " four"}});
    QVERIFY(lookAlike(seen(anna), three));
}

// The class tells whose line was broken all that has ever shown, step by step.
void TestSharedBoard::comesBackToWhatShows()
{
    const QTemporaryDir disk;
    QVERIFY(writeLesson(disk.filePath("Lesson.edb")));
    QImage picture(600, 400, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QVERIFY(picture.save(disk.filePath("Red.png")));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    std::atomic<int> asked = 0;
    m_cloud.setHandler([&](const CloudRequest &request) {
        // Adds 1 for a request of either file and 0 for any other.
        asked += request.path.endsWith("Red.png") || request.path.endsWith("Lesson.edb");
        return folder.answer(request);
    });
    const auto forget = qScopeGuard([this] { m_cloud.setHandler({}); }); // before what it needs is gone
    TestMember teacher(0, m_cloud);
    const auto read = [&teacher](const char *widget, const char *property) {
        return teacher.ask("read", {{"widget", widget}, {"property", property}});
    };
    const auto open = [&](const QString &name) {
        for (const QJsonValue &entry : folder.listing(teacher.userId())) {
            if (entry["fileName"].toString() == name)
                teacher.ask("open", {{"entry", entry}});
        }
    };
    open("Red.png");
    QTRY_VERIFY(read("posterBar", "visible").toBool());
    // Leaves 200 changes of the tab in what the class remembers. The last one has the odd number
    // 199 and so ends at 140, the picture.
    for (int i = 0; i < 200; ++i)
        teacher.ask("click", {{"widget", "posterTabs"}, {"at", QJsonArray{i % 2 ? 140 : 40, 16}}});
    open("Lesson.edb");
    QTRY_COMPARE(read("posterTabs", "currentIndex").toInt(), 2);

    teacher.ask("cut");
    QTRY_COMPARE(read("toast", "text").toString(), QString("You are connected to the class again."));
    // Time for changes that come late. If the 200 steps were shown one after the other, the tab
    // would not rest at 2.
    QTest::qWait(300);
    QCOMPARE(read("posterTabs", "currentIndex").toInt(), 2);
    QCOMPARE(int(asked), 2); // nothing was loaded anew
}

// Reads the folder at the moment of the call, so files written or corrected since are found. A
// name that isn't there opens nothing, which the checks after the call have to notice.
static void openFile(TestMember &member, const CoursewareFolder &folder, const QString &name)
{
    for (const QJsonValue &entry : folder.listing(member.userId())) {
        if (entry["fileName"].toString() == name)
            member.ask("open", {{"entry", entry}});
    }
}

// Only what is new finds no room.
void TestSharedBoard::fullBoardShowsWhatHangsThere()
{
    const QTemporaryDir disk;
    constexpr int Most = 20;
    const auto name = [](int number) { return QStringLiteral("%1.png").arg(number); };
    QImage picture(60, 40, QImage::Format_RGB32);
    picture.fill(Qt::red);
    // One file more than the board takes: the numbers 0 to 20.
    for (int i = 0; i <= Most; ++i)
        QVERIFY(picture.save(disk.filePath(name(i))));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    const auto forget = qScopeGuard([this] { m_cloud.setHandler({}); });
    TestMember teacher(0, m_cloud);
    const auto read = [&teacher](const char *widget, const char *property) {
        return teacher.ask("read", {{"widget", widget}, {"property", property}});
    };
    for (int i = 0; i < Most; ++i) {
        openFile(teacher, folder, name(i));
        // Tab 0 is the class board, so file i hangs at i + 1. Waiting for it keeps the files in
        // this order.
        QTRY_COMPARE(read("posterTabs", "currentIndex").toInt(), i + 1);
    }
    openFile(teacher, folder, name(Most));
    QTRY_VERIFY(read("toast", "text").toString().startsWith("Take something off the class board first"));
    // The board is still full, but this file hangs there already. It needs no room and has to come
    // to the front.
    openFile(teacher, folder, name(0));
    QTRY_COMPARE(read("posterTabs", "currentIndex").toInt(), 1);
}

// Another file with the same content has its own, and a corrected one keeps them.
void TestSharedBoard::drawingsStayWithTheirFile()
{
    const QTemporaryDir disk;
    // Both files are equal but for their names, so drawings kept by content alone would mix.
    for (const char *name : {"Group 1.edb", "Group 2.edb"})
        QVERIFY(writeLesson(disk.filePath(name), "Your task"));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    const auto forget = qScopeGuard([this] { m_cloud.setHandler({}); });
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    // Compares sets for both members, so neither order nor repetition counts, while anything that
    // is missing or too much does.
    const auto shows = [&](const QSet<QString> &expected) {
        for (TestMember *member : {&teacher, &anna}) {
            QSet<QString> content;
            for (const QJsonValue &item : member->ask("boardContent").toArray())
                content.insert(item.toString());
            if (content - QSet<QString>{"#000000"} != expected) // of the picture
                return false;
        }
        return true;
    };
    const auto draw = [&](const char *colour) {
        return anna.ask("drawLine", {{"colour", colour}, {"place", QJsonArray{0.5, 0.5}}}).toBool();
    };

    openFile(teacher, folder, "Group 1.edb");
    QTRY_VERIFY(shows({"Your task"}));
    QVERIFY(draw("#ff0000"));
    openFile(teacher, folder, "Group 2.edb");
    // The red line belongs to the first file and must not appear here, although both have the same
    // text.
    QTRY_VERIFY(shows({"Your task"}));
    QVERIFY(draw("#00ff00"));

    // While it hangs there, and after it was taken off.
    QVERIFY(writeLesson(disk.filePath("Group 2.edb"), "Your new task"));
    openFile(teacher, folder, "Group 2.edb");
    // The corrected text has replaced the old one in place, and the green line is still there.
    QTRY_VERIFY(shows({"Your new task", "#00ff00"}));
    const auto tabs = [&] {
        return anna.ask("read", {{"widget", "posterTabs"}, {"property", "count"}}).toInt();
    };
    // The class board and two files: the corrected one has not got a tab of its own.
    QCOMPARE(tabs(), 3);
    for (const int left : {2, 1}) {
        teacher.ask("click", {{"widget", "removePoster"}});
        QTRY_COMPARE(tabs(), left);
    }
    QVERIFY(writeLesson(disk.filePath("Group 2.edb"), "Your last task"));
    openFile(teacher, folder, "Group 2.edb");
    // Taken off and corrected once more, the file still finds the green line that was drawn on it
    // two versions ago.
    QTRY_VERIFY(shows({"Your last task", "#00ff00"}));
    openFile(teacher, folder, "Group 1.edb");
    QTRY_VERIFY(shows({"Your task", "#ff0000"}));
}

// What others have drawn there stays.
void TestSharedBoard::rubbedOutLessonComesBack()
{
    const QTemporaryDir disk;
    QVERIFY(writeLesson(disk.filePath("Lesson.edb"), "Your task"));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    const auto forget = qScopeGuard([this] { m_cloud.setHandler({}); });
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    // Sorted, so the order of the items doesn't matter. The color comes before the text, as "#"
    // sorts before letters.
    const auto content = [](TestMember &member) {
        QStringList content = member.ask("boardContent").toVariant().toStringList();
        content.removeAll("#000000"); // the picture
        content.sort();
        return content.join(' ');
    };
    openFile(teacher, folder, "Lesson.edb");
    QTRY_COMPARE(content(anna), QString("Your task"));
    QVERIFY(anna.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.5, 0.8}}}).toBool());
    QTRY_COMPARE(content(teacher), QString("#ff0000 Your task"));

    const int width = anna.ask("read", {{"widget", "classBoard"}, {"property", "width"}}).toInt();
    const auto rubOut = [&] {
        anna.ask("click", {{"widget", "eraserButton"}});
        QJsonArray path;
        // Nine rows from 80 to 240, across nearly the whole width. They cover the text of the
        // lesson and end above the red line.
        for (int y = 80; y < 250; y += 20) {
            path.append(QJsonArray{20, y});
            path.append(QJsonArray{width - 20, y});
        }
        anna.ask("drag", {{"widget", "classBoard"}, {"path", path}});
        anna.ask("click", {{"widget", "pointerButton"}});
    };
    // Twice, because a text that has come back has to be like the first one: it can be rubbed out
    // and brought back again.
    for (int times = 0; times < 2; ++times) {
        rubOut();
        QTRY_COMPARE(content(teacher), QString("#ff0000"));
        openFile(teacher, folder, "Lesson.edb");
        for (TestMember *member : {&teacher, &anna})
            QTRY_COMPARE(content(*member), QString("#ff0000 Your task"));
    }

    // Taken off, it is saved as all have seen it last.
    rubOut();
    QTRY_COMPARE(content(teacher), QString("#ff0000"));
    // Taken off while its text is rubbed out, so the copy that is saved must lack it, although the
    // original file still has it.
    teacher.ask("click", {{"widget", "removePoster"}});
    teacher.tell("click", {{"widget", "leaveButton"}});
    QTRY_VERIFY(!teacher.ask("dialog").isNull());
    teacher.tell("press", {{"button", "Save boards and leave"}});
    // One upload and no more: nothing has been drawn on the class board itself.
    QTRY_COMPARE(m_cloud.requests(CloudApi::UploadFile).size(), 1);
    const CloudRequest upload = m_cloud.requests(CloudApi::UploadFile).first();
    QCOMPARE(upload.fields.value("madeOf"), QString("/courseware/Lesson.edb")); // and so whose it is
    const auto saved = EdbFile::fromBytes(upload.body);
    QVERIFY(saved);
    QVERIFY(std::none_of(saved->edits.begin(), saved->edits.end(),
        [](const BoardEdit &edit) { return std::holds_alternative<PlaceText>(edit); }));
}

// The box that a press has opened keeps the release from the board.
void TestSharedBoard::penDrawsAfterAQuestion()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    const auto draw = [](TestMember &member, int y) {
        const QJsonArray path{QJsonArray{200, y}, QJsonArray{300, y + 40}};
        member.ask("click", {{"widget", "penButton"}});
        member.ask("drag", {{"widget", "classBoard"}, {"path", path}});
    };
    for (TestMember *member : {&teacher, &anna})
        member->ask("resize", {{"width", 1000}, {"height", 700}}); // the line is at the same place
    draw(teacher, 200);
    QTRY_COMPARE(anna.ask("boardContent").toArray().size(), 1);
    anna.ask("click", {{"widget", "selectButton"}});
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{200, 200}}});
    // The line spans (200, 200) to (300, 240). The mark for deleting lies 13 to the right of its
    // upper right corner and 13 above it.
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{313, 187}}}); // deletes it
    QTRY_VERIFY(!anna.ask("dialog").isNull());
    anna.ask("press", {{"button", "No"}});
    QTRY_VERIFY(anna.ask("dialog").isNull());
    draw(anna, 300);
    // The teacher's line has stayed after the "No", and hers is the second. If the pen still
    // waited for the release that the question has swallowed, there would be one.
    QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 2);
}

void TestSharedBoard::removedPictureComesBack_data()
{
    QTest::addColumn<bool>("isTakenOff");
    QTest::newRow("opened again") << false;
    QTest::newRow("taken off before") << true;
}

void TestSharedBoard::removedPictureComesBack()
{
    QFETCH(bool, isTakenOff);
    const QTemporaryDir disk;
    QImage photo(600, 400, QImage::Format_RGB32);
    photo.fill(Qt::red);
    QVERIFY(photo.save(disk.filePath("Red.png")));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    const auto forget = qScopeGuard([this] { m_cloud.setHandler({}); });
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    // One pixel in the middle is enough: the photo is plain red, and the board isn't.
    const auto showsPhoto = [](TestMember &member) {
        const QImage board = picture(member, {{"widget", "classBoard"}});
        return board.pixelColor(board.rect().center()) == Qt::red;
    };
    openFile(teacher, folder, "Red.png");
    QTRY_VERIFY(showsPhoto(anna));

    anna.ask("click", {{"widget", "selectButton"}});
    anna.ask("activate");
    anna.ask("click", {{"widget", "classBoard"}});
    for (const char *answer : {"No", "Yes"}) {
        anna.ask("keyboard", {{"text", "\b"}}); // deletes it
        QTRY_VERIFY(!anna.ask("dialog").isNull()); // for everybody, and it isn't hers
        anna.ask("press", {{"button", answer}});
        QTRY_VERIFY(anna.ask("dialog").isNull());
        // After "No" the photo must still be there. After "Yes" it may take a moment to go, which
        // is awaited below.
        QVERIFY(showsPhoto(anna) || *answer == 'Y');
        // The question has taken the focus, and the next backspace needs it back on the board.
        anna.ask("activate");
    }
    anna.ask("click", {{"widget", "pointerButton"}});
    QTRY_VERIFY(!showsPhoto(anna) && !showsPhoto(teacher));
    if (isTakenOff)
        teacher.ask("click", {{"widget", "removePoster"}});
    // The class knows this picture as deleted. Opening its file has to show it again, whether it
    // still hangs there or not.
    openFile(teacher, folder, "Red.png");
    QTRY_VERIFY(showsPhoto(anna) && showsPhoto(teacher));
}

// Its file has gone since.
void TestSharedBoard::showsWhatWasOpenedToWhoComesLate()
{
    const QTemporaryDir disk;
    QVERIFY(writeLesson(disk.filePath("Lesson.edb")));
    const CoursewareFolder folder = CoursewareFolder::sampleWithFiles(disk.path());
    m_cloud.setHandler(folder);
    const auto forget = qScopeGuard([this] { m_cloud.setHandler({}); });
    TestMember teacher(0, m_cloud);
    teacher.ask("open", {{"entry", folder.listing(teacher.userId()).first()}});
    // The file may go only after the lesson has arrived, or the teacher would have nothing to show
    // either.
    QTRY_VERIFY(!teacher.ask("boardContent").toArray().isEmpty());
    QVERIFY(QFile::remove(disk.filePath("Lesson.edb")));
    // She joins when the file no longer exists, and her board still has to hold the same as the
    // teacher's.
    TestMember anna(1, m_cloud);
    QTRY_COMPARE(anna.ask("boardContent"), teacher.ask("boardContent"));
}

// His authority goes with it for a moment.
void TestSharedBoard::textGoesOnAfterALostLine()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    anna.ask("click", {{"widget", "textButton"}});
    anna.ask("activate");
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{300, 200}}});
    anna.ask("keyboard", {{"text", "Ra"}});
    anna.ask("cut");
    // Typed right after the break, without another click into the text. The letters have to join
    // "Ra" once she may write again.
    anna.ask("keyboard", {{"text", "in"}});
    anna.ask("click", {{"widget", "pointerButton"}});
    const auto shows = [](TestMember &member, const char *text) {
        return QJsonDocument(member.ask("boardContent").toArray()).toJson().contains(text);
    };
    QTRY_VERIFY(shows(teacher, "Rain"));

    // Others may have cleared the board meanwhile: then nobody would see what she goes on writing.
    anna.ask("click", {{"widget", "textButton"}});
    anna.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{300, 100}}});
    anna.ask("keyboard", {{"text", "Sn"}});
    QTRY_VERIFY(shows(teacher, "Sn"));
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // Without waiting, as there is no way back into the class while the relay stands still.
    anna.ask("cut", {{"wait", false}});
    teacher.tell("click", {{"widget", "clearButton"}});
    teacher.tell("choose", {{"entry", "Class board"}});
    // The teacher's own board is cleared at once. Anna can't know of it yet, so her text is still
    // open when the relay goes on.
    QTRY_VERIFY(!shows(teacher, "Sn"));
    ::kill(relay, SIGCONT);
    // A letter that was on its way as the board was cleared is gone, too: the next one tells her.
    QTRY_VERIFY((anna.ask("keyboard", {{"text", "o"}}), !shows(anna, "Sn")));
}

void TestSharedBoard::textGoesOnWhenItsWindowIsBack()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty());
    anna.ask("click", {{"widget", "textButton"}});
    anna.ask("activate");
    anna.ask("click", Window);
    anna.ask("keyboard", {{"text", "Ra"}});
    teacher.ask("minimise", Window);
    QTRY_COMPARE(anna.visiblePart("page"), 0);
    teacher.ask("restore", Window);
    QTRY_COMPARE(anna.visiblePart("page"), 100);
    // No click comes before these letters: the text has to be open still, and the teacher gets one
    // text and not two.
    anna.ask("keyboard", {{"text", "in"}});
    QTRY_COMPARE(teacher.ask("boardContent", Window).toArray(), QJsonArray{"Rain"});
}

void TestSharedBoard::textsGoOnAfterEachFullScreen()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    teacher.ask("share", Window);
    teacher.ask("share", {{"window", "other"}, {"area", QJsonArray{600, 200, 400, 300}}});
    QTRY_VERIFY(!anna.window("other").isEmpty());
    anna.ask("click", {{"widget", "textButton"}});
    // Once before the loop and not again. The focus therefore has to survive each of the four
    // changes to full screen and back.
    anna.ask("activate");
    QJsonArray texts;
    for (const int y : {60, 90, 120, 150}) {
        anna.ask("click", {{"window", "page"}, {"at", QJsonArray{50, y}}});
        anna.ask("keyboard", {{"text", "Ra"}});
        teacher.ask("switchFullScreen", {{"window", "other"}});
        QTRY_COMPARE(anna.visiblePart("page"), 0);
        teacher.ask("switchFullScreen", {{"window", "other"}});
        QTRY_VERIFY(anna.visiblePart("page") > 0);
        anna.ask("keyboard", {{"text", "in"}});
        texts.append("Rain");
        // One more "Rain" after each round, so both halves of a word went into one text and the
        // earlier texts are untouched.
        QTRY_COMPARE(teacher.ask("boardContent", Window).toArray(), texts);
    }
}

void TestSharedBoard::penForAWindowIsNotForTheBoardBehind_data()
{
    QTest::addColumn<bool>("fullScreen");
    QTest::newRow("a window") << false;
    QTest::newRow("full screen") << true;
}

// The window is away for as long as the line is broken.
void TestSharedBoard::penForAWindowIsNotForTheBoardBehind()
{
    QFETCH(bool, fullScreen);
    TestMember teacher(0, m_cloud), anna(1, m_cloud);
    letWrite(teacher, anna);
    anna.ask("click", {{"widget", "penButton"}});
    teacher.ask("share", with({{"area", QJsonArray{400, 200, 500, 300}}}));
    teacher.ask("fullScreen", {{"on", fullScreen}});
    QTRY_COMPARE(anna.visiblePart("page"), 100);
    const QJsonArray line{QJsonArray{60, 100}, QJsonArray{200, 150}};
    anna.ask("drag", with({{"path", line}}));
    // Her line in the window, which must look the same after the break.
    const QImage drawn = picture(anna);

    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // A check that fails returns from the test at once, and the relay would then stay stopped.
    // Going on a second time does nothing to a process that already runs.
    const auto goOn = qScopeGuard([relay] { ::kill(relay, SIGCONT); });
    anna.ask("cut", {{"wait", false}});
    QTRY_COMPARE(anna.visiblePart("page"), 0);
    // The same path as before, now on the class board that lies bare where the window was. Nothing
    // of it may remain on either board.
    anna.ask("drag", {{"widget", "classBoard"}, {"path", line}});
    ::kill(relay, SIGCONT);
    QTRY_COMPARE(anna.visiblePart("page"), 100);
    QVERIFY(anna.ask("boardContent").toArray().isEmpty());
    QVERIFY(lookAlike(picture(anna), drawn));

    teacher.ask("close", Window);
    QTRY_VERIFY(anna.window("page").isEmpty());
    // The counterpart: the window has really been closed, so the same stroke is meant for the
    // class board and has to arrive.
    anna.ask("drag", {{"widget", "classBoard"}, {"path", line}});
    QTRY_VERIFY(!teacher.ask("boardContent").toArray().isEmpty());
}

QTEST_MAIN(TestSharedBoard)
#include "tst_sharedboard.moc"
