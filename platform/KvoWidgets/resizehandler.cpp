/*
 * Watches a widget's mouse events and resizes it when its band is dragged. setTargetWidget()
 * starts this by installing the filter. A left press fixes the edges, the mouse position and the
 * start geometry; moves compute the new geometry from these, and the release ends the drag and
 * reports a change. m_edges is the state: while it is not empty, a drag is running.
 */
#include "resizehandler.h"

#include <QMouseEvent>

namespace {

constexpr int CornerReach = 24; // along the edge, from the corner

Qt::CursorShape cursorOf(Qt::Edges edges)
{
    // Corners come first: they contain a left or right edge too, and would get the horizontal
    // cursor below.
    if (edges == (Qt::LeftEdge | Qt::TopEdge) || edges == (Qt::RightEdge | Qt::BottomEdge))
        return Qt::SizeFDiagCursor;
    if (edges == (Qt::RightEdge | Qt::TopEdge) || edges == (Qt::LeftEdge | Qt::BottomEdge))
        return Qt::SizeBDiagCursor;
    if (edges & (Qt::LeftEdge | Qt::RightEdge))
        return Qt::SizeHorCursor;
    return edges ? Qt::SizeVerCursor : Qt::ArrowCursor;
}

} // namespace

ResizeHandler::ResizeHandler(QObject *parent)
    : QObject(parent)
{ }

void ResizeHandler::setTargetWidget(QWidget *target, const QMargins &band)
{
    m_target = target;
    m_band = band;
    // Without tracking, moves arrive only while a button is held, and the cursor would not change
    // over the band.
    target->setMouseTracking(true);
    target->installEventFilter(this);
}

void ResizeHandler::setEnabled(bool enabled)
{
    if (m_enabled == enabled)
        return;
    m_enabled = enabled;
    // A drag that is under way ends here without resolutionChanged.
    m_edges = {};
    if (m_target)
        m_target->setCursor(Qt::ArrowCursor);
}

bool ResizeHandler::eventFilter(QObject *, QEvent *event)
{
    const QEvent::Type type = event->type();
    if (type == QEvent::Hide)
        m_edges = {}; // the release goes elsewhere
    if (!m_enabled
        || (type != QEvent::MouseButtonPress && type != QEvent::MouseMove
            && type != QEvent::MouseButtonRelease))
        return false;

    const auto *mouse = static_cast<QMouseEvent *>(event);
    const bool isLeft = mouse->button() == Qt::LeftButton;
    if (type == QEvent::MouseButtonPress && isLeft) {
        // Empty for a press on the content, so the moves and the release after it change nothing.
        m_edges = edgesAt(mouse->pos());
        m_pressPos = mouse->globalPos();
        m_startGeometry = m_target->geometry();
    } else if (type == QEvent::MouseMove && m_edges) {
        resizeTo(mouse->globalPos());
    } else if (type == QEvent::MouseMove && mouse->buttons() == Qt::NoButton) {
        m_target->setCursor(cursorOf(edgesAt(mouse->pos())));
    } else if (type == QEvent::MouseButtonRelease && isLeft && m_edges) {
        finish();
    }
    return false;
}

Qt::Edges ResizeHandler::edgesAt(const QPoint &pos) const
{
    const QRect whole = m_target->rect();
    const QRect content = whole.marginsRemoved(m_band);
    if (!whole.contains(pos) || content.contains(pos))
        return {};

    // Inside the band, a corner reaches further along the edge than the band is wide. For a widget
    // of 200 x 100 with a band of 5, the middle runs from 29 to 170 across: (20, 2) is left and
    // top, (100, 2) only top.
    const QRect middle = content.marginsRemoved(QMargins(CornerReach, CornerReach, CornerReach, CornerReach));
    const bool onSide = pos.x() < content.left() || pos.x() > content.right();
    const bool onTopOrBottom = pos.y() < content.top() || pos.y() > content.bottom();
    Qt::Edges edges;
    if (onSide || pos.x() < middle.left() || pos.x() > middle.right())
        edges |= pos.x() < whole.center().x() ? Qt::LeftEdge : Qt::RightEdge;
    if (onTopOrBottom || pos.y() < middle.top() || pos.y() > middle.bottom())
        edges |= pos.y() < whole.center().y() ? Qt::TopEdge : Qt::BottomEdge;
    return edges;
}

void ResizeHandler::resizeTo(const QPoint &globalPos)
{
    // Measured from the press, not from the last move, so that the edge meets the mouse again
    // after it was held at a limit.
    const QPoint move = globalPos - m_pressPos;
    const QSize least = m_target->minimumSize();
    // United with the start geometry, so that a widget which already reaches beyond the allowed
    // rectangle does not jump inwards when dragged.
    const QRect limits = m_allowedRect.isValid()
        ? m_allowedRect.united(m_startGeometry)
        : QRect(QPoint(-QWIDGETSIZE_MAX, -QWIDGETSIZE_MAX), QPoint(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX));

    // The minimum size wins over the allowed rectangle.
    QRect rect = m_startGeometry;
    // QRect's right() is left + width - 1, hence the + 1 here and the - 1 for the opposite edge.
    // With right at 299 and a least width of 100, left stops at 200.
    if (m_edges & Qt::LeftEdge)
        rect.setLeft(qMin(qMax(rect.left() + move.x(), limits.left()), rect.right() + 1 - least.width()));
    if (m_edges & Qt::RightEdge)
        rect.setRight(qMax(qMin(rect.right() + move.x(), limits.right()), rect.left() - 1 + least.width()));
    if (m_edges & Qt::TopEdge)
        rect.setTop(qMin(qMax(rect.top() + move.y(), limits.top()), rect.bottom() + 1 - least.height()));
    if (m_edges & Qt::BottomEdge)
        rect.setBottom(
            qMax(qMin(rect.bottom() + move.y(), limits.bottom()), rect.top() - 1 + least.height()));
    m_target->setGeometry(rect);
}

void ResizeHandler::finish()
{
    // Cleared before the signal, so that its receivers find no drag running.
    m_edges = {};
    const QRect now = m_target->geometry();
    if (now != m_startGeometry)
        emit resolutionChanged(now, m_startGeometry);
}
