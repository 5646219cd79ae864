/*
 * Checks which icon a courseware file or window gets and how the list model handles its rows. The
 * icon tests compare the base name of the returned path, so folder and picture format are free to
 * change. The model tests fill the model through setItems() and then look at rows, marks and hover
 * state the way a view would.
 */
#include "coursewareContainer/coursewareicons.h"
#include "coursewareContainer/coursewarelistitem.h"
#include "coursewareContainer/coursewarelistmodel.h"

#include <QAbstractItemModelTester>
#include <QFileInfo>
#include <QSignalSpy>
#include <QTest>

class tst_CoursewareList : public QObject
{
    Q_OBJECT

private slots:
    void iconBySuffix_data();
    void iconBySuffix();
    void iconByWindow_data();
    void iconByWindow();
    void replacesRows();
    void marksFirstRowOfFile();
    void hoverMovesFromRowToRow();
};

// Sets the file id alone, which is what setChecked() looks rows up by; the other members keep
// their defaults.
static QList<coursewareItemInfo> rows(const QStringList &fileIds)
{
    QList<coursewareItemInfo> infos;
    for (const QString &id : fileIds) {
        coursewareItemInfo info;
        info.fileId = id;
        infos.append(info);
    }
    return infos;
}

void tst_CoursewareList::iconBySuffix_data()
{
    QTest::addColumn<QString>("fileName");
    QTest::addColumn<QString>("icon");
    // Suffixes are compared with their case, so "PDF" is unknown.
    QTest::newRow("capitals") << "lesson.PDF"
                              << "unknow";
    // A name without a dot is itself taken for the suffix.
    QTest::newRow("no dot") << "mp4"
                            << "mp4";
    QTest::newRow("ends with dot") << "lesson."
                                   << "unknow";
    // The suffix "go" is source code and gets the text icon, whereas the icon called "go" belongs
    // to game records such as "pgn".
    QTest::newRow("code, not a game") << "main.go"
                                      << "text";
    QTest::newRow("game") << "match.pgn"
                          << "go";
    QTest::newRow("own format") << "plan.edx"
                                << "KVO";
}

void tst_CoursewareList::iconBySuffix()
{
    QFETCH(QString, fileName);
    QFETCH(QString, icon);
    QCOMPARE(QFileInfo(getFileSuffixIconPath(fileName)).baseName(), icon);
}

void tst_CoursewareList::iconByWindow_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QString>("fileName");
    QTest::addColumn<QString>("fileId");
    QTest::addColumn<QString>("icon");
    // Type 4 goes by words within the name and not by its suffix: "doc" is found before "epub",
    // and ".pdf" doesn't matter.
    QTest::newRow("word before epub") << 4 << "epub of doc.pdf"
                                      << "1-2"
                                      << "word";
    // Type 27 is an exam just for this exact id; the next row differs in its capitals and gets
    // "LMS".
    QTest::newRow("exam") << 27 << ""
                          << "StudyExam"
                          << "exam";
    QTest::newRow("no exam") << 27 << ""
                             << "studyexam"
                             << "LMS";
    // Type 6 looks at the suffix of the file name.
    QTest::newRow("web app") << 6 << "a.sgf"
                             << "1-2"
                             << "weiqi";
    QTest::newRow("homework") << 12 << ""
                              << ""
                              << "task";
    QTest::newRow("exam resource") << 20 << ""
                                   << ""
                                   << "test";
    QTest::newRow("exam of older members") << 21 << ""
                                           << ""
                                           << "exam";
    QTest::newRow("test paper") << 22 << ""
                                << ""
                                << "exam";
    QTest::newRow("online document") << 23 << ""
                                     << ""
                                     << "edoc";
    // A type without an icon of its own falls back to "unknow", as 29 does below.
    QTest::newRow("no such window") << 9 << ""
                                    << ""
                                    << "unknow";
    QTest::newRow("sub activity") << 29 << ""
                                  << ""
                                  << "unknow";
}

void tst_CoursewareList::iconByWindow()
{
    QFETCH(int, type);
    QFETCH(QString, fileName);
    QFETCH(QString, fileId);
    QFETCH(QString, icon);
    QCOMPARE(QFileInfo(getWidgetTypeIconPath(type, fileName, fileId)).baseName(), icon);
}

void tst_CoursewareList::replacesRows()
{
    CoursewareListModel model(nullptr);
    // Watches the model from here on and fails the test if its signals and its rows disagree, for
    // instance when a reset isn't announced. It must therefore exist before setItems() is called.
    QAbstractItemModelTester tester(&model, QAbstractItemModelTester::FailureReportingMode::QtTest);

    model.setItems(rows({"a", "b", "c"}));
    QCOMPARE(model.rowCount(), 3);
    QCOMPARE(model.item(2)->fileId(), QString("c"));
    // A row past the end or below zero gives null.
    QVERIFY(!model.item(3));
    QVERIFY(!model.item(-1));

    // The new list replaces the old one: 3 rows become 1, not 4.
    model.setItems(rows({"d"}));
    QCOMPARE(model.rowCount(), 1);
    model.setItems({});
    QCOMPARE(model.rowCount(), 0);
}

void tst_CoursewareList::marksFirstRowOfFile()
{
    CoursewareListModel model(nullptr);
    model.setItems(rows({"a", "twice", "twice"}));
    // Two rows share this id, and just the first of them is marked.
    model.setChecked("twice", true);
    QVERIFY(model.item(1)->isChecked());
    QVERIFY(!model.item(2)->isChecked());
    // An unknown id has to be ignored; the test passes by getting through this call.
    model.setChecked("missing", true);
}

void tst_CoursewareList::hoverMovesFromRowToRow()
{
    CoursewareListModel model(nullptr);
    model.setItems(rows({"a", "b"}));
    QSignalSpy changed(&model, &QAbstractItemModel::dataChanged);

    // Reads the state through the role, as a delegate would.
    const auto hovered
        = [&](int row) { return model.index(row).data(CoursewareListModel::HoverRole).toBool(); };
    model.updateHoverIndex(model.index(0));
    model.updateHoverIndex(model.index(1));
    QVERIFY(!hovered(0));
    QVERIFY(hovered(1));
    // Entering row 0 gives one change; moving on gives two, for row 0 and for row 1.
    QCOMPARE(changed.count(), 3); // the row that was left is repainted, too

    // An invalid index means that the mouse has left the list, so no row stays hovered.
    model.updateHoverIndex(QModelIndex());
    QVERIFY(!hovered(1));
}

QTEST_MAIN(tst_CoursewareList)
#include "tst_coursewarelist.moc"
