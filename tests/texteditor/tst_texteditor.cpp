/*
 * Runs several editors of one class side by side, each a real page in a TextWebView, and compares
 * their texts. A Member collects what its page sends, small steps and whole states, and nothing
 * reaches another member until the test calls hear() or passes it on itself. So a test can lose,
 * repeat, reorder or forge messages. A member must be opened before its text is asked for or
 * changed. Its two lists keep growing until a test clears them.
 */
#include <browser/browsertest.h>

#include <KvoWidgets/textwebview.h>

#include <QJsonDocument>
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QSignalSpy>

#include <functional>
#include <random>

// The comma stands within the inner parentheses, so the macro still sees one argument. The type is
// needed for the column "update", which holds functions.
Q_DECLARE_METATYPE(std::function<QByteArray(quint64, quint64)>)

namespace {

constexpr int Deliveries[10] = {0, 2, 1, 1, 1, 1, 1, 1, 1, 1}; // of ten steps one is lost, one comes twice

// A member's editor. What it tells the others waits until the test hands it on.
class Member final
{
public:
    // Null and "" are different: without a text the member waits for the class's, while "" is a
    // file that is empty. QJsonValue can tell them apart, which a plain string literal could not.
    explicit Member(quint64 uid, const QJsonValue &text = QJsonValue::Null,
        TextWebView::Origin origin = TextWebView::File)
        : uid(uid)
    {
        view.resize(500, 300);
        view.setIsClassroom(true);
        view.setAuthority(true);
        view.setWriter(uid);
        view.setFileSuffix("py");
        if (text.isString())
            view.setInitText(text.toString(), origin);
        // The lambdas keep the address of this Member, so it must not move. In the arrays below
        // each is built in its place.
        QObject::connect(&view, &TextWebView::sendPalette, [this](const QString &state) { states += state; });
        QObject::connect(&view, &TextWebView::sendAntMove, [this](const QString &step) { steps += step; });
        view.show();
    }

    bool open()
    {
        // The spy stands before initHtml(), so that a signal that comes early isn't missed.
        QSignalSpy ready(&view, &TextWebView::signalReady);
        view.initHtml();
        if (!ready.wait(Patience))
            return false;
        // Asks for a first state, and the round trip of text() lets it arrive. A member with a
        // file therefore has a state as soon as it is open, which hear() relies on.
        view.reportState();
        text(); // later than that
        return true;
    }

    // Makes an answer that comes later into a plain return value by waiting in a loop of its own.
    // If none comes in time, the words "no answer" stay and the comparison fails visibly.
    QString text()
    {
        QString text = "no answer";
        QEventLoop loop;
        view.saveContent([&](const QString &content) {
            text = content;
            loop.quit();
        });
        // The loop is the timer's receiver, so the timer is dropped with it when the answer was
        // faster.
        QTimer::singleShot(Patience, &loop, &QEventLoop::quit);
        loop.exec();
        return text;
    }

    // In the editor as a key or a paste does it.
    QVariant run(const QString &script)
    {
        return valueOf(view,
            "(() => { const editor = document.querySelector('.CodeMirror').CodeMirror; " + script + " })()");
    }

    // Both places are counted from the start of the whole text; equal ones insert. The text
    // travels in a JSON array, which does the quoting, and the script takes it out with [0].
    void replace(int from, int to, const QString &text)
    {
        const QString literal = QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact);
        run(QString("editor.replaceRange(%1[0], editor.posFromIndex(%2), editor.posFromIndex(%3), '+input')")
                .arg(literal)
                .arg(from)
                .arg(to));
    }

    // Hands over all that the other has collected, the steps first. Nothing is removed, so a
    // second call repeats the old messages, and the editors have to bear that.
    void hear(Member &other)
    {
        for (const QString &step : qAsConst(other.steps))
            view.setAntMoveStatus(step, other.uid, "Somebody");
        for (const QString &state : qAsConst(other.states))
            view.setPaletteStatus(state, other.uid);
    }

