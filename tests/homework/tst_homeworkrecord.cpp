/*
 * Checks how a homework record is made from a page's entry and turned back into it, how lists of
 * files fill it, and how unsaved boards and a picture's view are kept. The tests of the record
 * build JSON from text, pass it through static functions and compare the result. The last two
 * tests leave the record aside: one keeps boards for two users who sign in in turn, the other
 * merges two changes of one state.
 */
#include <common/statusbytes.h>
#include <HomeworkImageEditor/homeworkrecord.h>
#include <imagewindows/imageviewtail.h>
#include <imagewindows/unsavedboards.h>

#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>

#include <QJsonDocument>
#include <QTemporaryDir>
#include <QTest>

namespace {

// Text that isn't a JSON object gives an empty object, so a slip in a literal shows as a failed
// comparison.
QJsonObject object(const char *text)
{
    return QJsonDocument::fromJson(text).object();
}

} // namespace

class TestHomeworkRecord : public QObject
{
    Q_OBJECT

private slots:
    void pageGetsItsEntriesBack_data();
    void pageGetsItsEntriesBack();
    void takesItsFiles();
    void blockedStaysBlocked();
    void keepsLargeIds();
    void unsavedBoardsAreTheirUsers();
    void pictureKeepsWhatTwoChangeAtOnce();
};

void TestHomeworkRecord::pageGetsItsEntriesBack_data()
{
    QTest::addColumn<QJsonObject>("entry");

    QTest::newRow("file of the cloud") << object(R"({"fileId": "7", "fileName": "a.png", "cloudFile": true,
        "fileId_source": "5", "edb": "6", "markInfo": {"files": []},
        "baseInfo": {"localThumb": "/9j/", "width": "800", "height": "600"}})");
    QTest::newRow("by path") << object(
        R"({"path": "2024/a", "src": "1.png", "src_source": "0.png", "x": 1})");
}

void TestHomeworkRecord::pageGetsItsEntriesBack()
{
    QFETCH(QJsonObject, entry);
    QJsonObject record = HomeworkRecord::fromEntry(entry);
    QCOMPARE(HomeworkRecord::toEntry(record), entry);

    record.insert("fileId", "8"); // it was saved
    // The id inserted after saving wins over the "7" of the entry.
    QCOMPARE(HomeworkRecord::toEntry(record).value("fileId").toString(), QStringLiteral("8"));
    // The second entry has four keys, the first eight, and still both give nine shared fields.
    QCOMPARE(HomeworkRecord::shared(record).size(), 9);
}

void TestHomeworkRecord::takesItsFiles()
{
    QJsonObject record
        = HomeworkRecord::fromEntry(object(R"({"fileId": 7, "fileId_source": "5", "edb": "6"})"));
    // The ids come in the order board, picture, source, and the number 7 comes as text.
    QCOMPARE(HomeworkRecord::fileIds(record), QVector<QString>({"6", "7", "5"}));
    // Files are matched by id, not by place: the list has another order, 5 is a number in it, and
    // what has no id or is no object is passed over.
    HomeworkRecord::takeFiles(record,
        QJsonDocument::fromJson(R"([{"file_id": 5, "file_save_path": "source"},
        {"file_save_path": "nobody's"}, 3, {"file_id": "6", "file_save_path": "board"},
        {"file_id": "7", "file_save_path": "picture"}])")
            .array());
    QCOMPARE(HomeworkRecord::text(record, "src"), QStringLiteral("picture"));
    QCOMPARE(HomeworkRecord::text(record, "source_src"), QStringLiteral("source"));
    QCOMPARE(HomeworkRecord::text(record, "edb_src"), QStringLiteral("board"));
}

void TestHomeworkRecord::blockedStaysBlocked()
{
    QJsonObject record = HomeworkRecord::fromEntry(object(R"({"fileId": "7", "fileId_source": "5"})"));
    const QJsonArray files = QJsonDocument::fromJson(R"([{"file_id": "7", "moderation_state": 1},
        {"file_id": "5", "moderation_state": "0"}])")
                                 .array();
    HomeworkRecord::takeFiles(record, files);
    // One blocked file is enough; the "0" of the later one doesn't lift it.
    QVERIFY(HomeworkRecord::isBlocked(record));
}

void TestHomeworkRecord::keepsLargeIds()
{
    // The first is 2^53 + 1, which a double would round to ...992, the second 2^63, one more than
    // a qint64 holds.
    for (const char *id : {"9007199254740993", "9223372036854775808"})
        QCOMPARE(HomeworkRecord::text(object("{\"id\": " + QByteArray(id) + "}"), "id"), QLatin1String(id));
    QCOMPARE(HomeworkRecord::text(object(R"({"width": 1.5})"), "width"), QStringLiteral("1.5"));
}

// Two teachers share a computer, and correct the same picture.
void TestHomeworkRecord::unsavedBoardsAreTheirUsers()
{
    const QTemporaryDir computer;
    qputenv("XDG_DATA_HOME", computer.path().toLocal8Bit());
    BoardSnapshot board;
    board.page = {800, 600};
    for (const quint64 user : {7, 8}) {
        KvoEngine::CoreEngine::instance()->signIn({user, {}, {}});
        UnsavedBoards boards;
        const UnsavedBoards::Key picture{"board", {"saved.png", "given.png"}};
        // User 8 finds nothing either, though user 7 has just kept a board for this picture.
        QCOMPARE(boards.of(picture).work.newest(), QByteArray());
        boards.keep(picture, board);
        QVERIFY(boards.areKept());
    }
    UnsavedBoards boards;
    QVERIFY(!boards.of({"board", {"given.png"}}).work.newest().isEmpty()); // by its other name
}

// One turns the class's picture while another one looks closer.
void TestHomeworkRecord::pictureKeepsWhatTwoChangeAtOnce()
{
    const auto written = [](int turn, double width) {
        ImageViewTail tail;
        tail.content.setObject({{"url", "given.png"}});
        tail.rotation = turn;
        tail.width = width;
        StatusWriter status;
        tail.write(status);
        return status;
    };
    // The middle state is what both began with; the turn comes from one side and the width from
    // the other.
    QCOMPARE(written(90, 1).merged(written(0, 1).data(), written(0, 0.5).data()), written(90, 0.5).data());
}

QTEST_GUILESS_MAIN(TestHomeworkRecord)
#include "tst_homeworkrecord.moc"
