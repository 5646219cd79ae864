/*
 * Checks small widgets and helpers one at a time: message boxes, passing tips, gesture dispatch,
 * the volume button, the order of file keys and a window with a shadow. Tests that need a window
 * build it on the stack, drive it with mouse, key or touch input through Hand and QTest, and read
 * the outcome from signals, geometry or visibility. The gesture tests share the one KvoGesture
 * instance, so what their spies record depends on which widget has grabbed which gesture at that
 * moment. QTRY checks stand where a result may arrive only through the event loop.
 */
#include "common/lmssharewidgetsharepersonclientinfo.h"
#include "common/thememessagebox.h"
#include "filekey.h"
#include "hand.h"
#include "hostresources.h"
#include "video/mediacontrols.h"
#include "video/qvolumetoolbutton.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvoshadowwindow.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QApplication>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>

#include <algorithm>

class TestWidgets : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void answersWithThePressedButton_data();
    void answersWithThePressedButton();
    void removesTips();
    void tipsKeepClearOfEachOther();
    void messagesOfTheScreenLeaveAllReadable();
    void givesEachGestureToWhoWantsIt();
    void leavesTwoPeopleAlone();
    void fingerOpensTheVolume();
    void ordersFileKeysByWhatNamesTheFile();
    void knowsAnotherSharePerson();
    void castsNoShadowWhereItWouldBeBlack();
};

void TestWidgets::initTestCase()
{
    // Runs once before the other slots, so the texts are in place before a widget is built.
    installHostTexts();
    // QSignalSpy can only record arguments whose types the meta-type system knows, so this has to
    // come before a spy is created.
    qRegisterMetaType<Qt::Orientation>();
}

void TestWidgets::answersWithThePressedButton_data()
{
    QTest::addColumn<int>("pressed");
    QTest::newRow("yes") << int(QMessageBox::Yes);
    QTest::newRow("no") << int(QMessageBox::No);
    // No button belongs to NoButton, so this row takes the Escape branch below and expects
    // NoButton as the answer.
    QTest::newRow("dismissed") << int(QMessageBox::NoButton);
}

void TestWidgets::answersWithThePressedButton()
{
    QFETCH(int, pressed);

    QPointer<QWidget> box;
    // question() blocks in its own event loop. The timer is queued beforehand and fires inside
    // that loop, when the box is already the active modal widget; started after the call, it would
    // come too late.
    QTimer::singleShot(0, this, [&box, pressed] {
        box = QApplication::activeModalWidget();
        auto *button = static_cast<KvoMessageBox *>(box.data())->button(QMessageBox::StandardButton(pressed));
        if (button)
            button->click();
        else
            QTest::keyClick(box, Qt::Key_Escape);
    });
    const auto answer
        = ThemeMessageBox<0>::question(nullptr, "Title", "Text?", QMessageBox::Yes | QMessageBox::No);
    QCOMPARE(int(answer), pressed);
    // The QPointer has become null, so the box was destroyed by the time question() returned and
    // not merely hidden.
    QVERIFY(!box);
}

void TestWidgets::removesTips()
{
    QWidget window;
    window.resize(400, 300);
    window.show();
    SimpleMessagePopup::popupSimpleMessage("<b>text</b>", 50, &window);
    auto *kept = new BalloonTipInRoom(&window, 50);
    // Both tips get the same 50 milliseconds. Only this call keeps the second one, which shows
    // that the other went by its timeout and not for another reason.
    kept->disableAutoHide();
    kept->setText("kept", Qt::PlainText);
    kept->show();
    QCOMPARE(window.findChildren<BalloonTipInRoom *>().size(), 2);
    // findChildren() also counts hidden children, so falling from 2 to 1 means that the message
    // was deleted.
    QTRY_COMPARE(window.findChildren<BalloonTipInRoom *>().size(), 1);
    QVERIFY(kept->isVisible());
}

// Two files weren't saved when the class ended, say.
void TestWidgets::tipsKeepClearOfEachOther()
{
    QWidget window;
    window.resize(400, 500);
    window.show();
    // Three texts in two kinds of popup give six tips, all competing for room in one window of 400
    // by 500.
    for (const char *text : {"one", "two", "three"}) {
        (new BalloonTipInRoom(&window))->setText(text, Qt::PlainText);
        SimpleMessagePopup::popupSimpleMessage(text, &window); // further below
    }
    const auto tips = window.findChildren<BalloonTipInRoom *>();
    QRegion covered;
    for (BalloonTipInRoom *tip : tips) {
        tip->show();
        // Each tip is compared with the region of all tips before it, so every pair is checked
        // once.
        QVERIFY(window.rect().contains(tip->geometry()) && !covered.intersects(tip->geometry()));
        covered += tip->geometry();
    }
}

