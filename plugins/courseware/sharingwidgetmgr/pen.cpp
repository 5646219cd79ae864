/*
 * Connects the presenter pen and presses on the screen with the sharing windows. The tracker's
 * signals name a widget; small adapters turn it into a SharingWidget and pass the call on, to
 * PageTurns where pages are counted. Presses take another path: for a member who may not operate,
 * they change the order of windows on this screen alone. Videos over a slide are closed on the
 * way, before keys and single page clicks reach the slide, and the whole rests on the order in the
 * shared WindowStack, whose last window is the top-most.
 */
#include "pen.h"

#include "common/textid.h"
#include "common/windowids.h"
#include "coveredwindows.h"
#include "dock.h"
#include "pageturns.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <BrowserControl/qcefwebview.h>
#include <KvoPainter/boardtools.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoUtils/skizzepentracker.h>

#include <QAbstractButton>
#include <QApplication>
#include <QTabBar>
#include <QWindow>

#include <algorithm>

namespace {

// The two refusals differ: a window without a preview says so, and one that has it but may not be
// turned by this member reports the missing permission.
void showPreview(SharingWidget *window, bool show, bool &ok, QString &msg)
{
    const bool hasPreview = window->isSupportPreview();
    ok = hasPreview && window->mayTurnPages();
    if (ok)
        window->onShowPreview(show);
    else
        msg = trId(hasPreview ? "ID_VoiceAI_PermissionDenied" : "ID_VoiceAI_NoPreviewTip");
}

bool closesVideo(int key)
{
    return key == Qt::Key_Left || key == Qt::Key_Right || key == Qt::Key_PageUp || key == Qt::Key_PageDown;
}

// To a member who only watches: a button, as for the sound, or a document that each reads alone.
bool isOfUse(const QWidget *place, const QList<SharingWidget *> &windows)
{
    // A window counts as read alone if this member may turn its pages, and the press must have
    // landed inside it. A disabled place is of no use, even if it is a button.
    const auto isReadAlone
        = [place](SharingWidget *window) { return window->mayTurnPages() && window->isAncestorOf(place); };
    return place->isEnabled()
        && (qobject_cast<const QAbstractButton *>(place)
            || std::any_of(windows.begin(), windows.end(), isReadAlone));
}

} // namespace

Pen::Pen(SharingWidgetMgr *manager, const WindowStack &windows, Dock *dock)
    : m_manager(manager)
    , m_windows(windows)
    , m_dock(dock)
{
    initSkizzePen();
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this,
        [this](QWindow *, const QPoint &place) { onPressed(place); });
}

