/*
 * Checks the edits of a shared board from outside: how they go into a record and back, and what a
 * BoardDocument makes of them when they come late, twice, in another order or beyond a limit. The
 * tests build edits by hand, apply them to new documents and compare the painted pictures, the
 * texts or the amount of what is there. The list from edits() feeds several of them, so an edit
 * added there is tried in each of these. The tests share constants but no state, so one can run
 * alone. What is random has a fixed seed, so a failure comes again at the same place.
 */
#include <KvoPainter/boarddocument.h>
#include <KvoPainter/boardletters.h>
#include <KvoPainter/boardmerge.h>
#include <KvoPainter/boardpainting.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/ink.h>
#include <KvoPainter/lettersteps.h>

#include <QPainter>
#include <QRandomGenerator>
#include <QTest>

#include <array>

// The rows of the tests hold these types, and QTest::addColumn and QFETCH find the type of a
// column by its metatype.
Q_DECLARE_METATYPE(BoardEdit)
Q_DECLARE_METATYPE(QVector<BoardEdit>)

namespace {

using namespace BoardToolType;

// Points in edits are whole numbers in a finer unit than the pixels painted here. Limits such as
// BoardLimits::Coordinate are compared in that finer unit, so they don't go through this function.
QPoint at(int x, int y)
{
    return QPoint(x, y) * BoardPrecision;
}

BeginStroke begin(BoardId id, QPoint start, QRgb color = 0xff000000, ShapeType shape = FreeHand)
{
    return {id, shape, Solid, 6, color, start};
}

// Paints part by part, and each part goes through all items with the clip set to it. With the
// default of 300 a single part covers the whole image, which gives the picture the smaller parts
// are measured by. Parts at the right and lower edge may reach beyond the image.
QImage picture(const BoardDocument &document, int partSize = 300)
{
    QImage image(300, 200, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::white);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    for (int x = 0; x < image.width(); x += partSize) {
        for (int y = 0; y < image.height(); y += partSize) {
            const QRect part(x, y, partSize, partSize);
            // Replaces the clip of the part before, so nothing painted for this part can cover up
            // what is wrong in another one.
            painter.setClipRect(part);
            for (const auto &[id, item] : document.items())
                paintItem(painter, item, part);
        }
    }
    return image;
}

QImage after(const QVector<BoardEdit> &edits)
{
    BoardDocument document;
    for (const BoardEdit &edit : edits)
        document.apply(edit);
    // picture() goes through the items and doesn't ask for the turn. It is worked into the image
    // here, or else two documents that differ only in their turn would compare equal.
    return picture(document).transformed(QTransform().rotate(document.turn(0)));
}

// Two lines that cross, drawn by two members at the same time.
const BoardId Red{5, 1};
// Has the same clock as Red, so only the author tells which of the two comes first. What lies on
// top where they cross must not depend on which arrived first.
const BoardId Blue{5, 2};
const BeginStroke BeginRed = begin(Red, at(20, 100), 0xffff0000);
// The number after the id is the place of the first point in the line. The start is point 0, so
// this brings points 1 and 2, and EndRed goes on with point 3.
const AddPoints GrowRed{Red, 1, {at(100, 110), at(180, 90)}};
const AddPoints EndRed{Red, 3, {at(280, 100)}};
const BeginStroke BeginBlue = begin(Blue, at(150, 10), 0xff0000ff);
const AddPoints GrowBlue{Blue, 1, {at(150, 190)}};

// Letters are named by ids that count on from the clock of their text: in the text {7, 3} the G is
// {8, 3} and the r {9, 3}. The change at {30, 4} thus puts "xy" after the r and takes out two
// letters from {10, 3} and one at {13, 3}, the comma, so the first word becomes "Grxye". "new
// size" names no letters at all, and the id of the text itself stands for the place before its
// first letter.
QVector<QPair<const char *, BoardEdit>> edits()
{
    return {
        {"begin", BeginRed},
        {"begin a shape of a later version", begin(Red, at(20, 100), 0xffff0000, ShapeType(200))},
        {"points", GrowRed},
        {"text", PlaceText{{7, 3}, 20, 0x80123456, at(10, 20), 200, QString::fromUtf8("Grüße, 你好\n2")}},
        {"rub out", RubOut{{{Red, {0, 1 << 16}}, {Blue, {70000, 90000}}}}},
        {"remove", RemoveItems{{Red, Blue}}},
        {"move", MoveItems{{9, 4}, {{Red, at(-30, 5)}, {Blue, at(0, 40)}}}},
        {"picture", PlacePicture{{10, 4}, at(5, 6), at(200, 100), 3, nullptr}},
        {"change text",
            ChangeText{{7, 3}, {30, 4}, 30, 0xff112233, {9, 3}, "xy", {{{10, 3}, 2}, {{13, 3}, 1}}}},
        {"new size", ChangeText{{7, 3}, {40, 4}, 36, 0xff112233, {7, 3}, {}, {}}},
        {"turn", TurnPicture{{50, 4}, 3}},
        {"settled", SettleBoard{"7f03"}},
    };
}

} // namespace

