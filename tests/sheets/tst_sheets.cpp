/*
 * Runs one spreadsheet in a class of several members and checks that cells, selections and
 * scrolling agree, over good, halted and slow lines. Each test makes its own members on the common
 * cloud server, wraps them as Sheet, and waits for their pages before it acts. Sheet works from
 * outside, by commands to its member and scripts in the page. Member 0 opens the file and gives
 * authority; the others only watch until they have it. What has to travel is waited for with QTRY
 * macros, and plain comparisons are for what must hold by then.
 */
#include <support/relay.h>
#include <support/slowlines.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

#include <csignal>

namespace {

// A spreadsheet in the hands of one member.
class Sheet final : public FirstWindow
{
public:
    using FirstWindow::FirstWindow;

    // Returns before the page is there, so callers wait for isReady() themselves.
    void open(bool extended = false)
    {
        m_member.ask("open", {{"file", "School fair.xlsx"}, {"extended", extended}});
    }
    // True once both pages are ready and the student's view is enabled, which is how a member's
    // right to write shows here. After false the test can't go on.
    bool openWith(Sheet &student) // who may write, too
    {
        open();
        if (!waitUntil([&] { return isReady() && student.isReady(); }))
            return false;
        m_member.ask("authorize", {{"user", double(student.m_member.userId())}});
        return waitUntil([&] { return student.read("webview", "enabled").toBool(); });
    }
    // The id comes first, as there is no sheet to ask for without a window.
    bool isReady() { return !id().isEmpty() && !ask("sheet").isNull(); }
    // A null answer becomes an empty text too, so a sheet that isn't ready looks like an empty
    // cell. Wait for isReady() before comparing with "".
    QString cell(const char *name) { return ask("sheet", {{"cell", name}}).toString(); }
    QString selected() { return script("sheet.selected").toString(); }
    QString pointed() { return script("sheet.pointed").toString(); } // by another member
    int scrolledTo() { return script("Math.round(sheet.scroller.scrollTop)").toInt(); }
    // To a pixel of the other's scale.
    bool isScrolledAs(Sheet &other) { return qAbs(scrolledTo() - other.scrolledTo()) < 3; }

    // Presses the cell until the page says that it is selected, at most 2 seconds for each try,
    // and gives up when Patience is over. One press isn't enough, because the place is worked out
    // before the press and the sheet may scroll in between.
    bool select(const char *name)
    {
        const auto isSelected = [&] { return selected() == name; };
        for (const QDeadlineTimer deadline(Patience); !deadline.hasExpired();) {
            clickCell(name);
            if (waitUntil(isSelected, 2000)) // else it was on its way to another place
                return true;
        }
        return false;
    }
    // The page measures in its own pixels, the press in those of the device. A cell at left 100
    // with width 60 and a ratio of 1.5 is pressed at (100 + 30) * 1.5 = 195.
    void clickCell(const char *name)
    {
        const QJsonArray middle
            = script(QStringLiteral("(({left, top, width, height}) => [left + width / 2,"
                                    "top + height / 2].map(x => Math.round(x * devicePixelRatio)))"
                                    "(sheet.elements.%1.getBoundingClientRect())")
                         .arg(name))
                  .toArray();
        ask("click", {{"widget", "webview"}, {"at", middle}});
    }
    // Return ends the text and moves the selection one cell down, so after B3 it is B4. False if
    // the cell couldn't be selected or the page didn't take the keys.
    bool write(const char *name, const QString &text)
    {
        return select(name) && ask("typeInPage", {{"text", text}, {"key", "Return"}}).toBool();
    }
};

} // namespace

// The tests make their own members and open the file anew, so none builds on cells that another
// one has written. Only the cloud server and its folder serve them all.
class TestSheets : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void classSeesWhatIsWritten();
    void newcomerFollowsBehindOthers();
    void twoWriteAtOnce();
    void eachGoesOnInHisCells();
    void formulasSayWhatIsSo();
    void threeWriteOverSlowLines();
    void writesWithoutALine_data();
    void writesWithoutALine();
    void onlyAuthorityWrites();
    void keepsWhatMeetsASelection();
    void extendedScreenIsReadFreely();

