/*
 * Shows courseware in a second window, on another display if there is one and else in a corner
 * beside the class. Windows arrive by signals from the manager and from ClientExpansionMgr, and
 * addPage gives each a tab and a place in the stack. The file's id, which is the window's object
 * name, ties the tab, the page in m_pages and the window together. Changes of tab, page or
 * connection end in showCurrent, which decides what is seen. Showing, hiding and presses on the
 * class are tracked so that others can tell whether this window is in sight.
 */
#include "extendedscreen.h"

#include "classroomwindow.h"
#include "shellstyle.h"

#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/plaincaption.h>
#include <KvoWidgets/plaintooltip.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LessonRoom/clientexpansionmgr.h>
#include <LessonRoom/extendedscreenmgr.h>

#include <QGuiApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QResizeEvent>
#include <QScreen>
#include <QStackedWidget>
#include <QTabBar>
#include <QToolButton>
#include <QWindow>

#include <algorithm>

static constexpr int NoticeMs = 3000;

ExtendedScreen::ExtendedScreen(IPptMgr *manager, const QWidget *classroom)
    : m_manager(manager)
    , m_classroom(classroom)
    , m_tabs(new QTabBar)
    , m_stack(new QStackedWidget)
    , m_empty(new QLabel(qtTrId("ID_Desktop_NothingExtended")))
    , m_controls(new QWidget)
{
    setObjectName(QStringLiteral("extendedScreen"));
    // The program may end while this window is still open.
    setAttribute(Qt::WA_QuitOnClose, false);
    setAttribute(Qt::WA_ShowWithoutActivating); // others open it too, while this member is writing
    resize(960, 640);

    m_tabs->setObjectName(QStringLiteral("extendedTabs"));
    ShellStyle::apply(m_tabs);
    m_tabs->setExpanding(false);
    m_tabs->setDrawBase(false);
    m_tabs->setElideMode(Qt::ElideMiddle);
    m_empty->setObjectName(QStringLiteral("extendedEmpty"));
    ShellStyle::apply(m_empty);
    m_empty->setAlignment(Qt::AlignCenter);
    m_empty->setWordWrap(true);
    m_stack->addWidget(m_empty);

    m_controls->setObjectName(QStringLiteral("extendedControls"));
    ShellStyle::apply(m_controls);
    auto *controls = new QHBoxLayout(m_controls);
    controls->setContentsMargins(12, 6, 12, 6);
    controls->setSpacing(4);
    controls->addStretch();
    m_fitWidth = ShellStyle::addButton(controls, QStringLiteral("fit-width"), qtTrId("ID_Desktop_FitWidth"));
    m_fitPage = ShellStyle::addButton(controls, QStringLiteral("fit-page"), qtTrId("ID_Desktop_FitPage"));
    m_freeRead = ShellStyle::addButton(controls, QStringLiteral("free-read"), qtTrId("ID_Desktop_FreeRead"));
    m_freeRead->setCheckable(true);
    controls->addSpacing(12);
    QToolButton *close
        = ShellStyle::addButton(controls, QStringLiteral("close"), qtTrId("ID_Desktop_CloseExtended"));
    controls->addStretch();

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_tabs);
    layout->addWidget(m_stack, 1);
    layout->addWidget(m_controls);

    connect(m_tabs, &QTabBar::currentChanged, this, &ExtendedScreen::showCurrent);
    // The buttons use currentPage() without a check: showCurrent hides their bar while there is no
    // page to show.
    connect(m_fitWidth, &QToolButton::clicked, this,
        [this] { emit m_manager->extendPdfFitWidth(currentPage()->window); });
    connect(m_fitPage, &QToolButton::clicked, this, &ExtendedScreen::fitPage);
    connect(m_freeRead, &QToolButton::clicked, this, &ExtendedScreen::setFreeRead);
    connect(close, &QToolButton::clicked, this,
        [this] { emit m_manager->extendSharingClose(currentPage()->window); });

    // The kind given here later decides which buttons show and which of the manager's signals they
    // send.
    connect(m_manager, &IPptMgr::extendPptCreat, this,
        [this](QWidget *window, QWidget *, const QString &name) { addPage(window, Slides, name); });
    connect(m_manager, &IPptMgr::extendPdfCreat, this,
        [this](QWidget *window, QWidget *, const QString &name) { addPage(window, Document, name); });
    connect(m_manager, &IPptMgr::extendExcelCreat, this,
        [this](QWidget *window, QWidget *, const QString &name) { addPage(window, Sheet, name); });
    connect(m_manager, &IPptMgr::extendWidgetActive, this, &ExtendedScreen::activate);
    connect(&ExtendedScreenMgr::instance(), &ExtendedScreenMgr::openedExtendRemoved, this,
        &ExtendedScreen::removePage);

    ClientExpansionMgr *followed = ClientExpansionMgr::instance();
    followed->setScreenWidget(m_stack);
    // The manager still places and hides the window after it has told of it.
    connect(
        followed, &ClientExpansionMgr::extendedCreated, this,
        [this](const QString &fileId, const QString &fileName) {
            // Looked up by its id now, as the window may have gone since the signal was queued.
            if (QWidget *window = ClientExpansionMgr::instance()->getExpansionWidget(fileId))
                addPage(window, Followed, fileName);
        },
        Qt::QueuedConnection);
    connect(followed, &ClientExpansionMgr::extendedClosed, this, &ExtendedScreen::removePage);

    // Unplugged: in full screen it would cover the class now, and nothing leads back.
    connect(
        qGuiApp, &QGuiApplication::screenRemoved, this,
        [this] {
            if (!isVisible())
                return;
            // Forgotten, so that choosePlace doesn't return early but sets the place anew.
            m_display = nullptr;
            choosePlace(); // without hiding it: slow desktops would then give it the size it had before
            open();
        },
        Qt::QueuedConnection);

    showCurrent();
}

