#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

// A hint that stays until the user has pressed its button.
class BubbleTipsWidget final : public QWidget
{
    Q_OBJECT

public:
    enum Direction { PointsDown = 5, PointsUp = 6 }; // at its right end

    BubbleTipsWidget(bool, QWidget *parent);

    void setButtonText(const QString &text);
    void show(const QString &text, int direction);
    using QWidget::show;

signals:
    void signalGotItClicked();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QLabel *m_text;
    QPushButton *m_button;
    int m_direction = PointsUp;
};
