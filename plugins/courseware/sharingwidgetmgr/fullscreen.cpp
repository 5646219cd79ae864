/*
 * Switches the classroom's windows between tabs and floating, and keeps the bar of tabs in step
 * with them. The manager is itself the tab widget: setOn() stores the mode and then rebuilds the
 * pages from the shared stack of windows, while add() and remove() deal with a single one. Clicks
 * on tabs, Ctrl+Tab and the popup list all arrive as the manager's tabBarClicked signal, and
 * onTabClicked() brings the window to the front. The manager's methods at the end mostly pass on
 * to FullScreen; those that change the mode also send the new layout where asked to.
 */
#include "fullscreen.h"

#include "common/classtrack.h"
#include "dock.h"
#include "keptfocus.h"
#include "keyboard.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"
#include "tabstyle.h"
#include "ui_sharingwidgetmgr.h"
#include "windowpopup.h"

#include <KvoWidgets/plaincaption.h>
#include <KvoWidgets/plaintooltip.h>

#include <QKeyEvent>
#include <QPropertyAnimation>
#include <QTabBar>

namespace {

constexpr int TitleWidth = 95;
constexpr int LongTitleBytes = 11;
constexpr int ShortTitleLength = 8;
constexpr int BarMargin = 76; // that the tab bar leaves free above and below itself

} // namespace

FullScreen::FullScreen(SharingWidgetMgr *manager, const WindowStack &windows)
    : m_manager(manager)
    , m_windows(windows)
    , m_popupWidget(std::make_unique<WindowPopup>())
{
    Ui::SharingWidgetMgr().setupUi(m_manager);
    // Taken right after the form has set it. updateTabBar() appends its rules to this text and not
    // to the current sheet, which would grow with each change.
    m_baseStyleSheet = m_manager->styleSheet();

    QTabBar *bar = m_manager->tabBar();
    auto *style = new TabStyle;
    // QWidget::setStyle() doesn't take ownership, so the bar has to delete the style as its
    // parent.
    style->setParent(bar);
    bar->setStyle(style);
    bar->setFocusPolicy(Qt::NoFocus); // else its arrow keys would switch for this member only
    bar->installEventFilter(this);
    m_manager->installEventFilter(this);

    connect(m_manager, &QTabWidget::tabBarClicked, this, &FullScreen::onTabClicked);
    connect(m_manager, &QTabWidget::tabCloseRequested, this, &FullScreen::onTabCloseRequested);
    // A choice in the list goes out as the manager's own signal and so takes the same way as a
    // click on a tab.
    connect(m_popupWidget.get(), &WindowPopup::clicked, m_manager, &QTabWidget::tabBarClicked);
}

// Defined here because WindowPopup is incomplete in the header, where the unique_ptr couldn't
// delete it.
FullScreen::~FullScreen() = default;

void FullScreen::setOn(bool on)
{
    // Has to live to the end of the method: the pages change parents below, and a text being
    // written would lose the keys.
    const KeptFocus focus(m_manager->window());
    // Set before the pages are rebuilt, since showHideTabbar() and setCurrentPage() ask for the
    // mode.
    m_isOn = on;
    if (on)
        showAsTabs();
    else
        letFloat();
}

void FullScreen::showAsTabs()
{
    if (m_windows.isEmpty())
        return;

    m_manager->setTabPosWhenShownMaximized();
    for (SharingWidget *window : m_windows.windows()) {
        // A move or an animation that still ran would go on changing the geometry, which the tab
        // widget sets from now on.
        window->stopMoveStateForce();
        window->geometryAnimation()->stop();
        if (!window->getMinimum())
            addTab(window);
    }
    showHideTabbar();
    setMaxZIndexWidgetAsCurrent();
    emit m_manager->maximizeSharingWidget();
}