void Pen::initSkizzePen()
{
    using Tracker = SkizzePenTracker;
    Tracker *tracker = Tracker::instance();

    // Hands a signal of the tracker on to the window that it names.
    const auto forward = [this, tracker](auto signal, auto act) {
        // The values go on by reference, so a handler can fill in the ok and msg of the signal for
        // whoever sent it. A widget that isn't a SharingWidget is skipped.
        connect(tracker, signal, this, [act](QWidget *widget, auto &&...values) {
            if (auto *window = qobject_cast<SharingWidget *>(widget))
                act(window, values...);
        });
    };
    // The same; a video that hangs over its slide has to go first.
    const auto page = [this, tracker](auto signal, const char *record, auto act) {
        connect(tracker, signal, this, [this, record, act](QWidget *widget, auto &&...values) {
            // Closing the videos may destroy the very window that was named, so it is held by a
            // QPointer and tested again before the action. If the widget is no SharingWidget, the
            // videos still close but nothing turns.
            const QPointer<SharingWidget> window = qobject_cast<SharingWidget *>(widget);
            // A window on the extended screen is turned without touching the videos.
            if (!window || !window->isExpansionScreen())
                closeSlideVideos();
            qInfo() << record;
            if (window)
                act(window.data(), values...);
        });
    };
    // The single and double clicks call the window directly, so the permission is checked here.
    // The counted turns further down leave that to PageTurns, which also gives a reason.
    const auto ifAllowed = [](auto turn) {
        return [turn](SharingWidget *window) {
            if (window->mayTurnPages())
                turn(window);
        };
    };

    forward(&Tracker::coursewarePressed, [](SharingWidget *window) { window->onActivateWidget(); });
    forward(&Tracker::waitsForPress,
        [](SharingWidget *window) { window->showTip(trId("ID_SharingWidget_PressToType")); });
    forward(&Tracker::writesBehind, [](SharingWidget *window, QWidget *covered) {
        if (const auto *text = qobject_cast<SharingWidget *>(covered))
            window->showTip(trId("ID_SharingWidget_WritesBehind").arg(text->filename()));
    });
    forward(&Tracker::waitsForTool, [](SharingWidget *window) {
        int pages = 0;
        if (window->isSupportPageOperation(pages) && BoardTools::instance()->isUsable())
            window->showTip(trId("ID_SharingWidget_TakeTextTool"));
    });
    forward(&Tracker::penActivedOn, [](SharingWidget *window) { window->setAsActiveWidget(true); });
    forward(&Tracker::penDeactivedOn, [](SharingWidget *window) { window->setAsActiveWidget(false); });
    BoardTools *tools = BoardTools::instance();
    connect(tracker, &Tracker::penActivedOn, this, [tools](QWidget *window) { tools->setFront(window); });
    // The pen may leave one window for another. The front is cleared only when it is on no
    // courseware at all, so that the tools keep the window to which it has moved.
    connect(tracker, &Tracker::penDeactivedOn, this, [tools, tracker] {
        if (!tracker->isActiveOnCourseware())
            tools->setFront(nullptr);
    });
    connect(tracker, &Tracker::turnedTo, this, [tools](QWidget *window) { tools->workOn(window); });
    forward(&Tracker::coursewareWatchedKeyReleased,
        [](SharingWidget *window, QKeyEvent *event) { window->onWatchedKeysReleased(event); });
    connect(tracker, &Tracker::coursewareWatchedKeyPressed, this, &Pen::onKeyPressed);
    connect(tracker, &Tracker::videowidgetKeyPressed, this, [this](QKeyEvent *event) {
        qInfo() << "777777: SkizzePenTracker::videowidgetKeyPressed" << event;
        if (closesVideo(event->key()))
            closeSlideVideos();
    });

    page(&Tracker::coursewarePageUpClicked, "777777: SkizzePenTracker::coursewarePageUpClicked",
        ifAllowed(std::mem_fn(&SharingWidget::onPenPageUpButtonClicked)));
    page(&Tracker::coursewarePageDownClicked, "777777: SkizzePenTracker::coursewarePageDownClicked",
        ifAllowed(std::mem_fn(&SharingWidget::onPenPageDownButtonClicked)));
    forward(&Tracker::coursewarePageUpDblClicked,
        ifAllowed(std::mem_fn(&SharingWidget::onPenPageUpButtonDblClicked)));
    forward(&Tracker::coursewarePageDownDblClicked,
        ifAllowed(std::mem_fn(&SharingWidget::onPenPageDownButtonDblClicked)));
    connect(tracker, &Tracker::minRestoreToggled, this, &Pen::toggleAll);
    connect(tracker, &Tracker::nextCoursewareRequest, this, &Pen::activateNextWindow);

    forward(&Tracker::coursewareTurnToNextPage, [](SharingWidget *window, int count, bool &ok, QString &msg) {
        ok = PageTurns::turn(window, count, msg);
    });
    // Going back is a turn by a negative count: 2 pages to the previous become -2.
    forward(&Tracker::coursewareTurnToPrevPage, [](SharingWidget *window, int count, bool &ok, QString &msg) {
        ok = PageTurns::turn(window, -count, msg);
    });
    forward(&Tracker::coursewareTurnToNextStep,
        [](SharingWidget *window, bool &ok, QString &msg) { ok = PageTurns::turnStep(window, true, msg); });
    forward(&Tracker::coursewareTurnToPrevStep,
        [](SharingWidget *window, bool &ok, QString &msg) { ok = PageTurns::turnStep(window, false, msg); });
    forward(&Tracker::coursewareTurnToPage, [](SharingWidget *window, int page, bool &ok, QString &msg) {
        ok = PageTurns::turnTo(window, page, msg);
    });
    forward(&Tracker::coursewarePreview, showPreview);
}

void Pen::onKeyPressed(QWidget *widget, QKeyEvent *event)
{
    auto *window = qobject_cast<SharingWidget *>(widget);
    if (window && window->fileId().startsWith(WindowIds::SlideVideo)) { // which other keys don't close
        // The signal comes back to the handler connected in initSkizzePen, which closes the video
        // on the arrow and page keys. The key isn't passed to the video's window.
        emit SkizzePenTracker::instance()->videowidgetKeyPressed(event);
        return;
    }
    // The videos go before the key is handed on, so the slide beneath is clear when it reacts.
    if (!window || !window->isExpansionScreen())
        closeSlideVideos();
    qInfo() << "777777: SkizzePenTracker::coursewareWatchedKeyPressed";
    if (window)
        window->onWatchedKeysPressed(event);
}

