/*
 * Drives the list that the restore button opens, in a classroom whose cloud answers as the tests
 * tell it to. Windows are opened through the classroom's manager, and waiting files come in as
 * status bytes through announce(). A test then clicks, types or scrolls and reads the outcome from
 * the list's model, the windows or the log of cloud requests. The cloud object is shared by the
 * test functions, so a test that needs certain answers sets the handler before it builds its
 * classroom.
 */
#include "coursewareContainer/coursewarecontainerswidget.h"
#include "coursewareContainer/coursewarelistitem.h"
#include "coursewareContainer/coursewarelistmodel.h"
#include "sharingwidgetmgr/classroom.h"
#include "support/pictures.h"
#include "support/testcloud.h"
#include "support/testsharewidget.h"

#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoWidgets/balloontipinroom.h>
#include <shell/restorebutton.h>

#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>
#include <QTimer>

#include <memory>
#include <optional>

// The list that pops up from the restore button.
class TestCoursewarePopup : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { installHostTexts(); }
    void listsWhatIsOpenAndWhatWaits();
    void goesAwayByEscapeAndAPressBeside();
    void rowBringsItsWindowForward();
    void staysRightWhileWindowsComeAndGo();
    void highlightsWhatIsUnderTheMouse();
    void opensTenWaitingFilesAtATime();
    void filesWaitUntilThereIsRoom();
    void openFilesNeedNoRoom();
    void webFilesOpenOneByOne();
    void missingFilesGoOnWaiting();

private:
    // Answers nothing until the result is gone.
    std::shared_ptr<void> keepCloudBusy();

    TestCloud m_cloud;
};

namespace {

// Another member tells of a file that somebody opens later.
void announce(Classroom &classroom, int id, const QString &name)
{
    // Id 4 becomes "4-7". openFilesNeedNoRoom gives its windows ids of the same form, and
    // describePicture() answers with the same 7 as owner.
    const QString fileId = QStringLiteral("%1-7").arg(id);
    // The name goes into the JSON as it stands, so it must hold no quote or backslash.
    const QString json
        = QStringLiteral(R"({"userFileId":"%1","openUid":0,"fileType":4,"fileName":"%2"})").arg(id).arg(name);
    // The length 3 is given because the literal starts with a zero byte; without it the array
    // would end there and be empty. Id, these three bytes, the JSON and a closing zero follow one
    // another.
    const QByteArray status = fileId.toUtf8() + QByteArray("\0\1\2", 3) + json.toUtf8() + '\0';
    classroom.manager->sharingExtensionInformSlot(status, 9, fileId, MOLE::Palette);
}

// findChild() gives null where there is no such widget, and the callers use the result unchecked.
// They come here only after a click on the restore button.
CourseWareContainersWidget *list(Classroom &classroom)
{
    return classroom.area.findChild<CourseWareContainersWidget *>();
}

void clickRestoreButton(Classroom &classroom)
{
    classroom.area.findChild<RestoreButton *>()->click();
}

QStringList rows(Classroom &classroom)
{
    const auto *model = list(classroom)->findChild<CoursewareListModel *>();
    QStringList names;
    for (int row = 0; row < model->rowCount(); ++row)
        names.append(model->item(row)->info().fileName);
    return names;
}

// The files exist, whatever their names: pictures, which need no window.
CloudAnswer describePicture(const CloudRequest &)
{
    const QString record
        = QStringLiteral(R"({"kvoFileType":"kvo-image","output":{"IMAGE":{"path":"a.png"}}})");
    return CloudAnswer::success(QJsonObject{{"path", "/f/"}, {"file", record}, {"ownerUid", 7}});
}

// Reads the boxes that say that there is no room for another window.
struct RoomReader : QTimer
{
    // A repeating timer goes on firing while a modal box runs an event loop of its own and holds
    // up the test function. It counts whatever modal widget is active, and counts it once if
    // close() takes it away before the next tick.
    RoomReader()
    {
        callOnTimeout([this] {
            if (QWidget *box = QApplication::activeModalWidget()) {
                ++refusals;
                box->close();
            }
        });
        start(50);
    }

    int refusals = 0;
};

ClassroomSession limitedSession()
{
    ClassroomSession session = Classroom::localSession();
    session.type = LimitedClassroom;
    return session;
}

} // namespace

