#pragma once

#include <QRectF>

struct BoardItem;
class QPainter;
class QTextDocument;

// Paints what shows in the area, in logical units, so it looks the same at every scale. From any thread.
void paintItem(QPainter &painter, const BoardItem &item, const QRectF &area);

// Texts are laid out alike while they are typed and afterwards.
void layOutText(QTextDocument &document, int size, double width);
QRectF textArea(const BoardItem &item);