    const quint64 uid;
    TextWebView view;
    QStringList states;
    QStringList steps;
};

} // namespace

// The page in which a class writes code, without the class.
class TestTextEditor : public QObject
{
    Q_OBJECT

private slots:
    void fileComesBack_data();
    void fileComesBack();
    void membersWriteAtOnce();
    void wordsStayWhole();
    void manyPlacesChangeAtOnce();
    void undoesOnlyOnesOwn();
    void forgedStepsChangeNothing_data();
    void forgedStepsChangeNothing();
    void emptyEditorsAndVersionsMeet();
    void newTextsShowTheSame();
    void whoComesBackTellsAll();
    void whoLosesAuthorityFollows();
    void getsAuthorityWhileItOpens();
    void forgedStatesOpenNothing();
    void colorsFollowTheLanguage();
    void tabIndentsAsTheFileDoes_data();
    void tabIndentsAsTheFileDoes();
    void backspaceLeavesABlock_data();
    void backspaceLeavesABlock();
};

void TestTextEditor::fileComesBack_data()
{
    QTest::addColumn<QString>("text");
    const auto row = [](const char *name, const QString &text) { QTest::newRow(name) << text; };
    row("empty", "");
    row("NUL", QString("a") + QChar(0) + "b\n");
    // Things that may break on the way into a script: quotes, a backslash, a closing script tag,
    // letters of two units, and U+2028, which older JavaScript takes for a line end within a
    // string.
    row("all letters",
        QString::fromUtf8("\xef\xbb\xbf中文 😀👩‍👩‍👧 \t\\\"'</script>") + QChar(0x2028)
            + "\n");
    // CodeMirror by default splits at each of these line ends and joins its lines with \n. The
    // saved text has to bring the file's own ones back all the same, also at another member.
    row("CR LF", "a\r\n\r\nb\r\n");
    row("mixed line ends", "a\r\nb\nc\rd\r\r\n");
    row("CR only", "a\rb\r");
}

void TestTextEditor::fileComesBack()
{
    QFETCH(QString, text);
    Member member(1, text);
    QVERIFY(member.open());
    QCOMPARE(member.text(), text);
    Member other(2);
    QVERIFY(other.open());
    other.hear(member);
    QCOMPARE(other.text(), text);
    QCOMPARE(other.run("return editor.getOption('readOnly')").toBool(), false);
}

