/*
 * Runs the tabs of the full-screen view: their icons and titles, the size of the bar, and what a
 * click, a key or the close button does. A tab click by a member with authority raises the
 * window's z-index and sends its status, so the choice travels by the stacking order and not by
 * the tab index alone. The bar is measured again on each resize, and the windows are told how much
 * room it takes.
 */
#include "common/classtrack.h"
#include "coursewareContainer/coursewareicons.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"
#include "windowpopup.h"

#include <KvoWidgets/balloontipinroom.h>

#include <QEvent>
#include <QFileInfo>
#include <QKeyEvent>
#include <QPainter>
#include <QSvgRenderer>
#include <QTabBar>

namespace {

constexpr int TitleWidth = 95;
// Counted in UTF-8 bytes, while ShortTitleLength counts UTF-16 units.
constexpr int LongTitleBytes = 11;
constexpr int ShortTitleLength = 8;
constexpr int BarMargin = 76; // that the tab bar leaves free above and below itself

QIcon iconForTab(const QString &svgPath, double deviceRatio)
{
    // At a ratio of 2 this paints 34 by 40 pixels, which the turn makes 40 by 34. The ratio is set
    // on the pixmaps only at the end, so the painting works in plain pixels.
    QPixmap upright(QSize(17, 20) * deviceRatio);
    upright.fill(Qt::transparent);
    QPainter iconPainter(&upright);
    QSvgRenderer(svgPath).render(&iconPainter);
    // The painter has to let go of the pixmap before it is read and turned.
    iconPainter.end();

    // The tabs stand on the left: Qt turns them, and the icon with them.
    QPixmap full = upright.transformed(QTransform().rotate(90), Qt::SmoothTransformation);
    QPixmap dimmed = full;
    QPainter painter(&dimmed);
    // DestinationIn keeps the icon's own colours and scales their opacity by the fill's alpha, 125
    // of 255, so about half remains.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.fillRect(dimmed.rect(), QColor(0, 0, 0, 125));
    painter.end();
    full.setDevicePixelRatio(deviceRatio);
    dimmed.setDevicePixelRatio(deviceRatio);

    QIcon icon;
    for (const auto state : {QIcon::On, QIcon::Off}) {
        icon.addPixmap(full, QIcon::Selected, state);
        icon.addPixmap(full, QIcon::Active, state);
        icon.addPixmap(dimmed, QIcon::Disabled, state);
    }
    // For the normal mode the state decides: On is the selected tab, Off one that isn't.
    icon.addPixmap(full, QIcon::Normal, QIcon::On);
    icon.addPixmap(dimmed, QIcon::Normal, QIcon::Off);
    return icon;
}

} // namespace

// --- The bar

void SharingWidgetMgr::updateTabBar()
{
    if (!m_fullScreen || m_electronicMode)
        return;

    const int wanted = tabBar()->sizeHint().height();
    // In a height of 600 the bar may take 524. A bar that wants 300 gets 300 and is centred; one
    // that wants 700 is cut to 524 and starts at 26px.
    const int available = height() - BarMargin;
    qInfo() << "=======size" << wanted;
    const QString barRule = wanted <= available
        ? QStringLiteral("QTabWidget::tab-bar { alignment: center; subcontrol-position: center; }")
        : QStringLiteral("QTabWidget::tab-bar { alignment: center; top: 26px;}");
    // When the manager is lower than the margin, available is negative and the bound makes the
    // height 0.
    tabBar()->setFixedHeight(qBound(0, available, wanted));

    const QString sheet = m_tabStyleSheet
        + QStringLiteral(" QTabWidget::pane { left: %1px; }\n ").arg(count() > 1 ? -36 : 0) + barRule;
    // Setting a style sheet restyles the whole widget, and this runs on each resize, so an
    // unchanged sheet is not set again.
    if (sheet != styleSheet())
        setStyleSheet(sheet);
}

void SharingWidgetMgr::showHideTabbar()
{
    if (!m_fullScreen)
        return;
    if (m_electronicMode) {
        tabBar()->hide();
        setStyleSheet(m_tabStyleSheet);
        return;
    }
    updateTabBar();
    tabBar()->setVisible(count() > 1);
    // Comes after setVisible, because tabsWidth is 0 while the bar is hidden.
    for (SharingWidget *window : m_windows.windows())
        window->leaveRoomForTabs(tabsWidth());
}

void SharingWidgetMgr::setTabPosWhenShownMaximized()
{
    setGeometry(m_classroomRect);
}

int SharingWidgetMgr::tabsWidth() const
{
    // isVisibleTo asks whether the bar would show if the manager did, so the width is right even
    // before the manager itself is on screen.
    return tabBar()->isVisibleTo(this) ? tabBar()->sizeHint().width() : 0;
}

