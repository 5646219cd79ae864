/*
 * Builds the large board that the benchmarks load, in memory and the same in each run, as the
 * random generators have fixed seeds. fullBoard() appends the photos first and then the strokes,
 * each as a BeginStroke and its points under one id. The constants here also give the callers
 * their page size and counts.
 */
#pragma once

#include <KvoPainter/edbfile.h>

#include <QBuffer>
#include <QImage>
#include <QRandomGenerator>

#include <cmath>

// A board as full as they get: pages of handwriting, and photos.

constexpr QSize Page(1280, 590);
constexpr int Pages = 50;
constexpr int StrokesOnPage = 300;
constexpr int Photos = 20;
constexpr QSize PhotoSize(6000, 4000);

// As large as what a camera makes of them.
inline QByteArray photo(int number)
{
    QRandomGenerator random{quint32(number)};
    QImage image(PhotoSize, QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const int grain = int(random.generate() & 15);
            // The grain of 0 to 15 keeps the JPEG from shrinking to almost nothing. The channels
            // stay below 256: red is at most 5999 / 30 + 15 = 214.
            line[x] = qRgb(x / 30 + grain, y / 20 + grain, (x + y) / 60 + grain);
        }
    }
    QByteArray bytes;
    QBuffer buffer(&bytes);
    image.save(&buffer, "JPG", 87);
    return bytes;
}

inline EdbFile fullBoard()
{
    EdbFile board;
    board.page = Page;
    board.pages = Pages;
    board.color = Qt::white;
    quint64 clock = 0;
    for (int i = 0; i < Photos; ++i) {
        // Photos stand on every second page: number 19 starts at 38 * 590 + 20 = 22440.
        const QRect place(200, i * 2 * Page.height() + 20, 800, 533);
        board.edits.append(PlacePicture{{++clock, 1}, place.topLeft() * BoardPrecision,
            place.bottomRight() * BoardPrecision, 0, BoardPicture::fromBytes(photo(i))});
    }
    QRandomGenerator random(1);
    for (int i = 0; i < Pages * StrokesOnPage; ++i) {
        // The integer division gives the page: strokes 0 to 299 go to page 0, the next 300 to page
        // 1.
        const QPoint start(random.bounded(10, Page.width() - 170),
            i / StrokesOnPage * Page.height() + random.bounded(20, Page.height() - 20));
        AddPoints word{{++clock, 1}, 1, {}};
        for (int point = 1; point < 40; ++point)
            word.points.append(
                (start + QPoint(4 * point, qRound(15 * std::sin(point / 2.0)))) * BoardPrecision);
        board.edits.append(BeginStroke{word.id, {}, {}, 3, 0xff000000, start * BoardPrecision});
        board.edits.append(word);
    }
    return board;
}