// Qt Test calls the private slots, and one that ends in _data fills the rows for the test of the
// same name. A test has to be declared here to run.
class TestBoardEdits : public QObject
{
    Q_OBJECT

private slots:
    void travelsAsRecord_data();
    void travelsAsRecord();
    void survivesGarbage();
    void refusesNonsense_data();
    void refusesNonsense();
    void takesNoPointFarAway();
    void takesOnlySoMuch_data();
    void takesOnlySoMuch();
    void mayArriveTwice();
    void endsTheSameInAnyOrder_data();
    void endsTheSameInAnyOrder();
    void severalWriteInOneText();
    void writingGoesBackStepByStep();
    void writingStaysInAnotherVersionOfItsFile();
    void tellsWhetherSomethingHasGone_data();
    void tellsWhetherSomethingHasGone();
    void bringsBackOnlyWhatHasGone();
    void endsALineInShreds();
    void showsNoSeams_data();
    void showsNoSeams();
};

void TestBoardEdits::travelsAsRecord_data()
{
    QTest::addColumn<BoardEdit>("edit");
    for (const auto &[name, edit] : edits())
        QTest::newRow(name) << edit;
}

// The edits are compared by their records: the edit read back must be of the same kind and write
// the same bytes again.
void TestBoardEdits::travelsAsRecord()
{
    QFETCH(BoardEdit, edit);
    const QByteArray record = toRecord(edit);
    const std::optional<BoardEdit> back = fromRecord(record);
    QVERIFY(back);
    QCOMPARE(back->index(), edit.index());
    QCOMPARE(toRecord(*back), record);

    // A record cut off anywhere, even to nothing, must be refused rather than read with fields
    // left out. The same holds for one byte too many at the end.
    for (int size = 0; size < record.size(); ++size)
        QVERIFY2(!fromRecord(record.left(size)), qPrintable(QString::number(size)));
    QVERIFY(!fromRecord(record + '\0'));
    QByteArray later = record;
    // The first byte alone decides here: raised by one, the record is refused although the rest is
    // unchanged.
    later[0] = char(later.at(0) + 1);
    QVERIFY(!fromRecord(later));
}

// Whatever still reads as an edit can be shown.
void TestBoardEdits::survivesGarbage()
{
    QRandomGenerator random(1);
    BoardDocument document;
    int accepted = 0;
    for (int i = 0; i < 20000; ++i) {
        // Starts from good records, since bytes that are random throughout would hardly ever get
        // past fromRecord() and the document would see little.
        const QVector<QPair<const char *, BoardEdit>> good = edits();
        QByteArray record = toRecord(good.at(random.bounded(good.size())).second);
        // Counts down to 0 inclusive, so one to four bytes are written over. Two may hit the same
        // place, or a byte may get the value it had.
        for (int changes = random.bounded(4); changes >= 0; --changes)
            record[random.bounded(record.size())] = char(random.bounded(256));
        if (const std::optional<BoardEdit> edit = fromRecord(record)) {
            document.apply(*edit);
            ++accepted;
        }
        // Painting is slow, so it is done once in 500 rounds, for all that has gathered since the
        // last time. The edits meet each other in one document until it is cleared.
        if (i % 500 == 0) {
            picture(document);
            document.clear();
        }
    }
    // Without this the test would also pass if fromRecord() refused everything.
    QVERIFY(accepted > 1000);
}

