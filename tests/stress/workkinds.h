/*
 * Tabulates the kinds of work that members do in a class, outside it and on files open twice, so
 * that a test can look for every piece of it afterwards. Each piece carries a mark, a text of hex
 * digits that serves as a line's colour, as typed text or as a move in a game. Work reports false
 * while it isn't possible yet, and reading returns one text in which the marks can be searched
 * for. For shared files the order is open, work, save, and then savedWith looks through the
 * cloud's folders for the mark.
 */
#pragma once

#include <support/samplegame.h>
#include <support/testmember.h>

#include <cloud/clouddata.h>
#include <cloud/coursewarefolder.h>

#include <KvoBase/wholefile.h>
#include <KvoPainter/edbfile.h>

#include <QColor>
#include <QDir>
#include <QDirIterator>
#include <QJsonDocument>
#include <QTest>

#include <functional>
#include <vector>

// All that members write, draw and answer, where nothing of it may get lost.
namespace WorkKinds {

struct Kind
{
    const char *name;
    QString window; // its id, or the file's name; empty: the class's own board
    // Empty for the two kinds on the class board, which need no window, so test it before calling
    // it.
    std::function<void(TestMember &teacher)> open;
    // Leaves the "mark", which nobody has used before, in the window with this id. False: he can't.
    std::function<bool(TestMember &member, const QString &id, const QString &mark)> work;
    std::function<QString(TestMember &member, const QString &id)> read; // with all marks
    enum Traits { None = 0, IsKept = 1, IsOnesOwn = 2, IsReplaced = 4 };
    // Bits to be joined with | and tested with &: the answer has 1 | 2 = 3, the game 1 | 2 | 4 =
    // 7.
    int traits = None; // IsKept: when others close the window; IsReplaced: by the next mark
    const char *saveButton = nullptr; // that leaves the window open
};

// Leaves "window" out for an empty id, because the board commands take the class's own board only
// when that argument is missing altogether.
inline QJsonObject with(const QString &id, QJsonObject arguments = {})
{
    if (!id.isEmpty())
        arguments.insert("window", id);
    return arguments;
}

inline QJsonArray placeOf(const QString &mark) // anywhere, but always the same
{
    // Mark 00000a is 10, which gives 70 % 60 = 10 and 110 % 60 = 50, so the place is 0.2 across
    // and 0.7 down. Places stay within 0.1 to 0.69 and 0.2 to 0.79, inside the board. Marks whose
    // numbers differ by a multiple of 60 share a place. Six hex digits fit an int even when
    // multiplied by 11, and a mark that isn't hex counts as 0.
    const int number = mark.toInt(nullptr, 16);
    return {0.1 + number * 7 % 60 / 100., 0.2 + number * 11 % 60 / 100.};
}

// The class board goes by the member's general authority, a window by its own.
inline bool mayUse(TestMember &member, const QString &id)
{
    return id.isEmpty() ? member.state("authority").toBool() : member.window(id)["authority"].toBool();
}

inline bool draw(TestMember &member, const QString &id, const QString &mark)
{
    // The mark becomes a colour, so it needs six hex digits. True only if the board holds that
    // colour after the drag; without authority nothing is sent at all.
    return mayUse(member, id)
        && member.ask("drawLine", with(id, {{"colour", '#' + mark}, {"place", placeOf(mark)}})).toBool();
}

inline bool write(TestMember &member, const QString &id, const QString &mark)
{
    // The text field is left open on purpose, so this also covers text that its writer hasn't
    // finished. True means that the board took the keys, not that others have the text.
    return mayUse(member, id)
        && member.ask("leaveText", with(id, {{"text", mark}, {"place", placeOf(mark)}})).toBool();
}

// A line appears as its colour, such as "#00000a", and a text as itself, so searching for the bare
// mark finds both. A board that isn't there gives an empty list.
inline QString readBoard(TestMember &member, const QString &id)
{
    return QJsonDocument(member.ask("boardContent", with(id)).toArray()).toJson();
}

inline std::function<void(TestMember &)> file(const char *name)
{
    return [name](TestMember &member) { member.ask("open", {{"file", name}}); };
}

// In the window's page; %1 is the mark.
inline auto script(const char *text)
{
    // The script's own value decides: it has to end in true when it has left the mark, and in
    // false when the page wasn't ready. Every %1 in it is replaced.
    return [text](TestMember &member, const QString &id, const QString &mark) {
        return mayUse(member, id)
            && member.ask("pageScript", with(id, {{"script", QString(text).arg(mark)}})).toBool();
    };
}

inline auto read(const char *text)
{
    // The script is sent as it stands, without a mark; a result that isn't a string reads as empty
    // text.
    return [text](TestMember &member, const QString &id) {
        return member.ask("pageScript", with(id, {{"script", text}})).toString();
    };
}

// For scripts whose mark is already filled in, and for callers that need the raw value.
inline QJsonValue pageScript(TestMember &member, const QString &id, const QString &text)
{
    return member.ask("pageScript", with(id, {{"script", text}}));
}

// Where members save.
inline CoursewareFolder::Place disk()
{
    return {CloudData::path("files"), CloudData::path("records")};
}

inline QString readCode(TestMember &member, const QString &id)
{
    // Builds the reader and calls it at once. A page without an editor reads as empty text instead
    // of failing.
    return read("(editor => editor ? editor.CodeMirror.getValue() : '')"
                "(document.querySelector('.CodeMirror'))")(member, id);
}

// Who may not save the class's file finds what it lacks in one of his own.
inline QString readCodeAndCopies(TestMember &member, const QString &id)
{
    QString text = readCode(member, id);
    // The brackets in the pattern are literal: "Prime numbers(1).py" matches, while "Prime
    // numbers.py" itself doesn't, since its text is taken from the editor. All texts are joined,
    // so a mark counts wherever it ended up.
    for (const QFileInfo &copy : QDir(disk().files).entryInfoList({"Prime numbers(*).py"})) {
        QFile file(copy.filePath());
        if (file.open(QIODevice::ReadOnly))
            text += file.readAll();
    }
    return text;
}

inline bool writeCode(TestMember &member, const QString &id, const QString &mark)
{
    // Refuses while the editor is missing, empty or read-only, because the class's text may yet
    // arrive and replace what was typed. Each mark goes to the very start with a space after it,
    // so 00000a and then 00000b read "00000b 00000a ...". The origin '+input' is the one
    // CodeMirror gives to typing.
    return script(
        "(editor => editor && editor.CodeMirror.getValue() && !editor.CodeMirror.getOption('readOnly')"
        " ? (editor.CodeMirror.replaceRange('%1 ', {line: 0, ch: 0}, undefined, '+input'), true) : false)"
        "(document.querySelector('.CodeMirror'))")(member, id, mark);
}

// Begins the exercise, or goes on with it.
inline void openExercise(TestMember &teacher)
{
    const QString id = "StudyActivity";
    // Acts as well as asks: while the status is 0 it presses the button on the first card, then
    // returns the status. The page may need a moment to reach 1, so this is meant to be called
    // repeatedly.
    const auto isAnswering = [&] {
        return !teacher.window(id).isEmpty()
            && pageScript(teacher, id,
                   "if (document.body && document.body.dataset.status === '0')"
                   " [...document.querySelectorAll('.card:first-child button')].filter(button =>"
                   " ['Start', 'Go on with them'].includes(button.textContent)).forEach(button => "
                   "button.click());"
                   " (document.body || {dataset: {}}).dataset.status")
            == "1";
    };
    teacher.ask("openActivity");
    // On a timeout this macro fails the test and returns from the function around it, which
    // therefore has to return void.
    QTRY_VERIFY(isAnswering());
}

inline void openPictures(TestMember &teacher)
{
    QJsonArray pictures = teacher.ask("editedPictures")["homework"].toArray(); // as the page knows them
    const QString id = "homework/page1.png";
    // Nothing has been edited yet, so the picture is its own source. On later openings the page's
    // entries are handed back unchanged, which lets the work go on in the same pictures.
    if (pictures.isEmpty())
        pictures = {QJsonObject{{"fileId", id}, {"fileId_source", id}, {"fileName", "page.png"}}};
    teacher.ask("editHomework", {{"list", pictures}});
}

inline bool drawOnPicture(TestMember &member, const QString &id, const QString &mark)
{
    // A picture that is busy or not loaded yet refuses the line, and the caller tries again later.
    return !member.ask("isBusy", with(id)).toBool() && member.ask("imageView", with(id))["ready"].toBool()
        && draw(member, id, mark);
}

// Opens the same question with the same single picture each time, whereas openPictures takes up
// what the page already has.
inline void openExam(TestMember &teacher)
{
    const QJsonObject exam{{"examId", 1}, {"questionId", 1}, {"examStage", 1}, {"index", 0},
        {"list", QJsonArray{"homework/page2.png"}}};
    teacher.ask("editExam", {{"exam", exam}});
}

// The cell kind spreads its marks over columns D to J and rows 40 to 89, 7 * 50 = 350 cells. Mark
// 0000ff is 255, so its column is 'DEFGHIJ'[5] and its row 40 + 5, which is I45. Marks whose
// numbers differ by a multiple of 350 meet in one cell, where the later one replaces the earlier.
inline const std::vector<Kind> Kinds{
    {"line on the class board", {}, {}, draw, readBoard},
    {"text on the class board", {}, {}, write, readBoard},
    {"line over a window", "plain",
        [](TestMember &teacher) {
            teacher.ask("share", {{"window", "plain"}});
        },
        draw, readBoard},
    {"text over a window", "plain",
        [](TestMember &teacher) {
            teacher.ask("share", {{"window", "plain"}});
        },
        write, readBoard},
    {"line over a document", "The water cycle.pdf", file("The water cycle.pdf"), draw, readBoard},
    {"cell", "School fair.xlsx", file("School fair.xlsx"),
        script(
            "(number => window.sheet ? (sheet.change('DEFGHIJ'[number / 50 | 0] + (40 + number % 50), '%1'),"
            " true) : false)(parseInt('%1', 16) % 350)"),
        read("window.sheet ? Object.values(sheet.changes).join(' ') : ''")},
    {"code", "Prime numbers.py", file("Prime numbers.py"), writeCode, readCodeAndCopies, Kind::IsKept,
        "btn_save"},
    {"online document", "Field trip.edoc", file("Field trip.edoc"),
        script(
            "(text => text && text.value && !text.readOnly ? (text.setRangeText('%1 ', 0, 0), text.oninput(),"
            " true) : false)(document.querySelector('#text'))"),
        read("(document.querySelector('#text') || {}).value || ''")},
    {"homework", "HomeworkImage", openPictures, drawOnPicture, readBoard, Kind::IsKept},
    {"exam", "ExamImage", openExam, drawOnPicture, readBoard, Kind::IsKept},
    {"line over slides", "Volcanoes.pptx", file("Volcanoes.pptx"), draw, readBoard},
    {"line on the extended screen", "Rivers.pdf",
        [](TestMember &teacher) {
            teacher.ask("open", {{"file", "Rivers.pdf"}, {"extended", true}});
        },
        draw, readBoard},
    {"line over a picture", "photo",
        [](TestMember &teacher) {
            // Has a picture of its own, so its lines don't mix with those of the homework and the
            // exam, which use page1 and page2.
            teacher.ask("showImage", {{"window", "photo"}, {"src", "homework/page3.png"}});
        },
        drawOnPicture, readBoard},
    {"answer", "StudyActivity", openExercise,
        [](TestMember &member, const QString &id, const QString &mark) {
            // A hidden field has no offsetParent and is refused like a disabled one. Marks are
            // appended, so earlier ones stay. Setting a value by script raises no event, hence the
            // call to oninput, which tells the page about it.
            return pageScript(member, id,
                QString(
                    "(answer => answer && !answer.disabled && answer.offsetParent ? (answer.value += '%1 ',"
                    " answer.oninput(), true) : false)(document.querySelector('#answer'))")
                    .arg(mark))
                .toBool();
        },
        [](TestMember &member, const QString &id) {
            // Joins the field with the answers that the cloud has, so a mark is found whether it
            // is still being written or has already been handed over.
            return pageScript(member, id, "(document.querySelector('#answer') || {}).value").toString()
                + QJsonDocument(CloudData::list("answers")).toJson();
        },
        Kind::IsKept | Kind::IsOnesOwn},
    {"game", "browser", file("Light the squares.egame"),
        [](TestMember &member, const QString &id, const QString &mark) {
            return mayUse(member, id) && pageScript(member, id, moveOfSampleGame(mark)).toBool();
        },
        [](TestMember &member, const QString &id) {
            // The game's state is read from the end of its address, where the next move takes the
            // place of the last, hence IsReplaced.
            return pageScript(member, id, "location.hash").toString();
        },
        Kind::IsKept | Kind::IsOnesOwn | Kind::IsReplaced, "saveBtn"},
};

// --- Outside a class, each for himself

inline QJsonValue scriptOutside(TestMember &member, const QString &text)
{
    // Needs no id, since the command looks for the visible preview itself. It gives null while
    // there is no page, which callers read as false or as empty text.
    return member.ask("scriptOutside", {{"script", text}});
}

inline std::function<void(TestMember &)> fileOutside(const char *name)
{
    // False while the cloud's list of files is still empty. True tells that the list has come, not
    // that the page has loaded, so the work that follows may still be refused at first.
    return [name](TestMember &member) { QTRY_VERIFY(member.ask("openOutside", {{"file", name}}).toBool()); };
}

// The window is empty in all of these, but here that doesn't mean the class board: the commands
// themselves look outside the class, and the functions ignore the id. Authority isn't asked for
// either.
inline const std::vector<Kind> KindsOutside{
    {"game", {}, fileOutside("Light the squares.egame"),
        [](TestMember &member, const QString &, const QString &mark) {
            return scriptOutside(member, moveOfSampleGame(mark)).toBool();
        },
        [](TestMember &member, const QString &) {
            return scriptOutside(member, "location.hash").toString();
        }},
    {"online document", {}, fileOutside("Field trip.edoc"),
        [](TestMember &member, const QString &, const QString &mark) {
            return scriptOutside(member,
                QString("(text => text && text.value && !text.readOnly ? (text.setRangeText('%1 ', 0, 0),"
                        " text.oninput(), true) : false)(document.querySelector('#text'))")
                    .arg(mark))
                .toBool();
        },
        [](TestMember &member, const QString &) {
            return scriptOutside(member, "(document.querySelector('#text') || {}).value || ''").toString();
        }},
    {"new board", {}, [](TestMember &member) { member.ask("openOutside"); },
        [](TestMember &member, const QString &, const QString &mark) {
            // "outside" leads the command to the board editor; without it the line would go to the
            // class board.
            return member
                .ask("drawLine", {{"outside", true}, {"colour", '#' + mark}, {"place", placeOf(mark)}})
                .toBool();
        },
        [](TestMember &member, const QString &) {
            return QString(QJsonDocument(member.ask("boardContent", {{"outside", true}}).toArray()).toJson());
        }},
};

// --- Files that two have open at once, each in a window of his own

struct SharedFile
{
    const char *name;
    QString fileName;
    std::function<bool(TestMember &member, const QString &fileName)> open; // these are false: not yet
    std::function<bool(TestMember &member, const QString &mark)> work;
    std::function<void(TestMember &member)> save;
    bool isHomework = false;
};

inline QJsonObject ownWindow(TestMember &member)
{
    // A member's own window is known by his user id at the end of its id. An empty object means
    // that it isn't there yet.
    for (const QJsonValue &window : member.ask("windows").toArray()) {
        if (window["id"].toString().endsWith(QString::number(member.userId())))
            return window.toObject();
    }
    return {};
}

inline bool drawOutside(TestMember &member, const QString &mark)
{
    return member.ask("drawLine", {{"outside", true}, {"colour", '#' + mark}, {"place", placeOf(mark)}})
        .toBool();
}

inline void closeAndSave(TestMember &member)
{
    // Told and not asked, because the command is held up by the modal box until the button is
    // pressed below.
    member.tell("closeOutside");
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.tell("press", {{"button", "Yes"}});
    // Waits until the window has gone, so that no later step meets the old one.
    QTRY_VERIFY(!member.ask("isOpenOutside").toBool());
}

// The file of the cloud that has this mark; empty: none.
inline QString savedWith(const QString &mark)
{
    for (const char *folder : {"files", "handed-in"}) {
        QDirIterator files(CloudData::path(folder), QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QByteArray content = WholeFile::read(files.next());
            // A file that isn't a board yields an empty one and so no strokes, which lets every
            // file go through the same check.
            const QVector<BoardEdit> edits = EdbFile::fromBytes(content).value_or(EdbFile()).edits;
            const bool isDrawn = std::any_of(edits.begin(), edits.end(), [&mark](const BoardEdit &edit) {
                const auto *stroke = std::get_if<BeginStroke>(&edit);
                // QColor gives its name in lower case, so a mark with capital letters would never
                // be found here.
                return stroke && QColor(stroke->color).name() == '#' + mark;
            });
            // A board keeps the mark as a stroke's colour, other files as plain text, hence both
            // tests. The first match ends the search, with the class's files before those handed
            // in.
            if (isDrawn || content.contains(mark.toUtf8()))
                return files.fileName();
        }
    }
    return {};
}

inline const std::vector<SharedFile> SharedFiles{
    {"code file", "Prime numbers.py",
        [](TestMember &member, const QString &fileName) {
            // True at once, since the work below finds out for itself whether the window has come.
            member.ask("open", {{"file", fileName}});
            return true;
        },
        [](TestMember &member, const QString &mark) {
            const QJsonObject window = ownWindow(member);
            return !window.isEmpty() && writeCode(member, window["id"].toString(), mark);
        },
        [](TestMember &member) {
            member.ask("pushButton", {{"window", ownWindow(member)["id"]}, {"widget", "btn_save"}});
        }},
    {"board", "Rain.edb",
        [](TestMember &member, const QString &fileName) {
            return member.ask("openOutside", {{"file", fileName}}).toBool();
        },
        [](TestMember &member, const QString &mark) {
            // The first call only presses the edit button and returns false; a later one finds the
            // board being edited and draws.
            return member.ask("editOutside").toBool() && drawOutside(member, mark);
        },
        closeAndSave},
    {"game", "Light the squares.egame",
        [](TestMember &member, const QString &fileName) {
            // This is called until it returns true, so it opens the file only while nothing is
            // open; otherwise each attempt would ask for it anew.
            if (!member.ask("isOpenOutside").toBool())
                member.ask("openOutside", {{"file", fileName}});
            // A trial move shows that the game can be played. It uses up the mark 000000, which
            // must not stand for real work.
            return scriptOutside(member, moveOfSampleGame("000000")).toBool(); // it is there now
        },
        [](TestMember &member, const QString &mark) {
            return scriptOutside(member, moveOfSampleGame(mark)).toBool();
        },
        closeAndSave},
    {"homework", "Rain.edb",
        [](TestMember &member, const QString &fileName) {
            // Asks for the copy that was handed in, as the task itself has the same file name.
            return member.ask("openHandedIn", {{"file", fileName}, {"isHandedIn", true}}).toBool();
        },
        [](TestMember &member, const QString &mark) {
            return member.ask("editOutside").toBool() && drawOutside(member, mark);
        },
        closeAndSave, true},
};

} // namespace WorkKinds
