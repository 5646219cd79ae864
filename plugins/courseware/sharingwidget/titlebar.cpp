/*
 * Builds and runs a window's two bars: the title bar, and the drag bar that takes its place in the
 * electronic classroom. The title bar's buttons are the centre of both, since the drag bar and the
 * right click press them, and so their enabled and checked states count for every way.
 * setClassroomMode switches the title bar, and adjustDragWidget puts the drag bar at the lower
 * edge of the visible content. The name also stands in a floating label, shown for a short time or
 * built into the drag bar. initDragWidget must run before the methods that put something into that
 * bar.
 */
#include "sharingwidget.h"

#include "common/kvowidgetshadowradiusmgr.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "sharingwidgettool.h"

#include <KvoBase/kvosettings.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/commoneventfilter.h>
#include <KvoUtils/kvocolor.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/plaintooltip.h>

#include <QGraphicsDropShadowEffect>
#include <QHBoxLayout>
#include <QMouseEvent>
#include <QToolButton>

namespace {

constexpr int TitleButtonSize = 24;
constexpr int LongestTitle = 300; // pixels, without the suffix
constexpr int DragBarHeight = 44;
constexpr int GapBesideTool = 10;
constexpr int MaximisedBarMargin = 32; // room for the list of windows
constexpr int TitleIndent = 12;
constexpr int FloatingTitleTime = 3000; // ms
const QString BarColor = QStringLiteral("#FF2F2F2F");

// A picture comes with one for the mouse over it and one for the disabled button.
QString pictureStyle(const QString &state, const QString &picture)
{
    // The state goes before the others: ":checked" with "widget_window" gives rules for :checked,
    // :checked:hover and :checked:disabled. An empty state gives the rules of the plain button.
    return QStringLiteral("QToolButton%1 {image: url(:/images/TitleBar/%2.svg);}"
                          "QToolButton%1:hover {image: url(:/images/TitleBar/%2_hover.svg);}"
                          "QToolButton%1:disabled {image: url(:/images/TitleBar/%2_disabled.svg);}")
        .arg(state, picture);
}

void initTitleButton(QToolButton *button, const QString &name, const QString &style)
{
    button->setAccessibleName(name);
    button->setStyleSheet(QStringLiteral("QToolButton {border: none; margin: 4px;}") + style);
    button->setFocusPolicy(Qt::ClickFocus);
    button->setFixedSize(TitleButtonSize, TitleButtonSize);
}

// The type must be one of a mouse button's events, because the condition casts the event without
// asking for its type.
CommonEventFilter *buttonFilter(QWidget *target, QEvent::Type type, Qt::MouseButton button)
{
    auto *filter = new CommonEventFilter(target, type,
        [button](QEvent *event) { return static_cast<QMouseEvent *>(event)->button() == button; });
    target->installEventFilter(filter);
    return filter;
}

} // namespace

// --- Title bar

void SharingWidget::setTitleBar()
{
    m_titleBar->setObjectName(QStringLiteral("SharingWidgetTitleBar"));
    m_titleBar->setFixedHeight(m_titleBarHeight);
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(m_titleBar, BarColor, true);

    m_titleLabel->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    m_titleLabel->setStyleSheet(
        QStringLiteral("color:%1; font-size: 12px;").arg(KvoColor::toString(KvoColor::textColor(2))));

    auto *layout = new QHBoxLayout(m_titleBar);
    layout->setSpacing(4);
    layout->setContentsMargins(12, 0, 6, 0);
    layout->addWidget(m_titleLabel);
    layout->addStretch();
    layout->addWidget(m_minimizeButton);
    layout->addWidget(m_maximizeButton);
    layout->addWidget(m_closeButton);

    initTitleButton(m_minimizeButton, "minimize", pictureStyle("", "widget_minimize"));
    // The button has two sets of pictures, and the checked state chooses between them.
    initTitleButton(m_maximizeButton, "fullscreen",
        pictureStyle("", "widget_maximize") + pictureStyle(":checked", "widget_window"));
    initTitleButton(m_closeButton, "close", pictureStyle("", "widget_close"));
    m_closeButton->setObjectName(QStringLiteral("SharingWidgetClose"));
    m_minimizeButton->setToolTip(trId("ID_SharingWidget_Minimize"));
    m_maximizeButton->setToolTip(trId("ID_SharingWidget_FullScreen"));
    m_closeButton->setToolTip(trId("ID_SharingWidget_Close"));

    m_maximizeButton->setCheckable(true);
    // Bound to toggled, so the tip is also right when code sets the state. The action below hangs
    // on clicked, which setChecked does not emit, so following a state does not trigger it again.
    connect(m_maximizeButton, &QToolButton::toggled, this, [this](bool maximised) {
        m_maximizeButton->setToolTip(
            maximised ? trId("ID_SharingWidget_Restore") : trId("ID_SharingWidget_FullScreen"));
    });
    connect(m_maximizeButton, &QToolButton::clicked, this, &SharingWidget::onFullScreenTriggered);
    connect(m_closeButton, &QToolButton::clicked, this, &SharingWidget::onCloseTriggered);
    connect(m_minimizeButton, &QToolButton::clicked, this, &SharingWidget::onMinimizeTriggered);
}

