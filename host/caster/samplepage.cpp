/*
 * Paints a page whose sizes all follow from its own size, with the strokes drawn on it on top. A
 * timer repaints it each second for the clock; presses and moves extend one path and ask for a
 * repaint at once.
 */
#include "samplepage.h"

#include <QMouseEvent>
#include <QPainter>
#include <QTime>
#include <QTimer>

SamplePage::SamplePage(const QString &title, const QColor &colour)
    : m_title(title)
    , m_colour(colour)
{
    setWindowTitle(title);
    auto *clock = new QTimer(this);
    connect(clock, &QTimer::timeout, this, qOverload<>(&QWidget::update));
    clock->start(1000);
}

void SamplePage::paintEvent(QPaintEvent *)
{
    // A twentieth of the shorter side: 27 for 960 x 540, which gives a band 108 high with letters
    // of 54 pixels.
    const int unit = qMin(width(), height()) / 20;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillRect(rect(), Qt::white);
    painter.fillRect(0, 0, width(), 4 * unit, m_colour);

    QFont font = painter.font();
    font.setPixelSize(2 * unit);
    painter.setFont(font);
    painter.setPen(Qt::white);
    const QString time = QTime::currentTime().toString(QStringLiteral("HH:mm:ss"));
    const QRect head(unit, 0, width() - 2 * unit, 4 * unit);
    // The title gives way to the time: it is shortened so that one unit stays free between them.
    const int titleWidth = head.width() - painter.fontMetrics().horizontalAdvance(time) - unit;
    painter.drawText(head, Qt::AlignVCenter | Qt::AlignLeft,
        painter.fontMetrics().elidedText(m_title, Qt::ElideRight, titleWidth));
    painter.drawText(head, Qt::AlignVCenter | Qt::AlignRight, time);

    font.setPixelSize(unit);
    painter.setFont(font);
    painter.setPen(m_colour.darker());
    painter.drawText(
        rect().adjusted(unit, 5 * unit, -unit, -unit), Qt::TextWordWrap, qtTrId("ID_Caster_SampleText"));

    painter.setPen(QPen(QColor(0xD0, 0x30, 0x30), qMax(2, unit / 4), Qt::SolidLine, Qt::RoundCap));
    painter.drawPath(m_strokes);
}

void SamplePage::mousePressEvent(QMouseEvent *event)
{
    m_strokes.moveTo(event->localPos());
    // A press alone has to leave a dot. A path with no line paints nothing, while this tiny one
    // gets the pen's round caps.
    m_strokes.lineTo(event->localPos() + QPointF(0.1, 0));
    update();
}

void SamplePage::mouseMoveEvent(QMouseEvent *event)
{
    // Nothing was pressed yet, and on an empty path lineTo() would draw from the corner (0, 0).
    if (m_strokes.isEmpty())
        return;
    m_strokes.lineTo(event->localPos());
    update();
}
