/*
 * Runs the board editor as a whole window, with mouse, keys and touch, against a test cloud that
 * answers from a sample courseware folder. A test gets its window directly or through a
 * CoursewarePreviewMgr and passes it to use(), which wraps it in a BoardUser. The BoardUser owns
 * the window, while m_editor only watches it and turns null once it is deleted. After each test
 * cleanup() removes the window and the unsaved boards on disk; the signed-in user, the cloud and
 * the temporary folder last for the whole run. Loading goes on after the opening call has
 * returned, so tests wait for the Edit button or a signal before they touch a loaded board.
 */
#include "boarduser.h"
#include "support/testcloud.h"
#include "support/widgetaudit.h"

#include <cloud/coursewarefolder.h>
#include <coursewarepreviewmgr/coursewarepreviewmgr.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/diskthread.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoCommon/uploadimagebyqrcodewidget.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoHomework/homeworkrecordbar.h>
#include <KvoWidgets/backgroundcolorbox.h>
#include <KvoWidgets/fontboxinroom.h>
#include <KvoWidgets/kvocolorpickerwidget.h>
#include <KvoWidgets/kvoqrcodestates.h>

#include <QBuffer>
#include <QDir>
#include <QFileDialog>
#include <QGraphicsTextItem>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QLineEdit>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QScreen>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QThreadPool>
#include <QToolButton>
#include <QUrlQuery>
#include <QWheelEvent>
#include <QWindow>

namespace {

constexpr quint64 Own = 7;

const QPoint Outside(400, 300); // of all popups, on the board

// For windows that a manager has made, as the tests have no pointer to those. It returns the first
// editor found, or null if there is none, so it relies on the editor of an earlier test having
// been deleted.
EdbEditorPreview *openedEditor()
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (auto *editor = qobject_cast<EdbEditorPreview *>(window))
            return editor;
    }
    return nullptr;
}

} // namespace

class TestBoardEditor : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void cleanup();

    void editsANewBoardAtOnce();
    void opensPopupsByHoverAndTouch_data();
    void opensPopupsByHoverAndTouch();
    void keepsTheColorsOfChalkApart();
    void turnsPages_data();
    void turnsPages();
    void editsOnceTheBoardIsLoaded();
    void closesWhenTheBoardCannotBeLoaded();
    void editsAgainOnceItWentBack();
    void writesOnAfterSaving();
    void asksBeforeChangesAreLost_data();
    void asksBeforeChangesAreLost();
    void showsTheBoardThatItAsksAbout();
    void asksNothingOfWhoMayOnlyLook();
    void comesBackAfterAScreenshot();
    void fillsTheScreen();
    void opensABoardOfTheCloud();
    void opensALocalBoardOnce();
    void goesWithTheClientsWindow();
    void takesPicturesOfAPhone();

private:
    void open(EdbEditorPreview *editor);
    void openLocal(const QString &path);
    void openSavedBoard(); // without a stroke
    void use(EdbEditorPreview *editor);
    void hover(QWidget *widget) { QTest::mouseMove(widget, widget->rect().center()); }
    void leaveTools() { QTest::mouseMove(m_editor, Outside); }
    // The index is the place among the buttons as findChildren() lists them, 0 for selection to 5
    // for pictures in the table below. It must exist, for at() does not check it in a way a test
    // could recover from.
    QWidget *tool(int index) const // from the top
    {
        return m_user->find("PainterToolWidget")->findChildren<QAbstractButton *>().at(index);
    }

    TestCloud m_cloud;
    QTemporaryDir m_folder;
    // Null once the window is deleted, which several tests take as the sign that it has closed.
    QPointer<EdbEditorPreview> m_editor;
    std::unique_ptr<BoardUser> m_user;
};

void TestBoardEditor::initTestCase()
{
    // Tests close the last window, which by default would ask the application to quit in the
    // middle of the run.
    QApplication::setQuitOnLastWindowClosed(false);
    installHostTexts();
    // The same id is the owner in most file keys below, which makes the signed-in user the owner
    // of those boards.
    KvoEngine::CoreEngine::instance()->signIn({Own, QStringLiteral("Clara Weiss"), {}});
    m_cloud->setHandler(CoursewareFolder::sample());
}

