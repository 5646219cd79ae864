#pragma once

#include <QIcon>

class QApplication;
class QLayout;
class QToolButton;
class QWidget;

// The look of the client's own bars and panels. Shared windows bring theirs, so nothing here reaches them but
// font and palette.
namespace ShellStyle {

void apply(QApplication &application);
void apply(QWidget *panel); // a panel and what it contains

QIcon icon(const QString &name); // one of the desktop's own pictures
QToolButton *addButton(QLayout *layout, const QIcon &icon, const QString &toolTip);
QToolButton *addButton(QLayout *layout, const QString &iconName, const QString &toolTip);

} // namespace ShellStyle
