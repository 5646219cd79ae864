/*
 * Computes a sine tone for each note of the scale; m_frame carries the position from one call to
 * the next, so the pieces join without a gap.
 */
#include "tune.h"

#include <QtMath>

namespace {

constexpr int NoteFrames = Tune::Rate / 3;
constexpr int FadeFrames = 600; // without them each note clicks
// The lowest note stands here once, as the round of 14 notes begins again with it.
constexpr double Scale[] = {261.63, 293.66, 329.63, 349.23, 392.00, 440.00, 493.88, 523.25, 493.88, 440.00,
    392.00, 349.23, 329.63, 293.66};
constexpr double Loudness = 6000;

} // namespace

QByteArray Tune::next(int ms)
{
    // 40 ms make 1764 frames, 7056 bytes.
    const int frames = Rate * ms / 1000;
    QByteArray pcm(frames * 4, '\0');
    auto *samples = reinterpret_cast<qint16 *>(pcm.data());
    for (int i = 0; i < frames; ++i, ++m_frame) {
        const int inNote = int(m_frame % NoteFrames);
        const double pitch = Scale[m_frame / NoteFrames % int(std::size(Scale))];
        // Rises from 0 to 1 and falls again: 300 frames from either end it is 0.5.
        const double fade = qMin(1.0, qMin(inNote, NoteFrames - inNote) / double(FadeFrames));
        const auto sample = qint16(Loudness * fade * qSin(2 * M_PI * pitch * inNote / Rate));
        samples[2 * i] = samples[2 * i + 1] = sample;
    }
    return pcm;
}
