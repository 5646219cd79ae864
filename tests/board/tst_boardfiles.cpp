/*
 * Drives a visible drawing board with mouse and key events and checks what comes of saving,
 * loading, merging and exporting it, and when it counts as unsaved. The helpers at the top build
 * board files byte by byte, so that a bad one can be wrong in a single respect. Qt Test calls
 * init() before each test function and data row for a fresh board, and cleanup() destroys it
 * afterwards. Gestures go in through drag(); results come back as a grabbed image from seen(), as
 * file bytes from saved(), or as an exported picture read from the shared temporary folder.
 */
#include <support/fulldisk.h>

#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>

#include <QBuffer>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QtEndian>
#include <QTest>

using namespace BoardToolType;

namespace {

constexpr QSize Page(400, 200); // of the picture below

BoardToolPen pen()
{
    return BoardToolPen(FreeHand, 10, Qt::red, Solid);
}

// The usual reflected CRC-32, computed bit by bit. PNG chunks use the same sum, so this serves
// both fileOf() and png().
quint32 crc32(const QByteArray &bytes)
{
    quint32 crc = ~0u;
    for (const char byte : bytes) {
        crc ^= quint8(byte);
        for (int bit = 0; bit < 8; ++bit)
            crc = (crc >> 1) ^ (crc & 1 ? 0xEDB88320u : 0);
    }
    return ~crc;
}

QByteArray number(quint32 value)
{
    value = qToLittleEndian(value);
    return QByteArray(reinterpret_cast<const char *>(&value), sizeof value);
}

// A file whose every length and sum is right, whatever it holds.
QByteArray fileOf(const QVector<QPair<quint32, QByteArray>> &parts)
{
    // Each part gets a table row of twelve bytes: kind, length and sum, four bytes each. The table
    // has a length and sum of its own, and the first eight bytes are borrowed from an empty
    // EdbFile. The parts follow the table in the same order, with nothing between them.
    QByteArray table, all;
    for (const auto &[kind, part] : parts) {
        table += number(kind) + number(quint32(part.size())) + number(crc32(part));
        all += part;
    }
    return EdbFile().toBytes().left(8) + number(quint32(table.size())) + number(crc32(table)) + table + all;
}

// A picture that says it has so many pixels a side.
QByteArray png(quint32 side)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    QImage image(8, 8, QImage::Format_RGB32);
    image.fill(Qt::blue);
    image.save(&buffer, "PNG");
    // PNG numbers are big-endian while number() writes little-endian, hence the swap. Width and
    // height stand at 16 and 20. The header chunk's sum at 29 covers its type and data, 4 + 13 =
    // 17 bytes from 12, and has to be written last. With side 8 the picture stays readable; with
    // 40000 only the header claims that size.
    const auto put = [&bytes](int place, quint32 value) { bytes.replace(place, 4, number(qbswap(value))); };
    put(16, side);
    put(20, side);
    put(29, crc32(bytes.mid(12, 17)));
    return bytes;
}

const QByteArray Description(R"({"width":400,"height":200,"pages":1,"angle":0,"background":{}})");

} // namespace

class TestBoardFiles : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup() { m_board.reset(); }

    void keepsTheBoard();
    void refusesWhatItCannotRead_data();
    void refusesWhatItCannotRead();
    void refusesEveryCutAndEveryWrongByte();
    void staysWhenLoadedOverItself();
    void knowsWhatIsUnsaved();
    void addsWhatAnotherFileHolds_data();
    void addsWhatAnotherFileHolds();
    void savesATextThatIsBeingWritten();
    void exportsThePictureAsItIsTurned_data();
    void exportsThePictureAsItIsTurned();
    void tellsThatTheDiskIsFull();

private:
    void drag(const QVector<QPoint> &path);
    QByteArray saved();
    QImage seen() { return m_board->grab().toImage(); }

    std::unique_ptr<KvoPainterBase::KvoPainter> m_board;
    // Lives as long as the test object, so files from earlier tests and data rows are still there
    // and get overwritten under the same name.
    QTemporaryDir m_folder;
};

