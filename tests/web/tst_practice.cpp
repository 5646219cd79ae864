/*
 * Starts several members' programs on one cloud server and follows a practice through their eyes:
 * what each has loaded, and which colour he sees in the picture of another's page. As a rule one
 * member opens the page, the rest are seen to watch it, and the practice button then switches
 * between one page for all and a page for each. Pages are painted in different colours so that a
 * picture tells whose page it shows. News between programs takes time, so effects are awaited with
 * the QTRY_ macros, while a plain check reads what has to be true by then.
 */
#include "page.h"

#include <support/relay.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QRegularExpression>
#include <QtEndian>
#include <QTest>

#include <csignal>

namespace {

const char Window[] = "MultBrowser";
const char Plates[] = "Why do volcanoes stand in rows?";
const char Typed[] = "document.getElementById('answer').value";
// Each pair of these differs by far more than isLike() allows: red is 36 in Untouched, 138 in Bens
// and 181 in Teachers. A further colour has to keep such a distance in at least one channel.
const QColor Untouched = "#243046";
const QColor Bens = "#8A4FBF";
const QColor Teachers = "#B5483A";

// The answer of pageSound is compared as a whole number, so ForClass also says that the Muted bit
// is not set.
enum Audio { OnlyHere = 0, ForClass = 1, Muted = 8 };

// The browser in which students practise, in the hands of one member.
class PracticePage final : public Page
{
public:
    explicit PracticePage(TestMember &member)
        : Page(member, Window)
    { }

    void paint(const QColor &colour)
    {
        // colour() looks at 0.02 of the picture's height, so the page has to be at its top for the
        // header to be found there. The style changes in this member's page alone; others see it
        // when they watch him.
        script(qPrintable(
            "scrollTo(0, 0); document.querySelector('header').style.background = '" + colour.name() + "'"));
    }
    // colour() is null for a closed window, too, so isLoaded() has to come with it. This holds for
    // whoever browses himself, the leader included.
    bool hasOwnPage() { return isLoaded(Plates) && colour().isNull(); }
    int sound() { return ask("pageSound").toInt(); }
    QString typed() { return script(Typed).toString(); }

    // The teacher's controls.
    void pressPractice() { ask("click", {{"widget", "practiceBtn"}, {"double", true}}); } // as some do
    QString picked()
    {
        return ask("read", {{"widget", "studentBox"}, {"property", "currentText"}}).toString();
    }
    int listed() { return ask("read", {{"widget", "studentBox"}, {"property", "count"}}).toInt(); }
    // Steps until the name comes up, at most four times to the left and then four to the right,
    // since the starting place is not known. In a list of four, three steps lead from one end to
    // the other. Whoever lies between is picked on the way.
    bool pick(const QString &name)
    {
        const bool hasArrows = ask("read", {{"widget", "leftBtn"}, {"property", "visible"}}).toBool();
        for (const bool left : {true, false}) {
            for (int i = 0; i < 4 && picked() != name; ++i) {
                if (hasArrows) // a narrow bar has none
                    ask("click", {{"widget", left ? "leftBtn" : "rightBtn"}});
                else
                    ask("type", {{"widget", "studentBox"}, {"key", left ? "Up" : "Down"}});
            }
        }
        return picked() == name;
    }
};

// Asks the whole member and not one page, so it can also be put to a program that has just
// started.
bool leads(TestMember &member)
{
    return member.ask("widgets").toArray().contains("ComboBoxInRoom"); // to choose a student
}

} // namespace

// Students practise, each on a page of his own, and all watch the one whom the teacher picks.
class TestPractice : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void classPractises_data();
    void classPractises();
    void watchesTheFirstDevice();
    void onlyTheOpenerLeads();
    void whoMayNoLongerOnlyWatches();
    void dropsDamagedStatuses();
    void openerComesBack();
    void assistantStandsIn_data();
    void assistantStandsIn();
    void standInKeepsItsPlace_data();
    void standInKeepsItsPlace();
    void oneOfTwoStandsIn();
    void othersCloseWhatIsAbandoned();
    void opensPracticeFiles();

private:
    QString address(const char *path) const { return m_cloud.address() + QLatin1String(path); }
    // The member passed here gets the page, and the others watch him. It need not be the teacher:
    // whoMayNoLongerOnlyWatches() passes a student.
    void open(TestMember &teacher)
    {
        teacher.ask("openPage", {{"url", address("/web/")}, {"practice", true}});
    }

    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestPractice::initTestCase()
{
    // Runs once before the first test, so the sample pages are in place before a member's program
    // asks for them.
    m_cloud.setHandler(m_folder);
}

void TestPractice::classPractises_data()
{
    QTest::addColumn<bool>("stream");
    QTest::addColumn<bool>("electronic"); // the teacher's classroom
    // Two rows, not four: the way of sharing and the kind of classroom change together.
    QTest::newRow("as a stream") << true << false;
    QTest::newRow("in cells") << false << true;
}