void FullScreen::letFloat()
{
    if (m_windows.isEmpty())
        return;

    // clear() takes the pages out without deleting them. Each window is then handed out again
    // through the signal, with its own height in the stack.
    m_manager->clear();
    for (SharingWidget *window : m_windows.windows()) {
        emit m_manager->showSharingWidget(window, window->zIndex());
        window->setMaximum(false);
        window->stopMoveStateForce();
        m_manager->moveSharingWidget(window, false);
        if (window->getMinimum())
            window->hide();
    }
    m_manager->refreshDisplay();
}

// --- One window

void FullScreen::addTab(SharingWidget *window)
{
    if (m_manager->indexOf(window) >= 0)
        return;
    window->setMaximum(true);
    const int index = m_manager->insertTab(placeOf(window), window, getTabShowName(window->filename()));
    m_manager->setTabToolTip(index, plainToolTip(window->filename()));
    setTabImage(index, window->getTypeIconPath());
}

// By name, and the same at all members, who don't get the windows in the same order.
int FullScreen::placeOf(const SharingWidget *window) const
{
    // Counts the tabs that sort before this window: by name without regard to case, then by id, so
    // that equal names have a fixed order too. Between "Algebra" and "Maps", "grammar" gets place
    // 1.
    const auto key = [](const SharingWidget *one) {
        return std::make_pair(one->filename().toCaseFolded(), one->fileId());
    };
    int place = 0;
    for (int i = 0; i < m_manager->count(); ++i) {
        const auto *other = qobject_cast<SharingWidget *>(m_manager->widget(i));
        if (other && other != window && key(other) < key(window))
            ++place;
    }
    return place;
}

void FullScreen::add(SharingWidget *window)
{
    addTab(window);
    // remove() hides the manager along with its last tab, so the next window has to place and show
    // it again.
    if (!m_manager->isVisible()) {
        m_manager->setTabPosWhenShownMaximized();
        m_manager->show();
        qInfo() << "show for count is not 0";
    }
    showHideTabbar();
    setMaxZIndexWidgetAsCurrent(); // others may lie above it
}

void FullScreen::remove(SharingWidget *window)
{
    // Takes the page out without deleting the window. One without a tab has the index -1, for
    // which nothing is removed.
    m_manager->removeTab(m_manager->indexOf(window));
    if (m_isOn && m_manager->count() == 0) {
        m_manager->hide();
        qInfo() << "hide for count is 0";
    }
    showHideTabbar();
    setMaxZIndexWidgetAsCurrent();
}

void FullScreen::setCurrentPage(SharingWidget *window)
{
    QWidget *shown = m_manager->currentWidget();
    if (shown && shown != window)
        Keyboard::takeFrom(shown); // else Qt gives them to the first control of the new page
    m_manager->setCurrentWidget(window);
    if (m_isOn)
        updatePopupWidget();
}

void FullScreen::setMaxZIndexWidgetAsCurrent()
{
    if (SharingWidget *top = m_windows.topmostShown()) // minimised ones have no tab
        setCurrentPage(top);
}

// --- The bar

void FullScreen::updateTabBar()
{
    if (!m_isOn || m_manager->isEClassroomMode())
        return;

    QTabBar *bar = m_manager->tabBar();
    const int wanted = bar->sizeHint().height();
    const int available = m_manager->height() - BarMargin;
    qInfo() << "=======size" << wanted;
    const QString barRule = wanted <= available
        ? QStringLiteral("QTabWidget::tab-bar { alignment: center; subcontrol-position: center; }")
        : QStringLiteral("QTabWidget::tab-bar { alignment: center; top: 26px;}");
    // The bar gets the height its tabs want, up to what is free. In a manager 600 high, 524 are
    // free: tabs of 300 are centred, tabs of 700 are cut to 524 and start at the fixed top. A
    // negative free height gives 0.
    bar->setFixedHeight(qBound(0, available, wanted));

    setStyleSheet(m_baseStyleSheet
        + QStringLiteral(" QTabWidget::pane { left: %1px; }\n ").arg(m_manager->count() > 1 ? -36 : 0)
        + barRule);
}

