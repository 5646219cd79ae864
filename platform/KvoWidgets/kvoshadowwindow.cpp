/*
 * Nests a content widget in a container whose margins hold a painted shadow. Layouts keep the
 * content inside these margins, paintEvent() fills them with the shadow, and where the desktop
 * doesn't blend windows, resizeEvent() cuts the margins off with a mask. Blending is determined
 * once, when the container is made.
 */
#include "kvoshadowwindow.h"

#include <QGuiApplication>
#include <QPainter>

#include <memory>

#include <xcb/xcb.h>

ShadowWindowContainer::ShadowWindowContainer(QWidget *window, const QMargins &shadow, int)
    : QWidget(window)
    , m_content(new QWidget(this))
    , m_isBlended(areWindowsBlended())
{
    const auto fill = [](QWidget *widget) {
        auto *layout = new QVBoxLayout(widget);
        layout->setSpacing(0);
        layout->setContentsMargins(0, 0, 0, 0);
        return layout;
    };
    setContentsMargins(shadow);
    fill(this)->addWidget(m_content);
    // contentLayout() casts the layout set here to QBoxLayout, so it must stay a box layout.
    fill(m_content);
    m_content->setAttribute(Qt::WA_TranslucentBackground);
}

bool ShadowWindowContainer::areWindowsBlended()
{
    if (QGuiApplication::platformName() != QLatin1String("xcb"))
        return true;
    int screen = 0;
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> display(
        xcb_connect(nullptr, &screen), xcb_disconnect);
    // For screen 0 this is "_NET_WM_CM_S0", the selection that a running compositor owns. A
    // missing atom, a missing owner or a failed connection all count as not blended.
    const QByteArray name = "_NET_WM_CM_S" + QByteArray::number(screen);
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&free)> compositor(
        xcb_intern_atom_reply(display.get(),
            xcb_intern_atom(display.get(), true, uint16_t(name.size()), name.constData()), nullptr),
        free);
    if (!compositor || compositor->atom == XCB_ATOM_NONE)
        return false;
    const std::unique_ptr<xcb_get_selection_owner_reply_t, decltype(&free)> owner(
        xcb_get_selection_owner_reply(
            display.get(), xcb_get_selection_owner(display.get(), compositor->atom), nullptr),
        free);
    return owner && owner->owner != XCB_WINDOW_NONE;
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
    // With margins of 10 there are 10 layers of alpha 16. The first reaches 10 pixels beyond the
    // content and the last 1 pixel, so the shadow darkens towards the content as they add up.
    painter.setBrush(QColor(0, 0, 0, 160 / layers));
    for (int i = 0; i < layers; ++i) {
        const double part = double(layers - i) / layers;
        painter.drawRoundedRect(content.adjusted(-shadow.left() * part, -shadow.top() * part,
                                    shadow.right() * part, shadow.bottom() * part),
            shadow.left() * part, shadow.left() * part);
    }
}

void ShadowWindowContainer::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    if (!m_isBlended)
        window()->setMask(contentsRect().translated(mapTo(window(), QPoint())));
}
