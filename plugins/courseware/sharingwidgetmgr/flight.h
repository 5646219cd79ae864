#pragma once

#include <QPixmap>
#include <QRect>

class QWidget;

// Lets a picture fly over the widget, in whose coordinates both places are, and vanish where it arrives.
void flyPicture(QWidget *over, const QPixmap &picture, const QRect &from, const QRect &to, int milliseconds);