void ExtendedScreen::open()
{
    m_classPresses = 0;
    // To Qt a minimised window counts as visible and takes the branch below, where raising alone
    // wouldn't bring it back.
    setWindowState(windowState() & ~Qt::WindowMinimized);
    if (isVisible()) {
        raise();
        // No show event comes for a window that is visible already, so the signal is sent by hand.
        emit visibilityChanged(true); // its button was pressed
        return;
    }
    choosePlace();
    show();
}

void ExtendedScreen::choosePlace()
{
    const QList<QScreen *> displays = QGuiApplication::screens();
    // The first display that isn't the class's; with a single display the search finds none, and
    // both windows share it.
    const auto other = std::find_if(displays.begin(), displays.end(),
        [this](const QScreen *display) { return display != m_classroom->screen(); });
    QScreen *display = other == displays.end() ? m_classroom->screen() : *other;
    if (display == m_display)
        return; // it stays where the user has put it
    m_display = display;
    setWindowState(Qt::WindowNoState); // first: it brings back the place from before
    if (display == m_classroom->screen()) {
        setGeometry(cornerBesideClass());
    } else {
        // Moved there first, since full screen fills the display on which the window lies.
        setGeometry(display->geometry());
        setWindowState(Qt::WindowFullScreen);
    }
}

// On a display, above the tools of a class that fills it.
QRect ExtendedScreen::roomOn(const QScreen *display) const
{
    constexpr int Tools = 64;
    const bool isFilled = display == m_classroom->screen()
        && (m_classroom->windowState() & (Qt::WindowMaximized | Qt::WindowFullScreen));
    // With a classroom 1000 high whose content takes 900, 50 lie below it, and the room ends 64 +
    // 50 = 114 above the bottom.
    const int belowClass // which keeps its proportions, in the middle
        = (m_classroom->height() - ClassroomWindow::sizeWithin(m_classroom->size()).height()) / 2;
    return display->availableGeometry().adjusted(0, 0, 0, isFilled ? -Tools - belowClass : 0);
}

