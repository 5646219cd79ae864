/*
 * Tests the PDF forms from the download to page turning, in and outside a class. Shown puts a form
 * into a window and, if it is given a document, has the shared TestCloud serve it as a.pdf and
 * waits until it can be scrolled. Tests then act through the form's slots, keys, mouse or touch,
 * and check the scroll bar, the place as page and height, and the signals sent. The cloud lives
 * from initTestCase() to cleanupTestCase(), and a test that opens a.pdf sets its answers first. A
 * class that was joined is left after each test.
 */
#include "documents.h"
#include "hostresources.h"
#include "support/pictures.h"
#include "support/testcloud.h"
#include "support/widgetaudit.h"

#include "pdf/extendedpdfcontrolform.h"
#include "pdf/pdfcontrolform.h"
#include "pdf/pdfform.h"
#include "pdf/pdfsidepanel.h"
#include "pdf/sequentialpagewidget.h"

#include <KvoBase/kvotrack.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoTouchSupport/kvogesture.h>
#include <LinkEngine/model.h>

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QScroller>
#include <QSignalSpy>
#include <QSpinBox>
#include <QStackedWidget>
#include <QTemporaryFile>
#include <QTest>
#include <QToolButton>
#include <QWheelEvent>
#include <QWindow>

#include <csignal>

using Place = QPair<int, int>;
// Lets an answer be stored in a QVariant, which a column of test data needs.
Q_DECLARE_METATYPE(CloudAnswer)

static TestCloud *cloud;

// A form in a window, with a document from the cloud if there is one.
template <class Form>
class Shown final
{
public:
    // The defaults leave 600 pixels for the pages of a PdfControlForm, 9 less than the window.
    // Without a document nothing is opened, so that a test can first set an initial page or
    // connect to signals and then call open(). The form is a child of the window and is deleted
    // with it.
    explicit Shown(const TestDocument &document = {}, const QSize &size = {609, 500})
    {
        form = new Form(&window);
        form->useLightTheme(std::is_same_v<Form, PdfForm>);
        window.resize(size);
        form->resize(size);
        window.show();
        if (document.pages.isEmpty())
            return;
        (*cloud)->setAnswers("a.pdf", {answer(document.toPdf())});
        // Made before open(), so that the signal cannot be missed.
        QSignalSpy ready(form, &PdfFormBase::signalScrollRangeReady);
        open();
        QVERIFY(ready.wait(Patience));
    }

    static CloudAnswer answer(const QByteArray &body)
    {
        CloudAnswer answer;
        answer.body = body;
        return answer;
    }

    void open() { form->setPdfLocation(cloud->address() + "/a.pdf"); }
    // The word template is needed because the type of form depends on the template's parameter.
    QScrollBar *bar() const
    {
        return form->template findChild<QScrollArea *>("scrollArea")->verticalScrollBar();
    }
    QString page() const { return form->stackedWidget()->currentWidget()->objectName(); }
    // Hands the key straight to the form's handler. A new QKeyEvent counts as accepted, so it is
    // first ignored: isAccepted() is then true only if the form took the key.
    bool press(int key, Qt::KeyboardModifiers modifiers = {}) // false: others may have the key
    {
        QKeyEvent event(QEvent::KeyPress, key, modifiers);
        event.ignore();
        form->onWatchedKeysPressed(&event);
        return event.isAccepted();
    }

    QWidget window;
    Form *form;
};

// Laid out 600 pixels wide, so that pixels and page units are the same.
static const TestDocument fivePages{QVector<QSize>(5, QSize(600, 800))};

// As tall as all pages: it scrolls with them.
static auto *layBoardOver(PdfFormBase &form)
{
    // Five pages of 800 make 4000, so a point of the board is the same point of the pages. The
    // size arrives later, which is why tests wait for the board's height before they draw.
    auto *board = KvoXPainterBase::factoryNew(form.pageWidget(), 600, 4000, 1, 0, true, 0);
    form.setWhiteboard(board);
    board->setScrollMode(true);
    board->setLogicSize(600, 4000, true);
    return board;
}

// Tells whether the visible controls of a row neither overlap nor stick out at its sides. Widgets
// that have children are passed over, as they cover their children by nature. In a row 180 wide, a
// control 40 wide at 150 ends at 189 and fails. How high or low a control lies is not compared
// with the row's edges.
static bool hasControlsApart(const QWidget *row)
{
    QRegion taken;
    for (const QWidget *control : row->findChildren<QWidget *>()) {
        if (!control->isVisible() || !control->findChildren<QWidget *>().isEmpty())
            continue;
        const QRect place(control->mapTo(row, QPoint()), control->size());
        if (taken.intersects(place) || place.left() < 0 || place.right() >= row->width())
            return false;
        taken += place;
    }
    return true;
}

// The first argument of every recorded signal, in the order in which they came.
static QStringList texts(const QSignalSpy &spy)
{
    QStringList texts;
    for (const QList<QVariant> &call : spy)
        texts.append(call.first().toString());
    return texts;
}

// Lasts until cleanup() leaves the class, so a test that needs no class need not undo it.
static void join(ClassroomSession::Role role)
{
    ClassroomSession session;
    session.userId = 7;
    session.role = role;
    session.isLocal = true;
    Model::join(session);
}

