#include "framelessmanager.h"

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
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        switch (event->type()) {
        case QEvent::Show:
            m_place = m_window->position();
            return false;
        case QEvent::Expose:
            keepPlace();
            return false;
        case QEvent::MouseButtonPress:
        case QEvent::MouseMove:
            return takesMouse(static_cast<QMouseEvent *>(event));
        default:
            return false;
        }
    }

private:
    // Window managers may report a window at 0, 0 while they put it into its place, and never again.
    void keepPlace()
    {
        if (m_window->position().isNull() && !m_place.isNull())
            m_window->setPosition(m_place);
        m_place = QPoint();
    }

    bool takesMouse(const QMouseEvent *mouse)
    {
        QWidget *widget = QWidget::find(m_window->winId());
        const QRect content = contentOf(widget);
        if (m_options.isFixed && m_options.isFixed(mouse->pos() - content.topLeft()))
            return false;

        const Qt::Edges edges = m_options.isResizable ? edgesAt(mouse->pos(), content) : Qt::Edges();
        if (mouse->type() == QEvent::MouseMove) {
            if (!mouse->buttons())
                showCursor(edges);
            return false;
        }
        if (mouse->button() != Qt::LeftButton)
            return false;
        if (edges)
            return m_window->startSystemResize(edges);
        return isTitle(widget, mouse->pos(), content) && m_window->startSystemMove();
    }

    QRect contentOf(const QWidget *widget) const
    {
        const QRect whole(QPoint(), m_window->size());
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
        return m_options.isTitle ? m_options.isTitle(inContent)
                                 : content.contains(pos) && inContent.y() < m_options.titleHeight;
    }

    static Qt::Edges edgesAt(const QPoint &pos, const QRect &content)
    {
        Qt::Edges edges;
        if (!content.adjusted(-EdgeWidth, -EdgeWidth, EdgeWidth, EdgeWidth).contains(pos))
            return edges;
        edges.setFlag(Qt::LeftEdge, pos.x() < content.left() + EdgeWidth);
        edges.setFlag(Qt::RightEdge, pos.x() > content.right() - EdgeWidth);
        edges.setFlag(Qt::TopEdge, pos.y() < content.top() + EdgeWidth);
        edges.setFlag(Qt::BottomEdge, pos.y() > content.bottom() - EdgeWidth);
        return edges;
    }

    void showCursor(Qt::Edges edges)
    {
        if (edges == m_shownEdges)
            return;
        m_shownEdges = edges;
        const bool sideways = edges & (Qt::LeftEdge | Qt::RightEdge);
        const bool upwards = edges & (Qt::TopEdge | Qt::BottomEdge);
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
    QPoint m_place; // while it is being shown
};

} // namespace

void FramelessManager::createWindowHandle(QWidget *widget)
{
    // Else Qt makes native windows of all that have the same parent, and those lose what is see-through in
    // them.
    const bool wasSet = QCoreApplication::testAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
    widget->winId();
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings, wasSet);
}

void FramelessManager::addWindow(QWindow *window, const Options &options)
{
    window->setFlag(Qt::FramelessWindowHint);
    // The widget keeps flags of its own. By those it would wait for a frame, and mistake its place.
    if (QWidget *widget = QWidget::find(window->winId()))
        widget->overrideWindowFlags(widget->windowFlags() | Qt::FramelessWindowHint);
    new FrameHandler(window, options);
}
