#pragma once

#include "picturecodec.h"

#include <QElapsedTimer>

// How sharp moving pictures may be, by how long they take on the slowest line: sharper ones would come late,
// and far between. What stands still is sent as sharp as can be.
class PictureQuality final
{
public:
    int factor(); // as the encoder takes it

    void onSent(qint64 ms); // one picture was on its way for so long
    void onMissed(); // somebody was too slow for some, and needs a complete one

private:
    void coarsen(qint64 ms);

    int m_factor = PictureCodec::Encoder::Sharp;
    QElapsedTimer m_sinceMissed;
    QElapsedTimer m_sinceSlow;
};
