/*
 * Gives the list its looks: a frameless panel with a scrolling list view, two buttons for
 * extending and shrinking all, and a background put together from pictures. The base class decides
 * what the rows are and what a choice does, and calls back through fitRows(), enableControls() and
 * repaintRows(). Mouse events of the list and of the areas around the buttons arrive in
 * eventFilter(), which passes everything on to the base class. The panel hides on Escape, on a
 * press elsewhere or after a choice, and then hands the keyboard focus on.
 */
#include "coursewarecontainerswidget.h"

#include "common/covers.h"
#include "common/textid.h"
#include "coursewarelistitemdelegate.h"
#include "coursewarelistmodel.h"
#include "ui_coursewarecontainerswidget.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoUtils/buttonrestorecourseware.h>

#include <QApplication>
#include <QPainter>
#include <QScrollBar>
#include <QShortcut>
#include <QWindow>

namespace {

constexpr int Width = 210;
constexpr int RowHeight = 32;
constexpr int ControlsHeight = 94;
constexpr int MostRows = 6; // more of them scroll
constexpr int ShadowCap = 18;

QString imagePath(const char *name)
{
    return QStringLiteral(":/CoursewareContainerWidget/images/CoursewareContainerWidget/%1.png")
        .arg(QLatin1String(name));
}

} // namespace

CourseWareContainersWidget::CourseWareContainersWidget(SharingWidgetMgr *manager, QWidget *parent)
    : CoursewareContainerBaseWidget(manager, parent)
    , ui(new Ui::CourseWareContainersWidget)
{
    setWindowFlags(Qt::FramelessWindowHint);
    setAttribute(Qt::WA_MacShowFocusRect, false);
    setFocusPolicy(Qt::ClickFocus);
    ui->setupUi(this);
    setContentsMargins(10, 11, 10, 11);

    ui->pushButton_shrink->setText(trId("ID_coursewarecontainerswidget_AllShrink"));
    ui->pushButton_extend->setText(trId("ID_coursewarecontainerswidget_AllExtend"));
    // Needs the list view from setupUi() and makes m_model, which the base class uses without a
    // check in updateItems().
    initListView();

    connect(ui->pushButton_extend, &QPushButton::clicked, this, [this] { showAllSharingWidgts(); });
    connect(ui->pushButton_shrink, &QPushButton::clicked, this, [this] { hideAllSharingWidgets(); });
    ui->widget_extend->installEventFilter(this);
    ui->widget_shrink->installEventFilter(this);

    // An explicit hide keeps the panel closed when its parent is shown.
    hide();
    // Lets the base class follow the panel's own show and hide events.
    installEventFilter(this);

    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &QWidget::hide);
    connect(KvoTouch::instance(), &KvoTouch::turnedAway, this, [this](QWindow *, const QPoint &globalPos) {
        const bool isOnButton = qobject_cast<ButtonRestoreCourseware *>(QApplication::widgetAt(globalPos));
        if (isVisible() && !isOnButton && !covers(this, globalPos))
            hide(); // the button hides it with its click
    });
}

CourseWareContainersWidget::~CourseWareContainersWidget() = default;

void CourseWareContainersWidget::initListView()
{
    QListView *list = ui->listView;
    m_model = new CoursewareListModel(list);
    list->setFocusPolicy(Qt::NoFocus);
    list->setModel(m_model);
    list->setItemDelegate(new CoursewareListItemDelegate(list));
    list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list->setResizeMode(QListView::Adjust);
    list->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    // Without tracking, move events would come only while a button is pressed, and the hover would
    // not follow the mouse.
    list->viewport()->setMouseTracking(true);
    list->viewport()->installEventFilter(this);
    KvoGesture::grabScroller(list->viewport(), true);

    connect(this, &CoursewareContainerBaseWidget::hoverIndexChanged, m_model,
        &CoursewareListModel::updateHoverIndex);
    // Scrolling moves the rows beneath a resting mouse, which sends no move event of its own.
    connect(list->verticalScrollBar(), &QScrollBar::valueChanged, this,
        &CourseWareContainersWidget::hoverRowUnderMouse);
    connect(list, &QListView::clicked, this, [this](const QModelIndex &index) { clickedItem(index); });
}