void TestPractice::classPractises()
{
    QFETCH(bool, stream);
    QFETCH(bool, electronic);
    TestMember teacherMember(0, m_cloud), annaMember(1, m_cloud), benMember(2, m_cloud),
        lateMember(3, m_cloud);
    PracticePage teacher(teacherMember), anna(annaMember), ben(benMember), late(lateMember);
    // Set for all four before the window opens, so that the one who shares and those who watch go
    // by the same value.
    for (TestMember *member : {&teacherMember, &annaMember, &benMember, &lateMember})
        member->ask("setting", {{"key", "UseStreamWebShare"}, {"value", stream}});
    if (electronic) {
        teacherMember.ask("electronic");
        teacherMember.ask("resize", {{"width", 1500}, {"height", 900}}); // else its tools lie over the bar
    }
    const QJsonObject home{{"widget", "homeBtn"}, {"property", "enabled"}};
    // Gone before the window opens, so that his return further down falls into a practice that is
    // already under way.
    lateMember.ask("leave");
    benMember.ask("resize", {{"width", 900}, {"height", 800}});
    open(teacherMember);
    QTRY_VERIFY(teacher.isLoaded(Plates));
    QTRY_VERIFY(anna.isLike(Untouched) && ben.isLike(Untouched));
    QCOMPARE(teacher.sound(), int(ForClass));

    // Each on a page of his own, and nobody hears the teacher's.
    teacher.pressPractice();
    QTRY_VERIFY(anna.hasOwnPage() && ben.hasOwnPage());
    QCOMPARE(teacher.sound(), int(OnlyHere));
    ben.paint(Bens);

    // The teacher watches one of them, and writes into his page.
    teacherMember.takePicture("practice begins");
    // The first question about tips starts the collecting and gives none. The check below then
    // covers just what came up while the teacher was picking.
    annaMember.ask("tips");
    const QJsonObject arrow{{"widget", "rightBtn"}, {"property", "x"}};
    const QJsonValue place = teacher.ask("read", arrow);
    QVERIFY(teacher.pick("Noah Lindt"));
    QTRY_VERIFY(teacher.isLike(Bens));
    QCOMPARE(teacher.ask("read", arrow), place); // the next press is to go there, too
    QCOMPARE(annaMember.ask("tips").toArray(), QJsonArray()); // whom he has passed
    QVERIFY(!teacher.ask("read", home).toBool()); // it would turn the page behind this one
    // Keys sent to the picture go to whatever has the focus in Ben's page, so the field needs it
    // first.
    ben.script("document.getElementById('answer').focus()");
    teacher.ask("type", {{"widget", "watchedPage"}, {"text", "Pacific"}});
    QTRY_COMPARE(ben.typed(), QString("Pacific"));
    QVERIFY(anna.typed().isEmpty());

    // What she pastes there is hers: his page uses his own clipboard.
    ben.script("uses = 0; onpaste = oncopy = () => { ++uses; }; 0");
    // The leading blank makes the result readable: "Pacific" and " plate" give "Pacific plate".
    teacherMember.ask("copy", {{"text", " plate"}});
    const auto press = [&teacher](const char *key) {
        teacher.ask("type", {{"widget", "watchedPage"}, {"key", key}});
    };
    // Tells when a key has arrived: the selection starts at 0 after Ctrl+A, and at 7, the length
    // of "Pacific", after End.
    const auto caret
        = [&ben] { return ben.script("document.getElementById('answer').selectionStart").toInt(); };
    // What Ctrl+C selects here must not replace the copied text: if it did, the paste would give
    // "PacificPacific". Nor may his page notice a copy or a paste, which is why its count stays at
    // 0.
    press("Ctrl+A");
    press("Ctrl+C");
    QTRY_COMPARE(caret(), 0);
    press("End");
    QTRY_COMPARE(caret(), int(qstrlen("Pacific"))); // text could come before a key pressed at the same time
    press("Ctrl+V");
    QTRY_COMPARE(ben.typed(), QString("Pacific plate"));
    QCOMPARE(ben.script("uses"), QJsonValue(0));

    // Also in a list that drops down.
    const QJsonValue list
        = ben.script("scrollTo(0, 0); const list = document.getElementById('plate');"
                     "list.scrollIntoView({block: 'center'}); const box = list.getBoundingClientRect();"
                     "[(box.x + box.width / 2) / innerWidth, (box.y + box.height / 2) / innerHeight]");
    // The script gives the middle of the list as shares of the page, which is what clickWatched
    // takes of the picture. A box at x 100 that is 200 wide, in a page of 1000, gives (100 + 200 /
    // 2) / 1000 = 0.2.
    teacher.ask("clickWatched", {{"at", list}});
    // The keys go to the picture although the list is open in Ben's page: Down moves to an entry
    // and Return takes it.
    teacher.ask("type", {{"widget", "watchedPage"}, {"key", "Down"}});
    teacherMember.takePicture("practice list");
    teacher.ask("type", {{"widget", "watchedPage"}, {"key", "Return"}});
    QTRY_COMPARE(ben.script("document.getElementById('plate').value"), QJsonValue("Pacific plate"));

    // He drags something there beyond the picture's edge.
    ben.script("ends = 0; onmouseup = () => { ++ends; }; 0");
    // Pressed in the middle and let go a tenth of the height above the upper edge: -60 in a
    // picture 600 high. The release has to reach his page all the same, and once, or the page
    // would go on dragging.
    teacher.ask("clickWatched", {{"at", QJsonArray{0.5, 0.5}}, {"to", QJsonArray{0.5, -0.1}}});
    QTRY_COMPARE(ben.script("ends"), QJsonValue(1));
    teacherMember.takePicture("practice teacher");
    benMember.takePicture("practice shown student");
    annaMember.takePicture("practice student");

    // Who comes late practises too, and can be picked.
    lateMember.ask("join");
    QTRY_VERIFY(late.hasOwnPage());
    // The list was scrolled into view before, so painting also brings the header back to where
    // colour() looks.
    ben.paint(Bens);
    QTRY_VERIFY(teacher.isLike(Bens));
    // One entry more than there are students: 4 with three of them, 3 once Ben has left.
    QTRY_COMPARE(teacher.listed(), 4);

    // All are back on the teacher's page, and then look at what Ben has done.
    teacher.pressPractice();
    QTRY_VERIFY(anna.isLike(Untouched) && ben.isLike(Untouched) && late.isLike(Untouched));
    // Null here means that she is back on a page that she uses herself and no longer watches Ben.
    QVERIFY(teacher.colour().isNull());
    QVERIFY(teacher.ask("read", home).toBool());
    QCOMPARE(teacher.sound(), int(ForClass));
    // With no practice on, a pick shows the student's page to the whole class. Ben himself doesn't
    // watch: he keeps working on the page that the others see, and the sound now comes from there.
    QVERIFY(teacher.pick("Noah Lindt"));
    QTRY_VERIFY(anna.isLike(Bens) && late.isLike(Bens) && teacher.isLike(Bens));
    QVERIFY(ben.hasOwnPage());
    QCOMPARE(ben.sound(), int(ForClass));
    QCOMPARE(teacher.sound(), int(Muted)); // nobody hears a page that is not seen
    annaMember.takePicture("practice pause");

    // He leaves: the teacher's page again, also when he is back.
    benMember.ask("leave");
    QTRY_VERIFY(anna.isLike(Untouched));
    QTRY_COMPARE(teacher.listed(), 3);
    benMember.ask("join");
    QTRY_VERIFY(ben.isLike(Untouched));
    QTRY_COMPARE(teacher.listed(), 4);
    // Being listed again doesn't make him the picked one again: she still has her own page.
    QVERIFY(teacher.colour().isNull());

    // On from where they were.
    annaMember.ask("tips");
    teacher.pressPractice();
    QTRY_VERIFY(anna.hasOwnPage() && ben.hasOwnPage() && late.hasOwnPage());
    // Compared as a whole list, so the hint has to come once and nothing else with it.
    QCOMPARE(annaMember.ask("tips").toArray(), QJsonArray{"This page is yours now: try it yourself."});
}