// Steps arrive in any order, twice or never. In the end the states tell what is missing.
void TestTextEditor::membersWriteAtOnce()
{
    QString file;
    // The smiley takes two units of UTF-16, so a place chosen by chance can fall between its
    // halves.
    for (int line = 0; line < 300; ++line)
        file += QString("line %1 \U0001f600\n").arg(line);
    Member members[] = {Member(1, file), Member(2), Member(3)};
    for (Member &member : members)
        QVERIFY(member.open());
    // The first hears itself too, which must change nothing.
    for (Member &member : members)
        member.hear(members[0]);

    // A fixed seed gives the same course in each run, so a failure can be repeated.
    std::mt19937 random(7);
    for (int round = 0; round < 5; ++round) {
        for (Member &member : members) {
            member.steps.clear();
            // Each member makes 60 changes by chance numbers that begin with the seed passed in.
            // Two of three only insert; the third also replaces up to 8 units. An empty word then
            // deletes. The two smileys share their first half, so a pair put together wrongly
            // would be another valid letter or a broken one. About one change in twenty is
            // followed by an undo or redo. The seed lies between 1 and 2147483646, as 0 would give
            // nothing but zeros.
            member.run(QString(R"(
                let seed = %1;
                const random = below => (seed = (seed * 48271) % 2147483647) % below;
                const words = ['a', 'two\nlines', '\u{1f603}', '\u{1f600}\u{1f603}', '', '', '\t', 'word '];
                for (let i = 0; i < 60; ++i) {
                    const from = random(editor.getValue().length + 1);
                    editor.replaceRange(words[random(words.length)], editor.posFromIndex(from),
                        editor.posFromIndex(from + (random(3) ? 0 : random(9))), '+input');
                    if (!random(20))
                        editor.execCommand(random(2) ? 'undo' : 'redo');
                }
            )")
                           .arg(random() % 2147483646 + 1));
        }
        for (Member &member : members) {
            QVector<QPair<quint64, QString>> steps;
            for (const Member &other : members) {
                for (const QString &step : other.steps) {
                    // The number is drawn once for each step and receiver, so one member may miss
                    // what another gets twice. A member's own steps are left out by the condition.
                    for (int count = Deliveries[random() % 10]; &other != &member && count > 0; --count)
                        steps.append({other.uid, step});
                }
            }
            std::shuffle(steps.begin(), steps.end(), random);
            for (const auto &[uid, step] : qAsConst(steps))
                member.view.setAntMoveStatus(step, uid, "Somebody");
        }
    }

    // The states are all taken before the first is handed round. Clearing the list first makes
    // sure that the one waited for is new.
    for (Member &member : members) {
        member.states.clear();
        member.view.reportState();
        QTRY_VERIFY(!member.states.isEmpty());
    }
    for (int times = 0; times < 2; ++times) {
        for (Member &member : members) {
            for (const Member &other : members)
                member.view.setPaletteStatus(other.states.last(), other.uid);
        }
    }
    const QString text = members[0].text();
    // A lone half of a pair turns into this character, so it would betray a smiley cut in two.
    QVERIFY(!text.contains(QChar::ReplacementCharacter));
    for (Member &member : members) {
        QCOMPARE(member.text(), text);
        // text() is what would be saved, getValue() what the member sees. Both have to agree.
        QCOMPARE(member.run("return editor.getValue()").toString(), text);
    }
}

// Three write on slow lines, each now and then at the end of the text, where another may be writing.
void TestTextEditor::wordsStayWhole()
{
    constexpr int Count = 3;
    Member members[Count] = {Member(1, ""), Member(2), Member(3)};
    for (Member &member : members)
        QVERIFY(member.open());
    for (Member &member : members)
        member.hear(members[0]);

    // heard[who][other] is the number of steps of other that who has passed. Unlike above, each
    // step arrives once and in its order, but late.
    int heard[Count][Count] = {};
    const auto hear = [&](int who) {
        for (int other = 0; other < Count; ++other) {
            for (int &next = heard[who][other]; next < members[other].steps.size(); ++next) {
                if (other != who)
                    members[who].view.setAntMoveStatus(
                        members[other].steps[next], members[other].uid, "Somebody");
            }
        }
    };
    std::mt19937 random(7);
    QString words[Count];
    // Types one letter of the current word, for the second member something like "[bbb]" with two
    // to six letters. The caret jumps to the end of the text only between words, so within a word
    // nothing but the others' steps can move it.
    const auto type = [&](int who) {
        if (words[who].isEmpty())
            words[who] = '[' + QString(2 + random() % 5, QChar('a' + who)) + ']';
        members[who].run(QString("editor.replaceSelection('%1', 'end', '+input')").arg(words[who][0]));
        words[who].remove(0, 1);
        if (words[who].isEmpty() && random() % 2)
            members[who].run("editor.execCommand('goDocEnd')");
    };
    for (int step = 0; step < 600; ++step) {
        const int who = random() % Count;
        // Three turns of four are for typing, the fourth for hearing, so several steps usually
        // wait.
        random() % 4 ? type(who) : hear(who);
    }
    // Begun words are finished before the last hearing, else the pattern below would miss a
    // closing bracket.
    for (int who = 0; who < Count; ++who) {
        while (!words[who].isEmpty())
            type(who);
    }
    for (int who = 0; who < Count; ++who)
        hear(who);

    const QString text = members[0].text();
    for (Member &member : members)
        QCOMPARE(member.text(), text);
    // Each pair of brackets may hold the letters of one writer alone. A word written into another,
    // as in "[a[bb]a]", doesn't match.
    QVERIFY2(QRegularExpression("^(\\[(a+|b+|c+)\\])+$").match(text).hasMatch(), qPrintable(text));
}

