/*
 * Checks rules that previews follow without a preview being shown: which buttons a file gets, how
 * a window is panned and scaled, how open requests are tied to windows, how pictures are turned,
 * and how a cloud record becomes a file key. Most tests come in pairs: a function ending in _data
 * fills a table, and QTest runs its partner once for each row. Several results are first flattened
 * into a short string, so that one comparison covers many fields and a failing row shows them
 * together.
 */
#include "common/gesturegeometry.h"
#include "coursewarepreviewmgr/picturelist.h"
#include "coursewarepreviewwidget/previewbuttons.h"

#include <KvoCoreEngine/coreengine.h>

#include <QJsonDocument>
#include <QJsonObject>
#include <QTest>

// What previews decide without a window.
class TestPreviewRules : public QObject
{
    Q_OBJECT

private slots:
    void offersButtons_data();
    void offersButtons();
    void fingersMoveWindow_data();
    void fingersMoveWindow();
    void requestsFollowTheirWindows();
    void turnsPictures_data();
    void turnsPictures();
    void readsFileOfFolder_data();
    void readsFileOfFolder();
};

namespace {

// The rows below test two of these bits alone: 0x10 yields just print, 0x8 just download.
constexpr quint64 AllRights = 0x4 | 0x8 | 0x10 | 0x200;

// Builds keys that share the ids 11 and 7, so rows differ just in the arguments given here. The
// parameters are created anew in each call; the rights written for one row therefore don't reach
// another.
FileKey keyOf(int kind, int source, int referenceType = 0, quint64 rights = 0)
{
    FileKey key(kind, 11, 7);
    key.sourceKind = source;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceSourceKind = referenceType;
    key.previewParams->orgFileAuth = rights;
    return key;
}

// Takes the key by value and returns the changed copy, so it can be wrapped around keyOf() inside
// a row.
FileKey ofClass(FileKey key)
{
    key.isClassFile = true;
    return key;
}

// Lists the offered buttons in a fixed order, which the expected strings must follow. With no
// button the result is empty, as in the row "own, locked".
QString text(const PreviewButtons &buttons)
{
    QStringList names;
    const auto add = [&names](bool isOffered, const char *name) {
        if (isOffered)
            names.append(name);
    };
    add(buttons.saveToCloud, "save");
    add(buttons.share, "share");
    add(buttons.download, "download");
    add(buttons.print, "print");
    add(buttons.convert, "convert");
    return names.join(' ');
}

} // namespace

void TestPreviewRules::offersButtons_data()
{
    QTest::addColumn<FileKey>("key");
    QTest::addColumn<QString>("suffix");
    QTest::addColumn<bool>("canShare");
    QTest::addColumn<QString>("buttons");

    // canShare comes last here to have a default, yet it is streamed third: the stream must follow
    // the order of the columns, not that of the parameters.
    const auto row = [](const char *name, const FileKey &key, const char *suffix, const char *buttons,
                         bool canShare = true) {
        QTest::newRow(name) << key << QString(suffix) << canShare << QString(buttons);
    };
    row("own", keyOf(0, 1), "docx", "share download print convert");
    row("own, capitals", keyOf(0, 1), "DOCX", "share download print");
    // Without canShare an own file loses every button, downloading and printing included. The rows
    // "class" and "school" pass false as well and keep theirs.
    row("own, locked", keyOf(0, 1), "docx", "", false);
    row("class", ofClass(keyOf(0, 0)), "docx", "save share download print", false);
    // Source 1 outweighs the class: the file is the user's own already, so saving isn't offered.
    row("class, own", ofClass(keyOf(0, 1)), "docx", "share download print");
    row("authorised", keyOf(0, 2), "pptx", "save share download");
    row("resource centre", keyOf(0, 3), "pptx", "save share download");
    row("online document of a resource", keyOf(0, 2), "edoc", "share download print");
    // For source 6 the referenced kind decides: 3 and 6 offer saving, 1 is treated as an own file
    // and can be converted, and 8 goes by the rights.
    row("reference to a resource", keyOf(0, 6, 3), "pptx", "save share download print");
    row("reference to an own file", keyOf(0, 6, 1), "pptx", "share download print convert");
    row("reference to a shared file", keyOf(0, 6, 6), "pptx", "save share download print");
    row("chat", keyOf(1, 0), "docx", "save share download print");
    row("homework", keyOf(2, 0), "docx", "save share download print");
    row("appendix", keyOf(4, 0), "docx", "save share download");
    // From here on the rights decide. With none of them, as in the next row, no button is left.
    row("school", keyOf(0, 8, 0, AllRights), "docx", "save share download print convert", false);
    row("school, to read", keyOf(0, 8), "docx", "");
    row("school, to print", keyOf(0, 8, 0, 0x10), "docx", "print");
    row("reference to the school", keyOf(0, 6, 8, 0x8), "docx", "download");
}

