/*
 * Tests the page view, the thumbnail model and the side panel on PDF files made on the spot, and
 * judges them by pixels and signals. A Viewer writes a TestDocument to a temporary file, opens it
 * in a SequentialPageWidget and lets the test scroll and sample the screen. Loading and rendering
 * go on while the event loop runs, so tests wait with QSignalSpy or the QTRY macros; a check
 * without a wait demands that the result is there at once. As a page's colour follows from its
 * number, one sampled pixel tells which page shows.
 */
#include "documents.h"

#include "pdf/pdfsidepanel.h"
#include "pdf/pdfthumbnailmodel.h"
#include "pdf/sequentialpagewidget.h"

#include <QDir>
#include <QListView>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTemporaryFile>
#include <QTest>
#include <QTreeView>

// An open document and a page view in a scroll area, 400 pixels wide.
class Viewer final
{
public:
    // The bytes are flushed before setDocument(), since the document is opened by the file's name
    // and unflushed bytes would be missing from it. The vertical bar is hidden to leave all 400
    // pixels to the pages; its value still moves them.
    explicit Viewer(const TestDocument &content)
    {
        m_file.open();
        m_file.write(content.toPdf());
        m_file.flush();
        area.setWidget(view);
        area.setFrameShape(QFrame::NoFrame);
        area.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        area.resize(400, 300);
        area.show();
        view->scaleToWidth(400);
        view->setDocument(file());
    }

    QString file() const { return m_file.fileName(); }

    // Page tops are fractions: the second of several 300 x 400 pages starts at 533.33, so the bar
    // goes to 533. The bar cuts off a value beyond its range, so a last page lower than the
    // viewport cannot come to the top.
    void scrollTo(int page) { area.verticalScrollBar()->setValue(qRound(view->pageTop(page))); }

    // Samples one pixel, in the middle and 20 below the upper edge. The differences of the three
    // channels are added up: 3 + 4 + 4 = 11 passes, 4 + 4 + 4 = 12 does not. It looks at once, so
    // callers wrap it in QTRY_VERIFY where rendering may still go on.
    bool isOnScreen(int page)
    {
        const QColor colour = area.viewport()->grab().toImage().pixelColor(area.viewport()->width() / 2, 20);
        const QColor expected = TestDocument::colourOf(page);
        return qAbs(colour.red() - expected.red()) + qAbs(colour.green() - expected.green())
            + qAbs(colour.blue() - expected.blue())
            < 12;
    }

    QScrollArea area;
    // The scroll area owns it from setWidget() on, so nothing here deletes it.
    SequentialPageWidget *view = new SequentialPageWidget;

private:
    QTemporaryFile m_file;
};

// A request is one entry of a spy on requestRenderPage; its first argument carries the RenderData.
static int pageOf(const QList<QVariant> &request)
{
    return request.first().value<RenderData>().page;
}

static QRect partOf(const QList<QVariant> &request)
{
    return request.first().value<RenderData>().part;
}

class TestPageView : public QObject
{
    Q_OBJECT

private slots:
    void showsAllPagesAtOneWidth()
    {
        Viewer viewer({{{300, 400}, {800, 400}, {100, 200}}});
        QVERIFY(QSignalSpy(viewer.view, &SequentialPageWidget::ready).wait(Patience));
        QCOMPARE(viewer.view->pageCount(), 3);
        QCOMPARE(viewer.view->pageSize(1), QSizeF(800, 400));
        // At a width of 400 the pages are 533.33, 200 and 800 high, which makes 1533.33.
        QCOMPARE(viewer.view->size(), QSize(400, 1533));
        QVERIFY(!viewer.view->isUniformPageSize());
        // Out of order, so that a page is also reached by a jump over another and by going back.
        // Pixel 390 lies in the white margin, which shows that the page is not stretched beyond
        // its width.
        for (int page : {0, 2, 1}) {
            viewer.scrollTo(page);
            QTRY_VERIFY(viewer.isOnScreen(page));
            QCOMPARE(viewer.area.viewport()->grab().toImage().pixelColor(390, 20), QColor(Qt::white));
        }
    }

    void showsWhatIsFilledIn()
    {
        TestDocument form{{{400, 400}}};
        form.filledForm = true;
        Viewer viewer(form);
        // The page is 400 points wide and shown 400 pixels wide, so the areas below are in points
        // as well as pixels, and now the whole page is in view.
        viewer.area.resize(400, 400);
        QVERIFY(QSignalSpy(viewer.view, &SequentialPageWidget::ready).wait(Patience));
        const auto blackIn = [&viewer](const QRect &part) {
            const QImage picture = viewer.area.viewport()->grab(part).toImage();
            int count = 0;
            for (int y = 0; y < part.height(); ++y) {
                for (int x = 0; x < part.width(); ++x)
                    count += qGray(picture.pixel(x, y)) < 40;
            }
            return count;
        };
        // The area has 10000 pixels. More than 300 dark ones mean that something is written there,
        // fewer than 5000 that it is writing and not a filled box. The tick's area has 2500,
        // nearly all of which must be black.
        QTRY_VERIFY(blackIn({10, 50, 200, 50}) > 300); // the written name
        QVERIFY(blackIn({10, 50, 200, 50}) < 5000);
        QVERIFY(blackIn({10, 150, 50, 50}) > 2300); // the tick
    }

