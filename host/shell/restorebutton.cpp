#include "restorebutton.h"

#include "shellstyle.h"

#include <KvoUtils/doubleclicks.h>

#include <QPainter>
#include <QPainterPath>

namespace {

constexpr QRect Picture(11, 14, 32, 32);

// As a page that hasn't been shown yet, or an empty one. A dark one tells nothing at this size either.
bool isBlank(const QPixmap &pixmap)
{
    constexpr int LeastContrast = 120;
    const QImage image = pixmap.toImage();
    int darkest = 255;
    int lightest = 0;
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const int grey = qGray(image.pixel(x, y));
            darkest = qMin(darkest, grey);
            lightest = qMax(lightest, grey);
        }
    }
    return lightest - darkest < LeastContrast;
}

} // namespace

RestoreButton::RestoreButton(QWidget *classroom)
    : ButtonRestoreCourseware(classroom)
{
    setObjectName(QStringLiteral("restoreButton"));
    setFixedSize(Size, Size);
    setCursor(Qt::PointingHandCursor);
    setFocusPolicy(Qt::NoFocus);
    setToolTip(qtTrId("ID_Desktop_OpenCourseware"));
    setAccessibleName(toolTip());
    setAttribute(Qt::WA_DeleteOnClose); // a button lasts for one class
    ignoreDoubleClicks(this);
    hide();
}

void RestoreButton::setAuthority(bool authority)
{
    m_hasAuthority = authority;
    setVisible(m_isWanted && m_hasAuthority);
}

void RestoreButton::setButtonVisible(bool visible)
{
    m_isWanted = visible;
    setVisible(m_isWanted && m_hasAuthority);
}

void RestoreButton::moveButton(const QPoint &position)
{
    m_usualPlace = position;
    place();
}

void RestoreButton::setShelf(const QRect &shelf)
{
    m_shelf = shelf;
    place();
}

void RestoreButton::place()
{
    constexpr int Margin = 8;
    const int middle = m_shelf.center().y() - height() / 2;
    move(m_shelf.isEmpty() ? m_usualPlace : QPoint(m_shelf.left() + Margin, qMax(m_shelf.top(), middle)));
}

void RestoreButton::setCoursewareCount(int count)
{
    m_count = count;
    update();
}

void RestoreButton::setCoursewareIcon(const QString &iconPath, const QPixmap &thumbnail)
{
    m_courseware = QIcon(iconPath);
    // In advance: a painter scales down by leaving pixels out, and of a page little would stay.
    m_thumbnail = thumbnail.isNull() ? thumbnail
                                     : thumbnail.scaled(Picture.size() * devicePixelRatioF(),
                                         Qt::KeepAspectRatio, Qt::SmoothTransformation);
    m_thumbnail.setDevicePixelRatio(devicePixelRatioF());
    if (isBlank(m_thumbnail))
        m_thumbnail = QPixmap(); // its icon tells more
    update();
}

void RestoreButton::onPopupShown()
{
    if (!m_popup)
        return;

    const int above = y() - m_popup->height();
    const int lowest = parentWidget()->height() - m_popup->height();
    m_popup->move(x(), above >= 0 ? above : qBound(0, geometry().bottom(), qMax(0, lowest)));
    m_popup->raise();
}

QPoint RestoreButton::dockItemGlobalPos(const QString &) const
{
    return mapToGlobal(QPoint(0, 0));
}

void RestoreButton::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);

    const QRectF body(4.5, 7.5, 44, 44);
    QPainterPath frame;
    frame.addRoundedRect(body, 10, 10);
    painter.fillPath(frame, QColor(isDown() ? 0x1B1F28 : underMouse() ? 0x39414F : 0x2C323E));

    if (!m_thumbnail.isNull()) {
        QRectF target(QPointF(0, 0), QSizeF(m_thumbnail.size()) / m_thumbnail.devicePixelRatio());
        target.moveCenter(QRectF(Picture).center());
        painter.drawPixmap(target, m_thumbnail, m_thumbnail.rect());
    } else {
        const QIcon icon = m_courseware.isNull() ? ShellStyle::icon(QStringLiteral("windows")) : m_courseware;
        icon.paint(&painter, Picture.adjusted(3, 3, -3, -3));
    }
    painter.setPen(QColor(0x454D5D));
    painter.drawPath(frame);

    if (m_count == 0)
        return;
    const QString count = QString::number(m_count);
    QFont font = this->font();
    font.setPixelSize(11);
    font.setWeight(QFont::DemiBold);
    painter.setFont(font);
    const int badgeWidth = qMax(18, painter.fontMetrics().horizontalAdvance(count) + 10);
    const QRectF badge(width() - badgeWidth - .5, .5, badgeWidth, 18);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0x3F7CFF));
    painter.drawRoundedRect(badge, 9, 9);
    painter.setPen(Qt::white);
    painter.drawText(badge, Qt::AlignCenter, count);
}