// As "replace all" does, or a member with a program of his own. The others' carets stay at their letters.
void TestTextEditor::manyPlacesChangeAtOnce()
{
    const QString text = QString("a line of code\n").repeated(2000);
    Member ada(1, text), ben(2, text);
    QVERIFY(ada.open() && ben.open());
    ben.run("editor.setCursor(1500, 7)");
    // One operation puts a dash behind the second letter of 2000 lines. The last line is left out,
    // being the empty one after the final line end. In Ben's line the dash lands before his caret,
    // which moves from 7 to 8.
    ada.run("editor.operation(() => {"
            " for (let line = 0; line < editor.lineCount() - 1; ++line)"
            "  editor.replaceRange('-', {line, ch: 2}, undefined, '+input'); })");
    ben.hear(ada);
    QCOMPARE(ben.text(), ada.text());
    QCOMPARE(ben.run("return editor.getCursor().line + ':' + editor.getCursor().ch").toString(), "1500:8");
}

void TestTextEditor::undoesOnlyOnesOwn()
{
    Member teacher(1, "text"), student(2);
    QVERIFY(teacher.open() && student.open());
    student.hear(teacher);
    teacher.replace(0, 0, "mine ");
    student.hear(teacher);
    student.replace(9, 9, " theirs");
    teacher.hear(student);
    QCOMPARE(teacher.text(), "mine text theirs");
    // He has one change of his own. The second undo must find nothing, and take back neither the
    // student's words nor the loading of the file.
    teacher.run("editor.execCommand('undo'); editor.execCommand('undo')");
    QCOMPARE(teacher.text(), "text theirs");
    teacher.run("editor.setCursor(0, 9); editor.execCommand('redo')");
    // The redo puts "mine " back at the start and the caret behind it, at 5, wherever it stood
    // before.
    QCOMPARE(teacher.run("return editor.getCursor().ch").toInt(), 5);
    student.hear(teacher);
    QCOMPARE(student.text(), "mine text theirs");
}

// --- Steps that no honest editor sends. A step holds letters, by whose number and which, and what it rubs
// out.

static QByteArray number(quint64 value)
{
    QByteArray bytes;
    for (; value > 127; value /= 128)
        bytes += char(128 + value % 128);
    return bytes + char(value);
}

void TestTextEditor::forgedStepsChangeNothing_data()
{
    QTest::addColumn<std::function<QByteArray(quint64 teacher, quint64 file)>>("update");
    const auto row = [](const char *name, const std::function<QByteArray(quint64, quint64)> &update) {
        QTest::newRow(name) << update;
    };
    // One piece by one writer, whose letters count from clock on. The zero at the end says that
    // nothing is rubbed out.
    const auto insert = [](quint64 who, int clock, const QByteArray &content) {
        return number(1) + number(1) + number(who) + number(quint64(clock)) + content + number(0);
    };
    // No letters, and one range to rub out: count letters of who, beginning with number from.
    const auto erase = [](quint64 who, quint64 from, quint64 count) {
        return number(0) + number(1) + number(who) + number(1) + number(from) + number(count);
    };
    row("nothing", [](quint64, quint64) { return QByteArray(); });
    row("damaged", [](quint64, quint64) { return QByteArray("\xff\xff\x01\x02\x03"); });
    // Two huge counts with nothing behind them, so whoever trusts them would loop or reserve
    // memory without end.
    row("endless", [](quint64, quint64) { return number(1ull << 52) + number(1ull << 52); });
    row("rubs out what will come", [=](quint64 teacher, quint64) { return erase(teacher, 0, 1u << 30); });
    // The teacher has typed one letter, number 0, when this arrives. It takes number 1, the one
    // that his next letter needs. If it were accepted, his real letter would seem to be known
    // already.
    row("under another's number",
        [=](quint64 teacher, quint64) { return insert(teacher, 1, QByteArray("\x04\x01\x04text\x01x")); });
    row("takes another's next letters",
        [=](quint64 teacher, quint64) { return insert(teacher, 1, QByteArray(1, '\0') + number(100000)); });
    // The file's four letters have the numbers 0 to 3, so 4 would continue the file itself.
    row("under the file's number",
        [=](quint64, quint64 file) { return insert(file, 4, QByteArray("\x04\x01\x04text\x01x")); });
    row("no letters",
        [=](quint64, quint64) { return insert(77, 0, QByteArray("\x05\x01\x04text\x03\"x\"")); });
}