void TestBoardEdits::refusesNonsense_data()
{
    QTest::addColumn<BoardEdit>("edit");

    // The rows go just one step beyond a limit and are otherwise in order, so that a refusal can
    // only come from the one thing the row is named for.
    QVector<QPoint> tooMany(BoardLimits::StrokePoints + 1, at(1, 1));
    BeginStroke wide = BeginRed;
    wide.size = BoardLimits::Size + 1;
    BeginStroke far = BeginRed;
    far.start.setX(BoardLimits::Coordinate + 1);
    QTest::newRow("no points") << BoardEdit(AddPoints{Red, 1, {}});
    QTest::newRow("too many points") << BoardEdit(AddPoints{Red, 1, tooMany});
    QTest::newRow("too wide") << BoardEdit(wide);
    QTest::newRow("too far out") << BoardEdit(far);
    QTest::newRow("no text") << BoardEdit(PlaceText{Red, 20, 0, at(1, 1), 100, {}});
    QTest::newRow("text too long") << BoardEdit(
        PlaceText{Red, 20, 0, at(1, 1), 100, QString(BoardLimits::TextLength + 1, 'x')});
    QTest::newRow("span backwards") << BoardEdit(RubOut{{{Red, {2, 1}}}});
}

void TestBoardEdits::refusesNonsense()
{
    QFETCH(BoardEdit, edit);
    // toRecord() has to write the nonsense as it is, because the check under test is the one in
    // fromRecord(), where edits of others come in.
    QVERIFY(!fromRecord(toRecord(edit)));
}

void TestBoardEdits::takesNoPointFarAway()
{
    // Both corners are within the limit by themselves, but they lie twice the limit apart in each
    // direction. The document therefore has to look at the point together with the start, and
    // keeps only the start, which counts as one point.
    const QPoint corner(BoardLimits::Coordinate, BoardLimits::Coordinate);
    BoardDocument document;
    document.apply(begin(Red, -corner));
    document.apply(AddPoints{Red, 1, {corner}});
    QCOMPARE(document.item(Red)->points.size(), 1);
}

void TestBoardEdits::takesOnlySoMuch_data()
{
    QTest::addColumn<QVector<BoardEdit>>("item"); // again and again, as others
    QTest::addColumn<int>("least"); // of them that fit
    // One less than the limit, because the start of the line is a point too.
    const QVector<QPoint> points(BoardLimits::StrokePoints - 1, at(20, 20));
    QTest::newRow("lines") << QVector<BoardEdit>{BeginRed} << 100000;
    QTest::newRow("points") << QVector<BoardEdit>{BeginRed, AddPoints{Red, 1, points}} << 1000;
    QTest::newRow("letters") << QVector<BoardEdit>{PlaceText{
        Red, 20, 0xff000000, at(0, 0), 1000, QString(BoardLimits::TextLength, 'x')}}
                             << 10;
}

// Of what no hand does in days, but a program may.
void TestBoardEdits::takesOnlySoMuch()
{
    QFETCH(QVector<BoardEdit>, item);
    QFETCH(int, least);
    BoardDocument document;
    // Gives the item a new clock, so that it is another item and not the same one arriving twice.
    // The edits are copied in the loop, which leaves the row as it was. The result is null if the
    // document didn't take the item.
    const auto add = [&](quint64 clock) {
        for (BoardEdit edit : item) {
            if (auto *line = std::get_if<BeginStroke>(&edit))
                line->id.clock = clock;
            if (auto *more = std::get_if<AddPoints>(&edit))
                more->id.clock = clock;
            if (auto *text = std::get_if<PlaceText>(&edit))
                text->id.clock = clock;
            document.apply(edit);
        }
        return document.item({clock, Red.author});
    };
    quint64 clock = 1;
    // The bound on the clock ends the loop if the document never gets full, and the check below
    // then fails. Afterwards the clock is one that hasn't been used.
    while (clock < 200000 && !document.isFull())
        add(clock++);
    QVERIFY(document.isFull());
    QVERIFY(int(document.items().size()) >= least);

    RemoveItems some;
    for (quint64 removed = 1; removed <= 3; ++removed)
        some.ids.append({removed, Red.author});
    document.apply(some);
    QVERIFY(add(clock)); // there is room again
}