void TestBoardFiles::init()
{
    // Tests also call this by hand to go on with an empty board; reset() then destroys the board
    // they had.
    m_board.reset(KvoXPainterBase::factoryNew(nullptr, Page.width(), Page.height(), 1, 0, true, 0));
    m_board->resize(Page);
    m_board->show();
    QVERIFY(QTest::qWaitForWindowExposed(m_board.get()));
}

// Presses at the first point, moves through all of them and releases at the last, in viewport
// coordinates. The path must not be empty. Each move event names the left button as held, which is
// what makes it a drag.
void TestBoardFiles::drag(const QVector<QPoint> &path)
{
    QTest::mousePress(m_board->viewport(), Qt::LeftButton, {}, path.first());
    for (const QPoint &place : path) {
        QMouseEvent move(QEvent::MouseMove, place, Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(m_board->viewport(), &move);
    }
    QTest::mouseRelease(m_board->viewport(), Qt::LeftButton, {}, path.last());
}

QByteArray TestBoardFiles::saved()
{
    const QString path = m_folder.filePath("board.edb");
    // QVERIFY can't be used here, as it returns without a value; qFatal ends the whole run
    // instead.
    if (!m_board->saveBoardFile(path))
        qFatal("The board can't be saved");
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void TestBoardFiles::keepsTheBoard()
{
    m_board->setBoardTool(pen());
    drag({{50, 50}, {150, 60}, {250, 50}, {350, 60}});
    drag({{50, 150}, {200, 120}, {350, 150}});
    m_board->setBoardTool(BoardToolEraser(Medium));
    drag({{200, 20}, {200, 180}});
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection));
    drag({{20, 20}, {180, 100}});
    drag({{100, 55}, {120, 85}}); // moves what was selected
    m_board->setBoardTool(BoardToolBase());
    m_board->setSkinInfo({{"url", "a/b.png"}, {"fileId", "7"}, {"angle", 90}});
    m_board->setPicture(QImage(200, 400, QImage::Format_RGB32), 90);
    const QImage before = seen();
    const QByteArray file = saved();
    QCOMPARE(KvoXPainterBase::readBoardAngle(file), 90);

    init();
    // Shows that the new board really looks different, so the comparison after loading can't pass
    // by itself.
    QVERIFY(seen() != before);
    QVERIFY(m_board->loadBoardData(file));
    QCOMPARE(seen(), before);
    QJsonObject skin;
    m_board->getSkinInfo(skin);
    QCOMPARE(skin.value("url").toString(), QString("a/b.png"));
}

void TestBoardFiles::refusesWhatItCannotRead_data()
{
    QTest::addColumn<QByteArray>("file");
    const QByteArray edit = toRecord(BeginStroke{{5, 1}, FreeHand, Solid, 6, 0xff000000, {}});
    const auto row = [](const char *name, const QVector<QPair<quint32, QByteArray>> &parts) {
        QTest::newRow(name) << fileOf(parts);
    };
    // The same framing with a sound edit is accepted, so the rows below are refused for what is
    // wrong in them and not for how fileOf() packs them. In the edits part, each record follows
    // its own length.
    QVERIFY(EdbFile::fromBytes(fileOf({{1, Description}, {2, number(quint32(edit.size())) + edit}})));

    QTest::newRow("nothing") << QByteArray();
    QTest::newRow("a picture") << QByteArray("\x89PNG\r\n\x1a\n and so on");
    row("no description", {{2, number(quint32(edit.size())) + edit}});
    row("two descriptions", {{1, Description}, {1, Description}});
    row("part of a later version", {{1, Description}, {4, "film"}});
    row("picture that is none", {{1, Description}, {3, "photo"}});
    row("enormous picture", {{1, Description}, {3, png(40000)}});
    const QByteArray second = toRecord(PlacePicture{{6, 1}, {}, {640, 640}, 1, nullptr});
    row("picture that isn't there",
        {{1, Description}, {2, number(quint32(second.size())) + second}, {3, png(8)}});
    row("picture for a class",
        {{1, Description}, {2, number(quint32(second.size())) + second}, {3, png(8)}, {3, png(8)}});
    // The size is given because the text ends in a zero byte, at which the plain constructor would
    // stop, leaving two bytes where the length says three.
    row("edit that nobody knows", {{1, Description}, {2, number(3) + QByteArray("\x01\x63\x00", 3)}});
    // Taken as a signed 32-bit number this length is -16, which a careless comparison with the
    // part's size would let through.
    row("edit longer than the part", {{1, Description}, {2, number(0xfffffff0) + edit}});
    row("no JSON", {{1, "{"}});
    // Replacing works in place, so each of these rows changes a copy of the constant.
    row("unknown angle", {{1, QByteArray(Description).replace("\"angle\":0", "\"angle\":45")}});
    row("no size", {{1, QByteArray(Description).replace("400", "0")}});
    row("pages without end", {{1, QByteArray(Description).replace("\"pages\":1", "\"pages\":1000000000")}});
    row("enormous", {{1, QByteArray(Description).replace("400", "1e300")}});
}

