/*
 * Tests three decisions about boards as tables, without a window: which buttons are shown, where
 * saving goes, and what happens on leaving a board. Each result is turned into a short text or a
 * number, so that a row holds a whole case and a failure shows the difference at once. The buttons
 * are checked for looking and for editing with the same rights. For leaving, asks() is consulted
 * first, and decide() then runs once for each possible answer, or once if there is no question.
 */
#include <EdbEditorPreview/boardbuttons.h>
#include <EdbEditorPreview/boardleaving.h>
#include <EdbEditorPreview/savetarget.h>

#include <QTest>

namespace {

constexpr quint64 Own = 7;
constexpr quint64 Else = 8;

// Values for orgFileAuth. In the rows for an organisation the first brings the buttons for cloud
// and share, the second those for download, edit and more.
constexpr quint64 ShareAndSave = 4;
constexpr quint64 DownloadAndEdit = 8;

// Builds a file key with its preview parameters in place. The reference is the source kind of the
// file that a reference leads to, and counts in the rows with source 6; the permissions matter for
// an organisation's files.
FileKey key(int kind, int source, quint64 owner = Own, int reference = 0, quint64 permissions = 0)
{
    FileKey key(kind, 5, owner, owner, true, false, 0, source);
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceSourceKind = reference;
    key.previewParams->orgFileAuth = permissions;
    return key;
}

// One letter a button: cloud, share, download, line, edit, more, cancel.
QString lettersOf(const BoardButtons &buttons)
{
    // This order is also the order of the letters in the tables: share, download, line and edit
    // give "sdle", and the same buttons written otherwise would never match.
    const std::pair<char, bool> all[]
        = {{'c', buttons.saveToCloud}, {'s', buttons.share}, {'d', buttons.download},
            {'l', buttons.titleLine}, {'e', buttons.edit}, {'m', buttons.saveAs}, {'x', buttons.cancel}};
    QString letters;
    for (const auto &[letter, isShown] : all) {
        if (isShown)
            letters += QLatin1Char(letter);
    }
    return letters;
}

} // namespace

using Leaving = BoardLeaving;
// Needed so that a whole board can be a column of a test table.
Q_DECLARE_METATYPE(BoardLeaving::Board)

class TestBoardRules : public QObject
{
    Q_OBJECT

private slots:
    void showsWhatMayBeDone_data();
    void showsWhatMayBeDone();
    void savesToItsPlace_data();
    void savesToItsPlace();
    void leavesWithoutLosingAnything_data();
    void leavesWithoutLosingAnything();
};

void TestBoardRules::showsWhatMayBeDone_data()
{
    QTest::addColumn<FileKey>("file");
    QTest::addColumn<bool>("allowOperate");
    QTest::addColumn<bool>("isNew");
    QTest::addColumn<QString>("looking");
    QTest::addColumn<QString>("editing");

    // Most rows are about boards that exist and may be operated on, so only the exceptions name
    // the last two arguments.
    const auto add = [](const char *name, const FileKey &file, const char *looking, const char *editing,
                         bool allowOperate = true, bool isNew = false) {
        QTest::newRow(name) << file << allowOperate << isNew << QString(looking) << QString(editing);
    };
    const int org = FileKey::OrganisationDisk;
    add("of this computer", key(FileKey::LocalBoard, 1), "cle", "emx", false);
    add("of the own disk", key(FileKey::CloudFile, 1), "sdle", "emx");
    add("of a lesson package", key(FileKey::CloudFile, 4), "sdle", "emx");
    add("authorised", key(FileKey::CloudFile, 2), "csdle", "emx");
    add("reference to an own file", key(FileKey::CloudFile, 6, Own, 1), "sdle", "emx");
    add("not to be passed on", key(FileKey::SharedFile, 3), "", "x", false);
    add("appendix", key(FileKey::AppendixFile, 3), "csdl", "x");
    add("teachers' resource", key(FileKey::CloudFile, 5), "", "");
    // A new board lacks the x of the other own boards when editing, as there is nothing to go back
    // to.
    add("new", key(FileKey::CloudFile, 1), "sdle", "em", true, true);
    add("new of an organisation", key(FileKey::CloudFile, org), "lem", "em", true, true);
    add("of an organisation, no rights", key(FileKey::CloudFile, org), "", "x");
    add("… may be saved", key(FileKey::CloudFile, org, Own, 0, ShareAndSave), "csl", "x");
    add("… may be edited", key(FileKey::CloudFile, org, Own, 0, DownloadAndEdit), "dlem", "emx");
    // The same permissions as in the row above, but the file's owner is Else while the user is
    // Own. Edit and more are gone, and download stays.
    add("… by its owner", key(FileKey::CloudFile, org, Else, 0, DownloadAndEdit), "dl", "x");
    // Missing parameters have to give the same result as parameters without any permission, and
    // must not be dereferenced.
    FileKey withoutParameters = key(FileKey::CloudFile, org);
    withoutParameters.previewParams.reset();
    add("… without parameters", withoutParameters, "", "x");
    // The file itself is only a reference; the permissions of the organisation's file behind it
    // decide, with the same result as for that file directly.
    add("… through a reference", key(FileKey::CloudFile, 6, Own, org, ShareAndSave), "csl", "x");
}