// The handler keeps only a weak pointer, so the pointer returned is the sole owner of the flag,
// whose value is never read. While the caller holds it, later() gives nullopt and the request
// stays open. The result must go into a named variable, or the cloud would answer at once. Callers
// declare it before the classroom, which is therefore destroyed while the cloud is still silent.
std::shared_ptr<void> TestCoursewarePopup::keepCloudBusy()
{
    const auto busy = std::make_shared<bool>();
    m_cloud->setHandler([waiting = std::weak_ptr<bool>(busy)](const CloudRequest &request) {
        CloudAnswer answer;
        answer.later = [waiting, request]() -> std::optional<CloudAnswer> {
            return waiting.expired() ? std::optional(describePicture(request)) : std::nullopt;
        };
        return answer;
    });
    return busy;
}

void TestCoursewarePopup::listsWhatIsOpenAndWhatWaits()
{
    Classroom classroom;
    TestShareWidget::open(classroom.manager, "1", "lowest.pdf");
    TestShareWidget::open(classroom.manager, "2", "minimised.pdf")->setMinimum(true);
    TestShareWidget::open(classroom.manager, "3", "top.pdf");
    announce(classroom, 5, "waits b.docx");
    announce(classroom, 4, "waits a.mp4");

    clickRestoreButton(classroom);
    QVERIFY(list(classroom)->isVisible());
    // Minimised windows come first, then the waiting files, a before b although b was announced
    // first, then the open windows from the top one down.
    QCOMPARE(rows(classroom),
        QStringList({"minimised.pdf", "waits a.mp4", "waits b.docx", "top.pdf", "lowest.pdf"}));
    QVERIFY(classroom.area.rect().contains(list(classroom)->geometry()));
    Pictures::save(&classroom.area, "coursewarelist");

    clickRestoreButton(classroom);
    QVERIFY(!list(classroom)->isVisible());
}

void TestCoursewarePopup::goesAwayByEscapeAndAPressBeside()
{
    Classroom classroom;
    TestShareWidget::open(classroom.manager, "1", "one.pdf");
    TestShareWidget::open(classroom.manager, "2", "two.pdf");
    QWindow *window = classroom.area.window()->windowHandle();
    // Sent to the window and not to the widget, so that Qt itself finds the receiver, as with a
    // real mouse.
    const auto press = [&](const QWidget *widget, QPoint at) {
        QTest::mouseClick(window, Qt::LeftButton, {}, widget->mapTo(widget->window(), at));
    };
    const auto *button = classroom.area.findChild<RestoreButton *>();

    QVERIFY(QTest::qWaitForWindowActive(window));
    QLineEdit text(&classroom.area); // in which somebody writes
    text.show();
    text.setFocus();
    press(button, button->rect().center());
    QVERIFY(list(classroom)->hasFocus());
    QTest::keyClick(window, Qt::Key_Escape);
    QVERIFY(!list(classroom)->isVisible());
    QCoreApplication::processEvents();
    QVERIFY(text.hasFocus());

    press(button, button->rect().center());
    press(list(classroom), {20, 5}); // on its frame
    QVERIFY(list(classroom)->isVisible());
    press(&classroom.area, classroom.area.rect().topRight() + QPoint(-5, 5));
    QVERIFY(!list(classroom)->isVisible());

    press(button, button->rect().center());
    press(button, button->rect().center()); // not opened anew by the same click
    QVERIFY(!list(classroom)->isVisible());
}

void TestCoursewarePopup::rowBringsItsWindowForward()
{
    Classroom classroom;
    auto *below = TestShareWidget::open(classroom.manager, "1", "below.pdf");
    auto *minimised = TestShareWidget::open(classroom.manager, "2", "minimised.pdf");
    TestShareWidget::open(classroom.manager, "3", "top.pdf");
    minimised->setMinimum(true);

    const auto choose = [&](int row) {
        clickRestoreButton(classroom);
        QCoreApplication::processEvents(); // lays the rows out
        const auto *view = list(classroom)->findChild<QListView *>();
        const QPoint point = view->visualRect(view->model()->index(row, 0)).center();
        QTest::mouseClick(view->viewport(), Qt::LeftButton, Qt::NoModifier, point);
        QVERIFY(!list(classroom)->isVisible());
    };
    // The rows are minimised, top, below.
    choose(0);
    QVERIFY(!minimised->getMinimum());
    QCOMPARE(minimised->zIndex(), classroom.manager->getMaxZIndex());
    // minimised.pdf is now the top window, followed by top.pdf and below.pdf, so row 2 is still
    // the lowest one.
    choose(2);
    QCOMPARE(below->zIndex(), classroom.manager->getMaxZIndex());
}

