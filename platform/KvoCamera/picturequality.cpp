#include "picturequality.h"

#include <cmath>

namespace {

constexpr int Coarsest = 45;
constexpr double WantedMs = 500; // for one picture
constexpr int SlowMs = 700;
// Who is always too slow asks once a second, or later if even complete pictures take longer.
constexpr int AsksAgainMs = 10000;
constexpr int SlowAskingMs = 1150;

constexpr int RecoversMs = 5000;
constexpr int RecoveringStep = 3;

} // namespace

int PictureQuality::factor()
{
    if (m_factor > PictureCodec::Encoder::Sharp && m_sinceSlow.hasExpired(RecoversMs)) {
        m_factor = qMax(PictureCodec::Encoder::Sharp, m_factor - RecoveringStep);
        m_sinceSlow.start();
    }
    return m_factor;
}

void PictureQuality::onSent(qint64 ms)
{
    if (ms > SlowMs)
        coarsen(ms);
}

void PictureQuality::onCompleteWanted(bool hasMissed)
{
    const qint64 ms = m_sinceWanted.isValid() ? m_sinceWanted.elapsed() : AsksAgainMs;
    m_sinceWanted.start();
    if (!hasMissed || ms >= AsksAgainMs)
        return;
    m_sinceSlow.start();
    if (ms > SlowAskingMs)
        coarsen(ms);
}

// Six more halve the size.
void PictureQuality::coarsen(qint64 ms)
{
    m_factor = qMin(Coarsest, m_factor + int(std::ceil(6 * std::log2(double(ms) / WantedMs))));
    m_sinceSlow.start();
}