void CourseWareContainersWidget::hoverRowUnderMouse()
{
    const QWidget *rows = ui->listView->viewport();
    // Away from the rows an invalid index goes out, so that no row stays marked as hovered.
    emit hoverIndexChanged(
        rows->underMouse() ? ui->listView->indexAt(rows->mapFromGlobal(QCursor::pos())) : QModelIndex());
}

void CourseWareContainersWidget::fitRows(int rowCount)
{
    // With 9 rows, 6 count: 6 * 32 + 94 = 286, and the margins of 11 above and below make the
    // panel 308 high. Its width is 210 + 10 + 10 = 230.
    const int height = qMin(rowCount, MostRows) * RowHeight + ControlsHeight;
    const QMargins margins = contentsMargins();
    setFixedSize(Width + margins.left() + margins.right(), height + margins.top() + margins.bottom());
    ui->listView->doItemsLayout(); // another row may now lie under the mouse
    hoverRowUnderMouse();
}

void CourseWareContainersWidget::enableControls(bool extend, bool shrink)
{
    // The enabled state of the buttons also decides in eventFilter() whether a click beside them
    // does anything.
    ui->label_extendImage->setEnabled(extend);
    ui->pushButton_extend->setEnabled(extend);
    ui->label_shrinkImage->setEnabled(shrink);
    ui->pushButton_shrink->setEnabled(shrink);
}

void CourseWareContainersWidget::repaintRows()
{
    // An item view draws its rows on the viewport, so updating the list view itself would not
    // repaint them.
    ui->listView->viewport()->update();
}

bool CourseWareContainersWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonRelease) {
        // Beside the button, which answers its own clicks.
        if (watched == ui->widget_extend && ui->pushButton_extend->isEnabled())
            showAllSharingWidgts();
        else if (watched == ui->widget_shrink && ui->pushButton_shrink->isEnabled())
            hideAllSharingWidgets();
    } else if (watched == ui->listView->viewport()
        && (event->type() == QEvent::MouseMove || event->type() == QEvent::Leave)) {
        hoverRowUnderMouse();
    }
    return CoursewareContainerBaseWidget::eventFilter(watched, event);
}

void CourseWareContainersWidget::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    const int w = width();
    const int h = height();
    painter.drawPixmap(QRect(0, 0, w, h), QPixmap(imagePath("shadow_background")));
    painter.drawPixmap(QRect(0, 0, w, ShadowCap), QPixmap(imagePath("top_background")));
    // The centre overlaps each cap by one pixel, so no gap shows between them. At a height of 308
    // it covers 17 to 290, while the caps cover 0 to 17 and 290 to 307.
    painter.drawPixmap(
        QRect(0, ShadowCap - 1, w, h - 2 * (ShadowCap - 1)), QPixmap(imagePath("center_background")));
    painter.drawPixmap(QRect(0, h - ShadowCap, w, ShadowCap), QPixmap(imagePath("bottom_background")));
}

void CourseWareContainersWidget::showEvent(QShowEvent *event)
{
    CoursewareContainerBaseWidget::showEvent(event);
    m_focusBefore = QApplication::focusWidget();
}

void CourseWareContainersWidget::hideEvent(QHideEvent *event)
{
    CoursewareContainerBaseWidget::hideEvent(event);
    // If the focus has already moved elsewhere, it stays there.
    if (!hasFocus())
        return;
    // m_itemClicked still tells why the panel hides, as it is reset only with the next show.
    // Closed without a choice, the panel gives the focus back to the widget that had it before, if
    // that still exists.
    if (m_focusBefore && !m_itemClicked)
        m_focusBefore->setFocus();
    else
        window()->setFocus(); // what was chosen gets the keys
}
