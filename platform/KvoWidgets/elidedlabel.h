#pragma once

#include <QLabel>

// A label of one line that shortens its text where there is too little room. text() stays whole.
class ElidedLabel : public QLabel
{
    Q_OBJECT

public:
    using QLabel::QLabel;

    QSize minimumSizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;
};
