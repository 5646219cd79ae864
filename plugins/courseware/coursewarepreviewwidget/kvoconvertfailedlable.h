#pragma once

#include <QLabel>

// Says that a conversion has failed, on a picture of its own.
class KvoConvertFailedLable final : public QLabel
{
    Q_OBJECT

public:
    explicit KvoConvertFailedLable(QWidget *parent = nullptr);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const QPixmap m_background;
};