void TestBoardEdits::mayArriveTwice()
{
    QVector<BoardEdit> all{BeginBlue, GrowBlue};
    for (const auto &[name, edit] : edits()) {
        // Removing Red and Blue would leave the other edits of these lines nothing to show, and a
        // mistake in applying them twice would not be seen.
        if (!std::holds_alternative<RemoveItems>(edit))
            all.append(edit);
    }
    // The line {6, 1} is begun and removed. In the second round its begin comes after its removal
    // and must not bring it back. In the same way the size 30 of clock 30 then comes after the
    // size 36 of clock 40 and must not win.
    all += {EndRed, begin({6, 1}, at(5, 5)), RemoveItems{{{6, 1}}}};
    QCOMPARE(after(all + all), after(all));
}

void TestBoardEdits::endsTheSameInAnyOrder_data()
{
    QTest::addColumn<QVector<BoardEdit>>("one"); // as one member has it
    QTest::addColumn<QVector<BoardEdit>>("other");

    const QVector<BoardEdit> red{BeginRed, GrowRed, EndRed};
    const QVector<BoardEdit> blue{BeginBlue, GrowBlue};
    QTest::newRow("crossing lines") << red + blue << blue + red;

    const BoardEdit halfway = AddPoints{Red, 1, {at(60, 190)}}; // as far as the hand had come
    // Both pieces have a point 1, at (60, 190) in halfway and at (100, 110) in GrowRed. The same
    // one has to stay, whichever comes last.
    QTest::newRow("pieces come back late") << QVector<BoardEdit>{BeginRed, halfway, GrowRed, EndRed}
                                           << QVector<BoardEdit>{EndRed, BeginRed, GrowRed, halfway};
    const BoardEdit partOfGrown = AddPoints{Red, 2, {at(180, 90)}};
    // Points 2 and 3 come before the line has begun, so the document has to keep them until it
    // has. GrowRed then brings point 2 a second time.
    QTest::newRow("pieces overlap") << red << QVector<BoardEdit>{partOfGrown, EndRed, BeginRed, GrowRed};

    const BoardEdit remove = RemoveItems{{Red}};
    // The end of the line arrives after its removal for one member, and before it for the other.
    // It must not bring the line back.
    QTest::newRow("removed while it is drawn")
        << QVector<BoardEdit>{BeginRed, GrowRed, remove, EndRed} << red + QVector<BoardEdit>{remove};

    const BoardEdit rub = RubOut{{{Red, {30000, 90000}}}};
    const BoardEdit rubMore = RubOut{{{Red, {80000, 120000}}}};
    // The spans overlap between 80000 and 90000 and come in either order, once before the line has
    // its last point.
    QTest::newRow("rubbed out while it is drawn") << QVector<BoardEdit>{
        BeginRed, GrowRed, rub, EndRed, rubMore} << red + QVector<BoardEdit>{rubMore, rub};

    // Both moves have clock 20, so the author has to settle what comes of them. With the turns
    // below it is the clock, 20 against 21.
    const BoardEdit up = MoveItems{{20, 1}, {{Red, at(0, -50)}}};
    const BoardEdit down = MoveItems{{20, 2}, {{Red, at(0, 50)}}};
    QTest::newRow("moved by two") << red + QVector<BoardEdit>{up, down} << red + QVector<BoardEdit>{down, up};

    const BoardEdit once = TurnPicture{{20, 1}, 1};
    const BoardEdit twice = TurnPicture{{21, 1}, 2};
    QTest::newRow("turned by two") << red + QVector<BoardEdit>{once, twice}
                                   << red + QVector<BoardEdit>{twice, once};
}

void TestBoardEdits::endsTheSameInAnyOrder()
{
    QFETCH(QVector<BoardEdit>, one);
    QFETCH(QVector<BoardEdit>, other);
    QCOMPARE(after(one), after(other));
}

