/*
 * Shows actions as a column of flat push buttons on a ground that draws its own shadow and, if
 * set, an arrow. A click on a row goes to choose(): in another window it triggers the action at
 * once, in a popup it only notes the action and closes. exec() waits in an event loop of its own
 * until closed() ends it, and triggers the noted action after that. The painting and the popup's
 * mask share outline(), so that both have the same shape.
 */
#include "kvomenu.h"

#include <QEventLoop>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QVBoxLayout>

namespace {

constexpr int RowHeight = 32;
constexpr int Padding = 4; // between the ground's edge and the first and last row
constexpr double Radius = 4.0;

QString rowStyle(bool isLight, const QMargins &margins)
{
    // A style sheet wants top, right, bottom, left, while QMargins begins with the left: the
    // default {12, 0, 12, 0} becomes a padding of 0px 12px 0px 12px.
    return QStringLiteral("QPushButton{border:none;background:transparent;text-align:left;font-size:12px;"
                          "color:%1;padding:%2px %3px %4px %5px;}"
                          "QPushButton:hover,QPushButton:focus{background:%6;}"
                          "QPushButton:pressed{background:%7;}")
        .arg(isLight ? QStringLiteral("#232323") : QStringLiteral("#F5F5F5"))
        .arg(margins.top())
        .arg(margins.right())
        .arg(margins.bottom())
        .arg(margins.left())
        .arg(isLight ? QStringLiteral("#F0F2F5") : QStringLiteral("#4D4D4D"),
            isLight ? QStringLiteral("#E4E7EB") : QStringLiteral("#5A5A5A"));
}

} // namespace

KvoMenu::KvoMenu(int look, QWidget *parent)
    : QWidget(parent)
    , m_look(look)
    , m_layout(new QVBoxLayout(this))
{
    constexpr int side = ShadowWidth;
    // The rows begin 10 pixels from the left and 14 from the top, so that the shadow and the
    // rounded corners stay clear of them.
    m_layout->setContentsMargins(side, side + Padding, side, side + Padding);
    m_layout->setSpacing(0);
    setAttribute(Qt::WA_TranslucentBackground);
    // Hidden explicitly, the menu doesn't appear together with its parent.
    hide();
}

void KvoMenu::setItemMargins(const QMargins &margins)
{
    m_itemMargins = margins;
    // Only the rows that exist already need this; appendAction() gives later ones the stored
    // margins.
    for (QPushButton *row : findChildren<QPushButton *>())
        row->setStyleSheet(rowStyle(isLight(), m_itemMargins));
}

void KvoMenu::setArrow(Qt::Alignment edge, int offset)
{
    m_arrowEdge = edge;
    m_arrowOffset = offset;
    update();
}

void KvoMenu::setArrowSize(const QSize &size)
{
    m_arrowSize = size;
    update();
}

void KvoMenu::addSeparator()
{
    auto *line = new QWidget(this);
    line->setFixedHeight(1);
    line->setStyleSheet(
        isLight() ? QStringLiteral("background:#EBEBEB;") : QStringLiteral("background:#4D4D4D;"));
    m_layout->addWidget(line);
}

QAction *KvoMenu::appendAction(const QString &text, const QKeySequence &shortcut)
{
    auto *action = new QAction(text, this);
    action->setShortcut(shortcut);
    // The addAction() of this class hides the base's, hence the full name. An action's shortcut
    // works only once the action belongs to a widget.
    QWidget::addAction(action);

    auto *row = new QPushButton(text, this);
    row->setMinimumHeight(RowHeight);
    row->setStyleSheet(rowStyle(isLight(), m_itemMargins));
    connect(row, &QPushButton::clicked, this, [this, action] { choose(action); });
    m_layout->addWidget(row);
    return action;
}

void KvoMenu::choose(QAction *action)
{
    if (!isWindow())
        return action->trigger();
    // Not triggered here: the popup would still be open and hold mouse and keys while the slots
    // run.
    m_chosen = action;
    close();
}