void TestTextEditor::forgedStepsChangeNothing()
{
    QFETCH(std::function<QByteArray(quint64 teacher, quint64 file)>, update);
    Member teacher(1, "text"), student(2);
    QVERIFY(teacher.open() && student.open());
    teacher.replace(0, 0, "a");
    teacher.view.reportState();
    QTRY_VERIFY(teacher.states.size() > 1);
    student.hear(teacher);

    // The forged step needs real numbers, and the state has them: the keys of "owners" are
    // writers' numbers as strings, and "file" is the number of the file.
    const QJsonObject state = QJsonDocument::fromJson(teacher.states.last().toUtf8()).object();
    const quint64 teacherNumber = state["owners"].toObject().keys().first().toULongLong();
    const quint64 file = quint64(state["file"].toDouble());
    // The step names the right file, so that its update alone can be the reason to refuse it.
    const QJsonObject step{
        {"file", state["file"]}, {"update", QString::fromLatin1(update(teacherNumber, file).toBase64())}};
    student.view.setAntMoveStatus(QJsonDocument(step).toJson(QJsonDocument::Compact), 3, "Mallory");
    QCOMPARE(student.text(), "atext");

    // The old messages go, so the student can't be repaired by them. The next ordinary steps must
    // do their work in both directions, which fails if the forged step left a trace.
    teacher.steps.clear();
    teacher.states.clear();
    teacher.replace(1, 1, " new ");
    student.hear(teacher);
    QCOMPARE(student.text(), "a new text");
    student.replace(11, 11, "!");
    teacher.hear(student);
    QCOMPARE(teacher.text(), "a new text!");
    QCOMPARE(student.run("return editor.getValue()").toString(), "a new text!"); // what he sees
}

// A letter in an empty editor stays when the file arrives. Two who load it at once have it once; of two
// versions of it, all keep the same.
void TestTextEditor::emptyEditorsAndVersionsMeet()
{
    Member empty(1, "", TextWebView::NewText), one(2, "one"), same(4, "one"), other(3, "other");
    QVERIFY(empty.open() && one.open() && same.open() && other.open());
    same.hear(one);
    // Both loaded the same file on their own. Joined, it has to be there once, not as "oneone".
    QCOMPARE(same.text(), "one");
    // A new text in which nobody has written has nothing to tell, although open() asked for a
    // state.
    QVERIFY(empty.states.isEmpty());
    empty.replace(0, 0, "!");
    one.hear(other);
    other.hear(one);
    QCOMPARE(one.text(), other.text());
    one.hear(empty);
    empty.hear(one);
    // Holds for exactly one "!", whichever of the two versions was kept.
    QTRY_COMPARE(one.text().size(), one.text().remove('!').size() + 1);
}

void TestTextEditor::newTextsShowTheSame()
{
    Member maker(1, "", TextWebView::NewText), late(2, "", TextWebView::NewText);
    QVERIFY(maker.open() && late.open());
    QSignalSpy switched(&late.view, &TextWebView::syncChangeNotify);
    maker.view.setCodeLanguage("Ruby");
    maker.view.setSyncScroll(false);
    maker.replace(0, 0, "text");
    maker.view.reportState();
    QTRY_VERIFY(!maker.states.isEmpty());
    // No step is handed on, so the text, the language and the scrolling all have to come out of
    // this one state.
    late.view.setPaletteStatus(maker.states.last(), 1);
    QCOMPARE(late.text(), "text");
    QTRY_COMPARE(late.view.currentLanguage(), "Ruby");
    QTRY_COMPARE(switched.size(), 1);
}