private:
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestSheets::initTestCase()
{
    m_cloud.setHandler(m_folder);
}

// Goes through a whole lesson with one sheet: watching, authority, undoing, scrolling, a late
// member and closing. The steps build on each other's cells, so a changed text early on changes
// what later ones expect.
void TestSheets::classSeesWhatIsWritten()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Sheet teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QCOMPARE(student.cell("B26"), "60");

    QVERIFY(teacher.write("B3", "12"));
    QTRY_COMPARE(student.cell("B3"), "12");
    // B26 goes from 60 to 70 with the new B3, so results that hang on a cell follow at the
    // student's as well.
    QTRY_COMPARE(student.cell("B26"), "70");
    QTRY_COMPARE(student.selected(), "B4");
    const QString replaced = teacher.cell("A5");
    // Has what would break a script, a page or a format string if it were put in unquoted. In the
    // raw string \n is a backslash and an n, not a line break.
    const QString awkward = R"(it's "so" \n \u2028 </script> `${1}` 100%)";
    QVERIFY(teacher.write("A5", awkward));
    QTRY_COMPARE(student.cell("A5"), awkward);
    // The mark is lost with the old page, so the check below can't be met by the cells from before
    // the reload.
    student.script("window.isFormer = true; location.reload(); 1"); // as after a crash of the page
    QTRY_COMPARE(
        student.script("!window.isFormer && window.sheet && sheet.elements.B3.textContent").toString(), "12");
    teacherMember.takePicture("sheet teacher");
    studentMember.takePicture("sheet student");

    // Who has no authority only watches, until he gets it.
    student.clickCell("B6");
    QVERIFY(!student.ask("typeInPage", {{"text", "9"}, {"key", "Return"}}).toBool());
    QTRY_COMPARE(student.selected(), teacher.selected());
    studentMember.ask("resize", {{"width", 900}, {"height", 700}});
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.read("webview", "enabled").toBool());
    QVERIFY(student.write("B6", "9"));
    QTRY_COMPARE(teacher.cell("B6"), "9");
    // Once both may write, each keeps a selection of his own: the student's B7 is only pointed at,
    // and the teacher stays on A6, below his last text.
    QTRY_COMPARE(teacher.pointed(), "B7");
    QCOMPARE(teacher.selected(), "A6");

    // A press too many takes nothing for good.
    const auto undo = [&] {
        teacher.script("document.dispatchEvent(new KeyboardEvent('keydown', {key: 'z', ctrlKey: true})); 0");
    };
    QVERIFY(teacher.write("B6", "overwritten"));
    QTRY_COMPARE(student.cell("B6"), "overwritten");
    undo();
    QTRY_COMPARE(student.cell("B6"), "9");
    QVERIFY(teacher.write("B3", "13"));
    QVERIFY(student.write("B3", "14"));
    QTRY_COMPARE(teacher.cell("B3"), "14");
    undo(); // that is another one's by now: the one before
    // The teacher's last change, 13 in B3, lies under the student's 14 and is passed over.
    // "overwritten" in B6 is undone already, so the next one back is the text in A5, and B3 keeps
    // its 14.
    QTRY_COMPARE(student.cell("A5"), replaced);
    QCOMPARE(student.cell("B3"), "14");
    QVERIFY(teacher.write("B3", "12"));

    teacher.ask("penOnSheet");
    QTRY_VERIFY(student.scrolledTo() > 0);
    const int notch = student.scrolledTo();
    teacher.ask("penOnSheet", {{"twice", true}});
    QTRY_VERIFY(student.scrolledTo() > notch);
    QTRY_VERIFY(student.isScrolledAs(teacher));

    // Who reads on with the wheel stays there.
    const int place = teacher.scrolledTo();
    // With lastUsed far in the past, only the turn of the wheel is left to hold the teacher's
    // place when the student selects B2.
    teacher.script("sheet.lastUsed = -1e6; document.body.dispatchEvent(new WheelEvent('wheel')); 0");
    student.script("sheet.choose('B2'); 0");
    QTRY_COMPARE(teacher.pointed(), "B2");
    QCOMPARE(teacher.scrolledTo(), place);
    teacher.script("sheet.choose('B26'); 0");

    // He has seen none of the changes happen, so texts and scrolling must come to him as a whole.
    TestMember lateMember(2, m_cloud);
    Sheet late(lateMember);
    QTRY_VERIFY(late.isReady());
    QTRY_COMPARE(late.cell("B3"), "12");
    QTRY_COMPARE(late.cell("B6"), "9");
    QTRY_VERIFY(late.isScrolledAs(teacher));

    // That "No" closes nothing is shown by the first check of the second round; "Yes" then closes
    // the window for the teacher too.
    for (const char *answer : {"No", "Yes"}) {
        QVERIFY(!teacher.id().isEmpty());
        studentMember.tell("close", {{"window", student.id()}});
        QTRY_VERIFY(studentMember.ask("dialog").isObject());
        studentMember.ask("press", {{"button", answer}});
        QTRY_VERIFY(studentMember.ask("dialog").isNull());
    }
    QTRY_VERIFY(teacher.id().isEmpty());
}

