#pragma once

#include <QColor>
#include <QString>

// A document like those of a class: text, drawings and photographs on sheets of several sizes, some with
// bookmarks.
void writeMixedDocument(const QString &path, int pages);

// The colour of the strip along the top edge of a page, by which a test can see that the page is on screen.
QColor pageColour(int page);
