#pragma once

#include <QLabel>

// A label of one line of plain text, shortened where there is too little room. text() stays whole,
// and shows under the pointer.
class ElidedLabel : public QLabel
{
    Q_OBJECT

public:
    explicit ElidedLabel(QWidget *parent = nullptr);

    QSize minimumSizeHint() const override;

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QRect place() const; // of the text
    QString shownText() const;
};