    void answersForPagesThatDoNotExist()
    {
        // No document is set: counts and positions are then 0, and a size is the invalid (-1, -1).
        SequentialPageWidget view;
        QCOMPARE(view.pageCount(), 0);
        QCOMPARE(view.pageTop(3), 0.0);
        QCOMPARE(view.pageSize(0), QSizeF(-1, -1));
        QCOMPARE(view.pageDisplaySize(-1), QSizeF(-1, -1));
        QVERIFY(!view.isDocumentReady());
    }

    // The first page does not wait until all of a long document is measured.
    void showsTheFirstPageBeforeTheOthersAreKnown()
    {
        Viewer viewer({QVector<QSize>(50, QSize(300, 400))});
        QSignalSpy first(viewer.view, &SequentialPageWidget::firstPageReady);
        QSignalSpy ready(viewer.view, &SequentialPageWidget::ready);
        QVERIFY(first.wait(Patience));
        QVERIFY(viewer.isOnScreen(0));
        // The signal may have come during the wait for the first page; another wait would then
        // look for a second one, which must not come.
        QVERIFY(!ready.isEmpty() || ready.wait(Patience));
        QCOMPARE(viewer.view->pageCount(), 50);
        QCOMPARE(ready.size(), 1);
        QCOMPARE(first.size(), 1);
    }

    void rendersWhatIsOnScreenBeforeWhatWasPassed()
    {
        Viewer viewer({QVector<QSize>(60, QSize(300, 400)), {}, false, true});
        QVERIFY(QSignalSpy(viewer.view, &SequentialPageWidget::ready).wait(Patience));

        viewer.view->scaleToWidth(390); // the slow first page is rendered anew …
        QSignalSpy requests(viewer.view, &SequentialPageWidget::requestRenderPage);
        QTRY_COMPARE(requests.size(), 1);
        // Each grab makes the view paint, so it learns of every page passed while the renderer is
        // still busy with page 0. Nothing may be asked for pages 1 to 38, as they are out of sight
        // when the renderer is free again.
        for (int page = 1; page <= 40; ++page) { // … while the user scrolls on
            viewer.scrollTo(page);
            viewer.area.viewport()->grab();
        }
        QTRY_COMPARE(requests.size(), 6);
        QCOMPARE(pageOf(requests[0]), 0);
        QCOMPARE(pageOf(requests[1]), 40); // what is seen of it …
        QCOMPARE(pageOf(requests[2]), 40); // … before its rest
        // A page is 520 high at a width of 390 and the viewport 300, so the part on screen is
        // smaller than the one that follows.
        QVERIFY(partOf(requests[1]).height() < partOf(requests[2]).height());
        // The neighbours may come in either order, hence the sets.
        QCOMPARE(QSet<int>({pageOf(requests[3]), pageOf(requests[4])}), QSet<int>({39, 41}));
        QCOMPARE(pageOf(requests[5]), 42); // he may leaf on
    }

    void neverTurnsBlankWhileItIsResized()
    {
        Viewer viewer({{{300, 400}}, {}, false, true});
        QTRY_VERIFY(viewer.view->pageCount() == 1 && viewer.isOnScreen(0));
        viewer.view->scaleToWidth(250);
        // No event loop runs between scaling and this look, so no new picture can have arrived.
        QVERIFY(viewer.isOnScreen(0)); // the old picture, stretched

        QSignalSpy requests(viewer.view, &SequentialPageWidget::requestRenderPage);
        viewer.view->scaleToWidth(200);
        viewer.view->scaleToWidth(400); // of the size that there is: nothing to render
        // What is on screen has to survive even this, as the next line looks without waiting.
        viewer.view->clearCache();
        QVERIFY(viewer.isOnScreen(0));
        QVERIFY(requests.size() <= 1);
    }

    // Of a page as tall as a scroll only the part around what shows is rendered. A thread has paper beside
    // it.
    void rendersWhatShowsOfAVeryLongPage()
    {
        Viewer viewer({{{200, 14400}, {1, 14400}}});
        QSignalSpy requests(viewer.view, &SequentialPageWidget::requestRenderPage);
        QVERIFY(QSignalSpy(viewer.view, &SequentialPageWidget::ready).wait(Patience));
        viewer.view->scaleToWidth(1200);
        viewer.area.resize(1200, 300);
        // The first page is 14400 * 1200 / 200 = 86400 high, so 85000 is still in it and 120000 is
        // in the second.
        for (const int position : {0, 50000, 85000, 120000}) {
            viewer.area.verticalScrollBar()->setValue(position);
            QTRY_VERIFY(viewer.isOnScreen(position < 86400 ? 0 : 1));
        }
        // The thread is found in the middle, at 600; at 580 there is already paper.
        QCOMPARE(viewer.area.viewport()->grab().toImage().pixelColor(580, 20), QColor(Qt::white));
        for (const QList<QVariant> &request : requests) {
            const QSize part = request.first().value<RenderData>().part.size();
            // The whole first page would have 1200 * 86400 = 103680000 pixels, four times the
            // limit.
            QVERIFY(qint64(part.width()) * part.height() < 25000000);
        }
    }

