/*
 * Dresses the client in dark colours with a proxy over Fusion, a palette and a style sheet. The
 * application overload of apply() installs ClientStyle, and its polish() calls the panel overload
 * for each menu that has no style sheet yet. For scroll bars, scrollBarPart() is the one source of
 * geometry: subControlRect() hands out its rectangles, and the drawing asks there too, so a handle
 * is grabbed where it is seen. The button helpers build on icon(), which finds pictures by name in
 * the resources.
 */
#include "shellstyle.h"

#include <QApplication>
#include <QFile>
#include <QLayout>
#include <QMenu>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QScrollBar>
#include <QStyleOption>
#include <QToolButton>
#include <QToolTip>

namespace {

// Of a handle in a groove, without arrows.
QRect scrollBarPart(const QStyleOptionSlider &bar, QStyle::SubControl part)
{
    constexpr int ShortestHandle = 32;
    const bool lies = bar.orientation == Qt::Horizontal;
    const int length = lies ? bar.rect.width() : bar.rect.height();
    // In 64 bits, as the ends of an int range may lie further apart than an int can hold.
    const qint64 whole = qint64(bar.maximum) - bar.minimum + bar.pageStep;
    // The handle's share of the groove is that of one page in the whole: with a range of 0 to 900,
    // a page of 100 and a groove of 500, it is 50 long. A groove of 200 would give 20, which is
    // raised to 32. A groove shorter than 32 is filled, since the lower bound must not exceed the
    // upper one. An empty range with no page would divide by zero but for the qMax.
    const int handle = qBound(
        qMin(ShortestHandle, length), int(qint64(length) * bar.pageStep / qMax(whole, qint64(1))), length);
    // The handle can only travel over what it leaves free: in the example, value 450 of 900 puts
    // it at 225 of 450.
    const int start = QStyle::sliderPositionFromValue(
        bar.minimum, bar.maximum, bar.sliderPosition, length - handle, bar.upsideDown);

    const auto piece = [&](int from, int to) {
        return lies ? QRect(from, 0, to - from, bar.rect.height())
                    : QRect(0, from, bar.rect.width(), to - from);
    };
    // The two pages and the handle fill the groove without gap or overlap, in the example 0 to
    // 225, 225 to 275 and 275 to 500. Arrows get an empty rectangle, so they can't be hit.
    switch (part) {
    case QStyle::SC_ScrollBarGroove:
        return piece(0, length);
    case QStyle::SC_ScrollBarSubPage:
        return piece(0, start);
    case QStyle::SC_ScrollBarSlider:
        return piece(start, start + handle);
    case QStyle::SC_ScrollBarAddPage:
        return piece(start + handle, length);
    default:
        return QRect();
    }
}

// Menus, tool tips and scroll bars look alike on the client's panels and on shared windows, whose style
// sheets say nothing of them.
class ClientStyle final : public QProxyStyle
{
public:
    ClientStyle()
        : QProxyStyle(QStringLiteral("fusion"))
    { }

    using QProxyStyle::polish;
    // The test for an empty sheet lets a menu keep one of its own. It also ends the round when
    // setting the sheet polishes the menu again.
    void polish(QWidget *widget) override
    {
        QProxyStyle::polish(widget);
        if (qobject_cast<QMenu *>(widget) && widget->styleSheet().isEmpty())
            ShellStyle::apply(widget);
        else if (qobject_cast<QScrollBar *>(widget))
            widget->setAttribute(Qt::WA_OpaquePaintEvent, false); // lies on what it scrolls, dark or light
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption *option, QPainter *painter,
        const QWidget *widget) const override
    {
        if (element != PE_PanelTipLabel) {
            QProxyStyle::drawPrimitive(element, option, painter, widget);
            return;
        }
        // The first fill stays visible as a frame one pixel wide around the second.
        painter->fillRect(option->rect, QColor(0x454D5D));
        painter->fillRect(option->rect.adjusted(1, 1, -1, -1), option->palette.toolTipBase());
    }

