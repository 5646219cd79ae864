/*
 * Makes up what a phone would show and play. picture() keeps no state and draws the clock from the
 * current time, so two calls within one second give equal pictures. nextSound() goes by the number
 * of its calls in m_ticks instead, not by the clock.
 */
#include "samplephone.h"

#include <QPainter>
#include <QTime>

#include <cmath>

namespace {

constexpr QSize Screen(390, 844);
constexpr int Rate = 44100;

// Expects the origin at the clock's centre. 0 turns point up, 0.25 to the right; without the
// restore, each hand would be turned on from the one before.
void paintHand(QPainter &painter, double turns, int length, int width, const QColor &color)
{
    painter.save();
    painter.rotate(360 * turns);
    painter.setPen(QPen(color, width, Qt::SolidLine, Qt::RoundCap));
    painter.drawLine(0, 0, 0, -length);
    painter.restore();
}

} // namespace

QImage SamplePhone::picture() const
{
    const QTime now = QTime::currentTime();
    QImage picture(Screen, QImage::Format_RGB32);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient ground(0, 0, 0, Screen.height());
    ground.setColorAt(0, QColor("#1f5f8b"));
    ground.setColorAt(1, QColor("#f2a65a"));
    painter.fillRect(picture.rect(), ground);

    painter.setPen(Qt::white);
    QFont font = painter.font();
    font.setPixelSize(72);
    painter.setFont(font);
    painter.drawText(
        QRect(0, 90, Screen.width(), 90), Qt::AlignCenter, now.toString(QStringLiteral("HH:mm")));
    font.setPixelSize(18);
    painter.setFont(font);
    painter.drawText(QRect(20, 720, Screen.width() - 40, 60), Qt::AlignCenter | Qt::TextWordWrap, m_receiver);

    painter.translate(Screen.width() / 2, 430);
    painter.setPen(QPen(Qt::white, 6));
    painter.setBrush(QColor(255, 255, 255, 40));
    painter.drawEllipse(QPoint(0, 0), 140, 140);
    const double minutes = now.minute() + now.second() / 60.0;
    // At 15:30:00 this is (3 + 0.5) / 12, about 0.29 turns: halfway between 3 and 4.
    paintHand(painter, (now.hour() % 12 + minutes / 60) / 12, 70, 10, Qt::white);
    paintHand(painter, minutes / 60, 105, 7, Qt::white);
    paintHand(painter, now.second() / 60.0, 120, 3, QColor("#ffd23f"));
    return picture;
}

QByteArray SamplePhone::nextSound()
{
    // 44100 * 100 / 1000 = 4410 frames, each of 4 bytes: two channels with 16 bits.
    constexpr int Frames = Rate * TickMs / 1000;
    QByteArray pcm(Frames * 4, '\0');
    // Calls 0, 10, 20 and so on hold a tone; the others leave the zeros, which are silence.
    if (m_ticks++ % (1000 / TickMs) == 0) {
        auto *samples = reinterpret_cast<qint16 *>(pcm.data());
        for (int i = 0; i < Frames; ++i) {
            // Down to about a third after 600 frames, and to nearly nothing at the last one, so
            // the tone doesn't break off.
            const double fading = std::exp(-i / 600.0);
            samples[2 * i] = samples[2 * i + 1] = qint16(6000 * fading * std::sin(i * 2 * M_PI * 880 / Rate));
        }
    }
    return pcm;
}
