/*
 * Runs the main window, which shows either the left page or the class with its menu bar, board,
 * panels and shared windows. joinClass() creates the Model, connects to it and brings in
 * courseware and board; leaveClass() undoes this in turn and can be called at any time. What the
 * user may do hangs on m_authority, which updateAuthority() compares with the Model and passes on
 * to the parts. Questions run their own event loop, in which the class may end or the window go,
 * so the code after them looks again at what still holds.
 */
#include "classroomwindow.h"

#include "boardpalette.h"
#include "classboard.h"
#include "classroomarea.h"
#include "clouddiskpanel.h"
#include "extendedscreen.h"
#include "leftpage.h"
#include "mainmenubar.h"
#include "seatstrip.h"
#include "toast.h"
#include "toolsmenu.h"

#include <ExtensionHost/extension.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardtools.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoUtils/skizzepentracker.h>
#include <KvoUtils/textwithkeys.h>
#include <KvoWidgets/plaincaption.h>
#include <LinkEngine/classnotices.h>
#include <LinkEngine/model.h>

#include <QKeyEvent>
#include <QMenu>
#include <QTimer>
#include <QWindow>

#include <algorithm>
#include <functional>
#include <set>

namespace {

// Of the classroom, in each window: else the lowest part of a higher one would be missing for the others.
constexpr QSize Proportions(16, 10);

constexpr int SlowAnswerMs = 3000; // of the class, when its member comes

// The name of a file as a menu shows it.
QString entryFor(const QString &name, const QMenu &menu)
{
    // In pixels. The cut is in the middle, so that the beginning of a long name and its ending
    // both stay readable.
    constexpr int Widest = 280;
    return plainCaption(menu.fontMetrics().elidedText(name, Qt::ElideMiddle, Widest));
}

} // namespace

