/*
 * Checks the plain values behind a PDF view: where a scroll position falls in a stack of pages,
 * which bytes carry the view's state, how file sizes are worded and where temporary files go. The
 * layout tests set page sizes and a width, then ask PageLayout; the status tests turn a
 * PdfStatusTail into bytes and compare, cut or merge these. Default locale and TMPDIR belong to
 * the whole process, so changes to them reach beyond one test.
 */
#include "common/filesizetext.h"
#include "common/statusbytes.h"
#include "pdf/pagelayout.h"
#include "pdf/pdfstatustail.h"
#include "pdf/temporaryfileex.h"

#include <QTest>

using Place = QPair<int, int>;
// A page's index and an offset down that page, in the page's own units. The alias also hides the
// comma of QPair<int, int>, at which the macro would split its argument.
Q_DECLARE_METATYPE(Place)

static QByteArray bytesOf(const PdfStatusTail &tail, bool withReadMode)
{
    StatusWriter status;
    tail.write(status, withReadMode);
    return status.data();
}

class TestPdfValues : public QObject
{
    Q_OBJECT

private slots:
    void findsThePlaceAtAScrollPosition_data()
    {
        QTest::addColumn<double>("width");
        QTest::addColumn<int>("position");
        QTest::addColumn<Place>("place");

        // Three pages of 600 x 800.
        QTest::newRow("start") << 600.0 << 0 << Place(0, 0);
        QTest::newRow("end of a page") << 600.0 << 799 << Place(0, 799);
        QTest::newRow("start of the next") << 600.0 << 800 << Place(1, 0);
        // At half width a page is 400 high, so 401 is 1 pixel into the second one, which makes 2
        // of its units.
        QTest::newRow("smaller") << 300.0 << 401 << Place(1, 2);
        // The scale is 270 / 600 = 0.45, so 1 pixel is 2.22 units, which gives 3.
        QTest::newRow("rounded up") << 270.0 << 1 << Place(0, 3);
        QTest::newRow("a page ends at its height in whole pixels") << 333.0 << 444 << Place(1, 0);
        QTest::newRow("top of a page just below") << 200.0 << 533 << Place(2, 0); // at 533.33
        // The last page starts at 1600; the offset runs on past its height of 800 and isn't cut
        // off there.
        QTest::newRow("below the end") << 600.0 << 2500 << Place(2, 900);
        QTest::newRow("no width yet") << 0.0 << 7 << Place(0, 0);
    }

    void findsThePlaceAtAScrollPosition()
    {
        QFETCH(double, width);
        QFETCH(int, position);
        PageLayout pages;
        pages.setPageSizes({{600, 800}, {600, 800}, {600, 800}});
        pages.setWidth(width);
        QTEST(pages.placeAt(position), "place");
    }

    void findsThePagesInAnArea()
    {
        PageLayout pages;
        pages.setWidth(100);
        QCOMPARE(pages.pagesIn(QRectF(0, 0, 100, 100)).contains(0), false);

        pages.setPageSizes({{100, 50}, {200, 100}, {10, 20}}); // tops 0, 50, 100; end 300
        const auto range = [&pages](double top, double height) {
            const PageLayout::Range found = pages.pagesIn(QRectF(0, top, 100, height));
            return Place(found.first, found.last);
        };
        // The lower edge is outside: 0 to 50 only touches the second page, 51 reaches into it. An
        // area beyond the end stops at the last page, and one without height finds none, which is
        // -1.
        QCOMPARE(range(0, 50), Place(0, 0));
        QCOMPARE(range(0, 51), Place(0, 1));
        QCOMPARE(range(50, 50), Place(1, 1));
        QCOMPARE(range(99, 1000), Place(1, 2));
        QCOMPARE(range(10, 0).first, -1);
    }

    void tellsPagesOfOneSize()
    {
        PageLayout pages;
        // A difference of 1 in width or height still passes as the same size, 1.5 doesn't.
        pages.setPageSizes({{600, 800}, {601, 799}});
        QVERIFY(pages.isUniform());
        pages.setPageSizes({{600, 800}, {600, 801.5}});
        QVERIFY(!pages.isUniform());
    }

    // Qt PDF gives a page that it can't read no size.
    void laysOutUnreadablePages()
    {
        PageLayout pages;
        pages.setWidth(595);
        // The middle page takes up 842 like its neighbours, so the third one starts at 1684.
        pages.setPageSizes({{595, 842}, {-1, -1}, {595, 842}});
        QCOMPARE(pages.size(), QSizeF(595, 3 * 842));
        QCOMPARE(pages.placeAt(2 * 842 + 5), Place(2, 5));
    }