// Each hears the others late, some of it twice, and all of it once more when his line is back.
void TestBoardEdits::severalWriteInOneText()
{
    struct Writer
    {
        BoardDocument board;
        std::vector<BoardEdit> said; // the class hasn't got it yet
        // Index of the next edit in relayed that this writer hasn't applied. His own edits are in
        // there too, so he applies them a second time.
        int heard = 0;
    };
    const BoardId text{1, 1};
    const PlaceText list{text, 20, 0xff000000, at(10, 20), 200, "Anna:\nBen:\nClara:"};
    for (int seed = 0; seed < 300; ++seed) {
        QRandomGenerator random(seed);
        std::vector<BoardEdit> relayed{list};
        std::array<Writer, 3> writers;
        const auto hear = [&relayed](Writer &writer) {
            if (writer.heard < int(relayed.size()))
                writer.board.apply(relayed.at(writer.heard++));
        };
        // Passes on the oldest edits first and at most the given number, so the edits of one
        // writer keep their order while those of others come in between.
        const auto tell = [&relayed](Writer &writer, int most) {
            const auto end = writer.said.begin() + qMin(most, int(writer.said.size()));
            relayed.insert(relayed.end(), writer.said.begin(), end);
            writer.said.erase(writer.said.begin(), end);
        };
        for (Writer &writer : writers) {
            hear(writer);
            writer.board.setHidden(text, random.bounded(2)); // he has it open
        }
        for (int step = 0; step < 80; ++step) {
            Writer &writer = writers.at(random.bounded(3));
            if (random.bounded(20) == 0) {
                // He starts again with an empty board and hears everything from the first edit on.
                // What he has said but not yet told stays in his list and is passed on later.
                writer.board.takeOver(BoardDocument(), true);
                writer.heard = 0;
            }
            // Null after a new start, until he has heard the first edit, which places the text.
            if (const BoardItem *item = writer.board.item(text)) {
                QString wanted = item->text;
                // The place may be the end of the text, and up to three letters go for up to five
                // new ones. If fewer letters are left there, replace() takes what there is.
                wanted.replace(random.bounded(wanted.size() + 1), random.bounded(4),
                    QString("abcdef").left(random.bounded(6)));
                ChangeText edit = changeTo(wanted, *item);
                // changeTo() only works out the letters, so the time and size are set here. The
                // time has to be a new id of his own board, since the new letters are named by it.
                edit.time = writer.board.nextId();
                edit.size = 20 + random.bounded(3);
                writer.board.apply(edit);
                // Whatever others do, the writer must at once see exactly what he has typed.
                QCOMPARE(writer.board.item(text)->text, wanted);
                writer.said.push_back(edit);
            }
            tell(writer, random.bounded(4));
            for (int left = random.bounded(6); left > 0; --left)
                hear(writers.at(random.bounded(3)));
        }
        // Everything has to be told before anybody catches up, or the first to finish would miss
        // what the others still hold back.
        for (Writer &writer : writers)
            tell(writer, int(writer.said.size()));
        for (Writer &writer : writers) {
            while (writer.heard < int(relayed.size()))
                hear(writer);
            // writers[0] is the first in this loop, so his board is complete when the others are
            // compared with it.
            QCOMPARE(writer.board.item(text)->text, writers[0].board.item(text)->text);
            QCOMPARE(writer.board.item(text)->size, writers[0].board.item(text)->size);
        }
    }
}

void TestBoardEdits::writingGoesBackStepByStep()
{
    const BoardId text{1, 1};
    for (int seed = 0; seed < 200; ++seed) {
        BoardDocument board;
        board.apply(PlaceText{text, 20, 0xff000000, at(10, 20), 200, "Anna:\nBen:\nClara:"});
        LetterSteps steps;
        // One step back, or forward again with isAgain. A step may consist of several edits, which
        // are applied in turn, and their ids come from the board like those of anything written.
        const auto go = [&](bool isAgain) {
            for (const ChangeText &edit : steps.step(isAgain, *board.item(text), board.nextId()))
                board.apply(edit);
            return board.item(text)->text;
        };
        QRandomGenerator random(seed);
        QStringList versions{board.item(text)->text};
        while (versions.size() < 8) {
            QString next = versions.last();
            // Only a and b are put in, so equal letters often stand side by side and the text
            // alone doesn't tell which of them an edit was about.
            next.replace(
                random.bounded(next.size() + 1), random.bounded(9), QString("aab").left(random.bounded(4)));
            // An edit that changes nothing would be no version of its own, so another one is drawn
            // instead.
            if (next == versions.last())
                continue;
            ChangeText edit = changeTo(next, *board.item(text));
            edit.time = board.nextId();
            board.apply(edit);
            steps.wrote(edit);
            // Goes back and forward once after each edit, so the steps must also take new writing
            // after they have been used.
            QCOMPARE(go(false), versions.last());
            QCOMPARE(go(true), next);
            versions.append(next);
        }
        // Eight versions make seven steps: back from version 6 to 0, then forward from 1 to 7.
        for (int version = versions.size() - 2; version >= 0; --version)
            QCOMPARE(go(false), versions.at(version));
        for (int version = 1; version < versions.size(); ++version)
            QCOMPARE(go(true), versions.at(version));
    }
}