ClassroomWindow::ClassroomWindow(const ClassroomSession &session)
    : m_session(session)
    , m_menuBar(new MainMenuBar(this))
    , m_area(new ClassroomArea(m_menuBar, this))
    , m_board(new ClassBoard(m_area))
    , m_palette(new BoardPalette(m_area))
    , m_cloudDisk(new CloudDiskPanel(m_area))
    , m_leftPage(new LeftPage(session.classroomName, this))
    , m_toast(new Toast(this))
    , m_courseware(std::make_unique<CoursewareHost>(m_area))
{
    Extension::instance()->addObject(&m_classRoomMgr);
    setWindowTitle(QStringLiteral("%1 – %2").arg(session.classroomName, session.userName));
    setMinimumSize(600, 420);

    m_area->setBoard(m_board);
    m_area->addBar(m_palette);
    m_area->addBar(m_cloudDisk);
    m_cloudDisk->hide();

    connect(m_menuBar, &MainMenuBar::toolsRequested, this, &ClassroomWindow::offerTools);
    // Closing goes through closeCloudDisk() and not just hide(), because the focus and the state
    // of the button have to follow.
    connect(m_menuBar, &MainMenuBar::cloudDiskToggled, this,
        [this](bool open) { open ? m_cloudDisk->show() : closeCloudDisk(); });
    connect(m_menuBar, &MainMenuBar::extendedScreenToggled, this, &ClassroomWindow::toggleExtendedScreen);
    connect(m_menuBar, &MainMenuBar::studentRequested, this, &ClassroomWindow::studentRequested);
    connect(m_menuBar, &MainMenuBar::filesRequested, this, &ClassroomWindow::filesRequested);
    connect(m_leftPage, &LeftPage::filesRequested, this, &ClassroomWindow::filesRequested);
    connect(m_menuBar, &MainMenuBar::leaveRequested, this, [this] {
        if (mayLeave())
            leaveClass();
    });
    connect(m_leftPage, &LeftPage::joinRequested, this, &ClassroomWindow::joinClass);
    connect(m_palette, &BoardPalette::clearRequested, this, &ClassroomWindow::offerBoardsToClear);
    connect(m_palette, &BoardPalette::resized, this, &ClassroomWindow::arrangePanels);
    connect(m_board, &ClassBoard::notice, this, &ClassroomWindow::showNotice);
    connect(m_board, &ClassBoard::noticeOutdated, m_toast, &Toast::withdraw);
    const auto notices = ClassNotices::instance();
    connect(notices, &ClassNotices::classHadEnded, this,
        [this] { showNotice(qtTrId("ID_Desktop_ReconnectedToOther")); });
    connect(notices, &ClassNotices::lateWorkRefused, this,
        [this] { showNotice(qtTrId("ID_Desktop_LateWorkRefused")); });
    connect(notices, &ClassNotices::boardsAreFull, this,
        [this] { showNotice(qtTrId("ID_Desktop_BoardsAreFull")); });
    connect(m_board, &ClassBoard::barToggled, this, &ClassroomWindow::arrangePanels);
    connect(m_board, &ClassBoard::opened, this, &ClassroomWindow::showBoard);
    connect(m_board, &ClassBoard::saved, this, &ClassroomWindow::boardSaved);
    connect(m_area, &ClassroomArea::boundingRectChanged, this, &ClassroomWindow::arrangePanels);

    connect(m_cloudDisk, &CloudDiskPanel::opened, this, &ClassroomWindow::cloudDiskOpened);
    connect(m_cloudDisk, &CloudDiskPanel::closeRequested, this, &ClassroomWindow::closeCloudDisk);
    connect(m_courseware.get(), &CoursewareHost::fileResolved, this, [this] {
        if (m_cloudDisk->isAncestorOf(focusWidget()))
            m_area->setFocus(); // until the file's window is there: what lies in front isn't meant
        closeCloudDisk();
    });
    connect(m_courseware.get(), &CoursewareHost::fullScreenChanged, this, &ClassroomWindow::unfoldPalette);
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this,
        [this](QWindow *, const QPoint &globalPos) { makeWayFor(globalPos); });
    // Its last place counts: a window follows another size of the classroom in several steps.
    connect(m_area, &ClassroomArea::windowPlaced, this, [this](QWidget *window) {
        QTimer::singleShot(0, this, [this, window = QPointer<QWidget>(window)] {
            if (window)
                makeWayFor(*window);
        });
    });
    // Queued, so that the hide event is over before the tools are moved.
    connect(
        m_area, &ClassroomArea::windowHidden, this, &ClassroomWindow::bringToolsBack, Qt::QueuedConnection);
    connect(m_courseware.get(), &CoursewareHost::notice, this, &ClassroomWindow::showNotice);
    // The index counts in the list that files() gives at this moment, so both go to the courseware
    // together.
    connect(m_cloudDisk, &CloudDiskPanel::openRequested, this, [this](int index, bool extendedScreen) {
        m_courseware->open(
            files(), index, extendedScreen ? CoursewareHost::OnExtendedScreen : CoursewareHost::InClass);
    });

    // Without a manager there is no extended screen, and m_extendedScreen stays null. The other
    // methods check for that.
    if (IPptMgr *manager = m_courseware->manager()) {
        m_extendedScreen = std::make_unique<ExtendedScreen>(manager, this);
        m_extendedScreen->setWindowTitle(qtTrId("ID_Desktop_ExtendedTitle").arg(session.userName));
        connect(m_extendedScreen.get(), &ExtendedScreen::windowAdded, this,
            [this] { toggleExtendedScreen(true); });
        connect(m_extendedScreen.get(), &ExtendedScreen::notice, this, &ClassroomWindow::showNotice);
        connect(m_extendedScreen.get(), &ExtendedScreen::visibilityChanged, m_menuBar,
            &MainMenuBar::setExtendedScreenOpen);
    }
}

// The order matters: leaveClass() still needs courseware and extended screen, and the extended
// screen was given the courseware's manager, so it goes before m_courseware.
ClassroomWindow::~ClassroomWindow()
{
    leaveClass();
    Extension::instance()->removeObject(&m_classRoomMgr);
    m_extendedScreen.reset();
    m_courseware.reset(); // takes the manager out of the area, which deletes what is left in it
}