bool SharingWidgetMgr::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == tabBar() && event->type() == QEvent::Wheel)
        return true; // else it would switch between the windows
    return IPptMgr::eventFilter(watched, event);
}

// The base class switches between tabs with Ctrl+Tab, for this member only: the class has to follow.
void SharingWidgetMgr::keyPressEvent(QKeyEvent *event)
{
    if (!m_authority) {
        // An ignored key event goes on to the parent widget.
        event->ignore();
        return;
    }
    const int before = currentIndex();
    IPptMgr::keyPressEvent(event);
    // Sent only if the base class really moved to another tab; other keys leave the index as it
    // was.
    if (currentIndex() != before)
        emit tabBarClicked(currentIndex());
}

void SharingWidgetMgr::resizeEvent(QResizeEvent *event)
{
    IPptMgr::resizeEvent(event);
    updatePopupWidget();
    updateTabBar();
}

// --- One tab

void SharingWidgetMgr::addWindowTab(SharingWidget *window)
{
    // A window has one tab at most, so adding it twice changes nothing.
    if (indexOf(window) >= 0)
        return;
    const int index = addTab(window, getTabShowName(window->filename()));
    setTabImage(index, getWidgetTypeIconPath(window->getWidgetType(), window->filename(), window->fileId()));
}

QString SharingWidgetMgr::getTabShowName(const QString &name) const
{
    return tabBar()->fontMetrics().elidedText(name, Qt::ElideRight, TitleWidth);
}

void SharingWidgetMgr::setTabImage(int index, const QString &svgPath)
{
    setTabIcon(index, iconForTab(svgPath, devicePixelRatioF()));
}

void SharingWidgetMgr::updateTabWidgetText(SharingWidget *window)
{
    const int index = indexOf(window);
    if (index < 0)
        return;

    // "lesson plan.pdf" loses its suffix, and the 11 bytes left are enough to cut it to "lesson
    // p...". A shorter base name stays whole.
    QString title = QFileInfo(window->filename()).completeBaseName();
    if (title.toUtf8().size() >= LongTitleBytes)
        title = title.left(ShortTitleLength) + QStringLiteral("...");
    setTabText(index, title);
}

// --- Choosing and closing

void SharingWidgetMgr::setCurrentTabWidget(const QString &widgetId)
{
    if (SharingWidget *window = getSharingWidget(widgetId))
        setCurrentPage(window);
}

void SharingWidgetMgr::on_SharingWidgetMgr_tabBarClicked(int index)
{
    // An index without a page gives null here, and the check below drops it.
    auto *window = qobject_cast<SharingWidget *>(widget(index));
    if (!m_authority || !window || window->fileId().isEmpty())
        return;

    // The press may still move the tab bar on to another tab.
    QTimer::singleShot(10, this, [this, index] {
        // If tab 2 was pressed but 3 is current after the wait, the click is handled again for 3,
        // whose own check then finds no difference and ends the chain.
        if (currentIndex() == index)
            return;
        qInfo() << "current index not euqal index" << currentIndex() << index;
        on_SharingWidgetMgr_tabBarClicked(currentIndex());
    });

    if (!isTopmost(window)) {
        // The new number has to be set before sendStatus, which is to report it.
        changeZIndexOfWidget(window, getMaxZIndex() + 1);
        window->sendStatus();
        window->setCurrentIndex();
    }
    trackTabSwitch(count());
}

void SharingWidgetMgr::on_SharingWidgetMgr_tabCloseRequested(int index)
{
    if (m_authority)
        onCloseWidget(qobject_cast<SharingWidget *>(widget(index)), true);
}

void SharingWidgetMgr::trackTabSwitch(int count)
{
    trackInClass(QStringLiteral("TabSwitchingBtnClick"), {{QStringLiteral("win_num"), count}});
}

// --- The list of tabs, and tips

QWidget *SharingWidgetMgr::getPopupWidget() const
{
    return m_popupWidget.get();
}

void SharingWidgetMgr::updatePopupWidget()
{
    QStringList names;
    for (int i = 0; i < count(); ++i) {
        if (const auto *window = qobject_cast<SharingWidget *>(widget(i)))
            names.append(window->filename());
    }
    m_popupWidget->setNames(names, currentIndex());
}

void SharingWidgetMgr::showTips(const QString &text, QWidget *parent)
{
    // Without a parent of its own, the tip goes on the manager's parent and not on the manager.
    auto *tip = new BalloonTipInRoom(parent ? parent : parentWidget());
    tip->setFixedHeight(32);
    tip->setText(text, Qt::PlainText, false);
    tip->show();
    tip->raise();
}