// A new one goes through all that the windows hold.
void FullScreen::setStyleSheet(const QString &sheet)
{
    // updateTabBar() runs at each resize of the manager and may arrive at the same text again,
    // which stops here.
    if (sheet != m_manager->styleSheet())
        m_manager->setStyleSheet(sheet);
}

void FullScreen::showHideTabbar()
{
    if (!m_isOn)
        return;
    if (m_manager->isEClassroomMode()) {
        m_manager->tabBar()->hide();
        setStyleSheet(m_baseStyleSheet);
        return;
    }
    updateTabBar();
    m_manager->tabBar()->setVisible(m_manager->count() > 1);
    // Only after the bar has been shown or hidden, since tabsWidth() asks for that. With a single
    // tab each window is told 0.
    for (SharingWidget *window : m_windows.windows())
        window->leaveRoomForTabs(tabsWidth());
}

int FullScreen::tabsWidth() const
{
    const QTabBar *bar = m_manager->tabBar();
    // isVisibleTo() answers as if the manager were shown, so the width is also right while the
    // manager itself is hidden.
    return bar->isVisibleTo(m_manager) ? bar->sizeHint().width() : 0;
}

void FullScreen::setTabImage(int index, const QString &svgPath)
{
    m_manager->setTabIcon(index, tabIcon(svgPath, m_manager->devicePixelRatioF()));
}

// Cuts the name by its width in the bar's font, whereas updateTabWidgetText() cuts by length.
QString FullScreen::getTabShowName(const QString &name) const
{
    return plainCaption(m_manager->tabBar()->fontMetrics().elidedText(name, Qt::ElideRight, TitleWidth));
}

void FullScreen::updateTabWidgetText(SharingWidget *window)
{
    const int index = m_manager->indexOf(window);
    if (index < 0)
        return;

    QString title = nameWithoutEnding(window->filename());
    // "Geometry 01" has 11 bytes and becomes "Geometry...", while "Geometry 1" has 10 and stays
    // whole.
    if (title.toUtf8().size() >= LongTitleBytes)
        title = title.left(ShortTitleLength) + QStringLiteral("...");
    m_manager->setTabText(index, plainCaption(title));
    m_manager->setTabToolTip(index, plainToolTip(window->filename()));
    // Comes after the text and the tooltip, because the move makes the index stale. placeOf()
    // leaves the window itself out of the count, so its result is the index after the move.
    m_manager->tabBar()->moveTab(index, placeOf(window));
    updatePopupWidget();
}

QWidget *FullScreen::getPopupWidget() const
{
    return m_popupWidget.get();
}

void FullScreen::updatePopupWidget()
{
    QStringList names;
    for (int i = 0; i < m_manager->count(); ++i) {
        if (const auto *window = qobject_cast<SharingWidget *>(m_manager->widget(i)))
            names.append(window->filename());
    }
    m_popupWidget->setNames(names, m_manager->currentIndex());
}

// --- Choosing and closing

bool FullScreen::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == m_manager->tabBar())
        return event->type() == QEvent::Wheel; // else it would switch between the windows
    if (event->type() == QEvent::Resize)
        updateTabBar();
    // A key press is held back only when switchTab() has used it. Whatever else reaches the
    // manager goes on as usual.
    return event->type() == QEvent::KeyPress && switchTab(*static_cast<QKeyEvent *>(event));
}

// In place of the tab widget, which would switch for this member only.
bool FullScreen::switchTab(const QKeyEvent &event)
{
    const bool isBack = event.key() == Qt::Key_Backtab;
    if (!(event.modifiers() & Qt::ControlModifier) || (event.key() != Qt::Key_Tab && !isBack))
        return false;
    const int count = m_manager->count();
    // Going back adds count - 1, so the sum is never negative: from the first of 3 tabs, (0 + 2) %
    // 3 gives 2, the last. With fewer than two tabs the keys are used up without effect.
    if (count > 1)
        emit m_manager->tabBarClicked((m_manager->currentIndex() + (isBack ? count - 1 : 1)) % count);
    return true;
}

