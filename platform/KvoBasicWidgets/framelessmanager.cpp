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
        keepPlace(*event);
        if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseMove)
            return false;
        const auto *mouse = static_cast<QMouseEvent *>(event);
        QWidget *widget = QWidget::find(m_window->winId());
        const QRect content = contentOf(widget);
        if (m_options.isFixed && m_options.isFixed(mouse->pos() - content.topLeft()))
            return false;

        const Qt::Edges edges = m_options.isResizable ? edgesAt(mouse->pos(), content) : Qt::Edges();
        if (event->type() == QEvent::MouseMove) {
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

private:
    // While a window manager takes a window without a frame over, it may lie in the corner of the screen. Qt
    // asks for its place just then, and nobody tells it the right one later: menus would open far away.
    void keepPlace(const QEvent &event)
    {
        constexpr int Tries = 3; // it may be meant to lie there
        if (event.type() == QEvent::Show) {
            m_shownAt = m_window->geometry();
            m_triesLeft = Tries;
        } else if (event.type() == QEvent::MouseButtonPress) {
            m_triesLeft = 0; // from now on the user moves it
        } else if (event.type() == QEvent::Move && m_window->position().isNull()
            && m_window->size() == m_shownAt.size() && m_triesLeft > 0) {
            --m_triesLeft;
            m_window->setPosition(m_shownAt.topLeft());
        }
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
    QRect m_shownAt;
    int m_triesLeft = 0;
    Qt::Edges m_shownEdges;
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
    new FrameHandler(window, options);
}
