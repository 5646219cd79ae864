/*
 * Builds Qt style sheets as strings for the caller to set on its widgets. Check boxes and radio
 * buttons share one template and differ in type, picture name and sizes, while push buttons have a
 * fixed sheet without pictures.
 */
#include "stylesheetfactory.h"

namespace {

// Of a button that shows its state by a picture in front of its text.
QString indicatorSheet(const QString &type, const QString &picture, int fontSize, int side)
{
    // The order of the arg() calls matters: the first fills %1 and %2 together, then each number
    // takes the lowest placeholder left, font size before side. A picture name stands for four
    // files, such as checkbox_unchecked.svg and checkbox_checked_disabled.svg.
    return QStringLiteral(
        "%1 { spacing: 6px; font-size: %3px; color: #C3C3C3; background: transparent; border: none; }"
        "%1:disabled { color: #787978; }"
        "%1::indicator { width: %4px; height: %4px; }"
        "%1::indicator:unchecked { image: url(:/images/classroom/button/%2_unchecked.svg); }"
        "%1::indicator:checked { image: url(:/images/classroom/button/%2_checked.svg); }"
        "%1::indicator:unchecked:disabled"
        " { image: url(:/images/classroom/button/%2_unchecked_disabled.svg); }"
        "%1::indicator:checked:disabled"
        " { image: url(:/images/classroom/button/%2_checked_disabled.svg); }")
        .arg(type, picture)
        .arg(fontSize)
        .arg(side);
}

} // namespace

StyleSheetFactory *StyleSheetFactory::classroomStyleSheetInstance()
{
    // Made at the first call and kept until the program ends; callers must not delete it.
    static StyleSheetFactory factory;
    return &factory;
}

QString StyleSheetFactory::checkBoxStyleSheet() const
{
    return indicatorSheet(QStringLiteral("QCheckBox"), QStringLiteral("checkbox"), 12, 16);
}

QString StyleSheetFactory::eClassroomCheckBoxStyleSheet() const
{
    return indicatorSheet(QStringLiteral("QCheckBox"), QStringLiteral("checkbox"), 14, 20);
}

QString StyleSheetFactory::radioButtonStyleSheet() const
{
    return indicatorSheet(QStringLiteral("QRadioButton"), QStringLiteral("radio"), 12, 16);
}

QString StyleSheetFactory::pushButtonStyleSheet() const
{
    return QStringLiteral(
        "QPushButton { padding: 3px 12px; font-size: 12px; color: #F0F0F0; background: #4A4A4A;"
        " border: none; border-radius: 4px; }"
        "QPushButton:hover { background: #5A5A5A; }"
        "QPushButton:pressed { background: #3F3F3F; }"
        "QPushButton:disabled { color: #787978; background: #3A3A3A; }");
}
