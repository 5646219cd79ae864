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
    void onCompleteWanted(bool hasMissed); // by who was too slow for some, or is new

private:
    void coarsen(qint64 ms);

    int m_factor = PictureCodec::Encoder::Sharp;
    QElapsedTimer m_sinceWanted;
    QElapsedTimer m_sinceSlow;
};
