#pragma once

#include "processortime.h"

#include <QImageReader>
#include <QPainter>
#include <QRandomGenerator>
#include <QTemporaryDir>

// Of 24 megapixels, as a JPEG file. Returns its path.
inline QString makePhoto(const QTemporaryDir &folder)
{
    QRandomGenerator random(1);
    constexpr QSize Photo(6000, 4000);
    QImage image(Photo, QImage::Format_RGB32);
    QPainter painter(&image);
    QLinearGradient sky(0, 0, 0, Photo.height());
    sky.setColorAt(0, Qt::darkBlue);
    sky.setColorAt(1, Qt::lightGray);
    painter.fillRect(image.rect(), sky);
    for (int leaf = 0; leaf < 40000; ++leaf) {
        painter.setBrush(QColor::fromHsv(random.bounded(60, 140), random.bounded(256), random.bounded(256)));
        painter.drawEllipse(
            random.bounded(Photo.width()), random.bounded(Photo.height()), random.bounded(60), 20);
    }
    painter.end();
    const QString path = folder.filePath(QStringLiteral("photo.jpg"));
    return image.save(path, nullptr, 90) ? path : QString();
}

// What Qt takes to read it and to make it as large as a window, in ms.
inline double bareLoad(const QString &path, const QSize &view)
{
    const Stopwatch time(Program);
    const QImage image
        = QImageReader(path).read().scaled(view, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    return image.isNull() ? 0 : time.elapsed();
}