void TestBoardEditor::cleanup()
{
    // The order matters: the window goes first, then the disk thread finishes what it was given,
    // and only then is the folder removed. Removed earlier, it could be filled again by a write
    // still under way.
    m_user.reset();
    anyDiskThread()->waitForDone();
    // What was left unsaved would be offered to the next one.
    const QString data = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    QDir(data + "/CloudEdb").removeRecursively();
}

// Replacing m_user deletes the former BoardUser and with it a window that still lives. A null
// editor is accepted, so a caller can look for one and check m_editor afterwards.
void TestBoardEditor::use(EdbEditorPreview *editor)
{
    m_editor = editor;
    m_user = std::make_unique<BoardUser>(editor);
}

void TestBoardEditor::open(EdbEditorPreview *editor)
{
    use(editor);
    editor->move(60, 60);
    editor->show();
    QVERIFY(QTest::qWaitForWindowExposed(editor));
    // The pointer may still rest where the last test left it, perhaps over a tool, and hovering
    // there opens a popup.
    leaveTools();
}

// Shows the empty window first and then starts to load. It does not wait for the load, so callers
// can look at the state in between.
void TestBoardEditor::openLocal(const QString &path)
{
    open(new EdbEditorPreview(FileKey(FileKey::LocalBoard, 0, Own, Own, true, false, 0, FileKey::OwnDisk),
        QStringLiteral("Board.edb"), false, nullptr));
    m_editor->openLocalEdb(path);
}

// A first editor writes the file and is deleted before a second one opens it. Tests that begin
// with looking, not editing, need this, since a new board is in editing from the start. The load
// may still be running on return.
void TestBoardEditor::openSavedBoard()
{
    const QString path = m_folder.filePath(QStringLiteral("empty.edb"));
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    QVERIFY(m_user->board()->saveEdb(path, 0));
    delete m_editor;

    openLocal(path);
}

void TestBoardEditor::editsANewBoardAtOnce()
{
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    QVERIFY(m_user->find("PainterToolWidget")->isVisible());
    // A new board has no saved state to go back to, so Cancel is not offered.
    QVERIFY(!m_user->find("m_EditCancelBtn")->isVisible());
    QCOMPARE(m_user->find<QLabel>("totalPageLabel")->text().trimmed(), QStringLiteral("/   50"));
    QCOMPARE(WidgetAudit::faults(m_editor), QStringList());

    // Making the 50 pages must not count as a change, or a new board nobody touched would ask
    // about saving when it is closed.
    QVERIFY(!m_user->board()->isModified());
    m_user->draw();
    QVERIFY(m_user->board()->isModified());
    QVERIFY(!m_user->board()->isBoardEmpty());
}

void TestBoardEditor::opensPopupsByHoverAndTouch_data()
{
    QTest::addColumn<int>("index");
    QTest::addColumn<bool>("hasPopup");
    QTest::newRow("selection") << 0 << true;
    QTest::newRow("pen") << 1 << true;
    QTest::newRow("eraser") << 2 << true;
    QTest::newRow("text") << 3 << true;
    // The one row without a popup: here the number of visible children must stay the same
    // throughout.
    QTest::newRow("delete") << 4 << false;
    QTest::newRow("pictures") << 5 << true;
}