QPointer<QAction> KvoMenu::exec(const QPoint &pos)
{
    // From here on isWindow() is true, on which choose(), the Escape key and the border depend.
    setWindowFlags(Qt::Popup | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint);
    // The size has to be settled first, as both the mask and the position are computed from it.
    adjustSize();
    // Not all desktops blend windows: around the menu a shadow would be a black frame.
    setMask(QRegion(outline().toFillPolygon().toPolygon()));
    const QScreen *screen = QGuiApplication::screenAt(pos);
    const QRect area = (screen ? screen : QGuiApplication::primaryScreen())->availableGeometry();
    // On a screen from 0 to 1919, a menu 200 wide asked for at 1800 opens at 1719. The inner
    // qMax() is for a menu larger than the screen: its left or top end then stays visible.
    move(qBound(area.left(), pos.x(), qMax(area.left(), area.right() - width())),
        qBound(area.top(), pos.y(), qMax(area.top(), area.bottom() - height())));

    // Else a menu closed without a choice would return that of the last time.
    m_chosen = nullptr;
    QEventLoop loop;
    // A slot that runs in the loop may delete the menu. hideEvent() can't report that any more,
    // and the loop would never end.
    connect(this, &QObject::destroyed, &loop, &QEventLoop::quit);
    connect(this, &KvoMenu::closed, &loop, &QEventLoop::quit);
    const QPointer<KvoMenu> self(this);
    show();
    loop.exec();

    // m_chosen is a member, to be read only if the menu still exists.
    const QPointer<QAction> chosen = self ? m_chosen : nullptr;
    if (chosen)
        chosen->trigger();
    return chosen;
}

QWidget *KvoMenu::carpace(QWidget *parent)
{
    for (QPushButton *row : findChildren<QPushButton *>())
        row->setFocusPolicy(Qt::NoFocus); // who has chosen it writes on in the window
    // A new parent given without flags takes the window type away, so that rows trigger their
    // actions without closing the menu.
    setParent(parent);
    return this;
}

void KvoMenu::enterEvent(QEvent *event)
{
    QWidget::enterEvent(event);
    emit signalEnterEvent();
}

void KvoMenu::leaveEvent(QEvent *event)
{
    QWidget::leaveEvent(event);
    emit signalLeaveEvent();
}

void KvoMenu::keyPressEvent(QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Down:
        focusNextChild();
        break;
    case Qt::Key_Up:
        focusPreviousChild();
        break;
    case Qt::Key_Escape:
        // In another window the key goes to the base, which ignores it and so leaves it to the
        // parent.
        if (isWindow()) {
            close();
            break;
        }
        Q_FALLTHROUGH();
    default:
        QWidget::keyPressEvent(event);
    }
}

void KvoMenu::hideEvent(QHideEvent *event)
{
    QWidget::hideEvent(event);
    // A choice, Escape and a press beside the popup all end in hiding, so this one place serves
    // exec() for each of them.
    emit closed();
}

void KvoMenu::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);

    // Nine faint shapes lie on top of each other, each a pixel larger. Next to the ground all nine
    // add up to about 19 percent black, at the rim a single one gives 2 percent.
    painter.setBrush(QColor(0, 0, 0, 6));
    for (int i = 1; i < ShadowWidth; ++i)
        painter.drawRoundedRect(ground().adjusted(-i, -i, i, i), Radius + i, Radius + i);

    // The mask cuts the shadow off a popup, so a thin border sets it apart instead.
    if (isWindow())
        painter.setPen(isLight() ? QColor(0xD0, 0xD0, 0xD0) : QColor(0x4D, 0x4D, 0x4D));
    painter.setBrush(isLight() ? QColor(Qt::white) : QColor(0x2B, 0x2B, 0x2B));
    painter.drawPath(outline());
}

QRectF KvoMenu::ground() const
{
    return QRectF(rect()).adjusted(ShadowWidth, ShadowWidth, -ShadowWidth, -ShadowWidth);
}

QPainterPath KvoMenu::outline() const
{
    const QRectF ground = this->ground();
    QPainterPath shape;
    shape.addRoundedRect(ground, Radius, Radius);
    if (m_arrowOffset >= 0 && !m_arrowSize.isEmpty()) {
        const bool isAtBottom = m_arrowEdge & Qt::AlignBottom;
        const double base = isAtBottom ? ground.bottom() : ground.top();
        const double left = ground.left() + m_arrowOffset;
        QPainterPath arrow;
        // With the default size, the top edge and an offset of 20, the base runs from 30, 10 to
        // 40, 10 and the tip is at 35, 5. The arrow stands in the shadow's margin, so one higher
        // than ShadowWidth would be cut off.
        arrow.addPolygon(QVector<QPointF>{{left, base},
            {left + m_arrowSize.width() / 2.0, base + (isAtBottom ? 1 : -1) * m_arrowSize.height()},
            {left + m_arrowSize.width(), base}});
        // As one shape the two have no border line between them.
        shape = shape.united(arrow);
    }
    return shape;
}
