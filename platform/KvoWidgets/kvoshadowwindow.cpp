#include "kvoshadowwindow.h"

#include <QPainter>

ShadowWindowContainer::ShadowWindowContainer(QWidget *window, const QMargins &shadow, int)
    : QWidget(window)
    , m_content(new QWidget(this))
{
    const auto fill = [](QWidget *widget) {
        auto *layout = new QVBoxLayout(widget);
        layout->setSpacing(0);
        layout->setContentsMargins(0, 0, 0, 0);
        return layout;
    };
    setContentsMargins(shadow);
    fill(this)->addWidget(m_content);
    fill(m_content);
    m_content->setAttribute(Qt::WA_TranslucentBackground);
}

void ShadowWindowContainer::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);

    // Layer upon layer, each a pixel smaller than the one below.
    const QMargins shadow = contentsMargins();
    const QRectF content = contentsRect();
    const int layers = qMax(1, qMax(shadow.left(), shadow.bottom()));
    painter.setBrush(QColor(0, 0, 0, 160 / layers));
    for (int i = 0; i < layers; ++i) {
        const double part = double(layers - i) / layers;
        painter.drawRoundedRect(content.adjusted(-shadow.left() * part, -shadow.top() * part,
                                    shadow.right() * part, shadow.bottom() * part),
            shadow.left() * part, shadow.left() * part);
    }
}