class TestPdfForms : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        // Before any form is made, since the tests compare texts by their ids and look for
        // untranslated ones.
        installHostTexts();
        cloud = new TestCloud;
    }
    // Runs after every test and every data row, also a failed one, so no role leaks into the next.
    void cleanup() { Model::leave(); }
    void cleanupTestCase() { delete cloud; }

    // Each row has an answer of the cloud, the text that the form must report and the code that
    // goes with it. An invalid QVariant as code stands for an event that has none, as value()
    // returns the same for a missing key.
    void saysWhyADocumentCannotBeShown_data()
    {
        QTest::addColumn<CloudAnswer>("answer");
        QTest::addColumn<QString>("text"); // empty: the download's own
        QTest::addColumn<QVariant>("code");

        const auto body = [](const QByteArray &bytes) { return Shown<PdfControlForm>::answer(bytes); };
        const QByteArray whole = fivePages.toPdf();
        TestDocument encrypted = fivePages;
        encrypted.encrypted = true;
        // Here the connection breaks after 300 bytes, which is a failed download. The row "cut
        // short" below sends 200 bytes as a complete answer, so there the download succeeds and
        // reading the file fails.
        CloudAnswer cutOff = body(whole);
        cutOff.cutAfter = 300;

        QTest::newRow("404") << CloudAnswer::notFound() << "" << QVariant(203);
        QTest::newRow("connection lost") << cutOff << "" << QVariant(2);
        QTest::newRow("empty") << body("") << "ID_emptyfile" << QVariant();
        QTest::newRow("junk") << body("Hello!") << "ID_pdfform_InvalidFileFormat" << QVariant(-2);
        QTest::newRow("cut short") << body(whole.left(200)) << "ID_pdfform_InvalidFileFormat" << QVariant(-2);
        QTest::newRow("encrypted") << body(encrypted.toPdf()) << "ID_pdfform_EncryptedFileNotSupported"
                                   << QVariant(-3);
        TestDocument endless = fivePages;
        endless.endlessPageTree = true;
        QTest::newRow("contains itself")
            << body(endless.toPdf()) << "ID_pdfform_Indigestible" << QVariant(-4);
        // A document without pages can be read, but there is nothing to show, so it counts as an
        // error too.
        QTest::newRow("no pages") << body(TestDocument().toPdf()) << "ID_pdfform_ParseFileError"
                                  << QVariant(-2);
    }

    // The cloud gets two answers, the bad one for the first request and a whole document for the
    // reload. So each row checks the error page, the one event that is tracked and the way back.
    void saysWhyADocumentCannotBeShown()
    {
        QFETCH(CloudAnswer, answer);
        QFETCH(QString, text);
        QFETCH(QVariant, code);
        (*cloud)->setAnswers("a.pdf", {answer, Shown<PdfControlForm>::answer(fivePages.toPdf())});

        Shown<PdfControlForm> shown;
        shown.form->setFileType("pdf");
        QSignalSpy events(KvoTrack::instance(), &KvoTrack::tracked);
        shown.open();
        // A page tree that contains itself never comes to an end by itself, so the form gets a
        // minute to give up.
        QTRY_COMPARE_WITH_TIMEOUT(shown.page(), QString("page_error"), 60000);
        QTest::qWait(50); // for a second event, which must not come
        QCOMPARE(events.size(), 1);
        const QVariantMap event = events[0][1].toMap();
        QCOMPARE(events[0][0].toString(), QString("CloudResourceReload"));
        QCOMPARE(event.value("error_status_code"), code);
        QVERIFY(!event.value("error_info").toString().isEmpty());
        if (!text.isEmpty())
            QCOMPARE(event.value("error_info").toString(), qtTrId(text.toLatin1()));
        // Compared as a whole: neither the path nor the file's name may get into the event.
        QCOMPARE(event.value("host_url").toString(), QString("http://127.0.0.1"));
        QCOMPARE(event.value("file_type").toString(), QString("pdf"));

        // The server has recovered.
        QSignalSpy ready(shown.form, &PdfFormBase::signalPdfReady);
        auto *reload = shown.form->findChild<QWidget *>("page_error")->findChild<QPushButton *>();
        QTest::mouseClick(reload, Qt::LeftButton);
        QVERIFY(ready.wait(Patience));
        QCOMPARE(shown.page(), QString("page_pdf"));
        QCOMPARE(shown.form->pageCount(), 5);
        // Still the one from before, as a successful reload is not reported.
        QCOMPARE(events.size(), 1);
    }

    // The program that draws the pages, and the next one while it reads them again.
    void showsItsPagesAgainWhenTheirProgramsHaveDied()
    {
        // A local file, because its content can be changed behind the back of the form that shows
        // it.
        QTemporaryFile file;
        QVERIFY(file.open());
        // Emptied and rewound first. Without seek() the new bytes would start where the old ones
        // ended, and the file would begin with a gap. The flush lets other programs see them.
        const auto write = [&file](const TestDocument &document) {
            file.resize(0);
            file.seek(0);
            file.write(document.toPdf());
            QVERIFY(file.flush());
        };
        write(fivePages);
        Shown<PdfForm> shown({}, {614, 500});
        QSignalSpy ready(shown.form, &PdfFormBase::signalScrollRangeReady);
        shown.form->setPdfLocation(QUrl::fromLocalFile(file.fileName()));
        QVERIFY(ready.wait(Patience));

        // Written before the kill, so that whichever program reads the file next meets the endless
        // page tree.
        TestDocument deadly = fivePages;
        deadly.endlessPageTree = true;
        write(deadly);
        // Linux lists here the children that the main thread has started; its thread id equals the
        // process id. The ids are separated by spaces.
        QFile programs(QString("/proc/self/task/%1/children").arg(QCoreApplication::applicationPid()));
        QVERIFY(programs.open(QFile::ReadOnly));
        for (const QByteArray &program : programs.readAll().simplified().split(' '))
            ::kill(program.toInt(), SIGKILL);
        // The last page has not been on screen yet, so it has to be rendered, and for that a new
        // program must read the file.
        shown.form->onEndClicked();
        QTRY_COMPARE_WITH_TIMEOUT(shown.page(), QString("page_error"), 60000);

        write(fivePages);
        QTest::mouseClick(
            shown.form->findChild<QWidget *>("page_error")->findChild<QPushButton *>(), Qt::LeftButton);
        // Checked without waiting: a local file needs no download.
        QCOMPARE(shown.page(), QString("page_pdf"));
        const auto *viewport = shown.form->findChild<QScrollArea *>("scrollArea")->viewport();
        const auto colour = [&] { return viewport->window()->grab().toImage().pixelColor(200, 100); };
        // Page 4 is the one that End had asked for, so the place has outlived both failures. The
        // hue alone is compared, with a tolerance of 5 degrees.
        QTRY_VERIFY(qAbs(colour().hue() - TestDocument::colourOf(4).hue()) < 5);
        QVERIFY(viewport->isEnabled());
    }

    void showsHowTheDownloadGoes()
    {
        CloudAnswer slow
            = Shown<PdfControlForm>::answer(TestDocument{QVector<QSize>(8000, QSize(6, 8))}.toPdf());
        // 2 << 20 is 2097152 bytes in a second. Together with 8000 pages this makes the download
        // last long enough to be watched.
        slow.bytesPerSecond = 2 << 20;
        (*cloud)->setAnswers("a.pdf", {slow});
        Shown<PdfControlForm> shown;
        shown.open();
        QCOMPARE(shown.page(), QString("page_download"));
        auto *download = shown.form->findChild<QWidget *>("page_download");
        QTRY_VERIFY(download->findChild<QLabel *>("label_fileSize")->text().endsWith(" MB"));
        QTRY_VERIFY(download->findChild<QLabel *>("label_speed")->text().endsWith("B/s"));
        QTRY_COMPARE(shown.page(), QString("page_pdf"));
    }

    // A place is a page, counted from 0, and the height above that page's lower edge in page
    // units: (0, 800) is the very top of the first page. It does not depend on the scale, so
    // members with windows of different sizes can follow each other.
    void followsAnotherMembersPlace()
    {
        Shown<PdfControlForm> teacher(fivePages);
        Shown<ExtendedPdfControlForm> student(fivePages, {309, 400}); // half the scale
        QCOMPARE(teacher.form->currentPdfStatus(), Place(0, 800));

        QSignalSpy places(teacher.form, &PdfFormBase::signalPdfScrollChanged);
        QSignalSpy echoes(student.form, &PdfFormBase::signalPdfScrollChanged);
        for (int position = 1000; position <= 1100; position += 10) // reported once, when it has come to rest
            teacher.bar()->setValue(position);
        QVERIFY(places.wait(Patience));
        QCOMPARE(places.size(), 1);
        // At 1100 the second page, which starts at 800, is passed by 300, which leaves 800 - 300 =
        // 500.
        QCOMPARE(places[0], (QVariantList{1, 500}));

        student.form->scrollPdfTo(1, 500);
        // Pages are 400 high here, so the second starts at 400, and 300 units into it are 150
        // pixels.
        QCOMPARE(student.bar()->value(), 400 + 150);
        QCOMPARE(student.form->currentPdfStatus(), Place(1, 500));

        student.form->scrollPdfTo(4, 10); // further than a tall view can go
        QCOMPARE(student.bar()->value(), student.bar()->maximum());
        // Long enough for a report to come, if there were one. Following must not be reported as
        // scrolling, else two members would send each other around.
        QTest::qWait(400);
        QCOMPARE(echoes.size(), 0);
    }

    void scrollsAsTheClientAsks()
    {
        Shown<PdfControlForm> shown(fivePages);
        shown.form->fakeScrollDown();
        QVERIFY(shown.bar()->value() > 0);
        shown.form->fakeScrollUp();
        QCOMPARE(shown.bar()->value(), 0);
        // The distance is that of the finger: it goes up by 70, and the pages scroll down by 70.
        shown.form->onGestureVerticalScrolled(-70);
        QCOMPARE(shown.bar()->value(), 70);
    }

    // Whoever loses his right while his flick still moves the pages stays where the class is.
    void flickEndsWithTheRightToScroll()
    {
        Shown<PdfControlForm> shown(fivePages);
        QWidget *viewport = shown.form->findChild<QScrollArea *>("scrollArea")->viewport();
        // An animation of half a second. The right is taken away as soon as the bar has moved, so
        // in the middle of it.
        QScroller::scroller(viewport)->scrollTo(QPointF(0, 3000), 500);
        QTRY_VERIFY(shown.bar()->value() > 0);
        shown.form->setAuthority(false);
        shown.form->scrollPdfTo(0, 800);
        // Longer than the flick would have lasted; one that went on would have moved the bar away
        // from 0.
        QTest::qWait(600);
        QCOMPARE(shown.bar()->value(), 0);
    }

    // Else it would lead on through all pages between.
    void lineEndsWhereThePageIsTurned()
    {
        Shown<PdfControlForm> shown(fivePages);
        auto *board = layBoardOver(*shown.form);
        // A line has to be drawn while the page turns, so the board gets a pen.
        board->setBoardTool(BoardToolPen(BoardToolType::FreeHand, 6, Qt::black, BoardToolType::Solid));
        QTRY_COMPARE(board->height(), 4000);
        QVERIFY(QTest::qWaitForWindowActive(&shown.window));
        QWindow *window = shown.window.windowHandle();

        // The two ways in which a page turns under a pressed pen: another member leads, or the
        // writer presses a key himself.
        const std::function<void()> turns[]
            = {[&] { shown.form->scrollPdfTo(2, 800); }, [&] { shown.press(Qt::Key_Home); }};
        for (const auto &turn : turns) {
            QTest::mousePress(window, Qt::LeftButton, {}, {100, 100});
            QTest::mouseMove(window, {150, 110});
            // The button stays down. The pages go by 1600 pixels under the pointer, so a line that
            // went on would be more than 1500 high.
            turn();
            QTest::mouseMove(window, {200, 120});
            QTest::mouseRelease(window, Qt::LeftButton, {}, {200, 120});
        }
        const BoardSnapshot drawn = board->snapshot();
        // One line for each turn: the moves after it have not begun another.
        QCOMPARE(int(drawn.items.size()), 2);
        // A line that ended in time spans 10 pixels and the width of the pen.
        for (const auto &[id, line] : drawn.items)
            QVERIFY2(line.bounds.height() < 100, qPrintable(QString::number(line.bounds.height())));
    }

    // His next key would bring all back to it. Where another member turns the page, he writes on.
    void textEndsWhereItsWriterTurnsThePage()
    {
        // Goes through three cases in turn: the class moves on while he writes, he writes where
        // the class is, and he turns the page himself. They build on each other, as the places and
        // the texts on the board carry over.
        Shown<PdfControlForm> shown(fivePages);
        auto *board = layBoardOver(*shown.form);
        board->setBoardTool(BoardToolText(24, Qt::black));
        QTRY_COMPARE(board->height(), 4000);
        QVERIFY(QTest::qWaitForWindowActive(&shown.window));
        QTest::mouseClick(shown.window.windowHandle(), Qt::LeftButton, {}, {100, 100});
        QTest::keyClicks(board, "Rain");
        QSignalSpy led(shown.form, &PdfFormBase::signalPdfScrollChanged);
        shown.form->scrollPdfTo(1, 800);
        // The top of page 1, at 800. His text lies at 100 on page 0 and is out of sight now.
        const int placeOfClass = shown.bar()->value();
        QTest::keyClicks(board, "s");
        QVERIFY(shown.bar()->value() < placeOfClass); // he sees what he writes
        QVERIFY(!led.wait(500)); // but takes nobody along
        // Ends the first text and starts the second, still away from the class, so this must not
        // be reported either.
        QTest::mouseClick(shown.window.windowHandle(), Qt::LeftButton, {}, {100, 300});
        QTest::keyClicks(board, "Hail"); // on the next line that he sees
        QVERIFY(!led.wait(500));
        QVERIFY(shown.bar()->value() < placeOfClass);
        QCOMPARE(int(board->snapshot().items.size()), 2);
        // Escape ends the writing, and with it the reason to stay: the view returns to the class
        // by itself.
        QTest::keyClick(board, Qt::Key_Escape);
        QTRY_COMPARE(shown.bar()->value(), placeOfClass);

        QTest::mouseClick(shown.window.windowHandle(), Qt::LeftButton, {}, {100, 100});
        QTest::keyClicks(board, "Snow");
        // No key follows here, so the view stays with the class at page 2 and the next click lands
        // there.
        shown.form->scrollPdfTo(2, 800);
        const QPoint lowerEdge(100, shown.window.height() - 60);
        QTest::mouseClick(shown.window.windowHandle(), Qt::LeftButton, {}, lowerEdge);
        // He starts 60 pixels above the lower edge of the window. Five more lines at size 24 do
        // not fit in there, so the view has to scroll, and this time it is reported.
        QTest::keyClicks(board, "Ice\r\r\r\r\r"); // where the class is: it follows him
        QVERIFY(led.wait());

        shown.form->onNextPageClicked();
        const int place = shown.bar()->value();
        // His text ended with the turn. The key may neither bring the view back to it nor turn
        // another page.
        QTest::keyClick(board, Qt::Key_Right);
        QCOMPARE(shown.bar()->value(), place);
        // Rains, Hail, Snow and Ice. Turning the page has kept the text and not thrown it away.
        QCOMPARE(int(board->snapshot().items.size()), 4);
    }

    // A page that does not exist is ignored as a whole, while an impossible height on an existing
    // page is cut to the ends of the bar.
    void ignoresPlacesThatDoNotExist()
    {
        Shown<ExtendedPdfControlForm> shown(fivePages);
        shown.form->scrollPdfTo(2, 600);
        const int position = shown.bar()->value();
        // With five pages, 5 is the first number past the end.
        for (const Place &place : {Place(9999, 10), Place(-7, 10), Place(5, 0), Place(-1, -1)})
            shown.form->scrollPdfTo(place.first, place.second);
        QCOMPARE(shown.bar()->value(), position);

        // The height is subtracted from the page's own, and 800 - INT_MIN does not fit into an
        // int. The extremes must still lead to the right end: a very low height to the bottom, a
        // very great one to the top.
        shown.form->scrollPdfTo(3, INT_MIN);
        QCOMPARE(shown.bar()->value(), shown.bar()->maximum());
        shown.form->scrollPdfTo(3, INT_MAX);
        QCOMPARE(shown.bar()->value(), 0);
    }

    void keepsThePlaceWhenItIsResized()
    {
        Shown<PdfControlForm> shown(fivePages);
        shown.form->scrollPdfTo(2, 500);
        QSignalSpy places(shown.form, &PdfFormBase::signalPdfScrollChanged);
        // Scales of 0.5, 1.5 and 1. The place (2, 500) lies at 950, 2850 and 1900 pixels, so the
        // bar has to move each time while the place stays.
        for (int width : {309, 909, 609}) {
            shown.form->resize(width, 500);
            QCOMPARE(shown.form->currentPdfStatus(), Place(2, 500));
        }
        QTest::qWait(400);
        // The bar's moves come from the resizing, not from the user, so the others hear nothing.
        QCOMPARE(places.size(), 0);
    }

    // Every row starts on page 2, so a page of 2 means that the key is not for the form. Of these
    // rows only Shift+Space expects a tracked operation, with the same text as the button for the
    // previous page.
    void turnsPagesByKey_data()
    {
        QTest::addColumn<int>("key");
        QTest::addColumn<int>("modifiers");
        QTest::addColumn<int>("page"); // from page 2
        QTest::addColumn<QString>("operation");

        QTest::newRow("Right") << int(Qt::Key_Right) << 0 << 3 << "";
        QTest::newRow("Page Down of the keypad")
            << int(Qt::Key_PageDown) << int(Qt::KeypadModifier) << 3 << "";
        QTest::newRow("Space") << int(Qt::Key_Space) << 0 << 3 << "";
        QTest::newRow("Shift+Space") << int(Qt::Key_Space) << int(Qt::ShiftModifier) << 1 << "上一页";
        QTest::newRow("Ctrl+Space") << int(Qt::Key_Space) << int(Qt::ControlModifier) << 2 << "";
        QTest::newRow("Left") << int(Qt::Key_Left) << 0 << 1 << "";
        QTest::newRow("Home") << int(Qt::Key_Home) << 0 << 0 << "";
        QTest::newRow("a letter") << int(Qt::Key_A) << 0 << 2 << "";
    }

    void turnsPagesByKey()
    {
        QFETCH(int, key);
        QFETCH(int, modifiers);
        QFETCH(int, page);
        QFETCH(QString, operation);
        Shown<PdfControlForm> shown(fivePages);
        shown.form->setCurrentPage(2, true);
        QSignalSpy operations(shown.form, &PdfFormBase::trackOperator);
        // A key that turns no page must also be left unaccepted, so that others can use it.
        QCOMPARE(shown.press(key, Qt::KeyboardModifiers(modifiers)), page != 2);
        // A height of 800 is the page's top: a turn always shows a page from its start.
        QCOMPARE(shown.form->currentPdfStatus(), Place(page, 800));
        QCOMPARE(texts(operations).join(""), operation);
    }

    void leavesTheKeysToTheOpenSidePanel()
    {
        Shown<PdfControlForm> shown(fivePages);
        QVERIFY(QTest::qWaitForWindowActive(&shown.window));
        auto *thumbnails = shown.form->findChild<QToolButton *>("btn_thumbnail_2");
        thumbnails->click();
        // While the panel is open, the arrow keys move in its list. The second click closes it,
        // and the form takes the key again.
        QVERIFY(!shown.press(Qt::Key_Down));
        thumbnails->click();
        QVERIFY(shown.press(Qt::Key_Down));
    }

    void stopsAtTheFirstAndLastPage()
    {
        Shown<ExtendedPdfControlForm> shown(fivePages);
        QSignalSpy operations(shown.form, &PdfFormBase::trackOperator);
        QSignalSpy pages(shown.form, &ExtendedPdfControlForm::signalPageChanged);
        shown.form->onPrevPageClicked();
        shown.press(Qt::Key_Left);
        // At the first page neither a click nor a key changes the page or counts as an operation.
        QCOMPARE(pages.size() + operations.size(), 0);

        shown.form->setCurrentPage(99); // the last one
        // Page and count, both counted from 1, although setCurrentPage() counts from 0. After
        // takeLast() the spy is empty, so the check below also proves that there was one signal
        // and no more.
        QCOMPARE(pages.takeLast(), (QVariantList{5, 5}));
        shown.form->onNextPageClicked();
        shown.press(Qt::Key_PageDown);
        QCOMPARE(pages.size() + operations.size(), 0);
    }

    // Whose end shows several pages at once.
    void turnsThroughLowPages()
    {
        // All pages together are 1000 high. The last one starts at 800 and could reach the top
        // only of a view 200 high. So after End and Previous the number has to be that of the page
        // asked for, not of the page at the upper edge.
        Shown<PdfControlForm> shown({QVector<QSize>(5, QSize(600, 200))});
        shown.form->onEndClicked();
        QCOMPARE(shown.form->currentPageNumber(), 5);
        shown.form->onPrevPageClicked();
        QCOMPARE(shown.form->currentPageNumber(), 4);
        // Scrolling by hand ends this: now the page is taken from the position again.
        shown.bar()->setValue(0);
        QCOMPARE(shown.form->currentPageNumber(), 1);

        QSignalSpy places(shown.form, &PdfFormBase::signalPdfScrollChanged);
        // The move to 0 is still waiting to be reported. It must be replaced by the new place and
        // not be sent before or after it; 200 is the top of so low a page.
        shown.form->onEndClicked(); // before his scrolling has come to rest
        QTRY_VERIFY(!places.isEmpty());
        QTest::qWait(400);
        QCOMPARE(places, QList<QVariantList>({{4, 200}}));
    }

    void turnsPagesBySwipeAndPen()
    {
        Shown<PdfControlForm> shown(fivePages);
        shown.form->setEClassroomMode(true);
        QObject *viewport = shown.form->findChild<QScrollArea *>("scrollArea")->viewport();
        QSignalSpy operations(shown.form, &PdfFormBase::trackOperator);
        // To the left with two fingers: the next page.
        emit KvoGesture::instance()->swipeStart(viewport, Qt::Horizontal, -40, -40);
        QCOMPARE(shown.form->currentPageNumber(), 2);
        // A vertical swipe and one on another widget leave the page alone. They are not tracked
        // either, as the list below has one entry for the horizontal swipe.
        emit KvoGesture::instance()->swipeStart(viewport, Qt::Vertical, -40, -40);
        emit KvoGesture::instance()->swipeStart(&shown.window, Qt::Horizontal, -40, -40);
        QCOMPARE(shown.form->currentPageNumber(), 2);
        shown.form->fakeNextClick();
        shown.form->fakePrevClick();
        QCOMPARE(texts(operations), QStringList({"双指翻页", "下一页", "上一页"}));
    }

    // Follows the side panel and the controls through the changes of rights: opened by the client,
    // closed and opened by the button, then without authority, and at last with free scrolling.
    void givesControlsToThoseWhoMayOperate()
    {
        Shown<PdfControlForm> shown(fivePages);
        shown.form->setEClassroomMode(false);
        auto *thumbnails = shown.form->findChild<QToolButton *>("btn_thumbnail_2");
        const auto *panel = shown.form->findChild<PdfSidePanel *>();
        shown.form->setThumbnailShown(true); // the button then closes what the client has opened
        // The panel slides, so its end positions are waited for. Closed, it lies one pixel more
        // than its width to the left, and is hidden as well.
        QTRY_COMPARE(panel->pos(), QPoint(0, 0));
        thumbnails->click();
        QTRY_COMPARE(panel->pos(), QPoint(-panel->width() - 1, 0));
        QTRY_VERIFY(!panel->isVisible()); // nor does Tab lead there
        thumbnails->click();
        QTRY_COMPARE(panel->pos(), QPoint(0, 0));

        // Scrolled before the spy is made, so that it counts nothing but what the loss of
        // authority causes.
        shown.bar()->setValue(900);
        QSignalSpy scrolled(shown.form, &PdfFormBase::signalScrollBarValueChanged);
        shown.form->setAuthority(false);
        QVERIFY(!thumbnails->isChecked());
        QVERIFY(!thumbnails->isEnabled());
        QVERIFY(!shown.form->findChild<QScrollArea *>("scrollArea")->isEnabled());
        // Losing the right closes the panel but must not move the pages or report a new value.
        QCOMPARE(shown.bar()->value(), 900);
        QCOMPARE(scrolled.size(), 0);

        // Free scrolling gives the controls back without authority, and leaves the box for common
        // scrolling unchecked.
        shown.form->setFreeScroll(true, false);
        QVERIFY(thumbnails->isEnabled());
        QVERIFY(!shown.form->findChild<QCheckBox *>("syncScrollCheckout_2")->isChecked());
    }

    void letsOnlyTeachersSwitchSyncScrolling()
    {
        for (const auto role : {ClassroomSession::Student, ClassroomSession::Teacher}) {
            join(role);
            Shown<PdfControlForm> shown(fivePages);
            shown.form->setEClassroomMode(false);
            shown.form->setSyncScrollAllowed(true);
            // Both roles get the authority, so only the role can make the difference. The student
            // sees the box but cannot change it.
            shown.form->setAuthority(true);
            auto *box = shown.form->findChild<QCheckBox *>("syncScrollCheckout_2");
            QVERIFY(box->isVisible());
            QCOMPARE(box->isEnabled(), role == ClassroomSession::Teacher);
        }
    }

    void letsAStudentReadFreelyOnAnExtendedScreen()
    {
        join(ClassroomSession::Student);
        Shown<ExtendedPdfControlForm> shown(fivePages);
        auto *pages = shown.window.findChild<QWidget *>("pageSwitch");
        auto *number = shown.window.findChild<QWidget *>("pageNumber");
        const auto *area = shown.form->findChild<QScrollArea *>("scrollArea");
        shown.form->setAuthority(true);
        // Authority alone does not let a student scroll on the extended screen; free reading does.
        // The plain page number and the buttons for turning take each other's place.
        QVERIFY(!area->isEnabled());
        QVERIFY(!pages->isVisible() && number->isVisible());
        shown.form->setFreeRead(true);
        QVERIFY(area->isEnabled());
        QVERIFY(pages->isVisible() && !number->isVisible());
    }

    void fitsAWholePage()
    {
        Shown<ExtendedPdfControlForm> shown(fivePages, {1000, 600});
        shown.form->fitPage();
        // 432 * 800 / 600 makes 576 pixels of height, so 24 of the 600 are left for the name.
        QCOMPARE(shown.form->pageWidget()->width(), 432); // the file's name lies below it
        // Centred: (1000 - 432) / 2 = 284. The position is settled by the layout, so it is waited
        // for.
        QTRY_COMPARE(shown.form->pageWidget()->mapTo(shown.form, QPoint()).x(), 284);
        shown.form->fitWidth();
        // The same 9 pixels less than the form as with the default size.
        QCOMPARE(shown.form->pageWidget()->width(), 991);

        // Pages of different sizes have no common scale for a whole page, so the form refuses and
        // the button springs back.
        Shown<PdfControlForm> mixed({{{600, 800}, {800, 600}}});
        QSignalSpy refused(mixed.form, &PdfControlForm::signalNotSupportFitPage);
        auto *button = mixed.form->findChild<QToolButton *>("toolButtonFitPage");
        button->click();
        QCOMPARE(refused.size(), 1);
        QVERIFY(!button->isChecked());
    }

    // Whoever joins a class in the middle of a document never sees its start.
    void startsWhereTheClassIs()
    {
        (*cloud)->setAnswers("a.pdf", {Shown<PdfControlForm>::answer(fivePages.toPdf())});
        Shown<PdfControlForm> shown;
        shown.form->setInitialPage(3);
        // Connected before open(), as a client does that goes to the class's place as soon as
        // scrolling is possible.
        connect(shown.form, &PdfFormBase::signalScrollRangeReady, [&] { shown.form->scrollPdfTo(3, 800); });
        QStringList states;
        connect(shown.form->stackedWidget(), &QStackedWidget::currentChanged,
            [&] { states << QString("%1 of %2").arg(shown.page()).arg(shown.form->pageCount()); });
        shown.open();
        QTRY_COMPARE(shown.form->currentPdfStatus(), Place(3, 800));
        // One single change, with all five pages already known. Another entry would mean that
        // something else was shown in between.
        QCOMPARE(states, QStringList("page_pdf of 5"));

        shown.form->setThumbnailShown(true);
        const auto *thumbnails = shown.form->findChild<QListView *>("listView");
        QCOMPARE(thumbnails->currentIndex().row(), 3);
        // Being current is not enough: the list must also have scrolled to the fourth thumbnail.
        QTRY_VERIFY(
            thumbnails->viewport()->rect().intersects(thumbnails->visualRect(thumbnails->currentIndex())));
    }

    void opensOnAPageThatExists()
    {
        (*cloud)->setAnswers("a.pdf", {Shown<PdfForm>::answer(fivePages.toPdf())});
        // A page before the first leads to the first, one past the end to the last, which is
        // number 4.
        for (const int page : {-1, 1000000000}) {
            Shown<PdfForm> shown({}, {614, 500});
            shown.form->setInitialPage(page);
            shown.open();
            QTRY_COMPARE(shown.form->currentPdfStatus(), Place(page < 0 ? 0 : 4, 800));
        }
    }

    // One long visit of a reader, in steps that build on each other: typing a page, keys, touch,
    // the whole page, the wheel and the side panel. The field counts from 1 and the form from 0,
    // so the initial page 6 is 7 in the field.
    void isReadOutsideAClass()
    {
        TestDocument book{QVector<QSize>(500, QSize(600, 800))};
        book.bookmarks = {0, 99, 499};
        (*cloud)->setAnswers("a.pdf", {Shown<PdfForm>::answer(book.toPdf())});
        Shown<PdfForm> shown({}, {614, 500});
        shown.form->setInitialPage(6);
        shown.open();
        QTRY_COMPARE(shown.form->currentPdfStatus(), Place(6, 800));
        QWidget *viewport = shown.form->findChild<QScrollArea *>("scrollArea")->viewport();
        QCOMPARE(shown.form->pageWidget()->width(), viewport->width());
        QVERIFY(QTest::qWaitForWindowActive(&shown.window));
        // Sent to whatever has the focus, so the keys after Return show that the focus has gone
        // back from the field to the pages.
        const auto key = [](Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); };
        const auto picture = [&](const char *name) {
            QTest::qWait(300);
            Pictures::save(&shown.window, name);
        };
        picture("pdf outside a class");

        // A page is typed, and the keys go to the pages again.
        auto *field = shown.form->findChild<QSpinBox *>();
        QCOMPARE(field->value(), 7);
        auto *number = field->findChild<QLineEdit *>();
        QTest::mouseClick(number, Qt::LeftButton);
        // Selected, the 7 is replaced by what is typed; unselected, it would stay in the field.
        QTRY_COMPARE(number->selectedText(), QString("7")); // else nothing more fits in
        QTest::keyClicks(field, "321");
        key(Qt::Key_Return);
        QCOMPARE(shown.form->currentPdfStatus(), Place(320, 800));
        key(Qt::Key_PageDown);
        QCOMPARE(field->value(), 322);
        key(Qt::Key_Down);
        // One step down within the last page turned to: the height above its lower edge shrinks.
        QVERIFY(shown.form->currentPdfStatus().second < 800);
        key(Qt::Key_End);
        QCOMPARE(field->value(), 500);

        // By one finger, and by two.
        static QTouchDevice *const screen = QTest::createTouchDevice();
        const int before = shown.bar()->value();
        QTest::touchEvent(viewport, screen).press(0, QPoint(200, 100), viewport);
        // The finger goes down by 200 in steps of 10 and pulls the pages along, so the bar goes
        // back. Only 100 are asked for, since part of the way is used up before a touch counts as
        // scrolling.
        for (int y = 110; y <= 300; y += 10)
            QTest::touchEvent(viewport, screen).move(0, QPoint(200, y), viewport);
        QTest::touchEvent(viewport, screen).release(0, QPoint(200, 300), viewport);
        QTRY_VERIFY(shown.bar()->value() < before - 100);
        // The pages would glide on after the release and disturb the next steps.
        QScroller::scroller(viewport)->stop();
        shown.form->setCurrentPage(100, true);
        emit KvoGesture::instance()->swipeStart(viewport, Qt::Horizontal, -40, -40);
        // Index 100 is number 101, and the swipe leads to 102, which is index 101 below.
        QCOMPARE(field->value(), 102);

        shown.form->findChild<QToolButton *>("toolButtonFitPage")->click();
        QTRY_VERIFY(qAbs(shown.form->pageWidget()->pageDisplaySize(101).height() - viewport->height()) < 2);
        const int top = shown.bar()->value();
        QCOMPARE(top, qRound(shown.form->pageWidget()->pageTop(101)));
        const QPointF centre = QRectF(viewport->rect()).center();
        QWheelEvent wheel(centre, viewport->mapToGlobal(centre.toPoint()), {}, {0, -120}, Qt::NoButton,
            Qt::NoModifier, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(viewport, &wheel);
        // One notch of the wheel must not push a fitted page out of its place.
        QCOMPARE(shown.bar()->value(), top);
        picture("pdf whole page");
        shown.form->findChild<QToolButton *>("btn_thumbnail")->click();
        // Made smaller with the panel open, so that the audit at the end sees the controls in
        // little room.
        shown.form->resize(700, 450);
        picture("pdf side panel");
        QCOMPARE(WidgetAudit::faults(&shown.window), QStringList());
    }

    void closesAtAnyMoment()
    {
        (*cloud)->setAnswers("a.pdf", {Shown<PdfControlForm>::answer(fivePages.toPdf())});
        // Each round waits one millisecond longer before it closes the form, so the end meets the
        // download, the reading and the first rendering at different points. The calls before it
        // have to work with no document yet, and leave the panel just starting to slide.
        for (int i = 0; i < 60; ++i) {
            Shown<PdfControlForm> shown;
            shown.open();
            QTest::qWait(i);
            shown.form->setThumbnailShown(true);
            shown.form->onEndClicked();
        }
    }

    void showsTheControlsItHasRoomFor_data()
    {
        QTest::addColumn<bool>("electronic");
        QTest::newRow("bar below the pages") << false;
        QTest::newRow("bar in the frame") << true;
    }

    // Runs once with the form's own bar and once with the bar in a frame of the client's. In a
    // narrow row some controls may go, but those that stay must not overlap or be cut off.
    void showsTheControlsItHasRoomFor()
    {
        QFETCH(bool, electronic);
        Shown<PdfControlForm> shown(fivePages);
        shown.form->setSyncScrollAllowed(true);
        shown.form->setEClassroomMode(electronic);
        QWidget frame(&shown.window);
        QWidget *row = electronic ? &frame : shown.form->bottomBar();
        // The form supplies the layout and the client's widget holds it, so in this mode the frame
        // is resized and not the form.
        if (electronic)
            row->setLayout(shown.form->barFor(row));
        shown.form->setAuthority(true);
        row->show();

        for (const int width : {180, 270, 360, 600}) {
            (electronic ? row : shown.form)->resize(width, 300);
            QTRY_VERIFY(hasControlsApart(row));
        }
        // At 600 there is room for everything, so the box has to be back after the narrow widths.
        QVERIFY(row->findChild<QCheckBox *>()->isVisible());

        if (!electronic) { // a window is maximised and restored
            // The state is set before the size, and the box has to be there at once after each
            // step, also when the form has become narrow again.
            for (const int width : {400, 900, 400}) {
                shown.form->setWindowMaximized(width > 400);
                shown.form->resize(width, 300);
                QVERIFY(row->findChild<QCheckBox *>()->isVisible());
            }
        }
    }

    void leavesNothingUntranslatedOrBlank()
    {
        Shown<PdfControlForm> inClass(fivePages);
        inClass.form->setSyncScrollAllowed(true);
        inClass.form->setAuthority(true);
        Shown<ExtendedPdfControlForm> extended(fivePages);
        // Both modes, as each shows other controls. The faults are compared as a list, so that a
        // failure names the first one.
        for (bool electronic : {false, true}) {
            inClass.form->setEClassroomMode(electronic);
            QCOMPARE(WidgetAudit::faults(&inClass.window), QStringList());
        }
        QCOMPARE(WidgetAudit::faults(&extended.window), QStringList());
    }
};

QTEST_MAIN(TestPdfForms)
#include "tst_pdfforms.moc"
