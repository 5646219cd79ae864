#include "MultWebShare/websharetipbuttonwidget.h"

#include <QLabel>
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
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_ShowWithoutActivating); // the button keeps the keyboard
    setStyleSheet(QLatin1String(Style));

    auto *arrow = new QLabel(this);
    arrow->setObjectName(QStringLiteral("arrow"));
    arrow->setFixedSize(10, 5);
    auto *label = new QLabel(text, this);
    label->setObjectName(QStringLiteral("textLabel"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(arrow, 0, Qt::AlignHCenter);
    layout->addWidget(label);
    adjustSize();
}

void WebShareTipButtonWidget::showBelow(const QWidget *button)
{
    move(button->mapToGlobal(button->rect().center()) + QPoint(-width() / 2, button->height()));
    show();
}
