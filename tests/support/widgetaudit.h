#pragma once

#include <QStringList>

class QWidget;

namespace WidgetAudit {

// What a user would stumble over in the widget and all below it, one line each: a text that is still an id, a
// text that is cut off, a button that shows nothing. Empty when all is well.
QStringList faults(QWidget *root);

} // namespace WidgetAudit