void TestBoardEditor::opensPopupsByHoverAndTouch()
{
    QFETCH(int, index);
    QFETCH(bool, hasPopup);
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    // A popup is a direct child of the editor, so it can be told by counting: with 8 visible
    // children before, an open popup makes 9. The count also shows when a second popup opens
    // beside the first.
    const auto visible = [this] {
        int count = 0;
        for (const QWidget *child : m_editor->findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly))
            count += child->isVisible() ? 1 : 0;
        return count;
    };
    const int before = visible();
    QWidget *button = tool(index);

    hover(button);
    QTRY_COMPARE(visible(), before + int(hasPopup));
    QCOMPARE(WidgetAudit::faults(m_editor), QStringList());
    leaveTools();
    QTRY_COMPARE(visible(), before);

    // A finger leaves the pointer where it is.
    auto *screen = QTest::createTouchDevice();
    const QPoint place = button->rect().center();
    // The event is sent when the temporary sequence is destroyed at the end of the statement, so
    // press and release arrive as two separate events.
    QTest::touchEvent(button, screen).press(1, place, button);
    QTest::touchEvent(button, screen).release(1, place, button);
    QCOMPARE(visible(), before + int(hasPopup));
    // The pointer is still at Outside. A popup that closes because the pointer is not over it
    // would be gone after this pause, though the finger has just opened it.
    QTest::qWait(250);
    QCOMPARE(visible(), before + int(hasPopup));
    // Sent to the native window and not to a widget, so the click finds its own receiver as a real
    // one would.
    QTest::mouseClick(m_editor->windowHandle(), Qt::LeftButton, {}, Outside);
    QCOMPARE(visible(), before);
}

// Chalk has a colour of its own. White picked for chalk must not reach the line, whose colour is
// noted at the start, and must be there again when chalk is chosen anew.
void TestBoardEditor::keepsTheColorsOfChalkApart()
{
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    auto *styles = m_user->find<FontBoxInRoom>("m_penFontBox");
    auto *picker = m_user->find<KvoColorPickerWidget>("m_penColorPicker");
    hover(tool(1));
    QTRY_VERIFY(styles->isVisible());
    // The signal is emitted along with the new shape, so that whoever listens to the box learns of
    // the choice.
    const auto choose = [styles](BoardToolType::ShapeType shape) {
        styles->setShape(shape);
        emit styles->shapeChanged();
    };
    // A click at (9, 9) in the picker gives white or nearly so; the checks ask for a lightness
    // above 250, where 255 is the most.
    const auto pickWhite = [picker] { QTest::mouseClick(picker, Qt::LeftButton, {}, {9, 9}); };

    const QColor red = styles->getSelectedColor();
    choose(BoardToolType::Chalk);
    emit styles->colorChanged(FontBoxInRoom::MoreColors);
    QVERIFY(picker->isVisible());
    // The picker has to open wholly to the left of the style box and not cover it.
    QVERIFY(picker->geometry().right() < styles->geometry().left());
    pickWhite();
    QVERIFY(styles->getSelectedColor().lightness() > 250);
    choose(BoardToolType::Line);
    QCOMPARE(styles->getSelectedColor(), red);
    choose(BoardToolType::Chalk);
    QVERIFY(styles->getSelectedColor().lightness() > 250);

    // With another tool in the hand it is no choice.
    choose(BoardToolType::Line);
    // A pick that arrives while the eraser is in use must change neither the pen's colour nor the
    // tool.
    m_user->press("eraserBtn");
    pickWhite();
    QCOMPARE(styles->getSelectedColor(), red);
    QCOMPARE(m_user->board()->paintMode(), int(Board::Eraser));
}

// Pages are typed counting from 1 and are kept within 1 to 50: an empty field leads to the first
// page, 99 to the last, and a leading zero is ignored.
void TestBoardEditor::turnsPages_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<int>("page");
    QTest::newRow("in the middle") << "07" << 7;
    QTest::newRow("none") << "" << 1;
    QTest::newRow("beyond the end") << "99" << 50;
}

