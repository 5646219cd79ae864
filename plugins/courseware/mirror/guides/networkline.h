#pragma once

#include <QString>

class QLabel;
class QLayout;

// An icon and the name of the wireless network that this computer is in, or that text when it is wired. The
// name is looked up beside the GUI thread.
void showNetwork(QLabel *icon, QLabel *name, const QString &wiredText);

// The network with this computer's address in it, in that style. The icon may be the caller's, who sizes it
// then.
QLayout *networkLine(const QString &sheet, QLabel *icon = nullptr);
