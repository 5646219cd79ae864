#pragma once

#include <QImage>

// The QR code of a text, a pixel for each of its modules.
QImage qrImage(const QString &text);