// The largest size within the room whose part below the menu bar has the classroom's proportions.
// With a bar of height h, a room of 1600 × (900 + h) gives 1440 × (900 + h), since 900 high allows
// 1440 wide at 16:10.
QSize ClassroomWindow::sizeWithin(const QSize &room)
{
    constexpr QSize bar(0, MainMenuBar::Height);
    return Proportions.scaled(room - bar, Qt::KeepAspectRatio) + bar;
}

const QJsonArray &ClassroomWindow::files() const
{
    return m_cloudDisk->files();
}

void ClassroomWindow::setFiles(const QJsonArray &files)
{
    m_cloudDisk->setFiles(files);
}

void ClassroomWindow::showNotice(const QString &text)
{
    m_toast->showText(text);
}

void ClassroomWindow::joinClass()
{
    if (isInClass())
        return;

    // Must come first: followClass() and the lines below use the Model without asking whether
    // there is one.
    Model::join(m_session);
    followClass();
    m_courseware->enterClass();
    arrangePanels();
    m_board->enterClass();

    m_menuBar->setClass(m_session.classroomName, Model::getInstance()->isTeacherLike(0));
    // The teacher would not see there what somebody else has opened.
    m_cloudDisk->setExtendedScreenOffered(Model::getInstance()->isTeacher(0));
    // m_authority is still false from before the class, so a member who has authority already gets
    // it here as something new, with the palette unfolded.
    updateAuthority();
    m_menuBar->show();
    m_area->show();
    m_area->setFocus();
    m_leftPage->hide();
}

// The class ends soon after its last member has left, and with it what was written there.
bool ClassroomWindow::mayLeave()
{
    // What the user has agreed to lose. It starts empty, and the loop asks again only if more
    // would be lost by now. Say one board was named and the user chose to leave, but meanwhile
    // somebody drew on a second one: the next round finds more than told and asks once more.
    LostWork told;
    while (isInClass()) { // all goes on while a question is open
        const std::vector<UnsavedBoard> boards = m_board->unsaved();
        const LostWork lost = lostWith(boards);
        if (!lost.isMoreThan(told))
            break;
        // The question runs an event loop in which this window can be deleted. Then nothing of it
        // may be touched any more, and the answer doesn't count.
        const QPointer<ClassroomWindow> self(this);
        const int answer = askToLeave(lost);
        if (!self || (answer != QMessageBox::Save && answer != QMessageBox::Yes))
            return false;
        // If the class ended during the question, there is nothing to save in and the loop ends by
        // itself. A failed save keeps the user in the class. What is saved is the list from before
        // the question; later strokes turn up in the next round.
        if (answer == QMessageBox::Save && isInClass() && !m_board->save(boards))
            return false;
        told = lost;
    }
    return true;
}

// Needs a class, as it uses the Model unchecked; mayLeave() asks isInClass() right before.
LostWork ClassroomWindow::lostWith(const std::vector<UnsavedBoard> &boards) const
{
    LostWork lost;
    for (const UnsavedBoard &board : boards)
        lost.boards.append(board.poster.name);
    lost.typed = m_courseware->ownEntries();
    lost.isLastHere = ClassBoard::isLastHere();
    lost.hasClosed = lost.isLastHere && m_board->hasUnseenDrawings();
    if (Model::getInstance()->teaches() || (lost.isLastHere && m_authority)) // who else can't even open it
        lost.others = m_courseware->unkeptWork();
    return lost;
}

