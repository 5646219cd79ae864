/*
 * Shows a short text with an arrow in a small frameless window of its own, below a button or,
 * where the screen ends, above it, without taking the focus.
 */
#include "MultWebShare/websharetipbuttonwidget.h"

#include "common/cutout.h"

#include <QLabel>
#include <QScreen>
#include <QVBoxLayout>

namespace {

constexpr char Style[] = R"(
    QWidget { background: transparent; border: none; }
    #arrow { image: url(:/MultWebShareWidget/images/MultWebShareWidget/tiparrow.svg); }
    #textLabel {
        background: rgba(0, 0, 0, 0.75);
        border-radius: 6px;
        padding: 8px 12px;
        color: #FFFFFF;
        font-size: 14px;
    })";

} // namespace

WebShareTipButtonWidget::WebShareTipButtonWidget(const QString &text, QWidget *parent)
    : QWidget(
        parent, Qt::Tool | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint | Qt::WindowStaysOnTopHint)
    , m_arrow(new QLabel(this))
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_ShowWithoutActivating); // the button keeps the keyboard
    setStyleSheet(QLatin1String(Style));

    m_arrow->setObjectName(QStringLiteral("arrow"));
    m_arrow->setFixedSize(10, 5);
    auto *label = new QLabel(text, this);
    label->setObjectName(QStringLiteral("textLabel"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_arrow, 0, Qt::AlignHCenter);
    layout->addWidget(label);
    // showAt() works with the size before the window is first shown, so it has to be right from
    // here on.
    adjustSize();
}

void WebShareTipButtonWidget::showAt(const QWidget *button)
{
    const QRect screen = button->screen()->availableGeometry();
    const QPoint centre = button->mapToGlobal(button->rect().center());
    // Measured from the button's centre: at a height of 28 the tip begins 28 pixels below it, 14
    // below the edge.
    QRect place(centre + QPoint(-width() / 2, button->height()), size());
    const bool isAbove = place.bottom() > screen.bottom();
    if (isAbove)
        place.moveBottom(centre.y() - button->height());
    // A tip wider than the screen would make the upper bound less than the lower; qMax() then
    // aligns it left.
    place.moveLeft(qBound(screen.left(), place.left(), qMax(screen.left(), screen.right() - width())));
    m_arrow->setVisible(!isAbove);
    move(place.topLeft());
    cutOut(this);
    show();
}