// In full screen its tab is a hidden one when he comes.
void TestSheets::newcomerFollowsBehindOthers()
{
    TestMember teacherMember(0, m_cloud);
    Sheet teacher(teacherMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady());
    const QString window = teacher.id();
    teacher.script("sheet.choose('C14'); 0");
    teacherMember.ask("fullScreen", {{"on", true}});
    // The second window comes in front, so the late member's sheet has to load and scroll in a tab
    // that he doesn't see.
    teacherMember.ask("share", {{"window", "top"}});

    TestMember lateMember(1, m_cloud);
    const auto scrolledTo = [&window](TestMember &member) {
        // Two windows are open, so each call names the one it means. The -1 tells a page without a
        // sheet from one that stands at the top.
        return member
            .ask("pageScript",
                {{"window", window}, {"script", "window.sheet ? Math.round(sheet.scroller.scrollTop) : -1"}})
            .toInt();
    };
    QTRY_VERIFY(!lateMember.window(window).isEmpty() && !lateMember.window("top").isEmpty());
    QTRY_VERIFY(!lateMember.ask("sheet", {{"window", window}}).isNull());
    teacherMember.ask("restore", {{"window", window}});
    QTRY_COMPARE(lateMember.ask("common")["tab"].toString(), window);
    QTRY_VERIFY(qAbs(scrolledTo(lateMember) - scrolledTo(teacherMember)) < 20);
}

