/*
 * Gives a shared spreadsheet its window in class and lets the authority decide who may use its
 * controls. The window factory learns how to build it before any window is asked for, with an
 * empty FileKey. The file itself arrives later through openExcel() of the base class.
 */
#include "excelshowwidget.h"

#include "excelform.h"
#include "excelwebview.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <QResizeEvent>
#include <QVBoxLayout>

namespace {

constexpr int WidthForLayoutButton = 500; // pixels

const bool registered = WindowFactory::add(SharingWidget::Excel,
    {"execl", WindowKind::Document | WindowKind::Paged, "excel"},
    [](const WindowFactory::Received &window) { return new ExcelShowWidget(FileKey(), window.parent()); });

} // namespace

ExcelShowWidget::ExcelShowWidget(const FileKey &key, QWidget *parent)
    : ExcelWindowBase(key, parent, new ExcelForm)
{
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(form(), 1);
    explainPen(webView(), "ID_SharingWidget_OnlyTyped");
    if (m_widgetMgr->isEClassroomMode()) {
        takeBarIntoFrame(form()->bottomBarLayout());
        connect(form(), &ExcelForm::signalSwitchLayout, this, [this] { mirrorFrameBar(); });
    }
}

void ExcelShowWidget::showOpened()
{
    m_widgetMgr->showWidgetOnCreate(this);
}

void ExcelShowWidget::setAuthority(bool authority)
{
    // Has to come before the base class handles the loss: endWriting() does nothing once the view
    // is disabled.
    if (!authority)
        webView()->endWriting();
    setPageEnabled(authority);
    form()->setLayoutButtonEnabled(authority);
    ExcelWindowBase::setAuthority(authority);
}

void ExcelShowWidget::resizeEvent(QResizeEvent *event)
{
    // Goes by the new width that the event brings: at 499 the button hides, at 500 it shows.
    form()->setLayoutButtonVisible(event->size().width() >= WidthForLayoutButton);
    ExcelWindowBase::resizeEvent(event);
}