void FullScreen::onTabClicked(int index)
{
    // Qt also emits the signal with -1 for a click beside the tabs. No widget has that index, so
    // nothing happens.
    auto *window = qobject_cast<SharingWidget *>(m_manager->widget(index));
    if (!m_manager->mayOperate() || !window || window->fileId().isEmpty())
        return;

    // A window that is on top already isn't raised or sent again, but is still shown below.
    if (!m_windows.isTopmost(window)) {
        m_manager->changeZIndexOfWidget(window, m_manager->frontZIndex(window));
        window->sendStatus();
        window->setCurrentIndex();
    }
    m_manager->showHere(window);
    trackInClass(QStringLiteral("TabSwitchingBtnClick"), {{QStringLiteral("win_num"), m_manager->count()}});
}

void FullScreen::onTabCloseRequested(int index)
{
    if (auto *window = qobject_cast<SharingWidget *>(m_manager->widget(index)))
        window->onCloseTriggered();
}

// --- For the class and the client

bool SharingWidgetMgr::getFullScreen() const
{
    return m_fullScreen->isOn();
}

void SharingWidgetMgr::setAllFullScreen(bool fullScreen)
{
    // Looked up before the kept window is raised, which would change the answer. showHere()
    // returns to this one at the end.
    SharingWidget *front = m_windows.topmostShown();
    SharingWidget *kept = m_windows.topmost(
        [](const SharingWidget *window) { return !window->getMinimum() && window->isKeptForEach(); });
    if (fullScreen && !getFullScreen() && kept && kept != front) { // see frontZIndex()
        changeZIndexOfWidget(kept, getMaxZIndex() + 1);
        kept->sendStatus();
    }
    setFullScreen(fullScreen, true);
    if (!fullScreen)
        return;
    if (front)
        showHere(front);
    emit maximizeSharingWidget();
}

// Without send nothing goes out here: replace() uses that to bring back a mode that ended with the
// window it closed. The dock's button and the signal follow in both cases.
void SharingWidgetMgr::setFullScreen(bool fullScreen, bool send)
{
    m_fullScreen->setOn(fullScreen);
    if (send) {
        sendWidgetsGlobalInfo();
        // These keep more than their area in step with the layout.
        for (SharingWidget *window : m_windows.windows()) {
            const auto type = window->getWidgetType();
            if (type == SharingWidget::ImageShare || type == SharingWidget::HomeworkImageEditor)
                window->sendStatus();
        }
    }
    m_dock->adjustRestorButtonPosition();
    emit sigFullScreenChanged(fullScreen);
}

// Lays out the tabs without changing the stored mode, unlike setFullScreen().
void SharingWidgetMgr::onMaximizeWidget()
{
    m_fullScreen->showAsTabs();
}

void SharingWidgetMgr::onUnmaximizeWidget()
{
    m_fullScreen->letFloat();
}

// As high where the seats are hidden: else that member would show more than the others see.
void SharingWidgetMgr::setTabPosWhenShownMaximized()
{
    constexpr int SeatArea = 106; // reference units
    const bool hidesSeats = m_classroom && !seatAreaVisible();
    // Only the top edge moves, by the scaled height: at a scale of 1.5 that is 159 pixels.
    setGeometry(m_classroomRect.adjusted(0, hidesSeats ? qRound(SeatArea * scaleRatio()) : 0, 0, 0));
}

void SharingWidgetMgr::updateTabWidgetText(SharingWidget *window)
{
    m_fullScreen->updateTabWidgetText(window);
}

QWidget *SharingWidgetMgr::getPopupWidget() const
{
    return m_fullScreen->getPopupWidget();
}

void SharingWidgetMgr::updateTabBar()
{
    m_fullScreen->updateTabBar();
}

void SharingWidgetMgr::showHideTabbar()
{
    m_fullScreen->showHideTabbar();
}

void SharingWidgetMgr::setTabImage(int index, const QString &svgPath)
{
    m_fullScreen->setTabImage(index, svgPath);
}

QString SharingWidgetMgr::getTabShowName(const QString &name) const
{
    return m_fullScreen->getTabShowName(name);
}