    void writesTheStatusTail()
    {
        const PdfStatusTail tail{"/f/a.pdf", {2, 513}, true, 1};
        // The address ends with a zero byte. Page and offset follow in four bytes each, lowest
        // first (513 is 1 + 2 * 256), then a byte each for scrolling and mode: 9 + 8 + 2 = 19. The
        // length must be given because the text contains zeros.
        QCOMPARE(bytesOf(tail, true), QByteArray("/f/a.pdf\0\2\0\0\0\1\2\0\0\1\1", 19));
        QCOMPARE(bytesOf(tail, false), bytesOf(tail, true).chopped(1));
    }

    void readsWhatThereIsOfAStatusTail()
    {
        const QByteArray bytes = bytesOf({"b.pdf", {7, 8}, false, 1}, true);
        for (int size = 0; size <= bytes.size(); ++size) {
            PdfStatusTail tail{"old.pdf", {1, 2}, true, 0};
            // Address with its zero (6) and place (8) are taken together or not at all. With 14
            // bytes both are new and the rest keeps its old values; the 15th byte brings
            // syncScroll, the 16th readMode.
            const int place = 6 + 8;
            StatusReader reader(bytes.left(size));
            QCOMPARE(tail.read(reader, true), size >= place);
            QCOMPARE(tail.address, QString(size >= place ? "b.pdf" : "old.pdf"));
            QCOMPARE(tail.place, size >= place ? Place(7, 8) : Place(1, 2));
            QCOMPARE(tail.syncScroll, size <= place);
            QCOMPARE(int(tail.readMode), size == bytes.size() ? 1 : 0);
        }

        PdfStatusTail withoutMode;
        StatusReader reader(bytes);
        QVERIFY(withoutMode.read(reader, false));
        QCOMPARE(int(withoutMode.readMode), 0);
    }

    void keepsWhatTwoChangeAtOnce()
    {
        StatusWriter own;
        PdfStatusTail{"a.pdf", {1, 2}, false, 1}.write(own, true);
        // Measured against this common start, own changed only syncScroll and theirs changed place
        // and mode, so the merged bytes must hold all of these changes.
        const QByteArray before = bytesOf({"a.pdf", {1, 2}, true, 1}, true);
        const QByteArray theirs = bytesOf({"a.pdf", {7, 8}, true, 0}, true);
        QCOMPARE(own.merged(before, theirs), bytesOf({"a.pdf", {7, 8}, false, 0}, true));
    }

    void tellsOthersOnlyOfRealMoves()
    {
        QVERIFY(PdfStatusTail::isSamePlace({0, 797}, {0, 800}));
        QVERIFY(!PdfStatusTail::isSamePlace({0, 796}, {0, 800}));
        QVERIFY(!PdfStatusTail::isSamePlace({1, 800}, {0, 800}));
        // The difference doesn't fit into an int: wrapped to 32 bits it would be -1 and pass for a
        // tiny step.
        QVERIFY(!PdfStatusTail::isSamePlace({1, INT_MAX}, {1, INT_MIN})); // as another member may send it
    }

    void writesFileSizes_data()
    {
        QTest::addColumn<qint64>("bytes");
        QTest::addColumn<QString>("text");
        QTest::newRow("bytes") << qint64(1023) << "1,023 Byte";
        QTest::newRow("KB") << qint64(1536) << "1.50 KB";
        QTest::newRow("MB") << qint64(1048576) << "1.00 MB";
        QTest::newRow("GB") << qint64(5) * 1073741824 << "5.00 GB";
    }

    void writesFileSizes()
    {
        QFETCH(qint64, bytes);
        // The expected texts have English separators, so the locale is set here and not taken from
        // the machine.
        QLocale::setDefault(QLocale::English);
        QTEST(fileSizeText(bytes), "text");
    }

    // Last: the class remembers for good that the system's folder is of no use.
    void storesTemporaryFilesElsewhereWithoutAFolder()
    {
        TemporaryFileEx usual;
        QVERIFY(usual.open());
        QVERIFY(usual.fileName().startsWith(QDir::tempPath()));

        const QByteArray folder = qgetenv("TMPDIR");
        qputenv("TMPDIR", "/proc"); // nobody can write there
        QString name;
        {
            TemporaryFileEx first, second;
            QVERIFY(first.open() && second.open());
            name = first.fileName();
            QVERIFY(QFileInfo(name).fileName().startsWith("Zembra."));
            QVERIFY(name != second.fileName());
            // Opening again must keep the same file. It is removed with its object, at the end of
            // this block.
            QVERIFY(first.open());
            QCOMPARE(first.fileName(), name);
        }
        QVERIFY(!QFile::exists(name));
        qputenv("TMPDIR", folder);
    }
};

QTEST_GUILESS_MAIN(TestPdfValues)
#include "tst_pdfvalues.moc"
