#pragma once

#include <QAbstractButton>

// A round button in the color that it stands for; a transparent one stands for all colors.
class ColorSwatch final : public QAbstractButton
{
    Q_OBJECT

public:
    explicit ColorSwatch(const QColor &color, QWidget *parent = nullptr);

    QColor color() const { return m_color; }
    void setColor(const QColor &color);

    QSize sizeHint() const override { return {26, 26}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QColor m_color;
};