int ClassroomWindow::askToLeave(const LostWork &lost)
{
    // Saving is offered only for drawings on boards. Typed entries and the work of others are
    // named in the text, but there is no button to save them.
    const bool canSave = !lost.boards.isEmpty();
    KvoMessageBox::StandardButtons buttons = QMessageBox::Yes | QMessageBox::No;
    if (canSave)
        buttons |= QMessageBox::Save;
    // The default button doesn't lose anything: it saves if there are boards, and otherwise stays.
    // The box is a child of this window and goes with it, also during exec(); the QPointer is then
    // null, and deleting null does nothing.
    const QPointer<KvoMessageBox> box = new KvoMessageBox(this, KvoMessageBox::Classroom,
        qtTrId("ID_Question"), lost.text() + QLatin1Char(' ') + qtTrId("ID_Desktop_ReallyLeave"), buttons,
        canSave ? QMessageBox::Save : QMessageBox::No);
    if (canSave) {
        box->button(QMessageBox::Save)->setText(qtTrId("ID_Desktop_SaveDrawings"));
        box->button(QMessageBox::Yes)->setText(qtTrId("ID_Desktop_Leave"));
        box->button(QMessageBox::No)->setText(qtTrId("ID_Cancel"));
    }
    m_leaveQuestion = box;
    const int answer = box->exec();
    delete box;
    return answer;
}

void ClassroomWindow::leaveClass()
{
    // Makes a second call harmless. The destructor calls this too, also when the user has left
    // long before.
    if (!isInClass())
        return;

    m_toast->clear(); // it was of the class
    if (m_extendedScreen)
        m_extendedScreen->leaveClass();
    // The parts leave while the Model is still there; it goes after them.
    m_courseware->leaveClass();
    m_board->leaveClass();
    m_board->setEnabled(true); // the line may be broken
    Model::leave();
    // The next joinClass() must find no authority here, or updateAuthority() wouldn't see that it
    // is new.
    m_authority = false;
    m_palette->putDown();

    m_leftPage->show();
    m_leftPage->setFocus();
    m_menuBar->hide();
    m_area->hide();
}

void ClassroomWindow::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    m_menuBar->setGeometry(0, 0, width(), MainMenuBar::Height);
    const QRect room = rect().adjusted(0, MainMenuBar::Height, 0, 0);
    // The largest classroom that fits below the menu bar, centred there. If 1000 × 500 are left,
    // it becomes 800 × 500 with 100 free on the left and on the right.
    QRect classroom(QPoint(), Proportions.scaled(room.size(), Qt::KeepAspectRatio));
    classroom.moveCenter(room.center());
    m_area->setGeometry(classroom);
    m_leftPage->setGeometry(rect());
    if (m_isPaletteAside && !m_palette->isDrawing())
        unfoldPalette(); // there may be room for it now
}

void ClassroomWindow::keyPressEvent(QKeyEvent *event)
{
    // While the pen is active on courseware, the page keys aren't for the board behind it and go
    // on to QWidget.
    const bool turnsBoard = !SkizzePenTracker::instance()->isActiveOnCourseware();
    // The parts are tried from left to right, and what they call acts at once. putAway() and
    // turn() return false if they had nothing to do; the key then counts as unused and is passed
    // on.
    const bool isUsed = (event->key() == Qt::Key_Escape && m_authority && putAway())
        || (turnsBoard && event->key() == Qt::Key_PageDown && m_board->turn(1))
        || (turnsBoard && event->key() == Qt::Key_PageUp && m_board->turn(-1));
    if (!isUsed)
        QWidget::keyPressEvent(event);
}

// From the class's board Qt would go on to any window, also to one that others cover.
bool ClassroomWindow::focusNextPrevChild(bool next)
{
    const bool hasMoved = QWidget::focusNextPrevChild(next);
    const QWidget *focused = focusWidget();
    // The cloud disk panel is left out, so that Tab can walk through its own widgets.
    if (m_area->isAncestorOf(focused) && !m_cloudDisk->isAncestorOf(focused))
        setFocus(); // the courseware in front takes it
    return hasMoved;
}