void TestBoardFiles::refusesWhatItCannotRead()
{
    QFETCH(QByteArray, file);
    m_board->setBoardTool(pen());
    // Gives the board something to lose: a refused file must leave both the view and the unsaved
    // mark as they were.
    drag({{50, 50}, {150, 60}});
    const QImage before = seen();
    QVERIFY(!m_board->loadBoardData(file));
    QCOMPARE(seen(), before);
    QVERIFY(m_board->isModified());
    QCOMPARE(KvoXPainterBase::readBoardAngle(file), 0);
}

void TestBoardFiles::refusesEveryCutAndEveryWrongByte()
{
    EdbFile board;
    board.page = Page;
    board.edits = {BeginStroke{{5, 1}, FreeHand, Solid, 6, 0xff000000, {}},
        AddPoints{{5, 1}, 1, {{640, 640}, {6400, 640}}},
        PlacePicture{{6, 1}, {}, {640, 640}, 0, BoardPicture::fromBytes(png(8))}};
    const QByteArray file = board.toBytes();
    const std::optional<EdbFile> read = EdbFile::fromBytes(file);
    QVERIFY(read);
    // The picture comes back byte for byte, not encoded anew.
    QCOMPARE(std::get<PlacePicture>(read->edits.last()).picture->bytes(), png(8));

    QVERIFY(!EdbFile::fromBytes(file + 'x'));
    // The cuts run from the empty file to one byte short. Adding one always alters the byte, since
    // 0xff wraps to 0, so each position must be covered by some check. The position is printed on
    // failure.
    for (int place = 0; place < file.size(); ++place) {
        QVERIFY2(!EdbFile::fromBytes(file.left(place)), qPrintable(QString::number(place)));
        QByteArray wrong = file;
        wrong[place] = char(wrong.at(place) + 1);
        QVERIFY2(!EdbFile::fromBytes(wrong), qPrintable(QString::number(place)));
    }
}

void TestBoardFiles::staysWhenLoadedOverItself()
{
    m_board->setBoardTool(pen());
    drag({{50, 50}, {350, 60}});
    const QByteArray file = saved();
    const int revision = m_board->revision();
    QVERIFY(m_board->loadBoardData(file));
    // Loading what the board already holds must not count as a change.
    QCOMPARE(m_board->revision(), revision);

    // What was rubbed out since comes back.
    const QImage before = seen();
    m_board->setBoardTool(BoardToolEraser(WholeStroke));
    drag({{200, 20}, {200, 180}});
    QVERIFY(m_board->isBoardEmpty());
    QVERIFY(m_board->loadBoardData(file));
    // The view was grabbed with the pen chosen, so the pen is chosen again before comparing.
    m_board->setBoardTool(pen());
    QCOMPARE(seen(), before);
}

