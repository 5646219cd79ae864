#pragma once

#include <QImage>
#include <QVector>

// A picture and its halves, so that it shows fast and smooth at every size. Shared when copied. Make it off
// the GUI thread: photos have many pixels.
class ScaledPicture final
{
public:
    ScaledPicture() = default;
    explicit ScaledPicture(const QImage &upright);

    bool isNull() const { return m_levels.isEmpty(); }
    QSize size() const { return full().size(); }
    const QImage &full() const;
    // The smallest one that is still at least this large, else the full picture.
    const QImage &atLeast(const QSize &size) const;

private:
    QVector<QImage> m_levels; // the full picture first
};
