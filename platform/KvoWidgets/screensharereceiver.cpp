/*
 * Compares each arriving picture with the one before it. A new size is announced and the whole
 * picture drawn; otherwise just the changed rows go out, at most one rectangle for each stripe.
 */
#include "screensharereceiver.h"

#include "screensharecapture.h"

#include <KvoCamera/picturereceiver.h>

#include <cstring>

namespace {

constexpr int StripeHeight = 64;

// Whole rows of the two pictures, which have the same size and format.
QVector<QRect> changedStripes(const QImage &before, const QImage &now)
{
    QVector<QRect> stripes;
    for (int top = 0; top < now.height(); top += StripeHeight) {
        const int bottom = qMin(top + StripeHeight, now.height());
        // This start is an empty range, which remains if no row differs. If rows 70 and 90 differ,
        // the stripe from 64 to 127 yields one rectangle with rows 70 to 90.
        int first = bottom, last = top - 1;
        for (int row = top; row < bottom; ++row) {
            // Counts four bytes a pixel, so the pictures must have a 32-bit format.
            if (memcmp(before.constScanLine(row), now.constScanLine(row), size_t(now.width()) * 4) == 0)
                continue;
            first = qMin(first, row);
            last = row;
        }
        if (first <= last)
            stripes.append(QRect(QPoint(0, first), QPoint(now.width() - 1, last)));
    }
    return stripes;
}

} // namespace

ScreenShareReceiver::ScreenShareReceiver(
    QObject *parent, quint64, quint64 uid, uchar, ushort shareType, ushort, uchar sharerClientId, uchar)
    : QObject(parent)
    , m_receiver(
          std::make_unique<PictureReceiver>(uid, ScreenShareCapture::streamOf(shareType, sharerClientId)))
{
    connect(m_receiver.get(), &PictureReceiver::shown, this, &ScreenShareReceiver::show);
}

ScreenShareReceiver::~ScreenShareReceiver() = default;

void ScreenShareReceiver::show(const QImage &picture)
{
    // The first picture meets a null one of size 0x0 and so takes the branch for a new size.
    const QImage before = std::exchange(m_last, picture);
    if (before.size() != picture.size()) {
        emit SSWinChange(ushort(picture.width()), ushort(picture.height()), 0);
        emit SSCellDraw(0, picture.rect(), QPixmap::fromImage(picture));
        return;
    }
    for (const QRect &stripe : changedStripes(before, picture))
        emit SSCellDraw(0, stripe, QPixmap::fromImage(picture.copy(stripe)));
}