void TestBoardFiles::knowsWhatIsUnsaved()
{
    QVERIFY(!m_board->isModified());
    m_board->setBoardTool(pen());
    QVERIFY(!m_board->isModified());
    drag({{50, 50}, {350, 60}});
    QVERIFY(m_board->isModified());
    const QByteArray file = saved();
    QVERIFY(m_board->isModified()); // nobody knows yet whether the file arrives
    // Saving leaves the mark alone; the caller clears it once the file is known to have arrived.
    m_board->setModified(false);
    QVERIFY(!m_board->isModified());

    m_board->setSkinInfo({{"angle", 90}});
    QVERIFY(!m_board->isModified());
    m_board->clearStrokes();
    QVERIFY(m_board->isModified());
    QVERIFY(m_board->loadBoardData(file));
    QVERIFY(!m_board->isModified());
}

void TestBoardFiles::addsWhatAnotherFileHolds_data()
{
    QTest::addColumn<int>("angle");
    for (const int angle : {0, 90, 180, 270})
        QTest::addRow("turned by %d", angle) << angle;
}

// At the same place of the picture, whichever way it lies now and however large the board is then.
void TestBoardFiles::addsWhatAnotherFileHolds()
{
    QFETCH(int, angle);
    QImage picture(1600, 800, QImage::Format_RGB32);
    picture.fill(Qt::white);
    const auto isRed = [](const QImage &image, const QPoint &place) {
        const QColor color = image.pixelColor(place);
        // White has full red too, so it is the green limit that tells the two apart.
        return color.red() > 200 && color.green() < 50;
    };
    const auto setUp = [&](int angle, const QSize &page) {
        init();
        m_board->setLogicSize(page.width(), page.height(), true);
        m_board->setPicture(picture, angle);
        m_board->setBoardTool(pen());
    };

    setUp(0, Page);
    drag({{50, 40}, {150, 40}});
    m_board->setBoardTool(BoardToolEraser(Medium));
    drag({{100, 10}, {100, 70}});
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection));
    drag({{20, 20}, {180, 70}});
    drag({{60, 40}, {60, 140}}); // moves it
    const QByteArray file = saved();
    // The drags set the unsaved mark and saved() doesn't clear it. It goes here because the file
    // holds all that the board has. Further down the board also has a stroke of its own, so there
    // the mark must be set after adding.
    m_board->addBoardData(file);
    QVERIFY(!m_board->isModified());

    // For a quarter turn the board becomes 100 by 200 instead of 400 by 200, so both its shape and
    // its scale differ from the board that wrote the file.
    setUp(angle, angle % 180 ? Page.transposed() / 2 : Page);
    drag({{20, 10}, {40, 10}});
    const int own = m_board->snapshot().items.size();
    QVERIFY(m_board->lacksSomeOf(file));
    m_board->addBoardData(file);
    QVERIFY(!m_board->lacksSomeOf(file) && m_board->isModified());
    m_board->addBoardData(file);
    // Adding the file twice brings one item only, and the stroke counts as one although the eraser
    // split it.
    QCOMPARE(int(m_board->snapshot().items.size()), own + 1);

    const QString path = m_folder.filePath("added.png");
    QVERIFY(m_board->exportImage(path));
    // Turning the export back lets one set of points serve all angles. The picture is four times
    // the first board: the stroke, moved from y 40 to 140, lies at y 560 with x from 200 to 600.
    // The gap rubbed out at x 100 is at 400, and (260, 160) is where the stroke was before the
    // move.
    const QImage upright = QImage(path).transformed(QTransform().rotate(-angle));
    QVERIFY(isRed(upright, {260, 560}) && isRed(upright, {560, 560}));
    QVERIFY(!isRed(upright, {400, 560}) && !isRed(upright, {260, 160}));
}