    // Draws the handle alone. The groove is left unpainted, which needs the opaque attribute
    // cleared in polish(), or old pixels would remain there.
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex *option, QPainter *painter,
        const QWidget *widget) const override
    {
        if (control != CC_ScrollBar) {
            QProxyStyle::drawComplexControl(control, option, painter, widget);
            return;
        }
        // Qt also names the part under the pointer here, so the handle gets denser on hovering,
        // not just while it is dragged.
        const bool isHeld = option->activeSubControls & SC_ScrollBarSlider;
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(isHeld ? QColor(128, 140, 164, 220) : QColor(128, 140, 164, 130));
        // One pixel is left free all round: a bar 10 thick gets a handle of 8, which a radius of 4
        // rounds to half circles at the ends.
        const QRectF handle = subControlRect(control, option, SC_ScrollBarSlider, widget);
        painter->drawRoundedRect(handle.adjusted(1, 1, -1, -1), 4, 4);
    }

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex *option, SubControl part,
        const QWidget *widget) const override
    {
        // The cast gives null for an option of another type, which then goes to Fusion like any
        // other control.
        const auto *bar = qstyleoption_cast<const QStyleOptionSlider *>(option);
        return control == CC_ScrollBar && bar ? scrollBarPart(*bar, part)
                                              : QProxyStyle::subControlRect(control, option, part, widget);
    }

    // Fusion's own disabled one is hardly darker than a white one, and its selected one is hard to make out.
    QPixmap generatedIconPixmap(QIcon::Mode mode, const QPixmap &pixmap, const QStyleOption *) const override
    {
        if (mode != QIcon::Disabled)
            return pixmap;
        // The copy has to take over the pixel ratio before painting starts. Otherwise a picture of
        // 32 pixels with ratio 2 would cover just 16 of them. A new pixmap has undefined content,
        // hence the transparent fill.
        QPixmap dimmed(pixmap.size());
        dimmed.setDevicePixelRatio(pixmap.devicePixelRatio());
        dimmed.fill(Qt::transparent);
        QPainter painter(&dimmed);
        painter.setOpacity(0.35);
        painter.drawPixmap(0, 0, pixmap);
        return dimmed;
    }

    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
        QStyleHintReturn *returnData) const override
    {
        // The system's would look foreign.
        return hint == SH_DialogButtonBox_ButtonsHaveIcons
            ? 0
            : QProxyStyle::styleHint(hint, option, widget, returnData);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override
    {
        // The tip's 5 include the frame pixel drawn above, and the handle's rounding counts on the
        // 10.
        switch (metric) {
        case PM_ToolTipLabelFrameWidth:
            return 5;
        case PM_ScrollBarExtent:
            return 10;
        default:
            return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }
};

} // namespace

void ShellStyle::apply(QApplication &application)
{
    // The application takes ownership of the style.
    QApplication::setStyle(new ClientStyle);
    QApplication::setWindowIcon(icon(QStringLiteral("logo")));

    QFont font(QStringLiteral("Inter"));
    font.setPixelSize(13);
    application.setFont(font);

    const QColor text(0xE8EAF0), dimmed(0x6B7486), accent(0x3F7CFF);
    QPalette palette;
    palette.setColor(QPalette::Window, 0x20242E);
    palette.setColor(QPalette::Base, 0x181B22);
    palette.setColor(QPalette::AlternateBase, 0x20242E);
    palette.setColor(QPalette::Button, 0x2C323E);
    palette.setColor(QPalette::ToolTipBase, 0x2C323E);
    palette.setColor(QPalette::Highlight, accent);
    palette.setColor(QPalette::Link, accent);
    palette.setColor(QPalette::HighlightedText, Qt::white);
    // Setting a role without a group sets it for all groups, so the disabled colour must come
    // second.
    for (const auto role :
        {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText}) {
        palette.setColor(role, text);
        palette.setColor(QPalette::Disabled, role, dimmed);
    }
    palette.setColor(QPalette::PlaceholderText, dimmed);
    application.setPalette(palette);
    // Tool tips keep a palette and font apart from the application's.
    QToolTip::setPalette(palette);
    QToolTip::setFont(font);
}

// The sheet also reaches the panel's children. If the resource can't be opened, the panel keeps
// the sheet it had. Without the attribute, a plain QWidget subclass would not paint the background
// that a sheet gives it.
void ShellStyle::apply(QWidget *panel)
{
    QFile file(QStringLiteral(":/desktop/desktop.qss"));
    if (file.open(QIODevice::ReadOnly))
        panel->setStyleSheet(QString::fromUtf8(file.readAll()));
    panel->setAttribute(Qt::WA_StyledBackground);
}

QIcon ShellStyle::icon(const QString &name)
{
    return QIcon(QStringLiteral(":/desktop/images/%1.svg").arg(name));
}

QToolButton *ShellStyle::addButton(QLayout *layout, const QString &iconName, const QString &toolTip)
{
    QToolButton *button = addButton(layout, icon(iconName), toolTip);
    button->setObjectName(iconName + QStringLiteral("Button"));
    return button;
}

// The button starts without a parent and gets one, and with it an owner, from the layout's widget.
// It shows no text, so the tool tip also serves as its name for screen readers.
QToolButton *ShellStyle::addButton(QLayout *layout, const QIcon &icon, const QString &toolTip)
{
    auto *button = new QToolButton;
    button->setIcon(icon);
    button->setToolTip(toolTip);
    button->setAccessibleName(toolTip);
    button->setFocusPolicy(Qt::NoFocus); // keys belong to the shared windows
    layout->addWidget(button);
    return button;
}