// What lies over the courseware, then the full screen. False: there is neither.
bool ClassroomWindow::putAway()
{
    // His Escape is meant for his text, not for all that the class sees.
    const bool isStudentWriting = m_session.role == ClassroomSession::Student && textWithKeys(focusWidget());
    // One press puts away one thing: the cloud disk first, then the palette or the tool in hand,
    // and the full screen last. With all three there, it takes three presses to get to the bare
    // classroom.
    if (m_cloudDisk->isVisible()) {
        closeCloudDisk();
    } else if (canFoldPalette() || (m_palette->isFolded() && m_palette->isDrawing())) {
        if (m_palette->isDrawing()) // else the chosen tool is for other windows than the one in front
            m_palette->putDown();
        foldIdlePalette();
    } else if (isFilled() && !isStudentWriting) {
        manager()->setAllFullScreen(false);
    } else {
        return false;
    }
    return true;
}

void ClassroomWindow::closeEvent(QCloseEvent *event)
{
    // mayLeave() may ask, and the window can be deleted while it does. Members are used afterwards
    // only if this pointer still holds.
    const QPointer<ClassroomWindow> self(this);
    const bool isUsersWish = event->spontaneous(); // else the program ends
    if (isUsersWish && !mayLeave()) {
        event->ignore();
        return;
    }
    if (!self)
        return;
    QWidget::closeEvent(event);
    // The class isn't left here. That happens in leaveClass(), at the latest from the destructor.
    emit closed();
}

void ClassroomWindow::followClass()
{
    // The timer below may fire after the class was left. The pointer is then null, and nothing is
    // shown.
    const QPointer<Model> model = Model::getInstance();
    const QString connecting = qtTrId("ID_Desktop_StillConnecting");
    QTimer::singleShot(SlowAnswerMs, this, [this, model, connecting] {
        const bool isAwaited = model && !model->isOnline(Model::getLocalUserId(), model->getClientID());
        if (isAwaited) // it would look like an empty class
            m_toast->showUntilNext(connecting);
    });
    // Any change of who is online takes the text back. The same string is used for showing and
    // withdrawing, so it is made once above.
    connect(
        model, &Model::onlineStateChanged, m_toast, [this, connecting] { m_toast->withdraw(connecting); });
    connect(model, &Model::onlineStateChanged, m_area->seatStrip(), &SeatStrip::refresh);
    connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged, this,
        [this](quint64 uid) {
            m_area->seatStrip()->refresh();
            if (uid == Model::getLocalUserId())
                updateAuthority();
        });
    connect(model, &Model::connectionChanged, this, [this](bool isConnected) {
        if (m_extendedScreen)
            m_extendedScreen->setConnected(isConnected);
        // Windows go away with the line: who was drawing on one doesn't mean the board behind it.
        m_board->setEnabled(isConnected || !m_isInWindow);
        if (isConnected) {
            updateAuthority();
            // updateAuthority() has to run before this, as m_authority must be the one after the
            // break. Who had authority and comes back without it is told that he can only watch;
            // who gets it back sees the plain notice. The flag is cleared in both cases, for the
            // next break.
            const bool isTaken = std::exchange(m_hadAuthority, false) && !m_authority;
            showNotice(isTaken ? qtTrId("ID_Desktop_ReconnectedToWatch") : qtTrId("ID_Desktop_Reconnected"));
        } else {
            m_toast->showUntilNext(qtTrId("ID_Desktop_ConnectionLost"));
        }
    });
}

// Windows lie over what was opened there.
void ClassroomWindow::showBoard(const QString &name)
{
    // In full screen the courseware would cover the board that was just opened.
    if (isFilled())
        manager()->setAllFullScreen(false);
    // Must be built just like the notice that it takes back, with the same name.
    m_toast->withdraw(qtTrId("ID_Desktop_LoadingBoard").arg(name));
    if (m_area->hasWindowUnder(m_area->boundingRect()))
        showNotice(qtTrId("ID_Desktop_BehindWindows").arg(name));
}

