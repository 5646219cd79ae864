#pragma once

#include <QColor>
#include <QString>

// The colours of the dark classroom look.
namespace KvoColor {

QColor textColor(int level); // 0 is the brightest, each further level is dimmer
QString toString(const QColor &color); // for style sheets

} // namespace KvoColor
