/*
 * Checks, without a server or a window, how a list entry becomes a file request, which names fit
 * the extended screen and how a window's id is put together. The _data slots fill tables, and Qt
 * Test runs the slot of the matching name once per row. Requests are flattened to one string by
 * describe(), so a row that is about one field also guards the eight others. The current user is
 * 77 throughout, which is what makes an owner "mine" or "another's".
 */
#include "common/filetypes.h"
#include "sharingwidgetmgr/cloudfilerequest.h"
#include "sharingwidgetmgr/windowfileid.h"

#include <QJsonDocument>
#include <QTest>

class CoursewareFilesRequests : public QObject
{
    Q_OBJECT

private slots:
    void readsListEntries_data();
    void readsListEntries();
    void extendedScreenTakesDocumentsOnly();
    void namesTheWindow_data();
    void namesTheWindow();
};

// "key=value" of what the row is about.
static QString describe(const CloudFileRequest &file)
{
    // An arg() call fills the lowest marker left, so the calls must stay in the order of the
    // labels.
    return QString("file=%1 owner=%2 name=%3 operate=%4 recent=%5 reference=%6 school=%7 disk=%8 auth=%9")
        .arg(file.userFileId)
        .arg(file.ownerUid)
        .arg(file.fileName)
        .arg(file.allowOperate)
        .arg(file.addRecent)
        .arg(file.referenceType)
        .arg(file.schoolUid)
        .arg(file.orgDiskId)
        .arg(file.auth);
}

void CoursewareFilesRequests::readsListEntries_data()
{
    QTest::addColumn<QByteArray>("entry");
    QTest::addColumn<QString>("file");

    const auto row = [](const char *name, const char *entry, const char *file) {
        QTest::newRow(name) << QByteArray(entry) << QString(file);
    };
    row("empty", "{}", "file=0 owner=0 name= operate=1 recent=1 reference=1 school=0 disk=0 auth=0");
    // The name the user gave wins over fileName, the id is read although it is text, and without
    // ownerUid the school 5 becomes the owner.
    row("renamed", R"({"userFileId":"12","fileName":"a.pdf","userFileName":"b.pdf","schoolUid":5})",
        "file=12 owner=5 name=b.pdf operate=1 recent=1 reference=1 school=5 disk=0 auth=0");
    row("owner before school", R"({"schoolUid":5,"ownerUid":6,"allowOperate":0})",
        "file=0 owner=6 name= operate=0 recent=1 reference=1 school=5 disk=0 auth=0");
    // Owner 77 is the current user, so allowOperate 0 is overruled and operate is 1; with owner 78
    // below it stays 0. The file id comes from referenceId.
    row("reference to my own authorised file",
        R"({"fileSource":6,"referenceType":2,"allowOperate":0,"ownerUid":77,"referenceId":3})",
        "file=3 owner=77 name= operate=1 recent=1 reference=2 school=0 disk=0 auth=0");
    row("reference to another's", R"({"fileSource":6,"referenceType":2,"allowOperate":0,"ownerUid":78})",
        "file=0 owner=78 name= operate=0 recent=1 reference=2 school=0 disk=0 auth=0");
    // With referenceType 6 the owner is shareUid 9, ahead of ownerUid 78.
    row("reference to shared file", R"({"fileSource":6,"referenceType":6,"shareUid":9,"ownerUid":78})",
        "file=0 owner=9 name= operate=1 recent=1 reference=6 school=0 disk=0 auth=0");
    // For source 8 the school is sid 4, while schoolUid 5 goes to the owner.
    row("organisation", R"({"fileSource":8,"schoolUid":5,"sid":4,"orgDiskId":2,"auth":12})",
        "file=0 owner=5 name= operate=1 recent=1 reference=1 school=4 disk=2 auth=12");
    row("auth of own file is ignored", R"({"fileSource":1,"auth":12})",
        "file=0 owner=0 name= operate=1 recent=1 reference=1 school=0 disk=0 auth=0");
}

void CoursewareFilesRequests::readsListEntries()
{
    QFETCH(QByteArray, entry);
    QFETCH(QString, file);
    QCOMPARE(describe(CloudFileRequest::fromListEntry(QJsonDocument::fromJson(entry).object(), 77)), file);
}

void CoursewareFilesRequests::extendedScreenTakesDocumentsOnly()
{
    QVERIFY(FileTypes::fitsExtendedScreen("Lesson.pptx"));
    // The suffix is compared with its case.
    QVERIFY(!FileTypes::fitsExtendedScreen("Lesson.PPTX"));
    QVERIFY(!FileTypes::fitsExtendedScreen("Lesson.mp4"));
}

void CoursewareFilesRequests::namesTheWindow_data()
{
    QTest::addColumn<int>("source");
    QTest::addColumn<int>("referenceType"); // -1: without parameters
    QTest::addColumn<QString>("id");
    // The second number depends on the source: the user 77, or 3 or 500 from the key built in
    // namesTheWindow().
    QTest::newRow("own") << 1 << -1 << "1001-77";
    QTest::newRow("lesson package") << 4 << -1 << "1001-3";
    QTest::newRow("organisation") << 8 << -1 << "1001-500";
    QTest::newRow("reference") << 6 << -1 << "1001-77";
    QTest::newRow("reference to organisation") << 6 << 8 << "1001-500";
}

void CoursewareFilesRequests::namesTheWindow()
{
    QFETCH(int, source);
    QFETCH(int, referenceType);
    QFETCH(QString, id);

    FileKey key(FileKey::CloudFile, 1001, 3, 500);
    key.sourceKind = source;
    // With -1 the pointer stays null, and a reference then has to fall back to the user's id, as
    // row "reference" expects.
    if (referenceType >= 0) {
        key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
        key.previewParams->referenceSourceKind = referenceType;
    }
    QCOMPARE(windowFileId(key, 77, {false, false, false}), id);
    QCOMPARE(windowFileId(key, 77, {true, false, false}), id + "-homework");
    QVERIFY(windowFileId(key, 77, {true, false, true}).contains("homework-PC"));
}

QTEST_GUILESS_MAIN(CoursewareFilesRequests)
#include "requests.moc"