// Called on joining, when the user's own authority changes and when the line is back. It compares
// the Model's state with m_authority, so m_authority may be set only after the comparisons above
// it.
void ClassroomWindow::updateAuthority()
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;

    const bool authority = model->getCommandUserSettings()->isAuthorized(0);
    const bool isNew = authority && !m_authority;
    // Authority that goes while the Model isn't up to date went with the line; nobody took it. So
    // there is no notice about it now, the board stays editable, and open menus stay too.
    const bool isLineGone = m_authority && !authority && !model->isUpToDate();
    m_hadAuthority |= isLineGone; // until the line is back: the notice then says what has changed
    // Teachers and those like them get no notice. m_hadAuthority keeps it back during a break and
    // also in the call right after it, where the reconnecting notice says the same.
    if (authority != m_authority && !m_hadAuthority && !model->isTeacherLike(0)) {
        const QString given = qtTrId("ID_Desktop_AuthorityGiven");
        const QString taken = qtTrId("ID_Desktop_AuthorityTaken");
        // The opposite notice may still be showing, and the two would contradict each other.
        m_toast->withdraw(authority ? taken : given);
        showNotice(authority ? given : taken);
    }
    m_authority = authority;

    m_courseware->setAuthority(authority);
    if (!isLineGone) // else the user goes on with what is being written there
        m_board->setEditable(authority);
    m_palette->setVisible(authority);
    if (authority || model->isUpToDate()) // else the line is broken, and the user keeps the tool in hand
        BoardTools::instance()->setUsable(authority);
    if (isNew)
        unfoldPalette();
    // The panel opens files through the manager, so authority alone isn't enough.
    m_menuBar->setCloudDiskAvailable(authority && m_courseware->manager());
    if (!authority) {
        // With a broken line the offers stay, because the authority may come back with it.
        if (model->isUpToDate())
            withdrawOffers();
        closeCloudDisk();
        arrangePanels();
    }
    m_area->seatStrip()->refresh();
}

// Menus and questions whose answer would change nothing in the class any more.
void ClassroomWindow::withdrawOffers()
{
    // Found by the name that offer() gives to menus, and only among direct children, so an offer
    // has to have this window as its parent.
    const auto offers = findChildren<QWidget *>(ToolsMenu::OfferName, Qt::FindDirectChildrenOnly);
    for (QWidget *offer : offers)
        offer->close();
}

bool ClassroomWindow::isFilled() const
{
    return manager() && manager()->getFullScreen()
        && !manager()->isHidden(); // so it is while all are minimised
}

void ClassroomWindow::closeCloudDisk()
{
    // To be read before hide(), which moves the focus away from a hidden widget.
    const bool hadFocus = m_cloudDisk->isAncestorOf(focusWidget());
    m_cloudDisk->hide();
    m_menuBar->setCloudDiskOpen(false);
    if (hadFocus)
        setFocus(); // the courseware in front takes it
}

void ClassroomWindow::toggleExtendedScreen(bool open)
{
    if (!m_extendedScreen)
        return;
    // A screen that is open but out of sight is brought back by the button instead of being
    // closed; only one in sight closes.
    if (open || m_extendedScreen->isOutOfSight())
        m_extendedScreen->open();
    else
        m_extendedScreen->close();
}

// A second press on its button closes a menu. Qt sees to that only for the hand that has its mouse.
bool ClassroomWindow::closesOpenMenu()
{
    const auto menus = findChildren<QMenu *>(ToolsMenu::OfferName, Qt::FindDirectChildrenOnly);
    // A menu that was closed stays a child until deleteLater() takes effect, so being there isn't
    // enough; it must be visible.
    const bool isOpen = std::any_of(menus.begin(), menus.end(), std::mem_fn(&QMenu::isVisible));
    if (isOpen)
        withdrawOffers();
    return isOpen;
}

void ClassroomWindow::offerTools(const QPoint &globalPos)
{
    // Asks for the manager first: without one there is no menu to offer, and closesOpenMenu(),
    // which acts when called, isn't reached.
    if (!m_courseware->manager() || closesOpenMenu())
        return;
    auto *menu
        = new ToolsMenu(m_courseware->manager(), KvoEngine::CoreEngine::instance()->webHost(), files(), this);
    offer(menu, m_menuBar, globalPos);
}