// Stopping the relay makes "at once" certain: both change their sheets before either can hear of
// the other.
void TestSheets::twoWriteAtOnce()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Sheet teacher(teacherMember), student(studentMember);
    QVERIFY(teacher.openWith(student));

    const pid_t relay = relayOf(TestMember::room());
    for (const char *text : {"1", "2", "3"}) {
        ::kill(relay, SIGSTOP);
        teacher.script(QStringLiteral("sheet.change('B3', '%1'); 0").arg(text));
        student.script(QStringLiteral("sheet.change('C4', '%1'); 0").arg(text));
        // Without this the relay might go on before both changes have been sent, and one page
        // would know the other's text.
        QTest::qWait(100); // the pages report
        ::kill(relay, SIGCONT);
        for (Sheet *sheet : {&teacher, &student})
            QTRY_COMPARE(
                sheet->script("sheet.text('B3') + sheet.text('C4')").toString(), QString(text).repeated(2));
        // The check above is content with the first moment that fits. This one finds a late echo
        // that puts an older text back.
        QTest::qWait(500);
        for (Sheet *sheet : {&teacher, &student})
            QCOMPARE(
                sheet->script("sheet.text('B3') + sheet.text('C4')").toString(), QString(text).repeated(2));
    }

    // In one cell: who hasn't his text there reads so, and can have it back. Not when the other one knew it.
    const auto offers
        = [](Sheet &sheet) { return sheet.script("document.querySelectorAll('aside p').length").toInt(); };
    ::kill(relay, SIGSTOP);
    teacher.script("sheet.change('B3', 'hers'); 0");
    student.script("sheet.change('B3', 'his'); 0");
    QTest::qWait(100);
    ::kill(relay, SIGCONT);
    // Just one of them has lost his text, and only he gets the offer. Which one it is isn't fixed,
    // so the rest works with "other" and "lost".
    QTRY_COMPARE(offers(teacher) + offers(student), 1);
    QTRY_COMPARE(teacher.cell("B3"), student.cell("B3"));
    Sheet &other = offers(teacher) == 1 ? teacher : student;
    const QString lost = &other == &teacher ? "hers" : "his";
    QVERIFY(other.cell("B3") != lost);
    (&other == &teacher ? teacherMember : studentMember).takePicture("sheet two in one cell");
    // Taking the text back is a change like others and reaches both sheets. What is then written
    // over it was written by one who had seen it, so no offer follows.
    other.script("document.querySelector('aside button').click(); 0");
    for (Sheet *sheet : {&teacher, &student})
        QTRY_COMPARE(sheet->cell("B3"), lost);
    (&other == &teacher ? student : teacher).script("sheet.change('B3', 'on purpose'); 0");
    QTRY_COMPARE(other.cell("B3"), QString("on purpose"));
    QCOMPARE(offers(teacher) + offers(student), 0);

    // One begins to write while the cell is empty, and doesn't see what comes into it.
    QVERIFY(student.select("D9"));
    // No Return yet, so the cell is still being written when the 4 arrives. The 5 goes on behind
    // the 3 and makes 35, and the teacher, whose 4 was replaced unseen, is offered it.
    student.ask("typeInPage", {{"text", "3"}});
    teacher.script("sheet.change('D9', '4'); 0");
    QTRY_COMPARE(student.script("sheet.text('D9')").toString(), QString("4"));
    student.ask("typeInPage", {{"text", "5"}, {"key", "Return"}});
    QTRY_COMPARE(teacher.cell("D9"), QString("35"));
    QCOMPARE(offers(teacher), 1);
}