// The teacher corrects the file while the class writes in it.
void TestBoardEdits::writingStaysInAnotherVersionOfItsFile()
{
    const BoardId text{1, 1};
    const auto place = [&](const QString &words) {
        return PlaceText{text, 20, 0xff000000, at(10, 20), 200, words};
    };
    BoardDocument present;
    present.apply(place("Anna:\nBen:"));
    // The change is made on the present version and names the colon after Anna by its id. It only
    // fits on the late board if the letters there have the ids of this version and no longer those
    // of the one with "Rivers".
    ChangeText edit = changeTo("Anna: Elbe\nBen:", *present.item(text));
    edit.time = present.nextId();
    edit.size = 20;
    BoardDocument late;
    const BoardEdit isMoved = MoveItems{{2, 1}, {{text, at(0, 50)}}};
    // Both files are placed with the same id, so the second takes the place of the first. The move
    // between them belongs to the item and has to outlast that. Each edit is wrapped because a
    // braced list in a loop needs a single type.
    for (const BoardEdit &each :
        {BoardEdit(place("Rivers\nAnna:\nBen:")), isMoved, BoardEdit(place("Anna:\nBen:")), BoardEdit(edit)})
        late.apply(each);
    QCOMPARE(late.item(text)->text, QString("Anna: Elbe\nBen:"));
    QCOMPARE(late.item(text)->offset, at(0, 50));
}

void TestBoardEdits::tellsWhetherSomethingHasGone_data()
{
    QTest::addColumn<QVector<BoardEdit>>("later");
    QTest::addColumn<bool>("hasGone");
    const BoardId text{7, 3};
    const auto row = [](const char *name, const QVector<BoardEdit> &later, bool hasGone) {
        QTest::newRow(name) << later << hasGone;
    };
    const ChangeText more{text, {20, 1}, 30, 0, {9, 3}, "and more", {}};
    row("a line goes on, another one comes", {EndRed, begin({21, 2}, at(1, 1))}, false);
    row("what came later goes again", {begin({21, 2}, at(1, 1)), RemoveItems{{{21, 2}}}}, false);
    row("a text goes on", {more}, false);
    // The eight letters of "and more" are named from {20, 1} on, the time of the change that
    // brought them. Taking them out again leaves the text as it was saved.
    row("what was added there goes again", {more, ChangeText{text, {30, 1}, 30, 0, text, {}, {{{20, 1}, 8}}}},
        false);
    // The h is {8, 3} and was there when the board was saved, while the new H has clock 20. One
    // old letter is missing, and the new one must not make up for it.
    row("letters are corrected", {ChangeText{text, {20, 1}, 30, 0, text, "H", {{{8, 3}, 1}}}}, true);
    row("all is moved", {MoveItems{{20, 1}, {{Red, at(5, 5)}, {text, at(5, 5)}}}}, false);
    row("a line is rubbed out in part", {RubOut{{{Red, {0, 1 << 16}}}}}, true);
    row("a line goes, others come", {RemoveItems{{Red}}, begin({21, 2}, at(1, 1))}, true);
}

// Of what was on the board when it was saved.
void TestBoardEdits::tellsWhetherSomethingHasGone()
{
    QFETCH(QVector<BoardEdit>, later);
    QFETCH(bool, hasGone);
    BoardDocument document;
    // Without an argument everything counts. The texts are laid out before the items are taken,
    // because the snapshot has them as they are at that moment.
    const auto amount = [&document](quint64 until = BoardLimits::Clock) {
        document.layOutTexts();
        BoardSnapshot board;
        board.items = document.items();
        return amountOn(board, until);
    };
    for (const BoardEdit &edit :
        QVector<BoardEdit>{BeginRed, GrowRed, PlaceText{{7, 3}, 30, 0, at(20, 20), 200, "hello"}})
        document.apply(edit);
    const BoardAmount before = amount();
    for (const BoardEdit &edit : later)
        document.apply(edit);
    // Counts again only up to the time of the first count, so what came later can't hide a loss.
    // Less means something has gone; more is fine, as when a line that was already there goes on.
    QCOMPARE(amount(before.time).amount < before.amount, hasGone);
}

