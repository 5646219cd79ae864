#include "common/qrimage.h"

#include <KvoUtils/kvoutils.h>

QImage qrImage(const QString &text)
{
    QImage image;
    image.loadFromData(KvoUtils::genQrCode(text, 1, Qt::black, QStringLiteral("#FFFFFF")));
    return image;
}