// Whatever the others write and select meanwhile.
void TestSheets::eachGoesOnInHisCells()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Sheet teacher(teacherMember), student(studentMember);
    QVERIFY(teacher.openWith(student));
    // Types wherever the selection is and doesn't select first, since the tests here are about
    // where that is.
    const auto type = [](Sheet &sheet, const char *text, const char *key = "Return") {
        sheet.ask("typeInPage", {{"text", text}, {"key", key}});
    };
    // Empty cells leave their blanks: an empty B60 and 84 in D6 give " 84".
    const auto texts = [](Sheet &sheet, const char *cells) {
        return sheet
            .script(QStringLiteral("'%1'.split(' ').map(name => sheet.text(name)).join(' ')").arg(cells))
            .toString();
    };

    // Both fill a column, and look up the last number.
    for (const auto &[sheet, cell] : {std::pair(&teacher, "B3"), std::pair(&student, "D3")}) {
        sheet->clickCell(cell);
        QTRY_COMPARE(sheet->selected(), cell);
    }
    for (const auto &[text, other] : {std::pair("71", "81"), std::pair("72", "82"), std::pair("73", "83")}) {
        type(teacher, text);
        QTest::qWait(1000);
        type(student, other);
        // The long pause after the second pair gives a selection time to drift to the other's
        // column. The third pair must still land in B5 and D5.
        QTest::qWait(text[1] == '2' ? 4000 : 0);
    }
    for (Sheet *sheet : {&teacher, &student})
        QTRY_COMPARE(texts(*sheet, "B3 B4 B5 D3 D4 D5"), QString("71 72 73 81 82 83"));

    // The teacher shows a cell far below, and the student reads there until he has the next number.
    teacher.script("sheet.choose('B60'); 1");
    QTRY_VERIFY(student.isScrolledAs(teacher));
    QCOMPARE(student.pointed(), "B60");
    // He was looking at B60, but his next cell is D6, below the 83. The number goes there, B60
    // stays empty, and his view comes back to D6.
    type(student, "84");
    QTRY_COMPARE(texts(teacher, "B60 D6"), QString(" 84"));
    QCOMPARE(student.script("sheet.isInView('D6')").toBool(), true);

    // Keys that make no letter by themselves.
    teacher.script("sheet.choose('H5'); 1");
    // The letter comes composed, as from a dead key, and "va" must go on behind it instead of
    // starting the cell anew.
    teacher.ask("compose", {{"text", "É"}, {"isDone", true}});
    type(teacher, "va");
    teacher.script("sheet.choose('H5'); 1");
    type(teacher, "", "Ctrl+C");
    type(teacher, "", "Down");
    type(teacher, "", "Ctrl+V");
    QTRY_COMPARE(texts(student, "H5 H6"), QString("Éva Éva"));

    // A formula moves on with its cell when it is copied, not when it is cut.
    teacher.script("sheet.choose('I2'); 1");
    type(teacher, "=G2/$B2+C$2&\"A1\"");
    teacher.script("sheet.choose('I2'); 1");
    // From I2 to I3 the copy turns G2 into G3 and $B2 into $B3, but keeps C$2 and the quoted A1.
    // One column on, in J3, it has H3 and D$2. That one is cut and put into J4 unchanged, which
    // leaves J3 empty between the two blanks.
    for (const char *key : {"Ctrl+C", "Down", "Ctrl+V", "Right", "Ctrl+V", "Ctrl+X", "Down", "Ctrl+V"})
        type(teacher, "", key);
    QTRY_COMPARE(texts(student, "I3 J3 J4"), QString("=G3/$B3+C$2&\"A1\"  =H3/$B3+D$2&\"A1\""));

    // Lines pasted from elsewhere: together in one cell they were no numbers.
    teacher.script("sheet.choose('K3'); const data = new DataTransfer();"
                   "data.setData('text/plain', '5.5\\t1\\n6.5\\n');"
                   "sheet.field.dispatchEvent(new ClipboardEvent('paste', {clipboardData: data})); 1");
    // Tabs lead to the next column and line breaks to the next row; the last break adds nothing in
    // K5. One Ctrl+Z then takes back all that was pasted.
    QTRY_COMPARE(texts(student, "K3 L3 K4 L4 K5"), QString("5.5 1 6.5  "));
    type(teacher, "", "Ctrl+Z");
    QTRY_COMPARE(texts(student, "K3 L3 K4"), QString("  "));
    // 150 ones from K90 reach down to K239, all within the range of the sum, which therefore must
    // be 150.
    teacher.script("sheet.choose('K90'); sheet.fill('1\\n'.repeat(150)); sheet.choose('K1');"
                   "sheet.change('K1', '=SUM(K90:K300)'); 1"); // longer than the sheet
    QTRY_COMPARE(student.cell("K1"), "150");

    // A table, row by row.
    teacher.script("sheet.choose('M2'); 1");
    // Tab goes right, and Return goes to the next row in the column where the row began: after N2
    // comes M3, not N3.
    for (const auto &[text, key] : {std::pair("a", "Tab"), {"1", "Return"}, {"b", "Tab"}, {"2", "Return"}})
        type(teacher, text, key);
    QTRY_COMPARE(texts(student, "M2 N2 M3 N3"), QString("a 1 b 2"));

    // One writes above the sheet.
    teacher.script("sheet.choose('H10'); 1");
    // The text is for H10 though the keys go to the field above. What the student does in H20 must
    // not end it, and Return goes on to H11.
    teacher.ask("clickInPage", {{"element", "#content"}});
    QTRY_COMPARE(teacher.script("document.activeElement.id").toString(), "content");
    teacher.ask("typeInPage", {{"text", "55"}});
    student.script("sheet.choose('H20'); sheet.change('H20', 'x'); 1");
    QTRY_COMPARE(teacher.cell("H20"), "x");
    type(teacher, "");
    type(teacher, "56");
    QTRY_COMPARE(texts(student, "H10 H11 H20 H21"), QString("55 56 x "));

    // One looks at a text that another one changes, and leaves it as it was.
    teacher.script("sheet.choose('B5'); 1");
    // F2 opens B5 without changing it, so Return must leave the 9 that came meanwhile and go on to
    // B6. There the 8 is given up with Escape, which stays in the cell, and the 7 is what counts.
    type(teacher, "", "F2");
    student.script("sheet.change('B5', '9'); 1");
    QTRY_COMPARE(texts(teacher, "B5"), "9");
    type(teacher, "");
    type(teacher, "", "F2");
    type(teacher, "8", "Escape");
    type(teacher, "7");
    QTRY_COMPARE(texts(student, "B6"), "7");
    QCOMPARE(student.cell("B5"), "9");

    // A question takes the keys from the whole page while somebody writes, and gives them back.
    teacher.script("sheet.choose('H40'); 1");
    teacher.ask("typeInPage", {{"text", "Cakes"}});
    QTRY_COMPARE(teacher.script("sheet.field.value").toString(), "Cakes");
    // Losing the focus sends what is written so far, so the class sees "Cakes". With the focus
    // back, the keys add to it and don't replace it.
    teacher.script("sheet.field.dispatchEvent(new FocusEvent('blur')); 1");
    QTRY_COMPARE(student.cell("H40"), "Cakes");
    teacher.script("sheet.field.dispatchEvent(new FocusEvent('focus')); 1");
    type(teacher, " and tea");
    QTRY_COMPARE(texts(student, "H40"), "Cakes and tea");

    // Nothing stays of what he has taken back.
    teacher.script("sheet.choose('H30'); 1");
    type(teacher, "7", "Escape");
    QTRY_VERIFY(teacher.script("!document.querySelector('.written')").toBool());
    QCOMPARE(teacher.cell("H30"), "");
}