// A file has been saved under another name while something arrived, and its window asks something as it
// closes.
void TestWidgets::messagesOfTheScreenLeaveAllReadable()
{
    QWidget file;
    file.setGeometry(40, 60, 500, 400);
    file.show();
    // The messages below get no parent, yet are expected inside this window. It must therefore be
    // the active one before they appear.
    QVERIFY(QTest::qWaitForWindowActive(&file));
    SimpleMessagePopup::popupSimpleMessage("saved", nullptr);
    SimpleMessagePopup::popupSimpleMessage("arrived", nullptr);
    QRegion messages;
    int count = 0;
    // Without a parent the messages are top-level windows, so they are looked up in the
    // application and told from other windows by their type.
    for (const QWidget *window : QApplication::topLevelWidgets()) {
        if (!window->isVisible() || !qobject_cast<const BalloonTipInRoom *>(window))
            continue;
        QVERIFY(file.geometry().contains(window->geometry()) && !messages.intersects(window->geometry()));
        messages += window->geometry();
        ++count;
    }
    // Without this count the loop would also pass if no message had appeared.
    QCOMPARE(count, 2);

    QRect question;
    // The place of the box has to be read while it is open. Escape then ends the modal loop;
    // without it question() would not return.
    QTimer::singleShot(0, this, [&question] {
        QWidget *box = QApplication::activeModalWidget();
        question = box->frameGeometry();
        QTest::keyClick(box, Qt::Key_Escape);
    });
    ThemeMessageBox<0>::question(&file, "Title", "Text?", QMessageBox::Yes | QMessageBox::No);
    QVERIFY(question.isValid() && !messages.intersects(question));
}

void TestWidgets::givesEachGestureToWhoWantsIt()
{
    QWidget window;
    window.resize(600, 400);
    QScrollArea area(&window);
    area.setGeometry(0, 0, 600, 400);
    auto *page = new QWidget;
    page->setFixedSize(500, 5000);
    area.setWidget(page);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));

    // Scaling belongs to the window, swiping and scrolling to the viewport inside it. The same two
    // fingers must reach one or the other by how they move, although they touch the same spot.
    KvoGesture::grab(&window, KvoGesture::Scale);
    KvoGesture::grab(area.viewport(), KvoGesture::HorizontalSwipe);
    KvoGesture::grab(area.viewport(), KvoGesture::TwoFingerScroll);
    QSignalSpy scaled(KvoGesture::instance(), &KvoGesture::scaleAboutToStart);
    QSignalSpy swiped(KvoGesture::instance(), &KvoGesture::swipeStart);

    const QLine fingers(300, 200, 350, 200);

    // Both fingers go 100 pixels left and stay 50 apart, so this is a swipe and not a scale. The 5
    // pixels downwards must not turn it into a scroll.
    Hand::moveFingers(&window, fingers, fingers.translated(-100, 5));
    QCOMPARE(scaled.size(), 0);
    QCOMPARE(swiped.size(), 1);
    QCOMPARE(swiped.first().first().value<QObject *>(), area.viewport());
    // The third argument carries the direction: to the left is negative.
    QVERIFY(swiped.first().at(2).toInt() < 0);

    Hand::moveFingers(&window, fingers, fingers.translated(5, -150));
    QCOMPARE(swiped.size(), 1);
    // Fingers moving up pull the page up, so the scroll bar's value grows. It may do so with a
    // delay.
    QTRY_VERIFY(area.verticalScrollBar()->value() > 50);

    // The distance grows from 50 to 150 pixels while the centre stays at 325, which makes it a
    // scale for the window.
    Hand::moveFingers(&window, fingers, QLine(250, 200, 400, 200));
    QCOMPARE(scaled.size(), 1);
    QCOMPARE(scaled.first().first().value<QObject *>(), &window);

    KvoGesture::ungrab(area.viewport(), KvoGesture::HorizontalSwipe);
    KvoGesture::ungrab(area.viewport(), KvoGesture::TwoFingerScroll);
    // The movement that was a swipe before, but nobody wants swipes any more. It now goes to the
    // window as a scale, even though the fingers keep their distance.
    Hand::moveFingers(&window, fingers, fingers.translated(-100, 0));
    QCOMPARE(swiped.size(), 1);
    QCOMPARE(scaled.size(), 2);
}

// At a big board, where a document lies on the class's own.
void TestWidgets::leavesTwoPeopleAlone()
{
    QWidget classroom;
    classroom.resize(600, 400);
    auto *board = new QWidget(&classroom);
    board->setGeometry(classroom.rect());
    auto *document = new QWidget(&classroom);
    document->setGeometry(200, 0, 200, 400);
    // Both widgets want the same gesture, so only the positions of the fingers can decide whether
    // one begins.
    for (QWidget *widget : {board, document})
        KvoGesture::grab(widget, KvoGesture::HorizontalSwipe);
    classroom.show();
    QVERIFY(QTest::qWaitForWindowExposed(&classroom));
    QSignalSpy begun(KvoGesture::instance(), &KvoGesture::begun);

    const QPoint way(-60, 0);
    // The document covers x from 200 to 400. The first pair has both fingers on the board, at 100
    // and 500 with the document between them; the second has one on each widget; the third has
    // both on the document.
    const QLine onBothSides(100, 200, 500, 200), onDocumentAndBeside(300, 200, 500, 200),
        onDocument(250, 200, 350, 200);
    Hand::moveFingers(&classroom, onBothSides, onBothSides.translated(way));
    Hand::moveFingers(&classroom, onDocumentAndBeside, onDocumentAndBeside.translated(way));
    Hand::moveFingers(&classroom, onDocument, onDocument.translated(way), Hand::OneAfterAnother);
    QTest::mousePress(classroom.windowHandle(), Qt::LeftButton, {}, {100, 200}); // a pen
    Hand::moveFingers(&classroom, onDocument, onDocument.translated(way));
    QTest::mouseRelease(classroom.windowHandle(), Qt::LeftButton, {}, {100, 200});
    QCOMPARE(begun.size(), 0);
    // The same movement as just before, now with the pen lifted and both fingers down together. It
    // does begin a gesture, so the zero above was not due to a movement too short to count.
    Hand::moveFingers(&classroom, onDocument, onDocument.translated(way));
    QCOMPARE(begun.size(), 1);
}