void TestBoardEditor::turnsPages()
{
    QFETCH(QString, typed);
    QFETCH(int, page);
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    auto *field = m_user->find<QLineEdit>("m_gotoPage");
    field->setText(typed);
    QTest::keyClick(field, Qt::Key_Return);
    // currentPage() counts from 0 and may lie between two pages while the board scrolls, hence the
    // rounding: for "07" it settles at 6, and 6 + 1 is 7.
    QTRY_COMPARE(qRound(m_user->board()->currentPage()) + 1, page);
    QTRY_COMPARE(field->text(), QString::number(page));

    // Ten notches of 120 each. On page 1 there is nothing above, so the wheel turns down there and
    // up in the other rows; either way the field has to follow the scrolling.
    QWheelEvent wheel(m_user->board()->viewport()->rect().center(), {}, {}, {0, page > 1 ? 1200 : -1200}, {},
        {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(m_user->board()->viewport(), &wheel);
    QTRY_VERIFY(field->text() != QString::number(page));

    // He may press elsewhere in place of Return.
    m_editor->activateWindow();
    // The click selects the old number, so the typed 12 replaces it and is not added to it. Typing
    // has to wait for that selection, and the jump then comes from the field losing the focus.
    QTest::mouseClick(field, Qt::LeftButton, {}, {2, 11});
    QTRY_VERIFY(field->hasSelectedText());
    QTest::keyClicks(field, QStringLiteral("12"));
    m_user->board()->setFocus();
    QTRY_COMPARE(qRound(m_user->board()->currentPage()) + 1, 12);
}

void TestBoardEditor::editsOnceTheBoardIsLoaded()
{
    const QString path = m_folder.filePath(QStringLiteral("written.edb"));
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    m_user->draw();
    QVERIFY(m_user->board()->saveEdb(path, 0));
    delete m_editor;

    openLocal(path);
    auto *edit = m_user->find<QPushButton>("m_EditSaveBtn");
    // Checked before events run again, while the board is still loading: editing is barred until
    // it is there.
    QVERIFY(!edit->isEnabled());
    QTRY_VERIFY(edit->isEnabled());
    QVERIFY(!m_user->find("PainterToolWidget")->isVisible());
    QVERIFY(!m_user->board()->isBoardEmpty());
    // The board was saved with 50 pages and a stroke on the first; the file comes back with one
    // page.
    QCOMPARE(m_user->find<QLabel>("totalPageLabel")->text().trimmed(), QStringLiteral("/   1"));

    // While a homework recording is on, a click on Edit must have no effect; once it is quit, the
    // same click starts editing.
    HomeworkRecordBar recording;
    recording.show();
    edit->click();
    QVERIFY(!m_user->find("PainterToolWidget")->isVisible());
    recording.quitRecord();
    edit->click();
    QVERIFY(m_user->find("PainterToolWidget")->isVisible());
    QVERIFY(m_user->find("m_EditCancelBtn")->isVisible());
    // Looking offers the way to the cloud, editing offers Cancel in its place. Nothing was changed
    // here, so Cancel returns at once without a question and no answer needs to be queued.
    QVERIFY(!m_user->find("btnSaveToCloud")->isVisible());
    m_user->find<QPushButton>("m_EditCancelBtn")->click();
    QVERIFY(!m_user->find("PainterToolWidget")->isVisible());
    QVERIFY(m_user->find("btnSaveToCloud")->isVisible());
}

void TestBoardEditor::closesWhenTheBoardCannotBeLoaded()
{
    openLocal(m_folder.filePath(QStringLiteral("missing.edb")));
    // The answer can be queued after openLocal() because the failure is reported later, from the
    // event loop, and not within the call. Once the box is confirmed the window deletes itself,
    // while m_user lives on and still knows the question.
    m_user->answer({QMessageBox::Ok});
    QTRY_VERIFY(!m_editor);
    QCOMPARE(m_user->questions().size(), 1);
}

// What was drawn while the old board comes back would go.
void TestBoardEditor::editsAgainOnceItWentBack()
{
    openSavedBoard();
    auto *edit = m_user->find<QPushButton>("m_EditSaveBtn");
    QTRY_VERIFY(edit->isEnabled());
    edit->click();
    m_user->draw();
    // No gives up the stroke, and the saved board is loaded again. Edit is disabled from the click
    // on Cancel until that load is done, which the next two checks show one after the other.
    m_user->answer({QMessageBox::No});
    m_user->find<QPushButton>("m_EditCancelBtn")->click();
    QVERIFY(!edit->isEnabled());
    QTRY_VERIFY(edit->isEnabled());
    QVERIFY(m_user->board()->isBoardEmpty());
}

// Saving, and opening and leaving the dialog behind Save as, must not take the keyboard from the
// text being written. The second half is typed to whatever has the focus and must end up in the
// same text item as the first.
void TestBoardEditor::writesOnAfterSaving()
{
    openSavedBoard();
    auto *save = m_user->find<QPushButton>("m_EditSaveBtn"); // "Edit" at first
    QTRY_VERIFY(save->isEnabled());
    QCOMPARE(m_editor->focusWidget(), m_user->board());
    save->setFocus(); // as by Tab
    // Space presses the focused button and starts editing from the keyboard, which leaves the
    // focus away from the board. The text tool has to bring it back.
    QTest::keyClick(m_editor->focusWidget(), Qt::Key_Space);
    m_user->press("m_textBtn");
    QTest::mouseClick(m_user->board()->viewport(), Qt::LeftButton, {}, {200, 200});
    QTest::keyClicks(m_editor->focusWidget(), QStringLiteral("Rhine"));
    m_user->press("m_EditSaveBtn");
    // Saving goes on after the click has returned; the board counts as unmodified once it is done.
    QTRY_VERIFY(!m_user->board()->isModified());
    m_user->press("m_EditSaveAsBtn");
    // The last menu in the list is taken to be the one just opened, for the editor may have
    // several.
    auto *saveAs = m_editor->findChildren<KvoMenu *>().last()->findChild<QPushButton *>();
    QTest::mouseClick(saveAs, Qt::LeftButton);
    // The click above has returned although the dialog is open, so the dialog can be dismissed
    // from here. Nothing is written by it.
    m_editor->findChild<QFileDialog *>()->reject();
    QTRY_VERIFY(m_editor->focusWidget());
    QTest::keyClicks(m_editor->focusWidget(), QStringLiteral(" and Rhone"));
    const auto *text = dynamic_cast<QGraphicsTextItem *>(m_user->board()->scene()->focusItem());
    QVERIFY(text);
    QCOMPARE(text->toPlainText(), QStringLiteral("Rhine and Rhone"));
}

void TestBoardEditor::asksBeforeChangesAreLost_data()
{
    QTest::addColumn<int>("answer");
    QTest::addColumn<bool>("closes");
    QTest::newRow("no") << int(QMessageBox::No) << true;
    // NoButton makes the BoardUser reject the box without pressing a button, and the window must
    // then stay open.
    QTest::newRow("dismissed") << int(QMessageBox::NoButton) << false;
}

void TestBoardEditor::asksBeforeChangesAreLost()
{
    QFETCH(int, answer);
    QFETCH(bool, closes);
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    m_user->draw();
    m_user->answer({QMessageBox::StandardButton(answer)});
    m_editor->close(); // as the system does
    // A deleted window and a hidden one both count as closed.
    QCOMPARE(!m_editor || !m_editor->isVisible(), closes);
}

void TestBoardEditor::showsTheBoardThatItAsksAbout()
{
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    m_user->draw();
    m_editor->showMinimized();
    // Without this wait the last check could pass before the window was minimised at all, and show
    // nothing.
    QTRY_VERIFY(!m_editor->windowHandle()->isExposed());
    // Dismissing the box keeps the window, so that its state can be looked at afterwards.
    m_user->answer({QMessageBox::NoButton});
    m_editor->close(); // as at the end of the program
    QTRY_VERIFY(!m_editor->isMinimized());
}

void TestBoardEditor::asksNothingOfWhoMayOnlyLook()
{
    FileKey key(FileKey::CloudFile, 1, Own + 1, Own + 1, true, false, 0, FileKey::OrganisationDisk);
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create(); // without any permission
    open(new EdbEditorPreview(key, QStringLiteral("Rain.edb"), true, nullptr));
    // Made before the load is started, so that the signal cannot be missed.
    QSignalSpy loaded(m_user->board(), &KvoXPainter::loadEdbFinished);
    m_editor->openEdb(m_cloud.address() + QStringLiteral("/courseware/Rain.edb"), Own + 1, 1);
    QTRY_COMPARE(loaded.count(), 1);

    // The background can be changed without entering editing, so even a board that is only looked
    // at can become modified.
    m_editor->findChild<BackgroundColorBox *>()->findChildren<QAbstractButton *>().last()->click();
    QVERIFY(m_user->board()->isModified());
    // No box is expected. The queued answer keeps an unwanted one from blocking the test for good,
    // and questions() would then list it.
    m_user->answer({QMessageBox::NoButton});
    m_editor->close();
    QCOMPARE(m_user->questions(), QStringList());
}

void TestBoardEditor::comesBackAfterAScreenshot()
{
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    QSignalSpy cancelled(m_user->board(), &KvoXPainter::cutPictureCanceled);
    const QSignalSpy ended(qApp, &QGuiApplication::lastWindowClosed);
    // Tells whether the left edge still reacts to the pointer. The move to the middle comes first,
    // so that a cursor shape left from an earlier call cannot pass for a new one.
    const auto canBeResized = [this] {
        QWindow *window = m_editor->windowHandle();
        QTest::mouseMove(window, {window->width() / 2, window->height() / 2});
        QTest::mouseMove(window, {0, window->height() / 2});
        return window->cursor().shape() == Qt::SizeHorCursor;
    };
    QVERIFY(canBeResized());
    // Called by name, so the slot has to stay known to the meta-object system under exactly this
    // name.
    QMetaObject::invokeMethod(m_editor, "onMenuShotWithHide");
    QVERIFY(!m_editor->isVisible());
    // Either a window for the screenshot becomes active and is left with Escape, or the screenshot
    // is cancelled by itself; both have to bring the editor back.
    QTRY_VERIFY(QApplication::activeWindow() || !cancelled.isEmpty());
    if (cancelled.isEmpty())
        QTest::keyClick(QApplication::activeWindow(), Qt::Key_Escape);
    QTRY_VERIFY(m_editor->isVisible());
    QTRY_VERIFY(canBeResized());
    // Hiding the editor for the screenshot must not count as closing the last window, which makes
    // an application quit by default.
    QVERIFY(ended.isEmpty());
    QCOMPARE(m_user->board()->paintMode(), int(Board::FrameSelection));
}

void TestBoardEditor::fillsTheScreen()
{
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    // Neither the right button on the title strip nor the left one further down on the board may
    // maximise the window; only a left double click on the strip does.
    QTest::mouseDClick(m_editor, Qt::RightButton, {}, {600, 20});
    QTest::mouseDClick(m_editor, Qt::LeftButton, {}, {600, 300});
    QVERIFY(!m_editor->isMaximized());
    QTest::mouseDClick(m_editor, Qt::LeftButton, {}, {600, 20});
    QTRY_COMPARE(m_editor->size(), m_editor->screen()->availableSize());

    // The board keeps its shape.
    const QSizeF size = m_user->board()->size();
    // The ratio is about 2.17, so a board 1920 wide has to be 885 high. The tolerance leaves room
    // for rounding to whole pixels.
    QVERIFY(qAbs(size.width() / size.height() - 1280.0 / 590) < 0.01);
}

void TestBoardEditor::opensABoardOfTheCloud()
{
    // Kept in a variable because the folder is a temporary and the iterator found below points
    // into this list.
    const QVector<CoursewareFolder::File> files = CoursewareFolder::sample().files();
    const auto file = std::find_if(
        files.begin(), files.end(), [](const auto &each) { return each.name == QLatin1String("Rain.edb"); });
    QVERIFY(file != files.end());
    CoursewarePreviewMgr manager;
    manager.previewFile(file->id, Own, file->name, false, 0, 1, FileKey::OwnDisk, nullptr, 0, 0, 0, 0, {}, {},
        {}, 1, 0, 0, 0, 0, 0, {}, 0, 0, 0);
    QTRY_VERIFY(openedEditor());
    use(openedEditor());
    QTRY_VERIFY(m_user->find("m_EditSaveBtn")->isEnabled());
    QCOMPARE(m_user->board()->pageCount(), 2);
    QCOMPARE(WidgetAudit::faults(m_editor), QStringList());

    m_user->press("m_EditSaveBtn");
    // Editing one's own board of the cloud has to set this flag, which a new window does not get
    // by itself here but by the press on Edit.
    QVERIFY(m_user->board()->inPlaceSaveFlag());
    m_user->press("m_EditCancelBtn");
    m_user->press("closeBtn");
    QTRY_VERIFY(!m_editor);
}

// Two windows would write over each other's changes.
void TestBoardEditor::opensALocalBoardOnce()
{
    const QString path = m_folder.filePath(QStringLiteral("once.edb"));
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    QVERIFY(m_user->board()->saveEdb(path, 0));
    delete m_editor;

    // The manager only has to exist: the file is opened by way of the signal, without a call to
    // it.
    CoursewarePreviewMgr manager;
    emit ImSignalObject::instance()->menuOpenLocalFile(path);
    use(openedEditor());
    QVERIFY(m_editor);
    // Windows are counted, since openedEditor() would return the first editor whether or not there
    // was a second.
    const int windows = QGuiApplication::topLevelWindows().size();
    emit ImSignalObject::instance()->menuOpenLocalFile(path);
    QCOMPARE(QGuiApplication::topLevelWindows().size(), windows);
}

void TestBoardEditor::goesWithTheClientsWindow()
{
    auto client = std::make_unique<QWidget>();
    // A wide window centred on this small one would leave the screen: with a width of 1280 around
    // x = 150 it would begin at -490. The editor has to be moved back into the available area.
    client->setGeometry(0, 0, 300, 200); // smaller than a board
    client->show();
    CoursewarePreviewMgr manager;
    manager.setParentWidget(client.get());
    manager.openEdbEditor(false, 0, 0, FileKey::OwnDisk, 0, 0);
    use(openedEditor());
    QVERIFY(m_editor && m_editor->isVisible());
    QVERIFY(m_editor->screen()->availableGeometry().contains(m_editor->geometry()));

    m_user->draw();
    // Queued before the client's window goes, because the unsaved stroke may bring up a question
    // on the way.
    m_user->answer({QMessageBox::No});
    client.reset();
    QTRY_VERIFY(!m_editor);
}

// What the page behind the code does.
void TestBoardEditor::takesPicturesOfAPhone()
{
    open(new EdbEditorPreview(FileKey(FileKey::CloudFile, 0, Own, Own), nullptr));
    QMetaObject::invokeMethod(m_editor, "onMenuUploadImageByQrCode");
    const QPointer<UploadImageByQRCodeWidget> upload = m_editor->findChild<UploadImageByQRCodeWidget *>();
    auto *code = upload->findChild<KvoQRcodeSucessWidget *>();
    QTRY_VERIFY(code->isVisible());
    // The address in the code is read from its tooltip, which spares the test from decoding the
    // image.
    const QUrl page(code->toolTip());

    QNetworkAccessManager phone;
    // Sends as the phone and waits until the reply is finished or Patience runs out. It returns
    // the "data" object of the answer, which is empty if there was no usable JSON.
    const auto post = [&phone, this](const QString &path, const QByteArray &type, const QByteArray &body) {
        QNetworkRequest request(QUrl(m_cloud.address() + QLatin1Char('/') + path));
        request.setHeader(QNetworkRequest::ContentTypeHeader, type);
        QNetworkReply *reply = phone.post(request, body);
        QSignalSpy(reply, &QNetworkReply::finished).wait(Patience);
        return QJsonDocument::fromJson(reply->readAll()).object().value(QLatin1String("data")).toObject();
    };
    QImage picture(60, 40, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QBuffer file;
    picture.save(&file, "png");
    const QString path
        = post(QLatin1String(CloudApi::UploadBlackboardPicture) + QStringLiteral("?fileName=a.png"),
            "image/png", file.data())
              .value(QLatin1String("path"))
              .toString();
    // The id from the page's address ties what the phone sends to this very code. The one uploaded
    // path is listed twice, so two pictures are sent.
    QUrlQuery sent{{QStringLiteral("id"), QUrlQuery(page).queryItemValue(QStringLiteral("id"))},
        {QStringLiteral("pictures"), QStringLiteral("[\"%1\",\"%1\"]").arg(path)}};
    post(QStringLiteral("phone/send"), "application/x-www-form-urlencoded", sent.toString().toUtf8());

    QTRY_VERIFY(m_user->board()->hasImage());
    // The upload window closes by itself once the pictures have arrived.
    QTRY_VERIFY(!upload);
}

QTEST_MAIN(TestBoardEditor)
#include "tst_boardeditor.moc"