void TestSheets::formulasSayWhatIsSo()
{
    TestMember member(0, m_cloud);
    Sheet sheet(member);
    sheet.open();
    QTRY_VERIFY(sheet.isReady());
    sheet.script("sheet.change('H1', '1,5'); sheet.change('H2', '1,500'); sheet.change('H3', '0'); 1");
    // A single comma before one digit is a decimal mark, before three digits it parts thousands:
    // (1.5 + 1500 + 0) * 2 = 3003, also with the range named backwards. IF works out only the
    // branch it takes, so the first formula doesn't divide by zero. A missing bracket at the end
    // is forgiven, one too many isn't.
    const std::pair<const char *, const char *> formulas[] = {
        {"=IF(H3=0,0,H1/H3)", "0"},
        {"=IF(H3=0,H1/H3,0)", "#DIV/0!"},
        {"=SUM(H3:H1)*2", "3003"},
        {"=H3:H1", "#VALUE!"},
        {"=MIN(H4:H9)", "0"}, // nothing is there
        {"=H4=0", "true"},
        {"=H1<>1.5", "false"},
        {"=I1+1", "#CYCLE!"},
        {"=SUM(H1;H2", "1501.5"}, // as other sheets take it
        {"=SUM(H1))", "#ERROR!"},
        {"=#REF!+1", "#REF!"},
        {"=0.1+0.2", "0.3"},
        {"=0.1+0.2&\" m\"", "0.3 m"},
    };
    for (const auto &[formula, value] : formulas) {
        sheet.script(QStringLiteral("sheet.change('I1', '%1'); 1").arg(formula));
        QCOMPARE(sheet.cell("I1"), value);
    }

    // Numbers that are longer than the cell are no others for it.
    for (const double number : {152345677626., -0.00012345678912, 88888888.88888, 2 / 3.}) {
        sheet.script(QStringLiteral("sheet.change('I1', '%1'); 1").arg(number, 0, 'f', 15));
        // The cell may round or shorten the number, but must stay within one percent of it and fit
        // its width.
        QVERIFY2(qAbs(sheet.cell("I1").toDouble() / number - 1) < 0.01, qPrintable(sheet.cell("I1")));
        QVERIFY(sheet.script("sheet.elements.I1.scrollWidth <= sheet.elements.I1.clientWidth").toBool());
    }
}

