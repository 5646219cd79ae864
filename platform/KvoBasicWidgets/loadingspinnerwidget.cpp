/*
 * Draws a ring of twelve lines whose brightest one moves on with every tick of a timer. The timer
 * only advances m_step and asks for a repaint; paintEvent() then queues rest(), which measures how
 * long the step took to show and slows the timer if needed. reshape() fits the widget to its
 * parent or gives the layout a minimum size. start() and stop() also borrow the keyboard focus and
 * hand it back.
 */
#include "loadingspinnerwidget.h"

#include <QApplication>
#include <QEvent>
#include <QKeyEvent>
#include <QPainter>

namespace {

constexpr int Lines = 12;
constexpr int StepMs = 80;
constexpr int TextGap = 12;

} // namespace

LoadingSpinnerWidget::LoadingSpinnerWidget(QWidget *parent, bool centreOnParent, bool disableParent)
    : QWidget(parent)
    , m_coversParent(centreOnParent && parent)
    , m_disablesParent(disableParent)
{
    // m_coversParent implies that there is a parent, so reshape() and start() use parentWidget()
    // without a check.
    if (m_coversParent)
        parent->installEventFilter(this);
    // A ring that doesn't disable the parent lets clicks through to what lies below it.
    setAttribute(Qt::WA_TransparentForMouseEvents, !disableParent);
    setFocusPolicy(disableParent ? Qt::StrongFocus : Qt::NoFocus);
    connect(&m_timer, &QTimer::timeout, this, [this] {
        m_step = (m_step + 1) % Lines;
        m_sinceStep.start();
        update();
    });
    hide();
}

void LoadingSpinnerWidget::setInnerRadius(int radius)
{
    m_innerRadius = radius;
    reshape();
}

void LoadingSpinnerWidget::setLineLength(int length)
{
    m_lineLength = length;
    reshape();
}

void LoadingSpinnerWidget::setLineWidth(int width)
{
    m_lineWidth = width;
    update();
}

void LoadingSpinnerWidget::setBorderRaius(double radius)
{
    m_borderRadius = radius;
    update();
}

void LoadingSpinnerWidget::setColor(const QColor &color)
{
    m_color = color;
    update();
}

void LoadingSpinnerWidget::setOpacity(double opacity)
{
    m_opacity = opacity;
    update();
}

void LoadingSpinnerWidget::setText(const QString &text, bool)
{
    m_text = text;
    reshape();
}

void LoadingSpinnerWidget::start()
{
    reshape();
    show();
    raise();
    m_sinceStep.invalidate(); // of the last time
    // Begins at full speed again, whatever interval rest() had set before.
    m_timer.start(StepMs);
    // A focus outside the parent is left alone: the user is busy elsewhere.
    if (m_disablesParent && m_coversParent && parentWidget()->isAncestorOf(QApplication::focusWidget())) {
        m_focusBefore = QApplication::focusWidget();
        setFocus();
    }
}

void LoadingSpinnerWidget::stop()
{
    m_timer.stop();
    // Has to be read before hide(), which moves the focus on. The window is asked and not the
    // application, so that it also holds while another window is active.
    const bool hasKeys = window()->focusWidget() == this; // else the user has gone on elsewhere
    hide();
    if (m_focusBefore && hasKeys)
        m_focusBefore->setFocus();
    m_focusBefore = nullptr;
}

QSize LoadingSpinnerWidget::sizeHint() const
{
    // By default 2 * (10 + 10) = 40 pixels; a text 15 pixels high makes it 40 + 12 + 15 = 67.
    const int diameter = 2 * radius();
    if (m_text.isEmpty())
        return {diameter, diameter};
    return {
        qMax(diameter, fontMetrics().horizontalAdvance(m_text)), diameter + TextGap + fontMetrics().height()};
}

void LoadingSpinnerWidget::reshape()
{
    if (m_coversParent)
        setGeometry(parentWidget()->rect());
    else
        setMinimumSize(sizeHint());
    update();
}

// Each step draws the whole window where it holds a web page. On a slow computer, what the user waits for
// would wait for the ring.
void LoadingSpinnerWidget::rest()
{
    constexpr int MostMs = 1000;
    constexpr int Share = 8; // of the time goes into the ring, at most
    // A step that took 5 ms keeps the interval at 80 ms, one of 50 ms makes it 400, and one of 200
    // ms is held at 1000. If several paints of one step queued this call, the first one
    // invalidates the clock and the others change nothing.
    if (isSpinning() && m_sinceStep.isValid())
        m_timer.start(qBound(StepMs, Share * int(m_sinceStep.elapsed()), MostMs));
    m_sinceStep.invalidate();
}

bool LoadingSpinnerWidget::eventFilter(QObject *watched, QEvent *event)
{
    // While it is hidden no resize matters, since start() calls reshape() anyway.
    if (event->type() == QEvent::Resize && isSpinning())
        reshape();
    return QWidget::eventFilter(watched, event);
}

void LoadingSpinnerWidget::paintEvent(QPaintEvent *)
{
    if (m_sinceStep.isValid()) // it shows after this event
        QMetaObject::invokeMethod(this, &LoadingSpinnerWidget::rest, Qt::QueuedConnection);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    if (m_coversParent)
        painter.fillRect(rect(), QColor(0, 0, 0, qRound(m_opacity * 255)));

    const int height = sizeHint().height();
    const int top = (this->height() - height) / 2;
    painter.save();
    painter.translate(width() / 2.0, top + radius());
    painter.setPen(Qt::NoPen);
    for (int line = 0; line < Lines; ++line) {
        const int age = (m_step - line + Lines) % Lines; // 0: the one in front
        QColor color = m_color;
        color.setAlpha(255 - age * 200 / Lines);
        painter.setBrush(color);
        painter.save();
        painter.rotate(360.0 * line / Lines);
        painter.drawRoundedRect(QRectF(m_innerRadius, -m_lineWidth / 2.0, m_lineLength, m_lineWidth),
            m_borderRadius, m_borderRadius);
        painter.restore();
    }
    painter.restore();

    if (!m_text.isEmpty()) {
        painter.setPen(m_color);
        painter.drawText(
            QRect(0, top + 2 * radius() + TextGap, width(), fontMetrics().height()), Qt::AlignCenter, m_text);
    }
}

void LoadingSpinnerWidget::keyPressEvent(QKeyEvent *event)
{
    // An ignored event would go on to the parent, which must get none while it is covered. The two
    // mouse handlers below accept theirs for the same reason.
    event->accept();
}

void LoadingSpinnerWidget::mousePressEvent(QMouseEvent *event)
{
    event->accept();
}

void LoadingSpinnerWidget::wheelEvent(QWheelEvent *event)
{
    event->accept();
}