// While the line goes somebody writes on in the text.
void TestBoardEdits::bringsBackOnlyWhatHasGone()
{
    BoardDocument document;
    const auto snapshotAfter = [&document](const QVector<BoardEdit> &edits) {
        for (const BoardEdit &edit : edits)
            document.apply(edit);
        document.layOutTexts();
        BoardSnapshot board;
        board.items = document.items();
        return board;
    };
    const BoardId text{7, 3};
    const BoardSnapshot former
        = snapshotAfter({BeginRed, GrowRed, PlaceText{text, 30, 0, at(20, 20), 200, "hello"}});
    // The o of "hello" is {12, 3}, five letters on from the clock of the text, so " all" goes to
    // the end.
    BoardSnapshot board
        = snapshotAfter({RemoveItems{{Red}}, ChangeText{text, {20, 1}, 30, 0, {12, 3}, " all", {}}});
    // Changes board in place. The line comes back from former, but the text must not fall back to
    // "hello", since nothing of it has gone.
    bringBack(board, former);
    QVERIFY(!board.items.at(Red).isErased());
    QCOMPARE(board.items.at(text).text, QString("hello all"));
}

// A member's own program can rub as many gaps into a line as it likes. To paint them would hold everybody.
void TestBoardEdits::endsALineInShreds()
{
    BeginStroke start = begin(Red, at(0, 0));
    start.lineStyle = Dashed;
    AddPoints line{Red, 1, {}};
    for (int i = 1; i < BoardLimits::StrokePoints; ++i)
        line.points.append(at(i % 300, i % 190));
    RubOut shreds;
    // Gaps of 9 that begin every 32768: 0 to 9, 32768 to 32777, 65536 to 65545 and so on, as many
    // as one list may hold. They don't touch, so they can't be joined into fewer.
    for (quint32 i = 0; i < BoardLimits::ListLength; ++i)
        shreds.parts.append({Red, {i << 15, (i << 15) + 9}});

    BoardDocument document;
    // Goes through the records to show that a line like this keeps to all limits checked there. It
    // has to be stopped at painting, where pieces() gives nothing for it.
    for (const BoardEdit &edit : {BoardEdit(start), BoardEdit(line), BoardEdit(shreds)})
        document.apply(*fromRecord(toRecord(edit)));
    QVERIFY(Ink::pieces(*document.item(Red)).isEmpty());
}

void TestBoardEdits::showsNoSeams_data()
{
    // Shape and style travel as plain numbers, which QTest can handle and print without further
    // declarations, and are cast back in the test.
    QTest::addColumn<int>("shape");
    QTest::addColumn<int>("style");
    QTest::addColumn<int>("size");
    QTest::newRow("pen") << int(FreeHand) << int(Solid) << 3;
    QTest::newRow("hairline") << int(FreeHand) << int(Solid) << 1;
    QTest::newRow("dashes") << int(FreeHand) << int(Dashed) << 15;
    QTest::newRow("marker") << int(Marker) << int(Solid) << 15;
    QTest::newRow("rectangle") << int(Rectangle) << int(Solid) << 15;
}

// A board is painted in parts, each with what shows there.
void TestBoardEdits::showsNoSeams()
{
    QFETCH(int, shape);
    QFETCH(int, style);
    QFETCH(int, size);
    const BoardId id{1, 1};
    AddPoints spiral{id, 1, {}};
    // A spiral of about three turns that reaches at most 79 from the middle at (150, 100), so it
    // stays inside the picture and crosses the edges of parts at many angles.
    for (int i = 0; i < 80; ++i)
        spiral.points.append(at(150 + qRound(i * std::cos(i / 4.0)), 100 + qRound(i * std::sin(i / 4.0))));

    BoardDocument document;
    document.apply(BeginStroke{id, ShapeType(shape), LineStyle(style), size, 0xff008000, at(150, 100)});
    document.apply(spiral);
    const QImage whole = picture(document);
    // None of these sizes divides both 300 and 200, so some parts are cut off by the edge of the
    // image. The pictures must be equal to the pixel, smoothed edges and the places of dashes
    // included.
    for (const int partSize : {7, 40, 101})
        QCOMPARE(picture(document, partSize), whole);
}

// The class is defined in a .cpp file, so what moc makes for its Q_OBJECT has to be included
// below.
QTEST_MAIN(TestBoardEdits)
#include "tst_boardedits.moc"
