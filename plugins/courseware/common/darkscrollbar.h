#pragma once

class QScrollBar;

// The narrow scroll bar of dark windows. The groove is any colour of a style sheet.
void setDarkStyle(QScrollBar *bar, const char *groove);