// Where it covers little of the classes that are open on this display: theirs is the upper edge.
QRect ExtendedScreen::cornerBesideClass() const
{
    constexpr int TitleBar = 32; // the desktop puts it above, and moves the window down
    constexpr int Gap = 8;
    const QRect room = roomOn(m_classroom->screen());
    const QRect classroom = m_classroom->geometry();
    const QPoint middle = classroom.center();
    const bool onTheRight = middle.x() < room.center().x();
    // On a display 1920 wide, a class at the left edge that ends at 1099 leaves 1919 - 1099 - 8 =
    // 812, which gives a window of 812 x 507. If less than 640 is left, it overlaps the class a
    // little.
    const int width = onTheRight ? qBound(640, room.right() - classroom.right() - Gap, 960) : 480;
    QRect place(QPoint(), QSize(width, width * 5 / 8).expandedTo(minimumSizeHint()));
    place.moveBottom(room.bottom() - TitleBar);
    // A class in the left half gets the window at the right edge. For one in the right half it
    // goes to the left edge, unless the class lies in the lower half and takes at most half the
    // width: then it starts 480 + 8 = 488 further in.
    if (onTheRight)
        place.moveRight(room.right());
    else if (middle.y() < room.center().y() || classroom.width() > room.width() / 2)
        place.moveLeft(room.left());
    else // beside that of the student above
        place.moveLeft(room.left() + width + Gap);
    return place;
}

void ExtendedScreen::leaveClass()
{
    ClientExpansionMgr::instance()->clear();
    // Set without setConnected, as a window that is about to hide needn't be redrawn.
    m_isConnected = true; // the next class
    hide();
}

// While disconnected, the empty label stands in for the page. Tabs and pages are kept, so the same
// page is back with the connection.
void ExtendedScreen::setConnected(bool isConnected)
{
    m_isConnected = isConnected;
    showCurrent();
}

// No desktop tells whether it is covered, but each press brings the window that it goes to to the front.
bool ExtendedScreen::isOutOfSight() const
{
    // The first event after this window was in front may be chance and still counts as in sight;
    // from the second on it is taken to be covered, provided the two frames overlap.
    return isMinimized() || (m_classPresses > 1 && frameGeometry().intersects(m_classroom->frameGeometry()));
}

// Watches the class's native window, where presses arrive whichever widget they are meant for. It
// just counts and passes the events on.
bool ExtendedScreen::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::Resize) // by its frame
        ++m_classPresses;
    return QWidget::eventFilter(watched, event);
}

void ExtendedScreen::changeEvent(QEvent *event)
{
    QWidget::changeEvent(event);
    // Being active, this window is in front again, and the count starts over.
    if (event->type() == QEvent::ActivationChange && isActiveWindow())
        m_classPresses = 0;
}

void ExtendedScreen::closeEvent(QCloseEvent *event)
{
    QWidget::closeEvent(event);
    // Closing merely hides the window, and its pages stay open. The user is told so if one of them
    // isn't merely followed.
    if (std::any_of(m_pages.begin(), m_pages.end(), [](const Page &page) { return page.kind != Followed; }))
        emit notice(qtTrId("ID_Desktop_StillExtended"));
}

// A page may need more room than there was. What the desktop tells of sizes comes late: moving the window
// then would bring a former size back.
void ExtendedScreen::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    if (!event->spontaneous() && !isFullScreen())
        moveIntoView();
}

void ExtendedScreen::moveIntoView()
{
    const QRect room = roomOn(screen());
    const QRect place = frameGeometry();
    // In a room from 0 to 1919, a window 960 wide at 1200 moves to 1920 - 960 = 960. One that is
    // wider than the room starts at its left edge, because the outer qMax wins; the same holds for
    // the top.
    const QPoint corner(qMax(room.left(), qMin(place.left(), room.right() + 1 - place.width())),
        qMax(room.top(), qMin(place.top(), room.bottom() + 1 - place.height())));
    if (corner != place.topLeft())
        move(corner);
}

void ExtendedScreen::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    // Each show installs it again, but Qt keeps a filter once per object, so presses aren't
    // counted twice.
    m_classroom->windowHandle()->installEventFilter(this);
    ClientExpansionMgr::instance()->restoreLostWindows();
    emit visibilityChanged(true);
}

void ExtendedScreen::hideEvent(QHideEvent *event)
{
    QWidget::hideEvent(event);
    emit visibilityChanged(false);
}