void TestBoardFiles::savesATextThatIsBeingWritten()
{
    m_board->setBoardTool(BoardToolText(30, Qt::blue));
    QSignalSpy changes(m_board.get(), &KvoPainterBase::KvoPainter::dataModified);
    QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, {100, 100});
    QTest::keyClicks(m_board->viewport(), "well done");
    QVERIFY(m_board->isModified());
    // The signal may come later than the change itself, so this waits for it while events are
    // handled.
    QTRY_VERIFY(!changes.isEmpty());
    const std::optional<EdbFile> file = EdbFile::fromBytes(saved());
    QVERIFY(file);
    // The text was never finished by a click elsewhere or a change of tool, yet it must be the
    // first edit in the file; std::get throws if another kind is there.
    QCOMPARE(std::get<PlaceText>(file->edits.value(0)).text, QString("well done"));
}

void TestBoardFiles::exportsThePictureAsItIsTurned_data()
{
    QTest::addColumn<int>("angle");
    QTest::addColumn<QPoint>("corner"); // where the picture's own top left one lies then
    QTest::newRow("upright") << 0 << QPoint(10, 10);
    // A clockwise quarter turn brings the blue square of 40 pixels to the top right, x 1560 to
    // 1599 and y 0 to 39; the point lies inside it.
    QTest::newRow("a quarter") << 90 << QPoint(1580, 10);
    QTest::newRow("upside down") << 180 << QPoint(1580, 780);
}

void TestBoardFiles::exportsThePictureAsItIsTurned()
{
    QFETCH(int, angle);
    QFETCH(QPoint, corner);
    // Four times as large as the board, whichever way it lies.
    QImage picture(angle % 180 ? QSize(800, 1600) : QSize(1600, 800), QImage::Format_RGB32);
    picture.fill(Qt::white);
    for (int x = 0; x < 40; ++x) {
        for (int y = 0; y < 40; ++y)
            picture.setPixelColor(x, y, Qt::blue);
    }
    m_board->setPicture(picture, angle);
    m_board->setBoardTool(pen());
    drag({{100, 50}, {100, 150}});

    // The capital suffix checks that the format is found whatever the case.
    for (const char *name : {"picture.png", "picture.JPG"}) {
        const QString path = m_folder.filePath(name);
        QVERIFY(m_board->exportImage(path));
        QVERIFY(QFileInfo(path).size() < 100000); // of 4 MB
        const QImage exported(path);
        QCOMPARE(exported.size(), QSize(1600, 800));
        const auto looksLike = [&exported](QPoint place, QColor color) {
            const QColor found = exported.pixelColor(place);
            // JPEG changes colours slightly, hence the margin. Red and blue are enough to tell the
            // blue, red and white used here apart.
            return qAbs(found.red() - color.red()) < 20 && qAbs(found.blue() - color.blue()) < 20;
        };
        QVERIFY(looksLike(corner, Qt::blue));
        // The stroke at x 100 on the board lies at 400 in the export, and y 400 is its middle; 450
        // is 12.5 board pixels from its centre line, beside it.
        QVERIFY(looksLike({400, 400}, Qt::red));
        QVERIFY(looksLike({450, 400}, Qt::white));
    }
    QVERIFY(!m_board->exportImage(m_folder.filePath("picture.unknown")));
}

void TestBoardFiles::tellsThatTheDiskIsFull()
{
    m_board->setBoardTool(pen());
    drag({{50, 50}, {150, 60}, {250, 50}});
    QImage picture(1600, 800, QImage::Format_RGB32);
    picture.fill(Qt::white);
    m_board->setPicture(picture, 0);

    const QString path = m_folder.filePath("full");
    {
        const FullDisk disk(100);
        QVERIFY(!m_board->exportImage(path + ".png") && !m_board->exportImage(path + ".jpg"));
        QVERIFY(!m_board->saveBoardFile(path + ".edb"));
    }
    for (const char *suffix : {".png", ".jpg", ".edb"})
        QVERIFY(!QFile::exists(path + suffix));
}

// Widgets need the QApplication that this main function creates. The moc file is included because
// the Q_OBJECT class is defined in this source file.
QTEST_MAIN(TestBoardFiles)
#include "tst_boardfiles.moc"
