#pragma once

#include <QImage>
#include <QString>

class QLabel;
class QWidget;

// What the guides to casting share. They grow with the window that they stand in: every measure is that of
// the design times a ratio.

inline int scaled(float size, float ratio)
{
    return static_cast<int>(size * ratio);
}

QString fontSheet(const QString &colour, int pixels);

// The label becomes that large, its picture somewhat smaller.
void showQrImage(QLabel *label, const QImage &image, float labelSide, float ratio);

QString stepBoxSheet(); // of the "contentWidget" around the steps

// A window without a frame that hides when the user clicks outside it.
void makePopup(QWidget *widget);
