#pragma once

#include <QByteArray>

// A decoded picture as its planes. Formats: 2 is packed RGB of 24 bits, 0 and 12 are planar YUV 4:2:0.
class KvoFrameData final
{
public:
    int getPixFormat() const { return m_format; }
    int getWidth() const { return m_width; }
    int getHeight() const { return m_height; }
    int getLineSize(int plane) const { return plane >= 0 && plane < 3 ? m_lineSizes[plane] : 0; }
    QByteArray getData() const { return m_data; }

private:
    int m_format = 0;
    int m_width = 0;
    int m_height = 0;
    int m_lineSizes[3] = {};
    QByteArray m_data;
};