// Who joins the class gets the last state.
void TestTextEditor::whoComesBackTellsAll()
{
    Member teacher(1, "text"), student(2), late(3);
    QVERIFY(teacher.open() && student.open() && late.open());
    student.hear(teacher);
    student.replace(4, 4, " of that time");
    student.view.reportState();
    QTRY_VERIFY(!student.states.isEmpty());
    teacher.view.setAuthority(true); // again
    // The student's steps never reach the teacher, so the text can come from this state alone.
    teacher.view.setPaletteStatus(student.states.last(), 2, true);
    QCOMPARE(teacher.text(), "text of that time");
    // The test doesn't ask the teacher for a state here. He must have sent one by himself after
    // taking the student's, or the latecomer would see the old text.
    late.view.setPaletteStatus(teacher.states.last(), 1);
    QCOMPARE(late.text(), "text of that time");
}

// What he has written is gone with the next state, if nobody took it any more.
void TestTextEditor::whoLosesAuthorityFollows()
{
    Member teacher(1, "text"), student(2);
    QVERIFY(teacher.open() && student.open());
    student.hear(teacher);
    student.replace(0, 0, "too late ");
    // Throws the student's words away before anybody hears them. Taking his authority doesn't
    // remove them yet; the teacher's next state does.
    student.steps.clear();
    student.view.setAuthority(false);
    QCOMPARE(student.text(), "too late text");
    teacher.replace(4, 4, "!");
    student.hear(teacher);
    teacher.states.clear();
    teacher.view.reportState();
    QTRY_VERIFY(!teacher.states.isEmpty());
    student.hear(teacher);
    QCOMPARE(student.text(), "text!");

    student.view.setAuthority(true);
    // The new step must be understood without the letters that were dropped, since the teacher
    // never had those.
    student.replace(0, 0, "again ");
    teacher.hear(student);
    QCOMPARE(teacher.text(), "again text!");

    // He goes on where he was.
    student.run("editor.setCursor(0, 5)");
    // This time the teacher knows all that the student wrote, so the state changes nothing and the
    // caret stays at 5.
    student.view.setAuthority(false);
    teacher.states.clear();
    teacher.view.reportState();
    QTRY_VERIFY(!teacher.states.isEmpty());
    student.hear(teacher);
    QCOMPARE(student.text(), "again text!");
    QCOMPARE(student.run("return editor.getCursor().ch").toInt(), 5);
}

// After a lost line the class gives it back at any moment.
void TestTextEditor::getsAuthorityWhileItOpens()
{
    Member member(1, "text");
    member.view.setAuthority(false);
    connect(&member.view, &TextWebView::signalInitLanguageList, &member.view,
        [&] { member.view.setAuthority(true); }); // the page has asked already, and isn't ready
    QVERIFY(member.open());
    // The state that open() asks for is there only if the authority given in the middle of loading
    // was not forgotten.
    QVERIFY(!member.states.isEmpty());
}

// Who waits for the class's text takes the next one that makes sense.
void TestTextEditor::forgedStatesOpenNothing()
{
    Member teacher(1, "text"), late(2);
    QVERIFY(teacher.open() && late.open());
    QTRY_VERIFY(!teacher.states.isEmpty());
    const QJsonObject state = QJsonDocument::fromJson(teacher.states.last().toUtf8()).object();
    // A number of the wrong kind or below zero is refused. The late member stays empty and keeps
    // waiting.
    for (const QJsonValue &file : {QJsonValue("x"), QJsonValue(-1), QJsonValue(QJsonArray())}) {
        QJsonObject forged = state;
        forged["file"] = file;
        late.view.setPaletteStatus(QJsonDocument(forged).toJson(), 3);
    }
    QCOMPARE(late.text(), "");
    QJsonObject formless = state;
    // A state without a form still carries the text, so it is taken, even from the sender whose
    // states were refused before.
    formless["form"] = QJsonValue::Null;
    late.view.setPaletteStatus(QJsonDocument(formless).toJson(), 3);
    QCOMPARE(late.text(), "text");
}

