#pragma once

#include <QString>

// How buttons and boxes look on the dark bars and panels of a class.
class StyleSheetFactory final
{
public:
    static StyleSheetFactory *classroomStyleSheetInstance();

    QString checkBoxStyleSheet() const;
    QString eClassroomCheckBoxStyleSheet() const; // for the frame's larger bars
    QString radioButtonStyleSheet() const;
    QString pushButtonStyleSheet() const;

private:
    StyleSheetFactory() = default;
};