void TestBoardRules::showsWhatMayBeDone()
{
    QFETCH(FileKey, file);
    QFETCH(bool, allowOperate);
    QFETCH(bool, isNew);
    // A new board counts as one that may be shared, whatever mayShareBoard() would say of its key.
    const BoardRights rights{isNew || mayShareBoard(file, allowOperate), isNew, Own};
    QTEST(lettersOf(BoardButtons::of(file, rights, false)), "looking");
    QTEST(lettersOf(BoardButtons::of(file, rights, true)), "editing");
}

void TestBoardRules::savesToItsPlace_data()
{
    QTest::addColumn<FileKey>("file");
    QTest::addColumn<quint64>("fileId");
    QTest::addColumn<bool>("mayReplace");
    QTest::addColumn<int>("target");

    const auto add
        = [](const char *name, const FileKey &file, quint64 fileId, bool mayReplace, SaveTarget target) {
              QTest::newRow(name) << file << fileId << mayReplace << int(target);
          };
    FileKey homework = key(FileKey::HomeworkFile, 0);
    add("others' homework", homework, 5, true, SaveTarget::Dialog);
    // The row above already holds its own copy of the key, so the flag applies only to the next
    // row.
    homework.homeworkFlag = true;
    add("homework", homework, 5, false, SaveTarget::Homework);
    add("of this computer", key(FileKey::LocalBoard, 1), 0, false, SaveTarget::LocalFile);
    // The one case that is saved to the cloud. The four rows after it each change one thing,
    // namely the id, the right to replace, the source or the kind, and each ends in the dialog.
    add("own", key(FileKey::CloudFile, 1), 5, true, SaveTarget::CloudFile);
    add("not in the cloud yet", key(FileKey::CloudFile, 1), 0, true, SaveTarget::Dialog);
    add("somebody else's", key(FileKey::CloudFile, 1), 5, false, SaveTarget::Dialog);
    add("reference", key(FileKey::CloudFile, 6), 5, true, SaveTarget::Dialog);
    add("shared", key(FileKey::SharedFile, 1), 5, true, SaveTarget::Dialog);
}

void TestBoardRules::savesToItsPlace()
{
    QFETCH(FileKey, file);
    QFETCH(quint64, fileId);
    QFETCH(bool, mayReplace);
    QTEST(int(saveTargetOf(file, fileId, mayReplace)), "target");
}