// Where the mouse finds it open, and mutes.
void TestWidgets::fingerOpensTheVolume()
{
    QWidget window;
    window.resize(400, 400);
    const MediaControls controls(&window, MediaControls::Classroom);
    QWidget *button = controls.volumeButton();
    button->move(200, 300);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));

    QCursor::setPos(window.mapToGlobal({5, 5})); // not over the slider, which would stay

    const int volume = controls.volume();
    const auto *slider = window.findChild<QWidget *>(QStringLiteral("volumeSlider"));
    Hand::tap(&window, button->geometry().center());
    QVERIFY(slider->isVisible());
    // The second tap closes the slider again. Neither tap may mute, hence the unchanged volume at
    // the end.
    Hand::tap(&window, button->geometry().center());
    QVERIFY(!slider->isVisible());
    QCOMPARE(controls.volume(), volume);
}

void TestWidgets::ordersFileKeysByWhatNamesTheFile()
{
    const auto key = [](int kind, quint64 userFileId, quint64 sourceId, int sourceKind = 0) {
        FileKey key;
        key.kind = kind;
        key.userFileId = userFileId;
        key.sourceId = sourceId;
        key.sourceKind = sourceKind;
        return key;
    };
    // Equivalence as an ordered map sees it: neither key comes before the other.
    const auto same = [](const FileKey &a, const FileKey &b) { return !(a < b) && !(b < a); };

    // A cloud file is named by its user file id alone and an appendix file by its source id alone;
    // the other id must not tell two keys apart.
    QVERIFY(same(key(FileKey::CloudFile, 1, 2), key(FileKey::CloudFile, 1, 3)));
    QVERIFY(same(key(FileKey::AppendixFile, 1, 2), key(FileKey::AppendixFile, 9, 2)));
    // The kind is compared first, so even the largest id of one kind comes before id 0 of the
    // next.
    QVERIFY(key(FileKey::CloudFile, ~0ull, 0) < key(FileKey::SharedFile, 0, 0));
    // Ids are compared as unsigned numbers. Taken as signed, 1 << 63 would be negative and come
    // before 1.
    QVERIFY(key(FileKey::CloudFile, 1, 0) < key(FileKey::CloudFile, 1ull << 63, 0));

    // Keys named by either id stay in one strict order, or a map would lose them.
    const FileKey a = key(FileKey::CloudFile, 5, 1);
    const FileKey b = key(FileKey::CloudFile, 1, 3, 5);
    const FileKey c = key(FileKey::CloudFile, 2, 9);
    QCOMPARE(c < a, true);
    // If b were compared by source id, a (1) would come before b (3) and b before c (9), while c
    // comes before a by user file id, 2 against 5: a circle. So b has to lie on the same side of
    // both.
    QCOMPARE(a < b, c < b);
}

void TestWidgets::knowsAnotherSharePerson()
{
    struct Person : LMSShareWidgetSharePersonClientInfo
    {
    } person;
    // A new object already stands at 0 and 0, so this is no change. The result tells whether
    // either number differs from the one kept.
    QVERIFY(!person.updateSharePerson(0, 0));
    QVERIFY(person.updateSharePerson(5, 0));
    QVERIFY(!person.updateSharePerson(5, 0));
    QVERIFY(person.updateSharePerson(5, 1));
}

// Nothing blends windows on the display of the tests.
void TestWidgets::castsNoShadowWhereItWouldBeBlack()
{
    KvoShadowWindow<QWidget> window(nullptr, {10, 5, 10, 15}, 1);
    window.resize(200, 100);
    window.show();
    // The mask cuts the margins off: 200 - 10 - 10 is 180 wide and 100 - 5 - 15 is 80 high. It has
    // to follow each later resize, or new parts of the window would stay cut away.
    QCOMPARE(window.mask(), QRegion(10, 5, 180, 80));
    window.resize(300, 100);
    QTRY_COMPARE(window.mask(), QRegion(10, 5, 280, 80));
}

QTEST_MAIN(TestWidgets)
#include "tst_widgets.moc"