// A member who only watches can't change the order of the class. But here the page in which that member
// works, as in an exam, comes to the front, until the next press elsewhere or a change of the order. If
// nothing of it shows, it comes by a press on what is of no use to that member.
void Pen::onPressed(const QPoint &place)
{
    const QWidget *pressed = QApplication::widgetAt(place);
    // Members who may operate change the order for the class by other means, and a press outside
    // this program's widgets has no target.
    if (!pressed || m_manager->mayOperate())
        return;
    if (m_manager->getFullScreen()) { // there by its tab
        const QTabBar *bar = m_manager->tabBar();
        // Off the tabs tabAt gives -1, for which there is no widget, and the press is ignored.
        // Otherwise the tab is shown here if its window is kept for each member or is the top-most
        // shown anyway.
        auto *window = qobject_cast<SharingWidget *>(
            pressed == bar ? m_manager->widget(bar->tabAt(bar->mapFromGlobal(place))) : nullptr);
        if (window && (window->isKeptForEach() || window == m_windows.topmostShown()))
            m_manager->showHere(window);
        return;
    }

    QVector<QWidget *> order;
    QWidget *atWork = nullptr;
    QWidget *covered = nullptr;
    const bool mayUncover
        = pressed->window() == m_manager->window() && !isOfUse(pressed, m_windows.windows());
    // The windows run from bottom to top, so of several covered ones the highest is left in the
    // variable at the end.
    for (SharingWidget *window : m_windows.windows()) {
        const auto *page = window->findChild<QCefWebView *>();
        // A disabled page isn't one in which the member can work, so a press on it doesn't bring
        // it forward.
        if (page && page->isEnabled() && page->isAncestorOf(pressed))
            atWork = window;
        else if (mayUncover && window->hasPageForEach() && CoveredWindows::liesBehind(window))
            covered = window;
        order.append(window);
    }
    // The page at work wins over a covered one. From A, B, C with A at work comes B, C, A. With
    // neither, the order goes out unchanged, which undoes what an earlier press had brought
    // forward.
    if (QWidget *front = atWork ? atWork : covered) {
        order.removeOne(front);
        order.append(front);
    }
    emit m_manager->reorderSharingWidget(order);
}

// Minimised windows are left out, so the tracker gets only those that can be seen. Call this again
// whenever the stack or a minimised state changes.
void Pen::updateToTracker()
{
    QList<QWidget *> shown;
    for (SharingWidget *window : m_windows.windows()) {
        if (!window->getMinimum())
            shown.append(window);
    }
    SkizzePenTracker::instance()->updateCoursewareWidget(shown);
}

void Pen::closeSlideVideos()
{
    if (!m_manager->mayOperate())
        return; // the class goes on watching it
    // Each round asks for the next video until there is none, so the close must take the window
    // off the stack, or the loop would not end.
    while (SharingWidget *video = m_windows.getPptVideoWidget()) {
        // The id is copied first and the window looked up again by it, because closeForClass may
        // already have removed it and the pointer would be stale.
        const QString fileId = video->fileId();
        video->closeForClass(SharingWidget::Decided);
        m_manager->onCloseWidget(m_windows.find(fileId), true); // also when this member may not close it
    }
}

void Pen::toggleAll()
{
    if (m_manager->mayOperate() && !m_windows.isEmpty())
        m_dock->toggleAllSharingWidgets();
}

void Pen::activateNextWindow()
{
    if (m_windows.allMinimised())
        return;

    QList<SharingWidget *> windows = m_windows.windows();
    SharingWidget *top = windows.takeLast();
    // If the pen isn't on courseware yet, the first request only activates the top window and
    // leaves the order alone.
    if (!SkizzePenTracker::instance()->isActiveOnCourseware()) {
        top->onActivateWidget();
    } else if (!m_manager->getFullScreen()) {
        // All others pass over the top-most, in their order: it ends at the bottom.
        for (SharingWidget *window : qAsConst(windows))
            window->onActivateWidget();
    } else if (m_manager->count() > 1) {
        // In full screen the tabs are walked backwards and wrap round: of 4 tabs, 2 leads to 1,
        // and 0 to 3. The tab is changed by sending the same signal as a click on it.
        const int current = m_manager->currentIndex();
        emit m_manager->tabBarClicked(current > 0 ? current - 1 : m_manager->count() - 1);
    }
}