// Whoever is there with two devices is watched on one, and that one goes on for the other.
void TestPractice::watchesTheFirstDevice()
{
    // The phone is a second device of the user who joins as Ben further down: both have the number
    // 2, and --client tells them apart.
    TestMember teacherMember(0, m_cloud), annaMember(1, m_cloud),
        phoneMember(2, m_cloud, {"--client=1", "--phone"});
    PracticePage teacher(teacherMember), anna(annaMember), phone(phoneMember);
    open(teacherMember);
    QTRY_VERIFY(anna.isLike(Untouched));
    auto otherMember = std::make_unique<TestMember>(0, m_cloud, QStringList("--client=1"));
    PracticePage other(*otherMember);
    // The teacher's other device only watches, although the page was opened by the same user.
    QTRY_VERIFY(other.isLike(Untouched));
    teacher.paint(Teachers);
    QTRY_VERIFY(anna.isLike(Teachers) && other.isLike(Teachers));

    teacherMember.ask("tips");
    teacher.pressPractice();
    QTRY_VERIFY(phone.hasOwnPage());
    // The same colour as the teacher's own page does no harm: isLike() is false for whoever
    // browses himself, so it holds only once the phone's page is being watched.
    phone.paint(Teachers);
    QVERIFY(teacher.pick("Noah Lindt"));
    QTRY_VERIFY(teacher.isLike(Teachers) && other.isLike(Teachers));
    QCOMPARE(teacherMember.ask("tips").toArray().last().toString(),
        QString("You can only watch this page: it is on a phone or tablet."));
    phone.script("document.getElementById('answer').focus()");
    teacher.ask("type", {{"widget", "watchedPage"}, {"text", "Atlantic"}});

    auto benMember = std::make_unique<TestMember>(2, m_cloud);
    PracticePage ben(*benMember);
    QTRY_VERIFY(ben.hasOwnPage() && phone.hasOwnPage());
    ben.paint(Bens);
    // Both of the teacher's devices move on to the computer by themselves, with no new pick.
    QTRY_VERIFY(teacher.isLike(Bens) && other.isLike(Bens));
    // Both fields get the focus, so that it isn't the focus which decides where the text arrives.
    for (PracticePage *page : {&ben, &phone})
        page->script("document.getElementById('answer').focus()");
    teacher.ask("type", {{"widget", "watchedPage"}, {"text", "Pacific"}});
    QTRY_COMPARE(ben.typed(), QString("Pacific"));
    // Checked after "Pacific" has arrived at the other device. It covers the earlier "Atlantic",
    // too, which the phone must not take.
    QVERIFY(phone.typed().isEmpty());

    benMember.reset();
    // With the computer gone the phone is watched again, and its colour tells the two pages apart.
    phone.paint(Teachers);
    QTRY_VERIFY(teacher.isLike(Teachers));
}