void ClassroomWindow::offer(QMenu *menu, QWidget *panel, const QPoint &globalPos)
{
    menu->setObjectName(ToolsMenu::OfferName);
    // Deleted later and not at once: a menu hides before the chosen action is triggered, and the
    // action belongs to the menu.
    connect(menu, &QMenu::aboutToHide, menu, &QObject::deleteLater);
    connect(menu, &QObject::destroyed, panel, qOverload<>(&QWidget::update)); // the mouse has left unseen
    menu->popup(globalPos);
}

// False means that nothing may be cleared. There is no question when the user sees all that would
// go and isn't a student; a teacher who sees just a part of it is asked, and a student each time.
bool ClassroomWindow::mayClear(const QString &board, bool isAllInView)
{
    if (isAllInView && m_session.role != ClassroomSession::Student)
        return true; // a student would clear also what the teacher has written
    const QPointer<KvoMessageBox> box = new KvoMessageBox(this, KvoMessageBox::Classroom,
        qtTrId("ID_Question"), qtTrId("ID_Desktop_ClearOutOfView").arg(board),
        QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    const int answer = box->exec();
    delete box;
    // The authority may have been taken while the question was open, so Yes alone isn't enough.
    return answer == QMessageBox::Yes && m_authority;
}

void ClassroomWindow::offerBoardsToClear(const QRect &button)
{
    if (closesOpenMenu())
        return;
    auto *menu = new QMenu(this);
    // Serves as a heading: it can't be chosen.
    menu->addAction(qtTrId("ID_Desktop_ClearDrawingsOn"))->setEnabled(false);
    menu->addSeparator();
    // Kept as it is now, together with whether it is all in view. Somebody may turn to another
    // board while the menu is open, and the entry must clear the one that it names.
    const Poster shown = m_board->shown();
    const bool isInView = m_board->isAllInView() && !m_area->hasWindowUnder(m_area->boundingRect());
    const auto clearShown = [this, shown, isInView] {
        if (mayClear(shown.name, isInView))
            m_board->clearDrawings(shown);
    };
    menu->addAction(entryFor(shown.name, *menu), m_board, clearShown)->setEnabled(!m_board->isEmpty());

    if (IPptMgr *manager = m_courseware->manager()) {
        const QList<ClearBoardItemData> boards = manager->getClearBoardData();
        // The entries hold their own copy of the item, since the list is gone when one is chosen.
        // Empty boards stay in the menu but can't be chosen.
        for (const ClearBoardItemData &board : boards) {
            QAction *action = menu->addAction(
                QIcon(board.thumbnail), entryFor(board.fileName, *menu), manager, [this, manager, board] {
                    if (mayClear(board.fileName, board.isAllInView))
                        manager->clearBoard(board.fileId);
                });
            action->setEnabled(!board.boardEmpty);
        }
        // The item is handed over to be deleted here, and null means that there is no entry for
        // the extended screen. The action gets a copy, because the item doesn't outlive this
        // block.
        const std::unique_ptr<ClearBoardItemData> extended(manager->getExtendClearBoardData());
        if (extended) {
            QAction *action = menu->addAction(QIcon(extended->thumbnail), entryFor(extended->fileName, *menu),
                manager, [this, manager, board = *extended] {
                    if (mayClear(board.fileName, board.isAllInView))
                        manager->clearExtendScreenBoard(board.fileId);
                });
            action->setEnabled(!extended->boardEmpty);
        }
    }

    // Above the button, or below on its left. Never under the mouse: a double click would clear something.
    const QSize size = menu->sizeHint();
    // Both leave a gap of 8 pixels. For a button at (500, 700), 40 high, and a menu of 200 × 120
    // on a screen that starts at 0, the menu opens above at (500, 572). With the button at (500,
    // 100) that would be -28, off the screen, so it opens below at (300, 147).
    const QPoint above = button.topLeft() - QPoint(0, size.height() + 8);
    const QPoint below = button.bottomLeft() + QPoint(-size.width(), 8);
    offer(menu, m_palette, above.y() >= screen()->geometry().top() ? above : below);
}
