#pragma once

class QString;
class QWidget;
class ScaledPicture;

// Lets the user print a picture, clockwise turned by that many degrees, in a dialog over the window. The
// picture fills a page of its own.
void printPicture(const ScaledPicture &picture, int angle, const QString &name, QWidget *window);