void TestPractice::onlyTheOpenerLeads()
{
    TestMember teacherMember(0, m_cloud), annaMember(1, m_cloud), benMember(2, m_cloud);
    PracticePage teacher(teacherMember), anna(annaMember), ben(benMember);
    open(teacherMember);
    QTRY_VERIFY(anna.isLike(Untouched) && ben.isLike(Untouched));
    // The window's status from before the practice. An authorised student sends it again later,
    // which must not end what has begun since.
    const QByteArray before = QByteArray::fromBase64(anna.ask("windowStatus").toString().toLatin1());
    teacher.pressPractice();
    QTRY_VERIFY(anna.hasOwnPage() && ben.hasOwnPage());
    QVERIFY(teacher.pick("Noah Lindt"));
    QTRY_VERIFY(teacher.isLike(Untouched));

    // Nobody else works on the page that is shown, and nobody at all on the others.
    for (PracticePage *page : {&anna, &ben})
        page->script("document.getElementById('answer').focus()");
    // Both attempts go out before the text that is allowed. Ben's field is then compared as a
    // whole, so "Nazca" with anything of Anna's before it would fail.
    anna.ask("operate", {{"user", qint64(benMember.userId())}, {"text", "Anna was here"}});
    teacher.ask("operate", {{"user", qint64(annaMember.userId())}, {"text", "Teacher"}});
    annaMember.ask("state");
    teacher.ask("type", {{"widget", "watchedPage"}, {"text", "Nazca"}});
    QTRY_COMPARE(ben.typed(), QString("Nazca"));
    QVERIFY(anna.typed().isEmpty());

    // Who may operate windows still doesn't end the practice, nor for who comes late.
    teacherMember.ask("authorize", {{"user", qint64(annaMember.userId())}});
    QTRY_VERIFY(annaMember.state("authority").toBool());
    anna.ask("sendStatus", {{"data", QString::fromLatin1(before.toBase64())}});
    annaMember.ask("state");
    // Joins after the old status was sent, so his page shows whether the practice still stands for
    // someone who knew nothing of it before.
    TestMember lateMember(3, m_cloud);
    PracticePage late(lateMember);
    QTRY_VERIFY(late.hasOwnPage());
    QVERIFY(ben.hasOwnPage() && anna.hasOwnPage());
    const QJsonArray whyNot{"Clara Weiss leads a practice here, and has to end it first."};
    annaMember.ask("tips");
    // An ordinary page and a practice page are refused alike. Asking for the tips empties them, so
    // each turn has to bring the reason anew.
    for (const bool practice : {false, true}) {
        annaMember.ask("openPage", {{"url", address("/web/rocks.html")}, {"practice", practice}});
        QCOMPARE(annaMember.ask("tips").toArray(), whyNot);
    }
    ben.paint(Bens);
    QTRY_VERIFY(teacher.isLike(Bens));
    teacherMember.ask("authorize", {{"user", qint64(annaMember.userId())}, {"on", false}});
    QTRY_VERIFY(!annaMember.state("authority").toBool());
    anna.script("document.querySelector('#colour').click()");
    QVERIFY(anna.hasOwnPage());

    // Once it is over and out of the way, it stays there.
    teacher.pressPractice();
    QTRY_VERIFY(!anna.hasOwnPage());
    teacherMember.ask("authorize", {{"user", qint64(annaMember.userId())}});
    teacherMember.ask("minimise", {{"window", "MultBrowser"}});
    // Read from Anna's program, not the teacher's: it is her window that has to follow, and then
    // stay as it is when she tries to open a page.
    const auto isMinimised = [&] { return annaMember.window("MultBrowser")["minimized"].toBool(); };
    QTRY_VERIFY(annaMember.state("authority").toBool() && isMinimised());
    annaMember.ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_COMPARE(annaMember.ask("read", {{"widget", "toast"}, {"property", "text"}}),
        QJsonValue("Clara Weiss has to close the practice browser first."));
    QVERIFY(isMinimised());
}