void TestSheets::threeWriteOverSlowLines()
{
    constexpr int Texts = 12; // each
    // Made before the members, so it is there until the last of them is gone.
    const SlowLines slow("10,75,200");
    TestMember clara(0, m_cloud), mia(1, m_cloud), noah(2, m_cloud);
    Sheet sheets[] = {Sheet(clara), Sheet(mia), Sheet(noah)};
    sheets[0].open();
    for (Sheet &sheet : sheets)
        QTRY_VERIFY(sheet.isReady());
    for (const TestMember *member : {&mia, &noah})
        clara.ask("authorize", {{"user", double(member->userId())}});
    for (Sheet &sheet : sheets)
        QTRY_VERIFY(sheet.read("webview", "enabled").toBool());

    for (int i = 0; i < 3; ++i) {
        // The timers let the script return at once, so all three write during the same seconds.
        // They fill rows 30 to 41 of C, D and E, no cell twice, and every page must end up with
        // all 36 texts.
        sheets[i].script(QStringLiteral("for (let i = 0; i < %1; ++i)"
                                        "setTimeout(() => sheet.change('%2' + (i + 30), 'x'), 250 * i); 0")
                             .arg(Texts)
                             .arg(QChar('C' + i)));
    }
    for (Sheet &sheet : sheets) {
        QTRY_COMPARE(sheet.script("Object.values(sheet.changes).filter(text => text === 'x').length").toInt(),
            3 * Texts);
    }
}

void TestSheets::writesWithoutALine_data()
{
    QTest::addColumn<bool>("isTaken");
    QTest::newRow("he may write on") << false;
    QTest::newRow("his authority is taken meanwhile") << true;
}

// The class has nothing of the sheet yet that could tell it.
void TestSheets::writesWithoutALine()
{
    QFETCH(bool, isTaken);
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Sheet teacher(teacherMember), student(studentMember);
    QVERIFY(teacher.openWith(student));
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    studentMember.tell("cut");
    // Without a line he has no authority in the class, but the page must keep what he writes now.
    QTRY_VERIFY(!studentMember.state("authority").toBool());
    student.script("sheet.change('B3', '77'); 1");
    if (isTaken)
        teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", false}});
    ::kill(relay, SIGCONT);
    QTRY_COMPARE(teacher.cell("B3"), "77");
    // The text counts in both rows; only whether he may write on depends on the teacher.
    QTRY_COMPARE(student.read("webview", "enabled").toBool(), !isTaken);
    QCOMPARE(student.cell("B3"), "77");
    QCOMPARE(student.ask("pageSound").toInt(), 0); // it was mute while its window was out of sight
}

// What stands in a cell as he loses it is there for all.
void TestSheets::onlyAuthorityWrites()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Sheet teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    const QString untouched = student.cell("B3");
    // Without authority the page doesn't keep the text, and the cell goes back to what the class
    // has.
    student.script("sheet.change('B3', '78'); 1"); // too early
    QTRY_COMPARE(student.cell("B3"), untouched);
    // Waits until the student's view has followed, so that the next step is neither too early nor
    // too late for it.
    const auto authorize = [&](bool on) {
        teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", on}});
        return waitUntil([&] { return student.read("webview", "enabled").toBool() == on; });
    };
    QVERIFY(authorize(true));
    QVERIFY(student.select("B3"));
    QVERIFY(student.ask("typeInPage", {{"text", "77"}}).toBool());
    QTRY_COMPARE(student.script("(document.activeElement || {}).value").toString(), "77");
    // No Return was pressed. Taking the authority must end the text for him and send it, not drop
    // it.
    QVERIFY(authorize(false));
    QTRY_COMPARE(teacher.cell("B3"), "77");
    QCOMPARE(student.cell("B3"), "77");
    student.script("sheet.change('B3', '78'); 1"); // too late
    QTRY_COMPARE(student.cell("B3"), "77");
    // The authority goes right after each change, so a text that is still under way must not be
    // refused. Several rounds give that more chances to show.
    for (const char *text : {"11", "12", "13", "14"}) {
        QVERIFY(authorize(true));
        student.script(QStringLiteral("sheet.change('B4', '%1'); 1").arg(text));
        QVERIFY(authorize(false));
        QTRY_COMPARE(teacher.cell("B4"), text);
        QCOMPARE(student.cell("B4"), text);
    }

    // He types on without a press, and in his own cell.
    teacher.script("sheet.choose('C9'); 1");
    // While he only watches, his selection follows the teacher's to C9. With authority back he
    // writes in B3, where he was before.
    QTRY_COMPARE(student.selected(), "C9");
    QVERIFY(authorize(true));
    studentMember.ask("keyboard", {{"text", "79"}});
    QTRY_COMPARE(student.script("(document.activeElement || {}).value").toString(), "79");
    QCOMPARE(student.script("sheet.written").toString(), "B3");
}

