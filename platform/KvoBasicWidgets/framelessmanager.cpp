/*
 * Lets the user move and size a window that has no system frame. addWindow() attaches a
 * FrameHandler, which sees the window's mouse events first: a press decides whether an edge or the
 * title is gripped, the next move hands the drag to the window manager, and a release before that
 * drops the grip. While no button is down, moves choose the cursor. All tests of a position refer
 * to the content, which is smaller than the window when there is a shadow.
 */
#include "framelessmanager.h"

#include "placekeeper.h"

#include <QAbstractButton>
#include <QCoreApplication>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

namespace {

constexpr int EdgeWidth = 5; // pixels

class FrameHandler final : public QObject
{
public:
    FrameHandler(QWindow *window, FramelessManager::Options options)
        : QObject(window)
        , m_window(window)
        , m_options(std::move(options))
    {
        window->installEventFilter(this);
        new PlaceKeeper(window);
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::MouseButtonPress:
            return grip(static_cast<QMouseEvent *>(event));
        case QEvent::MouseMove:
            return drag(static_cast<QMouseEvent *>(event));
        case QEvent::MouseButtonRelease:
            // Swallowed only when the press was swallowed too, so that no widget gets a release
            // without its press.
            return std::exchange(m_isGripped, false);
        default:
            return false;
        }
    }

private:
    bool grip(const QMouseEvent *mouse)
    {
        // Null when the window belongs to no widget; contentOf() and isTitle() allow for that.
        const QWidget *widget = QWidget::find(m_window->winId());
        const QRect content = contentOf(widget);
        if (mouse->button() != Qt::LeftButton || isFixed(mouse->pos(), content))
            return false;
        // Edges go before the title: a press in its topmost pixels sizes a resizable window
        // instead of moving it.
        m_grippedEdges = edgesAt(mouse->pos(), content);
        m_isGripped = m_grippedEdges || isTitle(widget, mouse->pos(), content);
        return m_isGripped;
    }

    // The window manager takes over only now: after a short click it would wait for a release that it has
    // missed, and the window would stick to the mouse.
    bool drag(const QMouseEvent *mouse)
    {
        // The first move ends the grip in any case, since the window manager has the mouse from
        // then on. If the left button is up by now, its release was missed, and nothing is
        // dragged.
        if (std::exchange(m_isGripped, false) && mouse->buttons() & Qt::LeftButton)
            return m_grippedEdges ? m_window->startSystemResize(m_grippedEdges) : m_window->startSystemMove();
        const QRect content = contentOf(QWidget::find(m_window->winId()));
        if (!mouse->buttons() && !isFixed(mouse->pos(), content))
            showCursor(edgesAt(mouse->pos(), content));
        return false;
    }

    bool isFixed(const QPoint &pos, const QRect &content) const
    {
        // The callbacks count from the corner of the content: with margins of 10, the window's
        // (15, 12) is their (5, 2).
        return m_options.isFixed && m_options.isFixed(pos - content.topLeft());
    }

    QRect contentOf(const QWidget *widget) const
    {
        const QRect whole(QPoint(), m_window->size());
        // The margins of the container are the width of the shadow: 420 by 320 with margins of 10
        // leaves 400 by 300 at (10, 10). childAt() finds the innermost widget at the centre, so
        // the loop climbs to the one directly below the window's widget. Without a shadow or a
        // child, the whole window counts.
        const QWidget *container = widget && m_options.hasShadow ? widget->childAt(whole.center()) : nullptr;
        while (container && container->parentWidget() != widget)
            container = container->parentWidget();
        return container ? whole.marginsRemoved(container->contentsMargins()) : whole;
    }

    bool isTitle(const QWidget *widget, const QPoint &pos, const QRect &content) const
    {
        const QPoint inContent = pos - content.topLeft();
        if (widget && qobject_cast<QAbstractButton *>(widget->childAt(pos)))
            return false;
        // isTitle() may be asked about points in the shadow too, negative ones included. The
        // height is compared only inside the content, where y is at least 0, so a titleHeight of 0
        // or -1 matches nothing.
        return m_options.isTitle ? m_options.isTitle(inContent)
                                 : content.contains(pos) && inContent.y() < m_options.titleHeight;
    }

    Qt::Edges edgesAt(const QPoint &pos, const QRect &content) const
    {
        Qt::Edges edges;
        if (!m_options.isResizable
            || !content.adjusted(-EdgeWidth, -EdgeWidth, EdgeWidth, EdgeWidth).contains(pos))
            return edges;
        // The grip reaches 5 pixels to both sides of the border, outwards only where a shadow
        // leaves room. For content from x = 10 to 409, the left edge is 5 to 14 and the right one
        // 405 to 414. In a corner two flags are set.
        edges.setFlag(Qt::LeftEdge, pos.x() < content.left() + EdgeWidth);
        edges.setFlag(Qt::RightEdge, pos.x() > content.right() - EdgeWidth);
        edges.setFlag(Qt::TopEdge, pos.y() < content.top() + EdgeWidth);
        edges.setFlag(Qt::BottomEdge, pos.y() > content.bottom() - EdgeWidth);
        return edges;
    }

    void showCursor(Qt::Edges edges)
    {
        // Moves come in great numbers, but the cursor changes only with the edges. As m_shownEdges
        // starts empty, a cursor set elsewhere stays until the mouse first meets an edge.
        if (edges == m_shownEdges)
            return;
        m_shownEdges = edges;
        const bool sideways = edges & (Qt::LeftEdge | Qt::RightEdge);
        const bool upwards = edges & (Qt::TopEdge | Qt::BottomEdge);
        // Top left and bottom right share the diagonal that falls to the right; the other two
        // corners share the rising one.
        const bool falling
            = edges == (Qt::TopEdge | Qt::LeftEdge) || edges == (Qt::BottomEdge | Qt::RightEdge);
        if (!edges)
            m_window->unsetCursor();
        else if (sideways && upwards)
            m_window->setCursor(falling ? Qt::SizeFDiagCursor : Qt::SizeBDiagCursor);
        else
            m_window->setCursor(sideways ? Qt::SizeHorCursor : Qt::SizeVerCursor);
    }

    QWindow *const m_window;
    const FramelessManager::Options m_options;
    Qt::Edges m_shownEdges;
    bool m_isGripped = false; // pressed where it moves or sizes the window, and not moved yet
    Qt::Edges m_grippedEdges; // none: its title
};

} // namespace

void FramelessManager::createWindowHandle(QWidget *widget)
{
    // Else Qt makes native windows of all that have the same parent, and those lose what is see-through in
    // them.
    const bool wasSet = QCoreApplication::testAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
    // Asking for the id is what creates the native window.
    widget->winId();
    // The attribute holds for the whole program, so it gets its former value back.
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings, wasSet);
}

void FramelessManager::addWindow(QWindow *window, const Options &options)
{
    window->setFlag(Qt::FramelessWindowHint);
    // The widget keeps flags of its own. By those it would wait for a frame, and mistake its place.
    if (QWidget *widget = QWidget::find(window->winId()))
        widget->overrideWindowFlags(widget->windowFlags() | Qt::FramelessWindowHint);
    // The window owns the handler, which ends with it. Each call adds another one, so a window
    // should be added once.
    new FrameHandler(window, options);
}