void TestPreviewRules::offersButtons()
{
    QFETCH(FileKey, key);
    QFETCH(QString, suffix);
    QFETCH(bool, canShare);
    QFETCH(QString, buttons);
    QCOMPARE(text(PreviewButtons(key, suffix, canShare)), buttons);
}

void TestPreviewRules::fingersMoveWindow_data()
{
    QTest::addColumn<QRect>("moved");
    QTest::addColumn<QRect>("expected");

    // The results are computed while the table is filled; the test function merely compares them.
    const QRect window(100, 100, 400, 300);
    const QRect screen(0, 0, 1000, 800);
    const QSize smallest(200, 150);
    QTest::newRow("pan") << panned(window, {10, -20}, screen) << QRect(110, 80, 400, 300);
    // Unbounded, this would end at (-400, 1000). The left edge stops at 0 and the top at 800 - 300
    // = 500, with the size kept.
    QTest::newRow("pan past two edges") << panned(window, {-500, 900}, screen) << QRect(0, 500, 400, 300);
    // Scaling keeps the centre (300, 250): the width becomes 440 and the height 360, so the corner
    // moves to (300 - 220, 250 - 180) = (80, 70).
    QTest::newRow("grow") << scaled(window, 1.1, 1.2, smallest, screen) << QRect(80, 70, 440, 360);
    // Twice the width would reach from -100 to 700. What lies beyond the screen is cut off, not
    // pushed back inside, which leaves 700.
    QTest::newRow("grow past an edge") << scaled(window, 2, 1, smallest, screen) << QRect(0, 100, 700, 300);
    // A tenth would be 40 x 30, so the smallest size applies, still around the same centre.
    QTest::newRow("shrink to the least")
        << scaled(window, 0.1, 0.1, smallest, screen) << QRect(200, 175, 200, 150);
}

void TestPreviewRules::fingersMoveWindow()
{
    QFETCH(QRect, moved);
    QTEST(moved, "expected");
}

// Follows one window through a conversion: the request first belongs to the deck, then to the
// converted file, and at last the window goes while a newer request for the same file is waiting.
void TestPreviewRules::requestsFollowTheirWindows()
{
    PreviewRequests requests;
    const FileKey deck = keyOf(0, 1);
    // Differs from the deck in its id alone, which is enough to make it another request.
    FileKey converted = deck;
    converted.userFileId = 12;
    auto *window = new QWidget;
    requests.insert(deck, PreviewRequest("Rocks.pptx"));
    // No window is set yet, but a pending request counts as an existing preview. That keeps a
    // second double click from opening the file twice.
    QVERIFY(requests.raiseExistingPreview(deck)); // under way
    requests.setWindow(deck, window);

    requests.insert(converted, PreviewRequest("Rocks.eppt"));
    // A window stands for one request at a time, so giving it to the converted file drops the
    // deck's.
    requests.setWindow(converted, window);
    QVERIFY(!requests.contains(deck));
    QCOMPARE(requests.value(converted).fileName, QString("Rocks.eppt"));

    // The file is opened anew while its old window still goes.
    requests.removeWindow(window);
    QVERIFY(!requests.contains(converted));
    requests.insert(converted, PreviewRequest("Rocks.eppt"));
    // The new request has no window yet. The late end of the old one must not take it along,
    // though both had the same key.
    delete window;
    QVERIFY(requests.contains(converted));
}

void TestPreviewRules::turnsPictures_data()
{
    QTest::addColumn<int>("start"); // in a folder of three pictures between documents
    QTest::addColumn<QString>("steps"); // to the next or previous picture; x: it isn't there
    QTest::addColumn<QString>("end"); // picture, index and size

    // Start and steps make up the row's name, such as "3>>", so no two rows may agree in both.
    const auto row = [](int start, const char *steps, const char *end) {
        QTest::addRow("%d%s", start, steps) << start << steps << end;
    };
    row(1, "", "1 0 3");
    row(3, ">>", "5 2 3"); // there is none behind the last
    row(3, "<<", "1 0 3");
    // From 1 the step leads to 3. When that is removed, 5 moves up to index 1 and is shown, as the
    // user was going forward.
    row(1, ">x", "5 1 2"); // on the same way
    row(5, "<x", "1 0 2");
    row(3, ">x", "3 1 2"); // the list ends: back
    row(3, "<x", "3 0 2");
    row(1, ">xx", "1 0 1");
    row(5, "xxx", "");
}