void SharingWidget::initTitleClicks()
{
    // As the close button does, so only while that one may be pressed.
    if (KvoSettings::instance()->getSetting(QStringLiteral("Courseware/RightClickToClose"), false).toBool())
        connect(buttonFilter(m_titleBar, QEvent::MouseButtonRelease, Qt::RightButton),
            &CommonEventFilter::eventTriggred, m_closeButton, &QToolButton::click);

    // A media window takes the double click on its whole surface, the others only on the title
    // bar, where it can't disturb the content.
    const bool isMedia = WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::Media);
    setDblClickTargetForFullScreen(isMedia ? this : m_titleBar);
}

void SharingWidget::setDblClickTargetForFullScreen(QWidget *target)
{
    connect(buttonFilter(target, QEvent::MouseButtonDblClick, Qt::LeftButton),
        &CommonEventFilter::eventTriggred, this, &SharingWidget::onFullScreenTriggered);
}

// Also governs the right click and the drag bar's close: both call click(), which does nothing on
// a disabled button.
void SharingWidget::setEnableCloseBtn(bool enabled)
{
    m_closeButton->setEnabled(enabled);
}

bool SharingWidget::getEnableCloseBtn() const
{
    return m_closeButton->isEnabled();
}

bool SharingWidget::isMinimizeEnabled() const
{
    return m_minimizeButton->isEnabled() && !isKeptForEach();
}

void SharingWidget::setTitleText(const QString &whole)
{
    constexpr int MostLetters = 255; // to measure more would hold the window
    const QString text = whole.left(MostLetters);
    // Only the part before the last dot is shortened, so the suffix stays readable:
    // "lesson.one.pdf" is split into "lesson.one" and ".pdf". Without a dot the index is -1, and
    // left(-1) returns the whole text.
    const int dot = text.lastIndexOf(QLatin1Char('.'));
    // Applies the style sheet's font now; otherwise the width could be measured with another one.
    m_titleLabel->ensurePolished();
    const QString title = m_titleLabel->fontMetrics().elidedText(text.left(dot), Qt::ElideRight, LongestTitle)
        + (dot < 0 ? QString() : text.mid(dot));

    // Compared before the label gets its new text. Statuses set the same name again and again, and
    // the title should not appear each time.
    const bool changed = title != m_floatingTitleLabel->text();
    m_titleLabel->setText(title);
    // Only a shortened title needs the tip.
    m_titleLabel->setToolTip(title == text ? QString() : plainToolTip(text));
    m_floatingTitleLabel->setText(title);
    if (!changed)
        return; // the label keeps its size, which a layout may have given it
    m_floatingTitleLabel->adjustSize();
    showTitle3S();
}

void SharingWidget::setClassroomMode(bool electronic)
{
    // An extended window shows no title bar in either mode.
    m_titleBar->setHidden(electronic || isExpansionScreen());
    setWidgetMinimumSize();
    showTitle3S();
}