// On a page that all see.
void TestPractice::whoMayNoLongerOnlyWatches()
{
    TestMember teacherMember(0, m_cloud), annaMember(1, m_cloud);
    PracticePage teacher(teacherMember), anna(annaMember);
    // Waits until the change has reached Anna's own program. Without that, her next action could
    // still go by the old right.
    const auto authorize = [&](bool on) {
        teacherMember.ask("authorize", {{"user", qint64(annaMember.userId())}, {"on", on}});
        QTRY_COMPARE(annaMember.state("authority").toBool(), on);
    };
    authorize(true);
    open(annaMember);
    // The usual parts are exchanged: the student has the page and the teacher watches it.
    QTRY_VERIFY(anna.isLoaded(Plates) && teacher.isLike(Untouched));
    teacherMember.ask("tips");
    teacher.ask("clickWatched", {{"at", QJsonArray{0.5, 0.5}}});
    QTRY_VERIFY(teacherMember.ask("tips").toArray().contains(
        "You are watching this page: it can't be used from here."));
    anna.script("window.presses = 0; onmousedown = () => ++presses");
    // On, off and on again, to see that the right comes back as well. The count is set to 0 in
    // each turn, so the expected presses are 1, 0 and 1.
    for (const bool on : {true, false, true}) {
        authorize(on);
        anna.script("presses = 0");
        anna.ask("clickInPage", {{"element", "h1"}});
        // That a click doesn't arrive can't be awaited, so a fixed pause gives one that is merely
        // late the time to be counted.
        QTest::qWait(200);
        QCOMPARE(anna.script("presses").toInt(), int(on));
    }
}

void TestPractice::dropsDamagedStatuses()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    PracticePage teacher(teacherMember), student(studentMember);
    open(teacherMember);
    QTRY_VERIFY(student.isLike(Untouched));

    // Behind the address: two flags, the state of the practice, and whose page is shown.
    const QByteArray good = QByteArray::fromBase64(teacher.ask("windowStatus").toString().toLatin1());
    // The address ends with a zero byte, and the fields follow without gaps. If that byte is at
    // 60, the flags begin at 61, the state at 63 and the user's number at 67, and the whole is 75
    // bytes long.
    const int flags = good.indexOf('\0', good.indexOf("http://")) + 1;
    const int state = flags + 2, uid = state + 4;
    // Stops the test if the layout has changed, since the offsets would then damage other bytes
    // than those meant.
    QCOMPARE(good.size(), uid + 8);
    const auto with = [&](qint32 number) {
        QByteArray status = good;
        // Works on a copy and changes just the four bytes of the state, so good can be used again
        // for each number.
        qToLittleEndian(number, status.data() + state);
        return status;
    };
    const auto send = [&](const QByteArray &status) {
        teacher.ask("sendStatus", {{"data", QString::fromLatin1(status.toBase64())}});
    };
    const QByteArray practising = with(1);
    // Sends the cuts that fall inside a field. With the offsets 61, 63 and 67 these are the
    // lengths 1 to 60, 64 to 66 and 68 to 74. Lengths 61, 62, 63 and 67 end where a field ends and
    // are left out, as such a status counts.
    for (int size = 1; size < practising.size(); ++size)
        if (size < flags || (size > state && size != uid))
            send(practising.left(size));
    for (const qint32 number : {-1, 4, INT_MAX, INT_MIN})
        send(with(number));
    // Replaces everything from the zero byte on with a mebibyte of letters, so the address never
    // ends. The copy keeps practising whole for its use below.
    send(QByteArray(practising).replace(flags - 1, practising.size(), QByteArray(1 << 20, 'a')));
    // The state in the cut ones was 1, so had one been taken, the student could have a page of his
    // own by now. That he sees the new colour shows that he still watches.
    teacher.paint(Teachers);
    QTRY_VERIFY(student.isLike(Teachers));

    // One that ends before a field leaves that as it was.
    studentMember.ask("tips");
    // Ends right behind the state, so the practice begins although no user's number comes with it.
    send(practising.left(uid));
    QTRY_VERIFY(student.hasOwnPage());
    QCOMPARE(studentMember.ask("tips").toArray(), QJsonArray{"This page is yours now: try it yourself."});
}