void TestPreviewRules::turnsPictures()
{
    QFETCH(int, start);
    QFETCH(QString, steps);

    QVector<PreviewFileItem> files;
    // The digit in front is the place in the folder. Three names count as pictures: 1, 3 and 5.
    // Capitals and a second dot don't matter, and "jpg" within the name of a text doesn't help it.
    for (const char *name : {"0jpg.txt", "1a.b.JPG", "2.txt", "3.jpe", "4.pdf", "5.bmp", "6.gif"})
        files.append({FileKey(), PreviewRequest(name)});
    PictureList pictures = PictureList::among(files, start);
    for (const QChar step : steps) {
        // Steps beyond either end are passed on unchecked; turnTo() has to ignore them, as the row
        // "3>>" shows.
        if (step == 'x')
            pictures.removeCurrent();
        else
            pictures.turnTo(pictures.index() + (step == '>' ? 1 : -1));
    }

    QString end;
    if (!pictures.isEmpty())
        end = QString("%1 %2 %3")
                  .arg(pictures.current().request.fileName.left(1))
                  .arg(pictures.index())
                  .arg(pictures.size());
    QTEST(end, "end");
}

void TestPreviewRules::readsFileOfFolder_data()
{
    QTest::addColumn<QByteArray>("json");
    QTest::addColumn<QString>("file"); // name: id of owner, school, disk rights, and whether it may be used

    QTest::newRow("plain") << QByteArray(
        R"({"userFileId": 1, "fileName": "a.png", "userFileName": "", "ownerUid": "2"})")
                           << "a.png: 1 of 2, 0, 0 0, free";
    QTest::newRow("named by the user, of a school")
        << QByteArray(R"({"userFileId": 1, "fileName": "a.png", "userFileName": "b", "schoolUid": 3})")
        << "b: 1 of 3, 3, 0 0, free";
    // The first id is 2^63, one more than a signed 64 bit number holds, and comes as a number; the
    // second is 2^64 - 1 and comes as text. Both must arrive unchanged.
    QTest::newRow("largest ids") << QByteArray(
        R"({"userFileId": 9223372036854775808, "ownerUid": "18446744073709551615"})")
                                 << ": 9223372036854775808 of 18446744073709551615, 0, 0 0, free";
    // Source 8 takes the school as owner but leaves the school's own field at 0, and it is here
    // that the disk and the rights are read.
    QTest::newRow("school's disk") << QByteArray(
        R"({"userFileId": 1, "fileSource": 8, "schoolUid": 3, "orgDiskId": 4, "auth": 8, "allowOperate": 0})")
                                   << ": 1 of 3, 0, 4 8, locked";
    // The reference supplies the id 5. The sharer, the rights and the ban on use are passed over
    // for an own file.
    QTest::newRow("reference to an own file") << QByteArray(
        R"({"userFileId": 1, "fileSource": 6, "referenceId": 5, "shareUid": 6, "allowOperate": 0, "auth": 8})")
                                              << ": 5 of 0, 0, 0 0, free";
    QTest::newRow("to a shared one") << QByteArray(
        R"({"userFileId": 1, "fileSource": 6, "referenceType": 6, "referenceId": 5, "shareUid": 6})")
                                     << ": 5 of 6, 0, 0 0, free";
    // Without a referenceId the record's own id stays. The ban holds because owner 6 isn't the
    // signed-in user; in the next row owner 7 is, and the file is free.
    QTest::newRow("to a resource of somebody") << QByteArray(
        R"({"userFileId": 1, "fileSource": 6, "referenceType": 2, "allowOperate": 0, "ownerUid": 6})")
                                               << ": 1 of 6, 0, 0 0, locked";
    QTest::newRow("to a resource of the user") << QByteArray(
        R"({"userFileId": 1, "fileSource": 6, "referenceType": 2, "allowOperate": 0, "ownerUid": 7})")
                                               << ": 1 of 7, 0, 0 0, free";
    // Values of the wrong type are read as 0 or as empty text instead of stopping the reading.
    QTest::newRow("nonsense") << QByteArray(R"({"userFileId": [], "fileName": 5, "ownerUid": "x"})")
                              << ": 0 of 0, 0, 0 0, free";
}

void TestPreviewRules::readsFileOfFolder()
{
    QFETCH(QByteArray, json);

    // Must come before the record is read, since whether a resource is locked depends on who is
    // signed in.
    KvoEngine::CoreEngine::instance()->signIn({7, "Clara Weiss", {}});
    const PreviewFileItem file = PreviewFileItem::fromCloud(QJsonDocument::fromJson(json).object());
    const FilePreviewParamPod &params = *file.key.previewParams;
    const QString read = QString("%1: %2 of %3, %4, %5 %6, %7")
                             .arg(file.request.fileName)
                             .arg(file.key.userFileId)
                             .arg(file.key.ownerUid)
                             .arg(params.sid)
                             .arg(params.organizationDiskId)
                             .arg(params.orgFileAuth)
                             .arg(file.key.allowOperate ? "free" : "locked");
    QTEST(read, "file");
}

QTEST_MAIN(TestPreviewRules)
#include "tst_previewrules.moc"