void SharingWidget::showTitle3S()
{
    // Leaving the electronic classroom hides the label at once, without waiting for the timer.
    if (!m_widgetMgr->isEClassroomMode()) {
        m_floatingTitleLabel->hide();
        return;
    }
    if (!hasFloatingTitle() || m_floatingTitleLabel->text().isEmpty())
        return;
    m_floatingTitleLabel->show();
    m_floatingTitleLabel->raise();
    // Starting a running timer sets it back, so the time counts from the last call.
    m_titleHideTimer.start(FloatingTitleTime);
}

void SharingWidget::shadeFloatingTitle()
{
    // The label owns the effect once it is set, and deletes it.
    auto *shadow = new QGraphicsDropShadowEffect(m_floatingTitleLabel);
    shadow->setBlurRadius(8.0);
    shadow->setColor(Qt::black);
    shadow->setOffset(0.0, 0.0);
    m_floatingTitleLabel->setGraphicsEffect(shadow);
    // The shadow alone is too little on white paper.
    m_floatingTitleLabel->setStyleSheet(
        QStringLiteral("color: white; background: rgba(0, 0, 0, 50%); border-radius: 3px; padding: 0 4px;"));
}

bool SharingWidget::hasFloatingTitle() const
{
    // The suffix is an exception to the kind's trait: such a window gets the floating title even
    // if its kind is marked as showing the name.
    return !WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::ShowsItsName)
        || m_filename.endsWith(QLatin1String(".egame")); // a game's page doesn't
}

// --- Drag bar of the electronic classroom

void SharingWidget::initDragWidget(bool compactDragBar)
{
    const auto *bars = KvoWidgetShadowRadiusMgr::instance();
    m_dragWidget = new QWidget(this);
    m_dragWidget->setObjectName(QStringLiteral("SharingWidgetDrag"));
    m_dragWidget->setHidden(isExpansionScreen());
    m_dragWidget->setCursor(Qt::ArrowCursor); // not that of the frame beside it
    bars->setWidgetFixedHeight(m_dragWidget, DragBarHeight);
    bars->setWidgetBackground(m_dragWidget, BarColor, true);

    m_controlWidget = new QWidget(m_dragWidget);
    m_controlWidget->setObjectName(QStringLiteral("controlWidget"));
    m_controlWidget->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    bars->setWidgetBackground(m_controlWidget, BarColor, true);

    // The tool gets its present state here, because the toggled connection below only reports
    // later changes.
    m_widgetTool = new SharingWidgetTool(m_dragWidget);
    m_widgetTool->setMaximised(m_widgetMgr->getFullScreen());
    m_widgetTool->setPopupWidget(m_widgetMgr->getPopupWidget());
    m_widgetTool->setListButtonAllowed(false);

    const bool isMedia = WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::Media);
    auto *layout = new QHBoxLayout(m_dragWidget);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_controlWidget);
    // Plain windows get 10 pixels on both sides of the tool, compact ones only after it, and media
    // windows none.
    if (!isMedia && !compactDragBar)
        layout->addSpacing(GapBesideTool);
    layout->addWidget(m_widgetTool);
    if (!isMedia) {
        layout->addSpacing(GapBesideTool);
        // Media windows are left out because initTitleClicks already gives their whole surface the
        // double click.
        setDblClickTargetForFullScreen(m_controlWidget);
    }

    // The bar only presses the buttons of the hidden title bar, so both ways do the same.
    connect(m_widgetTool, &SharingWidgetTool::minClicked, m_minimizeButton, &QToolButton::click);
    connect(m_widgetTool, &SharingWidgetTool::fullClicked, m_maximizeButton, &QToolButton::click);
    connect(m_widgetTool, &SharingWidgetTool::closeClicked, m_closeButton, &QToolButton::click);
    connect(m_maximizeButton, &QToolButton::toggled, m_widgetTool, [this](bool maximised) {
        m_widgetTool->setMaximised(maximised);
        // The bar's layout arrives later, with takeBarIntoFrame, and a window may have none.
        if (!m_controlWidget || !m_controlWidget->layout())
            return;
        QMargins margins = m_controlMargins;
        if (maximised) {
            margins = m_controlMaximizedMargins;
            margins.setLeft(0);
        }
        m_controlWidget->layout()->setContentsMargins(margins);
    });
}

