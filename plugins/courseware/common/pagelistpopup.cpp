#include "pagelistpopup.h"

#include "covers.h"

#include <KvoTouchSupport/kvotouch.h>
#include <KvoUtils/skizzepentracker.h>
#include <KvoWidgets/kvocoursewarepagelistview.h>
#include <LessonRoom/decoration.h>
#include <LinkEngine/commandusersettings.h>
#include <LinkEngine/model.h>

#include <QEvent>
#include <QWindow>

namespace {

constexpr int ListLeftOfIndicator = 10;

} // namespace

PageListPopup::PageListPopup(QWidget *indicator, const CurrentPage &currentPage, QWidget *window)
    : QObject(window)
    , m_indicator(indicator)
    , m_list(new KvoCoursewarePageListView(window))
    , m_currentPage(currentPage)
{
    m_list->setObjectName(QStringLiteral("pageList"));
    window->installEventFilter(this);
    connect(
        m_list, &KvoCoursewarePageListView::signalPageIndexClicked, this, [this](const QModelIndex &index) {
            const int page = index.data().toInt();
            if (page == m_currentPage())
                return;
            hide();
            emit pageChosen(page);
        });
    connect(KvoTouch::instance(), &KvoTouch::turnedAway, this,
        [this](QWindow *, const QPoint &globalPos) { hideUnlessPressed(globalPos); });
    using Tracker = SkizzePenTracker;
    const auto hideOn
        = [this](auto... turns) { (connect(Tracker::instance(), turns, m_list, &QWidget::hide), ...); };
    hideOn(&Tracker::coursewarePageUpClicked, &Tracker::coursewarePageUpDblClicked,
        &Tracker::coursewarePageDownClicked, &Tracker::coursewarePageDownDblClicked,
        &Tracker::coursewareTurnToPrevPage, &Tracker::coursewareTurnToNextPage,
        &Tracker::coursewareTurnToPrevStep, &Tracker::coursewareTurnToNextStep);
    const auto model = Model::getInstance();
    if (model && model->getCommandUserSettings())
        connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged, m_list,
            &QWidget::hide);
}

void PageListPopup::setPageCount(int count)
{
    m_list->initPages(count);
}

void PageListPopup::toggle()
{
    if (m_list->isVisible()) {
        hide();
        return;
    }
    m_list->setCurrentPage(m_currentPage() - 1);
    m_list->setWidgetWidth(m_indicator->width());
    const int gap = Decoration::isElectronicMode() ? -10 : 1;
    m_list->move(m_indicator->mapToGlobal(QPoint(-ListLeftOfIndicator, gap - m_list->height())));
    m_list->show();
}

void PageListPopup::hide()
{
    m_list->hide();
}

void PageListPopup::hideUnlessPressed(const QPoint &globalPos)
{
    if (!covers(m_list, globalPos) && !covers(m_indicator, globalPos))
        hide();
}

bool PageListPopup::eventFilter(QObject *watched, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::Move || type == QEvent::Resize || type == QEvent::Hide)
        hide();
    return QObject::eventFilter(watched, event);
}
