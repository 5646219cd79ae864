/*
 * Holds the look that the guide pages share: style sheets, window flags for popups, and the sizing
 * of QR codes.
 */
#include "guideparts.h"

#include <QLabel>

namespace {

constexpr float PictureSide = 104;

} // namespace

QString fontSheet(const QString &colour, int pixels)
{
    // At least 1, as scaled() cuts off fractions and can come down to 0.
    return QStringLiteral("color:%1;font-size:%2px;").arg(colour).arg(qMax(1, pixels));
}

void showQrImage(QLabel *label, const QImage &image, float labelSide, float ratio)
{
    label->setFixedSize(scaled(labelSide, ratio), scaled(labelSide, ratio));
    // Clears an older picture, so that an outdated code can't be scanned.
    if (image.isNull()) {
        label->setPixmap({});
        return;
    }
    const double density = label->devicePixelRatioF();
    // At a ratio of 1.5 and a density of 2, 104 becomes 156 and then 312 pixels, shown as 156. The
    // default scaling doesn't smooth, which keeps the edges of the code sharp.
    const int side = qRound(scaled(PictureSide, ratio) * density);
    QPixmap picture = QPixmap::fromImage(image).scaled(side, side);
    picture.setDevicePixelRatio(density);
    label->setPixmap(picture);
}

QString stepBoxSheet()
{
    return QStringLiteral("QWidget#contentWidget{background: #373737;border-radius: 4px;"
                          "border: 1px solid rgba(255, 255, 255, 0.1);}");
}

void makePopup(QWidget *widget)
{
    widget->setWindowFlags(Qt::FramelessWindowHint | Qt::Popup | Qt::NoDropShadowWindowHint);
    widget->setAttribute(Qt::WA_TranslucentBackground);
}
