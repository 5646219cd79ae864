#pragma once

#include <QPixmap>
#include <QScreen>
#include <QWidget>

#include <optional>
#include <vector>

// Shows the screens as they are and lets the user drag a frame around a part of them. Ends with one signal,
// also when it is closed, and goes then.
class ScreenRegionPicker final : public QWidget
{
    Q_OBJECT

public:
    ScreenRegionPicker();

signals:
    void picked(const QPixmap &region);
    void canceled();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    struct Screen
    {
        QRect place; // in this window
        QPixmap picture;
    };

    QPixmap region() const;

    std::vector<Screen> m_screens;
    std::optional<QPoint> m_start;
    QRect m_frame;
    bool m_isDone = false;
};
