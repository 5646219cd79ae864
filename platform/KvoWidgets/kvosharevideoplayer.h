#pragma once

#include <QPixmap>
#include <QWidget>

// Shows a picture that changes in parts. As large as the last whole picture.
class KvoShareVideoPlayer final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoShareVideoPlayer(QWidget *parent);

public slots:
    void updateWholePixmap(const QPixmap &picture);
    void updateCell(QRect rect, QPixmap picture);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPixmap m_picture;
};
