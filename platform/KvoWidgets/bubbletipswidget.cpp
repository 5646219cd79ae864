/*
 * Draws a speech bubble around a wrapped text and a button, with an arrow on its upper or lower
 * side. The direction given to show() is kept until the next painting, which derives the arrow
 * from it. A click is only passed on as a signal; hiding the bubble is left to the receiver.
 */
#include "bubbletipswidget.h"

#include <QLabel>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

constexpr int ArrowHeight = 8; // pixels
constexpr int ArrowFromRight = 28;

} // namespace

BubbleTipsWidget::BubbleTipsWidget(bool, QWidget *parent)
    : QWidget(parent)
    , m_text(new QLabel(this))
    , m_button(new QPushButton(this))
{
    setAttribute(Qt::WA_TranslucentBackground);
    m_text->setWordWrap(true);
    m_text->setStyleSheet(QStringLiteral("color: white; font-size: 13px;"));
    m_button->setStyleSheet(QStringLiteral("QPushButton {color: #2F66DD; background: white; border: none;"
                                           " border-radius: 4px; padding: 4px 14px; font-size: 12px;}"
                                           "QPushButton:hover {background: #E8EEFC;}"));
    auto *layout = new QVBoxLayout(this);
    // Leaves room for the arrow above and below, so the contents stay put whichever way it points.
    layout->setContentsMargins(14, ArrowHeight + 10, 14, ArrowHeight + 10);
    layout->addWidget(m_text, 1);
    layout->addWidget(m_button, 0, Qt::AlignRight);
    connect(m_button, &QPushButton::clicked, this, &BubbleTipsWidget::signalGotItClicked);
}

void BubbleTipsWidget::setButtonText(const QString &text)
{
    m_button->setText(text);
}

void BubbleTipsWidget::show(const QString &text, int direction)
{
    m_text->setText(text);
    m_direction = direction;
    // Showing an already visible widget does not repaint it, and the direction may have changed.
    update();
    QWidget::show();
}

void BubbleTipsWidget::paintEvent(QPaintEvent *)
{
    // At a height of 100 the body spans 8 to 92, and the arrow's tip lies at 100 or 0.
    const QRectF body = rect().adjusted(0, ArrowHeight, 0, -ArrowHeight);
    const double edge = m_direction == PointsDown ? body.bottom() : body.top();
    const double tip = m_direction == PointsDown ? edge + ArrowHeight : edge - ArrowHeight;
    const double x = width() - ArrowFromRight;
    QPainterPath path;
    path.addRoundedRect(body, 6, 6);
    QPainterPath arrow;
    arrow.addPolygon(
        QPolygonF({{x - ArrowHeight, edge}, {x, tip}, {x + ArrowHeight, edge}, {x - ArrowHeight, edge}}));
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillPath(path.united(arrow), QColor("#2F66DD"));
}
