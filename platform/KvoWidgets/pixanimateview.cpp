/*
 * Flies pictures across a window: start() makes one label and one geometry animation per entry,
 * runs them side by side and passes on the group's finished signal. setAnimates() has to come
 * before start().
 */
#include "pixanimateview.h"

#include <QLabel>
#include <QParallelAnimationGroup>
#include <QPropertyAnimation>

PixAnimateView::PixAnimateView(QWidget *window)
    : QWidget(window)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setGeometry(window->rect());
}

void PixAnimateView::start()
{
    // Only the corner needs mapping; the size is the same in both coordinate systems.
    const auto local
        = [this](const QRect &global) { return QRect(mapFromGlobal(global.topLeft()), global.size()); };

    auto *flights = new QParallelAnimationGroup(this);
    for (const PixAnimateInfo &info : qAsConst(m_animates)) {
        auto *picture = new QLabel(this);
        picture->setScaledContents(true);
        picture->setPixmap(info.picture);
        picture->setGeometry(local(info.start));

        auto *flight = new QPropertyAnimation(picture, "geometry");
        flight->setStartValue(local(info.start));
        flight->setEndValue(local(info.end));
        flight->setDuration(info.milliseconds);
        flight->setEasingCurve(QEasingCurve::OutCubic);
        flights->addAnimation(flight);
    }
    connect(flights, &QAbstractAnimation::finished, this, &PixAnimateView::finished);
    raise();
    show();
    // This deletes the group with its flights, while the labels stay at their ends as children of
    // this widget.
    flights->start(QAbstractAnimation::DeleteWhenStopped);
}
