/*
 * Moves a picture across a widget by animating the geometry of a temporary label. The animation is
 * the label's child, so both go together, at the end of the flight or earlier with the widget
 * below.
 */
#include "flight.h"

#include <QLabel>
#include <QPropertyAnimation>

void flyPicture(QWidget *over, const QPixmap &picture, const QRect &from, const QRect &to, int milliseconds)
{
    auto *label = new QLabel(over);
    label->setObjectName(QStringLiteral("flyingPicture"));
    label->setAttribute(Qt::WA_TransparentForMouseEvents);
    // Lets the picture grow or shrink with the label when the two places differ in size.
    label->setScaledContents(true);
    label->setPixmap(picture);
    label->setGeometry(from);
    label->raise();
    label->show();

    auto *flight = new QPropertyAnimation(label, "geometry", label);
    flight->setDuration(milliseconds);
    flight->setStartValue(from);
    flight->setEndValue(to);
    flight->setEasingCurve(QEasingCurve::OutCubic);
    QObject::connect(flight, &QPropertyAnimation::finished, label, &QObject::deleteLater);
    flight->start();
}
