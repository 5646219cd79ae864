#include "common/gesturegeometry.h"
#include "coursewarepreviewmgr/previewrequests.h"
#include "coursewarepreviewwidget/previewbuttons.h"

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
};

namespace {

constexpr quint64 AllRights = 0x4 | 0x8 | 0x10 | 0x200;

FileKey keyOf(int kind, int source, int referenceType = 0, quint64 rights = 0)
{
    FileKey key(kind, 11, 7);
    key.sourceKind = source;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceType = referenceType;
    key.previewParams->orgAuthInfo = rights;
    return key;
}

FileKey ofClass(FileKey key)
{
    key.isClassFile = true;
    return key;
}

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

    const auto row = [](const char *name, const FileKey &key, const char *suffix, const char *buttons,
                         bool canShare = true) {
        QTest::newRow(name) << key << QString(suffix) << canShare << QString(buttons);
    };
    row("own", keyOf(0, 1), "docx", "share download print convert");
    row("own, capitals", keyOf(0, 1), "DOCX", "share download print");
    row("own, locked", keyOf(0, 1), "docx", "", false);
    row("class", ofClass(keyOf(0, 0)), "docx", "save share download print", false);
    row("class, own", ofClass(keyOf(0, 1)), "docx", "share download print");
    row("authorised", keyOf(0, 2), "pptx", "save share download");
    row("resource centre", keyOf(0, 3), "pptx", "save share download");
    row("online document of a resource", keyOf(0, 2), "edoc", "share download print");
    row("reference to a resource", keyOf(0, 6, 3), "pptx", "save share download print");
    row("reference to an own file", keyOf(0, 6, 1), "pptx", "share download print convert");
    row("reference to a shared file", keyOf(0, 6, 6), "pptx", "save share download print");
    row("chat", keyOf(1, 0), "docx", "save share download print");
    row("homework", keyOf(2, 0), "docx", "save share download print");
    row("appendix", keyOf(4, 0), "docx", "save share download");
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

    const QRect window(100, 100, 400, 300);
    const QRect screen(0, 0, 1000, 800);
    const QSize smallest(200, 150);
    QTest::newRow("pan") << panned(window, {10, -20}, screen) << QRect(110, 80, 400, 300);
    QTest::newRow("pan past two edges") << panned(window, {-500, 900}, screen) << QRect(0, 500, 400, 300);
    QTest::newRow("grow") << scaled(window, 1.1, 1.2, smallest, screen) << QRect(80, 70, 440, 360);
    QTest::newRow("grow past an edge") << scaled(window, 2, 1, smallest, screen) << QRect(0, 100, 700, 300);
    QTest::newRow("shrink to the least")
        << scaled(window, 0.1, 0.1, smallest, screen) << QRect(200, 175, 200, 150);
}

void TestPreviewRules::fingersMoveWindow()
{
    QFETCH(QRect, moved);
    QTEST(moved, "expected");
}

void TestPreviewRules::requestsFollowTheirWindows()
{
    PreviewRequests requests;
    const FileKey deck = keyOf(0, 1);
    FileKey converted = deck;
    converted.userFileId = 12;
    auto *window = new QWidget;
    requests.insert(deck, PreviewRequest("Rocks.pptx"));
    QVERIFY(requests.raise(deck)); // under way
    requests.setWindow(deck, window);

    requests.insert(converted, PreviewRequest("Rocks.eppt"));
    requests.setWindow(converted, window);
    QVERIFY(!requests.contains(deck));
    QCOMPARE(requests.value(converted).fileName, QString("Rocks.eppt"));

    // The file is opened anew while its old window still goes.
    requests.removeWindow(window);
    QVERIFY(!requests.contains(converted));
    requests.insert(converted, PreviewRequest("Rocks.eppt"));
    delete window;
    QVERIFY(requests.contains(converted));
}

QTEST_MAIN(TestPreviewRules)
#include "tst_previewrules.moc"
