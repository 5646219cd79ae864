#pragma once

#include "boardpicture.h"

#include <QRectF>

struct BoardItem;
class QPainter;
class QTextDocument;

// Paints what shows in the area, in logical units, so it looks the same at every scale. From any thread. In
// place of a picture that isn't decoded there is a grey area.
void paintItem(
    QPainter &painter, const BoardItem &item, const QRectF &area, const DecodedPictures &pictures = {});

// About how long that takes, in ms; more rather than less.
double paintingTime(const BoardItem &item, const QRectF &area, double scale);

// How many pixels a picture takes there.
QSize pixelSize(const QRectF &area, double scale);

// Texts are laid out alike while they are typed and afterwards.
void layOutText(QTextDocument &document, int size, double width);
QRectF textArea(const BoardItem &item);