void TestTextEditor::colorsFollowTheLanguage()
{
    Member member(1, "while fn");
    const auto keywords = [&member] {
        return member
            .run("return [...document.querySelectorAll('.cm-keyword')].map(word => word.textContent).join()")
            .toString();
    };
    QVERIFY(member.open());
    // The suffix "py" makes it Python, where "fn" is no keyword; in Rust both words are. The
    // colours come some time after the text, so this is tried repeatedly.
    QTRY_COMPARE(keywords(), "while");
    member.view.setCodeLanguage("Rust");
    QTRY_COMPARE(keywords(), "while,fn");
}

void TestTextEditor::tabIndentsAsTheFileDoes_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("indented");
    // No line is indented yet, so a tab key gives four blanks. The next row has a line with a real
    // tab, and there the key must give a tab too.
    QTest::newRow("blanks") << "for i in range(3):\n"
                            << "for i in range(3):\n    first()\n    second()";
    QTest::newRow("tabs") << "if a:\n\tb()\nif c:\n"
                          << "if a:\n\tb()\nif c:\n\tfirst()\n\tsecond()";
}

// Python takes a tab and blanks for two depths, though they look alike.
void TestTextEditor::tabIndentsAsTheFileDoes()
{
    QFETCH(QString, text);
    QFETCH(QString, indented);
    Member member(1, text);
    QVERIFY(member.open());
    // Events made by a script run the editor's key handling, but the browser types nothing for
    // them. So Tab (9) and Enter (13) are pressed, while the words are put in directly. Enter has
    // to keep the depth for the second line.
    member.run("const press = keyCode => editor.getInputField().dispatchEvent("
               "new KeyboardEvent('keydown', {keyCode, bubbles: true, cancelable: true}));"
               "editor.execCommand('goDocEnd'); press(9); editor.replaceSelection('first()');"
               "press(13); editor.replaceSelection('second()');");
    QCOMPARE(member.text(), indented);
}

void TestTextEditor::backspaceLeavesABlock_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("left");
    const auto row
        = [](const char *name, const char *text, const char *left) { QTest::newRow(name) << text << left; };
    // Among the blanks at the start of a line the key goes back to the next smaller depth: from 4
    // to 0 here, from 8 to 4, from 5 to 4, and from 4 to 2 where the file has steps of two. Behind
    // letters it takes a single blank, and at the start of a line the line end.
    row("block", "if a:\n    b()\n    ", "if a:\n    b()\n");
    row("inner block", "if a:\n    if b:\n        c()\n\n        ", "if a:\n    if b:\n        c()\n\n    ");
    row("one blank too many", "if a:\n     ", "if a:\n    ");
    row("small steps", "a {\n  b {\n    ", "a {\n  b {\n  ");
    row("behind letters", "a    ", "a   ");
    row("start of a line", "a\n", "a");
}

void TestTextEditor::backspaceLeavesABlock()
{
    QFETCH(QString, text);
    QFETCH(QString, left);
    Member member(1, text);
    QVERIFY(member.open());
    member.run("editor.execCommand('goDocEnd'); editor.getInputField().dispatchEvent("
               "new KeyboardEvent('keydown', {keyCode: 8, bubbles: true, cancelable: true}));");
    QCOMPARE(member.text(), left);
}

int main(int argc, char *argv[])
{
    return runBrowserTests<TestTextEditor>(argc, argv);
}

#include "tst_texteditor.moc"
