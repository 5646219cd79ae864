#include "darkscrollbar.h"

#include <QScrollBar>

void setDarkStyle(QScrollBar *bar, const char *groove)
{
    bar->setFixedWidth(10);
    bar->setStyleSheet(
        QString("QScrollBar:vertical { background: %1; border: none; margin: 0px 2px 0px 2px; }"
                "QScrollBar::handle:vertical { background: #6D6D6D; border: none;"
                " border-radius: 3px; min-width: 6px; max-width: 6px; min-height: 60px; }"
                "QScrollBar::handle:vertical:hover { background: #B0B0B0; }"
                "QScrollBar::add-line, QScrollBar::sub-line, QScrollBar::add-page,"
                "QScrollBar::sub-page { background: transparent; border: none; height: 0px; }")
            .arg(groove));
}