    void endsAtOnceWhateverIsRendered()
    {
        TestDocument document{{{300, 400}, {300, 400}}};
        document.endlessFirstPage = true;
        Viewer viewer(document);
        QSignalSpy requests(viewer.view, &SequentialPageWidget::requestRenderPage);
        QVERIFY(requests.wait(Patience));
        // The first page is still being rendered and would be for hours. Opening the file anew has
        // to abandon that work, else ready would not come in time.
        viewer.view->setDocument(viewer.file(), 1);
        QVERIFY(QSignalSpy(viewer.view, &SequentialPageWidget::ready).wait(Patience));
        viewer.scrollTo(1);
        QTRY_VERIFY(viewer.isOnScreen(1));
    }

    void rendersThumbnailsOnDemand()
    {
        Viewer viewer({QVector<QSize>(130, QSize(300, 400))});
        PdfThumbnailModel model;
        model.setDocument(viewer.file());
        model.setPageSizes(QVector<QSizeF>(130, QSizeF(300, 400)));
        QCOMPARE(model.rowCount(), 130);
        // The model is a flat list: a page has no children.
        QCOMPARE(model.rowCount(model.index(0)), 0);
        QCOMPARE(model.index(7).data().toInt(), 8);
        QCOMPARE(model.index(7).data(PdfThumbnailModel::ThumbnailSizeRole).toSizeF(), QSizeF(150, 200));

        const auto image
            = [&model](int page) { return model.index(page).data(Qt::DecorationRole).value<QImage>(); };
        // Asking for a picture that is not there returns a null image and starts its rendering;
        // QTRY_COMPARE asks again until it has come.
        QVERIFY(image(7).isNull());
        QTRY_COMPARE(image(7).size(), QSize(150, 200));

        QSignalSpy rendered(&model, &PdfThumbnailModel::pageReady);
        for (int page = 10; page < 120; ++page) // a hundred are kept
            image(page);
        // A hundred newer pictures are enough to push out page 7, so the test need not wait for
        // all 110. The null check after it is also the request that brings page 7 back.
        QTRY_VERIFY(rendered.size() >= 100);
        QVERIFY(!image(119).isNull());
        QVERIFY(image(7).isNull());
        QTRY_VERIFY(!image(7).isNull());
    }

    void jumpsToBookmarksAndThumbnails()
    {
        Viewer viewer({QVector<QSize>(20, QSize(300, 400)), {0, 12, -1}});
        QVERIFY(QSignalSpy(viewer.view, &SequentialPageWidget::ready).wait(Patience));
        PdfSidePanel panel(&viewer.area);
        panel.setDocument(viewer.file(), viewer.view->bookmarks());
        panel.setOriginPageSize(viewer.view->pageSizes());
        panel.show();
        QSignalSpy pages(&panel, &PdfSidePanel::turnToPage);

        auto *bookmarks = panel.findChild<QTreeView *>("bookmarkView");
        const auto click = [bookmarks](int row) {
            const QModelIndex bookmark = bookmarks->model()->index(row, 0);
            QTest::mouseClick(
                bookmarks->viewport(), Qt::LeftButton, {}, bookmarks->visualRect(bookmark).center());
        };
        // Row 1 leads to page 12. The one signal after both clicks shows that row 2 sent none.
        click(1);
        click(2); // a heading that leads nowhere
        QCOMPARE(pages.size(), 1);
        QCOMPARE(pages.takeFirst().first().toInt(), 12);

        panel.findChild<QPushButton *>("btn_thumbnail")->click();
        auto *thumbnails = panel.findChild<QListView *>("listView");
        QTRY_COMPARE(thumbnails->currentIndex().row(), 0); // once the window has the focus
        // Only marks the page in the list: the single signal below comes from the Return key.
        panel.setCurrentPage(3);
        QTest::keyClick(thumbnails, Qt::Key_Return);
        QCOMPARE(pages.size(), 1);
        QCOMPARE(pages.takeFirst().first().toInt(), 3);
    }

    void showsOnlyThumbnailsWithoutBookmarks()
    {
        Viewer viewer({{{300, 400}}});
        PdfSidePanel panel(&viewer.area);
        panel.setDocument(viewer.file(), {});
        panel.show();
        // isHidden() asks for the button's own state, so it would not be satisfied by a parent
        // that is hidden.
        QVERIFY(panel.findChild<QPushButton *>("btn_bookmark")->isHidden());
        QVERIFY(panel.findChild<QPushButton *>("btn_thumbnail")->isHidden());
        QVERIFY(panel.findChild<QListView *>("listView")->isVisible());
    }
};

QTEST_MAIN(TestPageView)
#include "tst_pageview.moc"
