#include "pen.h"

#include "common/textid.h"
#include "dock.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoUtils/skizzepentracker.h>

namespace {

void turnPages(SharingWidget *window, int count, bool forward)
{
    for (int i = 0; i < count; ++i) {
        if (window->isSlideKind())
            forward ? window->onPenPageDownButtonDblClicked() : window->onPenPageUpButtonDblClicked();
        else
            forward ? window->onPenPageDownButtonClicked() : window->onPenPageUpButtonClicked();
    }
}

void turnToPage(SharingWidget *window, int page, bool &ok, QString &msg)
{
    int pageCount = 0;
    ok = window->isSupportPageOperation(pageCount);
    if (!ok)
        msg = trId("ID_VoiceAI_DoNotSupportTurnPage");
    else if (page > pageCount)
        msg = trId("ID_VoiceAI_MaxPageTip").arg(pageCount);
    else
        window->onTurnToPage((page < 0 ? pageCount : page) - 1);
}

void showPreview(SharingWidget *window, bool show, bool &ok, QString &msg)
{
    ok = window->isSupportPreview();
    if (ok)
        window->onShowPreview(show);
    else
        msg = trId("ID_VoiceAI_NoPreviewTip");
}

bool closesVideo(int key)
{
    return key == Qt::Key_Left || key == Qt::Key_Right || key == Qt::Key_PageUp || key == Qt::Key_PageDown;
}

} // namespace

Pen::Pen(SharingWidgetMgr *manager, const WindowStack &windows, Dock *dock)
    : m_manager(manager)
    , m_windows(windows)
    , m_dock(dock)
{
    initSkizzePen();
}

void Pen::initSkizzePen()
{
    using Tracker = SkizzePenTracker;
    Tracker *tracker = Tracker::instance();

    // Hands a signal of the tracker on to the window that it names.
    const auto forward = [this, tracker](auto signal, auto act) {
        connect(tracker, signal, this, [act](QWidget *widget, auto &&...values) {
            if (auto *window = qobject_cast<SharingWidget *>(widget))
                act(window, values...);
        });
    };
    // The same; a video that hangs over its slide has to go first.
    const auto page = [this, tracker](auto signal, const char *name, auto act) {
        connect(tracker, signal, this, [this, name, act](QWidget *widget, auto &&...values) {
            const QPointer<SharingWidget> window = qobject_cast<SharingWidget *>(widget);
            closeSlideVideos();
            qInfo() << "777777: " << name;
            if (window)
                act(window.data(), values...);
        });
    };

    forward(&Tracker::coursewarePressed, [](SharingWidget *window) { window->onActivateWidget(); });
    forward(&Tracker::penActivedOn, [](SharingWidget *window) { window->setAsActiveWidget(true); });
    forward(&Tracker::penDeactivedOn, [](SharingWidget *window) { window->setAsActiveWidget(false); });
    forward(&Tracker::coursewareWatchedKeyReleased,
        [](SharingWidget *window, QKeyEvent *event) { window->onWatchedKeysReleased(event); });
    page(&Tracker::coursewareWatchedKeyPressed, "SkizzePenTracker::coursewareWatchedKeyPressed",
        [](SharingWidget *window, QKeyEvent *event) { window->onWatchedKeysPressed(event); });
    connect(tracker, &Tracker::videowidgetKeyPressed, this, [this](QKeyEvent *event) {
        qInfo() << "777777: "
                << "SkizzePenTracker::videowidgetKeyPressed" << event;
        if (closesVideo(event->key()))
            closeSlideVideos();
    });

    page(&Tracker::coursewarePageUpClicked, "SkizzePenTracker::coursewarePageUpClicked",
        std::mem_fn(&SharingWidget::onPenPageUpButtonClicked));
    page(&Tracker::coursewarePageDownClicked, "SkizzePenTracker::coursewarePageDownClicked",
        std::mem_fn(&SharingWidget::onPenPageDownButtonClicked));
    forward(&Tracker::coursewarePageUpDblClicked, std::mem_fn(&SharingWidget::onPenPageUpButtonDblClicked));
    forward(
        &Tracker::coursewarePageDownDblClicked, std::mem_fn(&SharingWidget::onPenPageDownButtonDblClicked));
    connect(tracker, &Tracker::minRestoreToggled, this, &Pen::toggleAll);
    connect(tracker, &Tracker::nextCoursewareRequest, this, &Pen::activateNextWindow);

    forward(&Tracker::coursewareTurnToNextPage, [](SharingWidget *window, int count, bool &ok, QString &) {
        ok = true;
        turnPages(window, count, true);
    });
    forward(&Tracker::coursewareTurnToPrevPage, [](SharingWidget *window, int count, bool &ok, QString &) {
        ok = true;
        turnPages(window, count, false);
    });
    forward(&Tracker::coursewareTurnToNextStep, [](SharingWidget *window, bool &ok, QString &) {
        ok = true;
        if (window->isSlideKind())
            window->onPenPageDownButtonClicked();
    });
    forward(&Tracker::coursewareTurnToPrevStep, [](SharingWidget *window, bool &ok, QString &) {
        ok = true;
        if (window->isSlideKind())
            window->onPenPageUpButtonClicked();
    });
    forward(&Tracker::coursewareTurnToPage, turnToPage);
    forward(&Tracker::coursewarePreview, showPreview);
}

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
    while (SharingWidget *video = m_windows.getPptVideoWidget()) {
        const QString fileId = video->fileId();
        video->onCloseTriggered();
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
    if (!SkizzePenTracker::instance()->isActiveOnCourseware()) {
        top->onActivateWidget();
    } else if (!m_manager->getFullScreen()) {
        // All others pass over the top-most, in their order: it ends at the bottom.
        for (SharingWidget *window : qAsConst(windows))
            window->onActivateWidget();
    } else if (m_manager->count() > 1) {
        const int current = m_manager->currentIndex();
        emit m_manager->tabBarClicked(current > 0 ? current - 1 : m_manager->count() - 1);
    }
}