void TestCoursewarePopup::staysRightWhileWindowsComeAndGo()
{
    Classroom classroom;
    for (const char *name : {"a", "b"})
        TestShareWidget::open(classroom.manager, name, name);
    clickRestoreButton(classroom);
    // Two more rows make the list taller. Its bottom edge must stay, so it has to grow upwards.
    const int bottom = list(classroom)->geometry().bottom();
    TestShareWidget::open(classroom.manager, "c", "c", QRect(8, 500, 400, 300));
    announce(classroom, 4, "waits");
    QTRY_COMPARE(rows(classroom), QStringList({"waits", "c", "b", "a"}));
    const QRect place = list(classroom)->geometry();
    QCOMPARE(place.bottom(), bottom); // beside the button, not over it
    QVERIFY(list(classroom)->isAncestorOf(classroom.area.childAt(place.center()))); // not under the window

    classroom.manager->getSharingWidget("b")->onCloseTriggered();
    QTRY_COMPARE(rows(classroom), QStringList({"waits", "c", "a"}));
    classroom.manager->getSharingWidget("a")->onMinimizeTriggered(); // its row stays under the mouse
    // The new name shows when the list has been refreshed after the minimising. A list opened
    // afresh would have the minimised window first, as in listsWhatIsOpenAndWhatWaits; this one
    // keeps it last.
    classroom.manager->getSharingWidget("a")->setFilename("renamed");
    QTRY_COMPARE(rows(classroom), QStringList({"waits", "c", "renamed"}));

    // The window is gone before the list minimises all that it showed.
    delete classroom.manager->getSharingWidget("c");
    list(classroom)->hideAllSharingWidgets();
    QVERIFY(classroom.manager->getSharingWidget("a")->getMinimum());
}

void TestCoursewarePopup::highlightsWhatIsUnderTheMouse()
{
    Classroom classroom;
    // The last one opened is on top, so the rows read 8, 7, 6 and so on down to 0.
    for (int i = 0; i < 9; ++i)
        TestShareWidget::open(classroom.manager, QString::number(i), QString::number(i));
    clickRestoreButton(classroom);
    auto *view = list(classroom)->findChild<QListView *>();
    const auto hovered = [&] {
        QString names;
        for (int row = 0; row < view->model()->rowCount(); ++row) {
            if (view->model()->index(row, 0).data(CoursewareListModel::HoverRole).toBool())
                names += rows(classroom).at(row);
        }
        return names;
    };
    const auto point = [&] { // the rows may still move
        QTest::mouseMove(view->viewport(), view->visualRect(view->model()->index(1, 0)).center());
        return hovered();
    };
    QTRY_COMPARE(point(), QString("7"));

    const auto scrollDown = [&] {
        view->verticalScrollBar()->setValue(view->verticalScrollBar()->maximum());
        return hovered();
    };
    // The mouse has not moved and still points at the second row in sight. Six rows fit, so nine
    // rows scroll by three, and index 1 + 3 is "4".
    QTRY_COMPARE(scrollDown(), QString("4"));
    classroom.manager->getSharingWidget("3")->onCloseTriggered();
    // Eight rows, 8 7 6 5 4 2 1 0, scroll by two at most, so the mouse is now over index 1 + 2,
    // which is "5".
    QTRY_COMPARE(hovered(), QString("5")); // the list can't scroll as far any more
}

void TestCoursewarePopup::opensTenWaitingFilesAtATime()
{
    m_cloud->setHandler(describePicture);
    Classroom classroom;
    // Two digits, 01 to 12, make the order by text the same as the order by number; else "file 10"
    // would come before "file 2".
    for (int i = 1; i <= 12; ++i)
        announce(classroom, i, QStringLiteral("file %1.pdf").arg(i, 2, 10, QLatin1Char('0')));
    clickRestoreButton(classroom);
    QCOMPARE(rows(classroom).size(), 12);

    auto *extendAll = list(classroom)->findChild<QPushButton *>("pushButton_extend");
    extendAll->click();
    QVERIFY(extendAll->isEnabled());
    clickRestoreButton(classroom);
    // Ten of twelve were opened. Pictures need no window, so the opened ones leave no row behind,
    // and the two left are the last by name.
    QTRY_COMPARE(rows(classroom), QStringList({"file 11.pdf", "file 12.pdf"}));
}