// He loses his authority while he writes, and the teacher hears of his text only after selecting a cell
// himself.
void TestSheets::keepsWhatMeetsASelection()
{
    const SlowLines slow("1500,0");
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Sheet teacher(teacherMember), student(studentMember);
    QVERIFY(teacher.openWith(student));
    QVERIFY(student.select("B3"));
    QVERIFY(student.ask("typeInPage", {{"text", "77"}}).toBool());
    QTRY_COMPARE(teacher.selected(), "B3");

    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", false}});
    QTRY_VERIFY(!student.read("webview", "enabled").toBool());
    // The student's text is still under way. The teacher's new selection must not make it count as
    // late, nor may his change in D9 bring back the old B3.
    teacher.script("sheet.choose('D9'); 0");
    QTRY_COMPARE(teacher.cell("B3"), "77");
    teacher.script("sheet.change('D9', 'x'); 0");
    QTRY_COMPARE(student.cell("D9"), "x");
    QCOMPARE(student.cell("B3"), "77");
}

// On computers without OpenGL, where members with an open page once ended badly.
void TestSheets::extendedScreenIsReadFreely()
{
    // Stays set for the rest of the program, which matters to no other test, as this is the last
    // one.
    qputenv("QT_XCB_GL_INTEGRATION", "none");
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Sheet teacher(teacherMember), student(studentMember);
    teacher.open(true);
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QVERIFY(studentMember.window(student.id()).value("extended").toBool());
    QVERIFY(teacher.write("B3", "12"));
    QTRY_COMPARE(student.cell("B3"), "12");
    const auto width = [](Sheet &sheet) { return sheet.script("sheet.scroller.clientWidth").toInt(); };
    QTRY_VERIFY(qAbs(width(student) - width(teacher)) < 5);
    teacherMember.takePicture("sheet extended");
    const auto mayWrite = [&] { return student.read("webview", "enabled").toBool(); };
    QVERIFY(!mayWrite());

    // From here the student writes for himself: his 1 in B3 is no change for the class.
    teacher.ask("readSheetFreely", {{"free", true}});
    QTRY_VERIFY(mayWrite());
    QVERIFY(student.write("B3", "1"));
    QTRY_COMPARE(student.cell("B3"), "1");
    QVERIFY(teacher.write("B4", "7"));
    QTRY_COMPARE(teacher.cell("B4"), "7");

    // All come back to what the teacher has.
    teacher.ask("readSheetFreely", {{"free", false}});
    // His own 1 gives way to the teacher's 12, and the 7 that was written during the free reading
    // comes along.
    QTRY_COMPARE(student.cell("B3"), "12");
    QTRY_COMPARE(student.cell("B4"), "7");
    QTRY_VERIFY(!mayWrite());

    // The teacher's line is lost for a moment.
    teacherMember.ask("cut");
    // The message is the sign that the line was really lost and is back. Without waiting for it,
    // the checks below could pass before the cut had any effect.
    QTRY_COMPARE(teacherMember.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
        QString("You are connected to the class again."));
    QTRY_VERIFY(teacher.isReady() && teacher.cell("B4") == "7");
    // A new text must reach the student over the new line, and what was there before must not get
    // lost.
    QVERIFY(teacher.write("B5", "3"));
    QTRY_COMPARE(student.cell("B5"), "3");
    QCOMPARE(student.cell("B4"), "7");
}

QTEST_MAIN(TestSheets)
#include "tst_sheets.moc"