void TestBoardRules::leavesWithoutLosingAnything_data()
{
    QTest::addColumn<Leaving::Board>("board");
    QTest::addColumn<int>("way");
    // What it does without a question, or after Yes, No and neither.
    QTest::addColumn<QStringList>("steps");

    // The rows fill these by position: {false, true, true} is unmodified, saved here but not
    // uploaded, and undecided. A new mark therefore belongs at the end, or the rows change their
    // meaning.
    struct Marks
    {
        bool modified = false;
        bool unuploaded = false;
        bool undecided = false;
        bool others = false;
        bool mayEdit = true;
    };
    const auto add = [](const char *name, Leaving::Way way, SaveTarget target, const Marks &marks,
                         const QStringList &steps) {
        // Leaving::Board takes its values in another order than Marks, with others and mayEdit
        // ahead of the three about changes.
        QTest::newRow(name) << Leaving::Board{target, marks.others, marks.mayEdit, marks.modified,
            marks.unuploaded, marks.undecided}
                            << int(way) << steps;
    };
    const auto here = SaveTarget::LocalFile;
    const auto cloud = SaveTarget::CloudFile;
    const auto dialog = SaveTarget::Dialog;
    const auto homework = SaveTarget::Homework;

    add("cancel, unchanged", Leaving::Cancel, cloud, {}, {""});
    // A single entry means that no question is asked: what is only saved here is uploaded at once.
    add("cancel, saved here only", Leaving::Cancel, cloud, {false, true}, {"upload"});
    add("cancel, found again", Leaving::Cancel, cloud, {false, true, true}, {""});
    add("cancel, changed", Leaving::Cancel, cloud, {true}, {"upload", "back", ""});
    // No gives up only what came after the last save. That save itself was never uploaded, so it
    // still has to go to the cloud before the board goes back.
    add("cancel, changed after a save", Leaving::Cancel, cloud, {true, true},
        {"upload", "uploadLastSave back", ""});
    add("cancel, local", Leaving::Cancel, here, {true}, {"save", "back", ""});
    add("cancel, new", Leaving::Cancel, dialog, {true}, {"ask", "back", ""});
    add("cancel, homework", Leaving::Cancel, homework, {true, false, false, true}, {"save", "back", "stay"});
    // Without the right to edit, Cancel asks nothing even though the board is modified.
    add("cancel, others'", Leaving::Cancel, dialog, {true, false, false, true, false}, {""});

    add("close, unchanged", Leaving::Close, cloud, {}, {""});
    add("close, saved here only", Leaving::Close, cloud, {false, true}, {"upload"});
    // With these same marks Cancel does nothing, but Close has to ask, because the board would
    // otherwise be left without a decision.
    add("close, refused before", Leaving::Close, cloud, {false, true, true}, {"upload", "", "stay"});
    add("close, found again and changed", Leaving::Close, cloud, {true, true, true}, {"upload", "", "stay"});
    add("close, changed", Leaving::Close, cloud, {true}, {"upload", "", "stay"});
    add("close, changed after a save", Leaving::Close, cloud, {true, true},
        {"upload", "uploadLastSave", "stay"});
    add("close, local", Leaving::Close, here, {true}, {"save", "", "stay"});
    add("close, others'", Leaving::Close, dialog, {true, false, false, true, false}, {"ask", "", "stay"});
    add("close, homework", Leaving::Close, homework, {true, false, false, true}, {"save tell", "", "stay"});
    add("close, homework found again", Leaving::Close, homework, {false, true, true, true},
        {"save tell", "", "stay"});
    // The homework is already saved, so only the host has to be told. In the next row even No
    // tells it, for the earlier save remains; with undecided homework, as in the row before, No
    // tells nothing.
    add("close, saved homework", Leaving::Close, homework, {false, true, false, true}, {"tell"});
    add("close, homework changed after a save", Leaving::Close, homework, {true, true, false, true},
        {"save tell", "tell", "stay"});
}

void TestBoardRules::leavesWithoutLosingAnything()
{
    QFETCH(Leaving::Board, board);
    QFETCH(int, way);
    // Indexed by the value of leaving.save, so the words must stand in the order of its
    // enumerators.
    const QString saves[] = {"", "save", "upload", "uploadLastSave", "ask"};
    const auto stepsAfter = [&](Leaving::Answer answer) {
        const Leaving leaving = Leaving::decide(board, Leaving::Way(way), answer);
        QStringList steps{saves[leaving.save]};
        if (leaving.goesBack)
            steps += "back";
        if (leaving.notifiesHost)
            steps += "tell";
        if (leaving.stays)
            steps += "stay";
        // Saving nothing puts an empty word in front; without this step a mere return would read "
        // back" and not "back".
        steps.removeAll({});
        return steps.join(' ');
    };

    QStringList steps;
    // Three entries or one, so a row also fails when the question itself is asked wrongly or left
    // out.
    if (Leaving::asks(board, Leaving::Way(way)))
        steps
            = QStringList{stepsAfter(Leaving::Yes), stepsAfter(Leaving::No), stepsAfter(Leaving::Dismissed)};
    else
        steps = QStringList{stepsAfter(Leaving::NotAsked)};
    QTEST(steps, "steps");
}

QTEST_GUILESS_MAIN(TestBoardRules)
#include "tst_boardrules.moc"