// A class has ten windows at most, those included that are still on their way.
void TestCoursewarePopup::filesWaitUntilThereIsRoom()
{
    const auto busy = keepCloudBusy();
    Classroom classroom({1280, 900}, limitedSession());
    for (int i = 0; i < 7; ++i)
        TestShareWidget::open(classroom.manager, QString::number(i), QString::number(i));
    for (int i = 11; i <= 15; ++i)
        announce(classroom, i, QStringLiteral("file %1.pdf").arg(i));

    RoomReader reader;
    const int before = m_cloud->requests(CloudApi::FileDetail).size();
    const auto asked = [&] { return m_cloud->requests(CloudApi::FileDetail).size() - before; };
    // The first click on row 0 asks for file 11; the second, on the same row, must send no further
    // request.
    for (int click = 0; click < 2; ++click) { // an impatient user's
        clickRestoreButton(classroom);
        const auto *view = list(classroom)->findChild<QListView *>();
        QTest::mouseClick(
            view->viewport(), Qt::LeftButton, {}, view->visualRect(view->model()->index(0, 0)).center());
    }
    QTRY_COMPARE(asked(), 1);
    clickRestoreButton(classroom);
    // Seven windows and file 11 make eight. Files 12 and 13 take the last two places, which gives
    // three requests in all, and 14 and 15 together bring up one box.
    list(classroom)->findChild<QPushButton *>("pushButton_extend")->click();
    QTRY_COMPARE(asked(), 3);
    QTRY_COMPARE(reader.refusals, 1);
    clickRestoreButton(classroom);
    QCOMPARE(rows(classroom).size(), 12); // nothing has opened
}

void TestCoursewarePopup::missingFilesGoOnWaiting()
{
    m_cloud->setHandler([](const CloudRequest &) { return CloudAnswer::notFound(); });
    Classroom classroom;
    announce(classroom, 1, "Plan.pdf");
    // With a single waiting file the click on the button is enough; no row is chosen here.
    clickRestoreButton(classroom);
    const auto message = [] {
        for (const QWidget *window : QApplication::topLevelWidgets()) {
            if (const auto *tip = qobject_cast<const BalloonTipInRoom *>(window))
                return tip->text();
        }
        return QString();
    };
    QTRY_COMPARE(message(), QString("Plan.pdf: The file does not exist any more."));
    QVERIFY(classroom.host->restoreButton()->isButtonVisible());

    m_cloud->setHandler(describePicture);
    clickRestoreButton(classroom);
    // The file is a picture, so once it is open there is neither a window nor a waiting file, and
    // the button goes.
    QTRY_VERIFY(!classroom.host->restoreButton()->isButtonVisible());
}

void TestCoursewarePopup::openFilesNeedNoRoom()
{
    const auto busy = keepCloudBusy();
    Classroom classroom({1280, 900}, limitedSession());
    for (int i = 1; i <= 9; ++i)
        TestShareWidget::open(classroom.manager, QStringLiteral("%1-7").arg(i), QStringLiteral("a.pdf"));

    RoomReader reader;
    const auto choose = [&](int id) { // in the cloud disk
        const QString files = QStringLiteral(R"([{"userFileId":%1,"fileName":"a.pdf"}])").arg(id);
        classroom.manager->viewFileList(files, 0, &classroom.area, 0);
    };
    const int before = m_cloud->requests(CloudApi::FileDetail).size();
    // Nine windows are open, so 10 takes the last place and 11 is refused.
    choose(10);
    choose(11);
    QTRY_COMPARE(reader.refusals, 1);
    choose(10); // still on its way
    choose(3);
    // Four choices make three requests, for 10, 10 again and 3; the refused one sends none.
    QTRY_COMPARE(m_cloud->requests(CloudApi::FileDetail).size(), before + 3);
    QCOMPARE(reader.refusals, 1);
}

void TestCoursewarePopup::webFilesOpenOneByOne()
{
    m_cloud->setHandler(describePicture);
    Classroom classroom;
    int id = 0;
    for (const char *name : {"a.egame", "b.edlink", "c.pdf", "d.egame", "e.edx"})
        announce(classroom, ++id, name);
    clickRestoreButton(classroom);
    list(classroom)->findChild<QPushButton *>("pushButton_extend")->click();
    clickRestoreButton(classroom);
    // Of the web files the click opens the first only, here a.egame, while c.pdf opens beside it
    // as usual.
    QTRY_COMPARE(rows(classroom), QStringList({"b.edlink", "d.egame", "e.edx"}));
}

QTEST_MAIN(TestCoursewarePopup)
#include "tst_coursewarepopup.moc"
