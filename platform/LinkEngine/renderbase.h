#pragma once

#include <QByteArray>
#include <QColor>
#include <QImage>

// What shows live pictures, however it draws them. A renderer needs only drawImage(): raw frames become
// pictures for it.
class RenderBase
{
public:
    virtual ~RenderBase() = default;

    virtual void setRGBData(const uchar *data, int width, int height); // 3 bytes a pixel, without gaps
    virtual void drawImage(const QImage &image) = 0; // null: nothing is shown any more
    // Planar YUV 4:2:0: one plane after the other, or each by itself without gaps.
    virtual void setYUVData(const QByteArray &data, const int *lineSizes, int width, int height);
    virtual void setYUVData(uchar *const *planes, int width, int height);
    virtual void setDrawNothingEnabled(bool enabled) { m_drawsNothing = enabled; } // for the client
    virtual void setKeepRatioVisible(bool keep) { m_keepsRatio = keep; }
    virtual bool isKeepRatioVisible() { return m_keepsRatio; }
    virtual void setFillColor(const QColor &color) { m_fillColor = color; }
    virtual QColor getFillColor() { return m_fillColor; }

protected:
    bool m_drawsNothing = false;

private:
    bool m_keepsRatio = false;
    QColor m_fillColor = Qt::black;
};