void ExtendedScreen::addPage(QWidget *window, Kind kind, const QString &fileName)
{
    const QString fileId = window->objectName();
    // A file that is opened again replaces its page instead of getting a second tab.
    removePage(fileId);
    const Page *shown = currentPage();
    const auto zIndex = [](const QWidget *page) { return page->property("zIndex").toUInt(); };
    // Worked out before the insertion below, as shown points into m_pages. If the page on show has
    // zIndex 7 and the new one 5, the new one gets a tab but stays behind; a window without the
    // property counts as 0.
    const bool isOnTop = !shown || !shown->window || zIndex(window) >= zIndex(shown->window);

    Page page;
    page.window = window;
    page.kind = kind;
    m_pages.insert(fileId, page);
    // Followed files aren't entered here: ClientExpansionMgr reports when those close.
    if (kind != Followed)
        ExtendedScreenMgr::instance().addOpenedExtend(fileId);

    m_stack->addWidget(window);
    const int tab = m_tabs->addTab(plainCaption(fileName));
    m_tabs->setTabData(tab, fileId);
    m_tabs->setTabToolTip(tab, plainToolTip(fileName));
    if (isOnTop)
        m_tabs->setCurrentIndex(tab);
    // Needed even after the change of tab: the first tab becomes current within addTab, before it
    // has its data, and showCurrent finds no page for it then.
    showCurrent();
    emit windowAdded();
}

void ExtendedScreen::removePage(const QString &fileId)
{
    // Unknown ids are ignored, which lets addPage call this for files that are new.
    const auto page = m_pages.find(fileId);
    if (page == m_pages.end())
        return;

    // The window may be gone before its page. Otherwise it is taken out of the stack but not
    // deleted.
    if (page->window) {
        page->window->hide();
        m_stack->removeWidget(page->window);
    }
    // Erased before its tab: removing that can make another tab current and run showCurrent, which
    // must not find this page any more.
    m_pages.erase(page);
    // Backwards, since each removal moves the later tabs down by one.
    for (int tab = m_tabs->count() - 1; tab >= 0; --tab) {
        if (m_tabs->tabData(tab) == fileId)
            m_tabs->removeTab(tab);
    }
    showCurrent();
    if (m_pages.isEmpty())
        hide();
}

void ExtendedScreen::activate(QWidget *window)
{
    // The tab is chosen for followed windows too; only the opening below is left out for them.
    for (int tab = 0; tab < m_tabs->count(); ++tab) {
        if (m_tabs->tabData(tab) == window->objectName())
            m_tabs->setCurrentIndex(tab);
    }
    if (m_pages.value(window->objectName()).kind == Followed)
        return; // who has put the screen away isn't disturbed
    open();
}

void ExtendedScreen::showCurrent()
{
    const Page *page = m_isConnected ? currentPage() : nullptr;
    m_tabs->setVisible(page);
    // A followed page has no controls here: what it shows is led by others.
    m_controls->setVisible(page && page->kind != Followed);
    // A page whose window is gone keeps its tab, with the empty label below it.
    if (!page || !page->window) {
        m_stack->setCurrentWidget(m_empty);
        return;
    }

    m_stack->setCurrentWidget(page->window);
    page->window->show();
    // Tells the manager which window is now in front.
    m_manager->setCurrentSharingWidgets(page->window);

    m_fitWidth->setVisible(page->kind == Document);
    m_fitPage->setVisible(page->kind == Document);
    // Free reading is the opposite of following, so a window without the property shows the button
    // pressed.
    m_freeRead->setChecked(!page->window->property("followed").toBool());
}

// Without tabs the index is -1, the tab's data is empty and no page matches, which gives null. The
// pointer leads into m_pages, so it isn't to be kept across a change there.
ExtendedScreen::Page *ExtendedScreen::currentPage()
{
    const auto page = m_pages.find(m_tabs->tabData(m_tabs->currentIndex()).toString());
    return page == m_pages.end() ? nullptr : &*page;
}

void ExtendedScreen::fitPage()
{
    // Connected just for this press: a refusal that comes while the signal below is being handled
    // shows the message, and one caused elsewhere doesn't.
    const auto refused = connect(ImSignalObject::instance(), &ImSignalObject::signalNotSupportFitPage, this,
        [this] { SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_PdfPageSizeSame"), NoticeMs, m_stack); });
    emit m_manager->extendPdfFitPage(currentPage()->window);
    disconnect(refused);
}

void ExtendedScreen::setFreeRead(bool freeRead)
{
    // Followed pages hide the button, so what reaches the last branch is a sheet.
    const Page *page = currentPage();
    if (page->kind == Slides)
        emit m_manager->extendPptFreeRead(page->window, freeRead);
    else if (page->kind == Document)
        emit m_manager->extendPdfFreeRead(page->window, freeRead);
    else
        emit m_manager->extendExcelFreeRead(page->window, freeRead);
}