// The control widget becomes the owner of the layout. It must not have one already, since Qt
// refuses a second.
void SharingWidget::takeBarIntoFrame(QLayout *bar)
{
    m_controlWidget->setLayout(bar);
    // Kept aside because the layout's own margins are overwritten when the window is maximised;
    // restoring brings these back.
    m_controlMargins = bar->contentsMargins();
    m_controlMaximizedMargins = m_controlMargins;
    m_controlMaximizedMargins.setLeft(MaximisedBarMargin);
}

// Moves the floating label from the window into the bar: setting the layout makes it a child of
// the control widget. It takes the free width, so the controls stand at the other end. These may
// be null.
void SharingWidget::takeTitleIntoFrame(QWidget *controls)
{
    m_floatingTitleLabel->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    m_floatingTitleLabel->setStyleSheet(
        QStringLiteral("color:%1; ").arg(KvoColor::toString(KvoColor::textColor(2))));
    m_floatingTitleLabel->show();
    auto *bar = new QHBoxLayout;
    bar->setSpacing(0);
    bar->setContentsMargins(0, 0, 0, 0);
    bar->addSpacing(TitleIndent); // stays when the window fills the classroom
    bar->addWidget(m_floatingTitleLabel);
    if (controls)
        bar->addWidget(controls);
    // Last, as it reads the margins set above.
    takeBarIntoFrame(bar);
}

Qt::LayoutDirection SharingWidget::mirrorFrameBar()
{
    // Each call turns the bar round from its present direction, so a second one restores it. The
    // caller gets the new direction.
    const bool wasLeftToRight = m_dragWidget->layoutDirection() == Qt::LeftToRight;
    m_dragWidget->setLayoutDirection(wasLeftToRight ? Qt::RightToLeft : Qt::LeftToRight);
    return m_dragWidget->layoutDirection();
}

void SharingWidget::adjustDragWidget()
{
    if (!m_dragWidget)
        return;

    // At the bottom of what can be seen of the window, but never above its content.
    const QRect content = geometry().marginsRemoved(layout()->contentsMargins());
    // Both rectangles are in the parent's coordinates. If the visible content ends at 499, a bar
    // 44 high starts at 456 and covers the last row. If only the rows 100 to 120 are visible, the
    // result of 77 is raised to the content's top, 100.
    const int top = m_validArea.intersected(content).bottom() - m_dragWidget->height() + 1;
    m_dragWidget->resize(content.width(), m_dragWidget->height());
    // The bar is a child of the window, so the place has to be turned into the window's own
    // coordinates.
    m_dragWidget->move(mapFromParent(QPoint(content.left(), qMax(top, content.top()))));
    m_dragWidget->raise();
    // Whatever must lie above the bar can raise itself again, as the gesture guide does.
    emit dragWidgetRaised();
}

void SharingWidget::setVisiableMaxAndMinButton(bool visible)
{
    // There is no tool before initDragWidget.
    if (m_widgetTool)
        m_widgetTool->setMinMaxVisible(visible);
}

// --- Activation

void SharingWidget::setAsActiveWidget(bool active)
{
    for (QWidget *bar : {m_titleBar, m_dragWidget.data()}) {
        if (!bar)
            continue;
        // A style sheet's rules for a property are not applied again by themselves when it
        // changes, hence the repolishing.
        bar->setProperty("actived", active);
        repolish(bar);
    }
}

void SharingWidget::onActivateWidget()
{
    // Even a member without authority sees the title; only the raising below depends on it.
    showTitle3S();
    // Raising is pointless when the window is on top or all windows are maximised.
    if (!m_authority || m_widgetMgr->getFullScreen() || m_widgetMgr->isTopmost(this))
        return;
    emit activateWidget(this);
    if (m_whiteBoard)
        m_whiteBoard->setFocus();
}