void TestPractice::openerComesBack()
{
    // Held by pointer, since this program is killed later and another takes its place.
    auto teacherMember = std::make_unique<TestMember>(0, m_cloud);
    TestMember annaMember(1, m_cloud), benMember(2, m_cloud);
    PracticePage anna(annaMember), ben(benMember);
    // Makes its page anew in each call, because a page refers to its member and the teacher's is
    // replaced further down. The name and the colour have to fit together: the name alone would
    // not show that the picture runs.
    const auto watchesBen = [&](const QColor &colour) {
        PracticePage teacher(*teacherMember);
        return teacher.isOpen() && teacher.picked() == "Noah Lindt" && teacher.isLike(colour);
    };
    {
        PracticePage teacher(*teacherMember);
        open(*teacherMember);
        QTRY_VERIFY(anna.isLike(Untouched) && ben.isLike(Untouched));
        teacher.pressPractice();
        QTRY_VERIFY(anna.hasOwnPage() && ben.hasOwnPage());
        ben.paint(Bens);
        QVERIFY(teacher.pick("Noah Lindt"));
        QTRY_VERIFY(watchesBen(Bens));
    }

    // Lines are lost for a moment, and what was typed on their pages stays.
    anna.script("location = '#/quiz'; typed = 'Granite'");
    // Both her window and the document in it need the focus, or keys would not get into her page.
    const auto annaTypes
        = [&] { return annaMember.ask("activate").toBool() && anna.script("document.hasFocus()").toBool(); };
    anna.ask("click");
    QTRY_VERIFY(annaTypes());
    for (TestMember *member : {teacherMember.get(), &annaMember})
        member->ask("cut");
    // Painted after the two lines were cut, so seeing this colour means that pictures arrive again
    // and not that an old one was left standing.
    ben.paint(Teachers);
    QTRY_VERIFY(watchesBen(Teachers));
    QTRY_VERIFY(anna.hasOwnPage());
    // The variable typed lives in the loaded page, and loading it again would lose it. The address
    // and the text together show that she has kept the same page at the same place.
    QCOMPARE(anna.script("location.hash + typed").toString(), QString("#/quizGranite"));
    QTRY_VERIFY(annaTypes());
    QVERIFY(anna.ask("read", {{"widget", "recvhomeBtn"}, {"property", "enabled"}}).toBool());

    // Ben's comes back after the others'.
    benMember.suspend(true);
    ::kill(relayOf(TestMember::room()), SIGKILL);
    // Ben's program is halted and can't connect again, while the others do. Only when the list has
    // shrunk to 2 has the teacher seen him go, and only then does his return mean anything.
    QTRY_COMPARE(PracticePage(*teacherMember).listed(), 2);
    benMember.suspend(false);
    QTRY_VERIFY(watchesBen(Teachers));

    // Then his program.
    teacherMember->kill();
    teacherMember = std::make_unique<TestMember>(0, m_cloud);
    // The new program has picked nobody itself, yet it has to come up with Ben picked and his page
    // in view.
    QTRY_VERIFY(watchesBen(Teachers));
    QVERIFY(anna.hasOwnPage() && ben.hasOwnPage());
    ben.paint(Bens);
    QTRY_VERIFY(watchesBen(Bens));
    ben.script("document.getElementById('answer').focus()");
    ben.ask("typeInPage", {{"text", "Basalt"}});
    // The message at the very end is for those who have typed, so his entry has to be on record
    // before the window closes.
    QTRY_VERIFY(!benMember.ask("ownEntries").toArray().isEmpty());
    PracticePage(*teacherMember).pressPractice();
    QTRY_VERIFY(anna.isLike(Untouched) && ben.isLike(Untouched));

    // Their pages stay until he closes his window, if he wants that. Who has typed there reads who it was.
    for (const char *answer : {"No", "Yes"}) {
        // In the second turn this shows that "No" has left the window where it was.
        QVERIFY(ben.isOpen());
        teacherMember->tell("closePage", {{"window", Window}});
        QTRY_VERIFY(teacherMember->ask("dialog").isObject());
        teacherMember->takePicture("practice closes");
        // A second wish to close, while the dialog is still open. It must not bring another
        // dialog, so one answer has to be enough.
        teacherMember->ask("say", {{"window", Window}, {"command", "close practice"}});
        teacherMember->ask("press", {{"button", answer}});
        QTRY_VERIFY(teacherMember->ask("dialog").isNull()); // it was asked once
    }
    QTRY_VERIFY(!ben.isOpen());
    QTRY_COMPARE(benMember.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
        QString("Clara Weiss has closed “Practice browser”."));
}

void TestPractice::assistantStandsIn_data()
{
    QTest::addColumn<bool>("ends"); // the leader's program; else the line breaks
    QTest::newRow("leader left") << true;
    QTest::newRow("line broke") << false;
}

