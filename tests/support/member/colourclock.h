#pragma once

#include <QDateTime>
#include <QEvent>
#include <QImage>
#include <QJsonArray>
#include <QPixmap>
#include <QWidget>

// Notes each new colour in the middle of a picture: [milliseconds since the epoch, colour]. Belongs to it.
class ColourClock final : public QObject
{
public:
    explicit ColourClock(QWidget *picture)
        : QObject(picture)
        , m_picture(picture)
    {
        picture->installEventFilter(this);
    }

    QJsonArray times;

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Paint && !m_isLooking)
            QMetaObject::invokeMethod(this, &ColourClock::look, Qt::QueuedConnection); // once it is painted
        return false;
    }

private:
    void look()
    {
        m_isLooking = true;
        const QImage middle = m_picture->grab(QRect(m_picture->rect().center(), QSize(1, 1))).toImage();
        m_isLooking = false;
        const QString colour = middle.pixelColor(0, 0).name();
        if (times.isEmpty() || times.last().toArray().last() != colour)
            times.append(QJsonArray{double(QDateTime::currentMSecsSinceEpoch()), colour});
    }

    QWidget *const m_picture;
    bool m_isLooking = false;
};
