/*
 * Draws tab titles from the left, keeps the tab bar from selecting by mouse, and makes the tab
 * icons in a full and a dimmed form.
 */
#include "tabstyle.h"

#include <QEvent>
#include <QPainter>
#include <QSvgRenderer>

void TabStyle::drawItemText(QPainter *painter, const QRect &rect, int, const QPalette &palette, bool enabled,
    const QString &text, QPalette::ColorRole textRole) const
{
    // The caller's alignment is dropped. The text starts 5 pixels further right, and the 2 pixels
    // taken off the bottom raise its centre by one.
    QProxyStyle::drawItemText(painter, rect.adjusted(5, 0, 0, -2),
        Qt::AlignLeft | Qt::AlignVCenter | Qt::TextShowMnemonic, palette, enabled, text, textRole);
}

int TabStyle::styleHint(
    StyleHint hint, const QStyleOption *option, const QWidget *widget, QStyleHintReturn *returnData) const
{
    // QTabBar compares this hint with the type of the mouse event; None matches neither press nor
    // release.
    if (hint == SH_TabBar_SelectMouseType)
        return QEvent::None;
    return QProxyStyle::styleHint(hint, option, widget, returnData);
}

QIcon tabIcon(const QString &svgPath, double deviceRatio)
{
    QPixmap upright(QSize(17, 20) * deviceRatio);
    upright.fill(Qt::transparent);
    QPainter iconPainter(&upright);
    QSvgRenderer(svgPath).render(&iconPainter);
    iconPainter.end();

    // The tabs stand on the left: Qt turns them, and the icon with them.
    QPixmap full = upright.transformed(QTransform().rotate(90), Qt::SmoothTransformation);
    QPixmap dimmed = full;
    QPainter painter(&dimmed);
    // Only the alpha of the fill counts here: it leaves about half of the icon's opacity and
    // doesn't touch its colours.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.fillRect(dimmed.rect(), QColor(0, 0, 0, 125));
    painter.end();
    full.setDevicePixelRatio(deviceRatio);
    dimmed.setDevicePixelRatio(deviceRatio);

    QIcon icon;
    for (const auto state : {QIcon::On, QIcon::Off}) {
        icon.addPixmap(full, QIcon::Selected, state);
        icon.addPixmap(full, QIcon::Active, state);
        icon.addPixmap(dimmed, QIcon::Disabled, state);
    }
    icon.addPixmap(full, QIcon::Normal, QIcon::On);
    icon.addPixmap(dimmed, QIcon::Normal, QIcon::Off);
    return icon;
}