void TestPractice::assistantStandsIn()
{
    QFETCH(bool, ends);
    auto teacherMember = std::make_unique<TestMember>(0, m_cloud);
    TestMember annaMember(1, m_cloud), benMember(2, m_cloud), assistantMember(3, m_cloud, {"--assistant"});
    PracticePage anna(annaMember), ben(benMember), assistant(assistantMember);
    open(*teacherMember);
    QTRY_VERIFY(anna.isLike(Untouched) && ben.isLike(Untouched) && assistant.isLike(Untouched));
    PracticePage(*teacherMember).pressPractice();
    QTRY_VERIFY(anna.hasOwnPage() && ben.hasOwnPage());
    anna.script("document.getElementById('answer').value = 'Granite'");
    ben.paint(Bens);

    if (ends) {
        teacherMember->kill();
    } else {
        // Halted before the relay is killed, so that he can't connect again while the assistant
        // takes over.
        teacherMember->suspend(true);
        ::kill(relayOf(TestMember::room()), SIGKILL);
    }
    assistantMember.ask("activate");
    QTRY_VERIFY(assistant.ask("read", {{"widget", "goOnBtn"}, {"property", "visible"}}).toBool());
    assistantMember.takePicture("the leader has gone");
    assistant.ask("click", {{"widget", "goOnBtn"}});
    QTRY_VERIFY(assistant.isLoaded(Plates));
    QVERIFY(assistant.pick("Noah Lindt"));
    // Ben's colour was set before the leader went, so his page has lived through the change.
    QTRY_VERIFY(assistant.isLike(Bens));
    assistantMember.takePicture("an assistant leads");
    // Ends the practice and, after a look at the assistant's page, begins it again: the button has
    // to work for him as for the opener.
    assistant.pressPractice();
    assistant.paint(Teachers);
    QTRY_VERIFY(anna.isLike(Teachers) && ben.isLike(Teachers));
    assistant.pressPractice();
    QTRY_VERIFY(anna.hasOwnPage() && ben.hasOwnPage());
    QCOMPARE(anna.typed(), QString("Granite"));
    // Picked once more, as ending the practice had taken him back to his own page. The returning
    // leader is to find this choice.
    QVERIFY(assistant.pick("Noah Lindt"));

    // Whoever has opened it leads again, and still watches Noah.
    if (ends)
        teacherMember = std::make_unique<TestMember>(0, m_cloud);
    else
        teacherMember->suspend(false);
    // Made only now, since in one of the two cases the member behind it is a new one.
    PracticePage teacher(*teacherMember);
    QTRY_VERIFY(leads(*teacherMember) && teacher.isLike(Bens));
    QTRY_VERIFY(!leads(assistantMember) && assistant.isLike(Bens));
    teacherMember->takePicture("the leader is back");
    teacher.pressPractice();
    // The assistant's page was left in the other colour, so this one shows that the class is back
    // with the teacher's.
    teacher.paint(Untouched);
    QTRY_VERIFY(anna.isLike(Untouched) && ben.isLike(Untouched) && assistant.isLike(Untouched));
}

void TestPractice::standInKeepsItsPlace_data()
{
    QTest::addColumn<QString>("state");
    QTest::newRow("in full screen") << "maximized";
    QTest::newRow("minimised") << "minimized";
}

void TestPractice::standInKeepsItsPlace()
{
    QFETCH(QString, state);
    auto teacherMember = std::make_unique<TestMember>(0, m_cloud);
    TestMember annaMember(1, m_cloud), assistantMember(3, m_cloud, {"--assistant"});
    PracticePage anna(annaMember), assistant(assistantMember);
    // The teacher is asked only while he is there. The pointer has to be empty after his program
    // is killed, or this would ask a program that no longer runs.
    const auto areAll = [&](bool isSo) {
        return annaMember.window(Window).value(state).toBool() == isSo
            && assistantMember.window(Window).value(state).toBool() == isSo
            && (!teacherMember || teacherMember->window(Window).value(state).toBool() == isSo);
    };
    open(*teacherMember);
    QTRY_VERIFY(anna.isLike(Untouched) && assistant.isLike(Untouched));
    PracticePage(*teacherMember).pressPractice();
    QTRY_VERIFY(anna.hasOwnPage());
    // Full screen is set by the teacher before he goes. Minimising is left to the assistant, who
    // first needs the button in the window to take over.
    if (state == "maximized") {
        teacherMember->ask("fullScreen", {{"on", true}});
        QTRY_VERIFY(areAll(true));
    }
    teacherMember->kill();
    teacherMember.reset();

    assistantMember.ask("activate");
    QTRY_VERIFY(assistant.ask("read", {{"widget", "goOnBtn"}, {"property", "visible"}}).toBool());
    assistant.ask("click", {{"widget", "goOnBtn"}});
    QTRY_VERIFY(leads(assistantMember));
    if (state == "minimized")
        assistant.ask("minimise");
    QTRY_VERIFY(areAll(true));
    assistantMember.takePicture("stands in " + state);

    teacherMember = std::make_unique<TestMember>(0, m_cloud);
    QTRY_VERIFY(leads(*teacherMember) && !leads(assistantMember));
    // His new program has to take the window's state from the others instead of opening it in its
    // usual size.
    QTRY_VERIFY(areAll(true));
    teacherMember->takePicture("leads again " + state);
}

void TestPractice::oneOfTwoStandsIn()
{
    auto teacherMember = std::make_unique<TestMember>(0, m_cloud);
    TestMember annaMember(1, m_cloud), oneMember(3, m_cloud, {"--assistant"}),
        otherMember(4, m_cloud, {"--assistant"});
    PracticePage anna(annaMember), one(oneMember), other(otherMember);
    open(*teacherMember);
    QTRY_VERIFY(anna.isLike(Untouched) && one.isLike(Untouched) && other.isLike(Untouched));
    PracticePage(*teacherMember).pressPractice();
    QTRY_VERIFY(anna.hasOwnPage());
    anna.paint(Bens);
    teacherMember->kill();
    for (PracticePage *page : {&one, &other})
        QTRY_VERIFY(page->ask("read", {{"widget", "goOnBtn"}, {"property", "visible"}}).toBool());

    // Neither has heard of the other one yet.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // The relay is halted, not killed: the lines stay up but carry nothing, so each of the two
    // takes over without learning of the other.
    for (PracticePage *page : {&one, &other})
        page->ask("click", {{"widget", "goOnBtn"}});
    // For this moment there are two leaders, which is the conflict that has to be settled once the
    // relay runs on.
    QVERIFY(leads(oneMember) && leads(otherMember));
    ::kill(relay, SIGCONT);
    // True when exactly one of them leads: neither two nor none will do.
    QTRY_VERIFY(leads(oneMember) != leads(otherMember));
    // Which of the two gives way is left open, so the parts are taken from the outcome.
    PracticePage &leader = leads(oneMember) ? one : other;
    PracticePage &follower = leads(oneMember) ? other : one;
    QVERIFY(leader.pick("Mia Berg"));
    // The one who gave way has to follow the choice of the other, and sees the same page.
    QTRY_VERIFY(leader.isLike(Bens) && follower.isLike(Bens));
    leader.pressPractice();
    leader.paint(Teachers);
    QTRY_VERIFY(anna.isLike(Teachers) && follower.isLike(Teachers));

    teacherMember = std::make_unique<TestMember>(0, m_cloud);
    // The opener goes before both, whichever of them led until now.
    QTRY_VERIFY(leads(*teacherMember) && !leads(oneMember) && !leads(otherMember));
}

void TestPractice::othersCloseWhatIsAbandoned()
{
    TestMember teacherMember(0, m_cloud), annaMember(1, m_cloud), benMember(2, m_cloud),
        assistantMember(3, m_cloud, {"--assistant"});
    PracticePage teacher(teacherMember), anna(annaMember), ben(benMember);
    open(teacherMember);
    teacherMember.ask("authorize", {{"user", qint64(annaMember.userId())}});
    QTRY_VERIFY(annaMember.state("authority").toBool() && anna.isLike(Untouched));
    teacher.pressPractice();
    QTRY_VERIFY(anna.hasOwnPage() && ben.hasOwnPage());
    annaMember.ask("openPage", {{"url", address("/web/rocks.html")}});
    // Anna may operate windows, but with the leader present her wish for another page leaves the
    // practice open.
    QVERIFY(anna.isOpen()); // the teacher is there

    const auto mayClose = [&annaMember] {
        return annaMember.ask("read", {{"widget", "SharingWidgetClose"}, {"property", "enabled"}}).toBool();
    };
    teacherMember.ask("leave");
    // Anna, Ben and the assistant are left. The leader's going is not enough: while the assistant
    // could take over, she can't close the window.
    QTRY_COMPARE(annaMember.state("members").toArray().size(), 3);
    QVERIFY(!mayClose());
    assistantMember.ask("leave");
    // With the assistant gone, too, just the two students remain, and one who may operate windows
    // can close it.
    QTRY_VERIFY(mayClose());
    QCOMPARE(annaMember.state("members").toArray().size(), 2);
    for (const char *answer : {"No", "Yes"}) { // the others have their pages there
        QVERIFY(ben.isOpen());
        // Told, not asked: the command leads to a dialog, and the test has to go on to answer it.
        annaMember.tell("openPage", {{"url", address("/web/rocks.html")}});
        QTRY_VERIFY(annaMember.ask("dialog").isObject());
        annaMember.ask("press", {{"button", answer}});
        QTRY_VERIFY(annaMember.ask("dialog").isNull());
    }
    QTRY_VERIFY(!anna.isOpen() && !ben.isOpen());
    // The page she asked for opens in the ordinary browser, a window with another name, so a plain
    // Page is made for it. Untouched fits there, too, as the sample pages share their header.
    QTRY_VERIFY(Page(benMember, "browser").isLike(Untouched));
}

void TestPractice::opensPracticeFiles()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    PracticePage teacher(teacherMember), student(studentMember);
    // Set before the file is opened, so that the failure is waiting when the bookmarks are asked
    // for.
    m_cloud.setAnswers("api/zembra.api.php", {CloudAnswer::failure(105)}); // of his bookmarks
    teacherMember.ask("open", {{"file", "Questions about plates.edx"}});
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    teacherMember.ask("press", {{"button", "OK"}});
    QTRY_VERIFY(teacher.isLoaded(Plates));
    QTRY_VERIFY(student.isLike(Untouched));
    const QString query = teacher.script("location.search").toString();
    // The number of the course is the one part left open, and it must not begin with 0. The rest
    // is fixed, order included, and the anchors allow nothing before or after it.
    const QRegularExpression all(
        "^[?]schoolId=1&courseId=[1-9][0-9]*&classId=1&initiatorUid=1000&identity=teacher"
        "&deviceType=pc&lang=en$");
    QVERIFY2(all.match(query).hasMatch(), qPrintable(query));
    teacher.pressPractice();
    QTRY_VERIFY(student.hasOwnPage());
    // The student's page gets the leader's query unchanged, down to "identity=teacher".
    QCOMPARE(student.script("location.search").toString(), query);
    // The question about the file came to the opener alone.
    QVERIFY(studentMember.ask("dialog").isNull());
}

QTEST_MAIN(TestPractice)
#include "tst_practice.moc"
