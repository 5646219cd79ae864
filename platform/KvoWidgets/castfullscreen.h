#pragma once

#include "pcmirroreventsender.h"

#include <QImage>
#include <QWidget>

class QToolButton;

// A cast screen over the whole screen of this computer. A click on its button or Escape leaves it.
class CastFullScreen final : public QWidget
{
    Q_OBJECT

public:
    CastFullScreen();

    void setImageSize(const QSize &size) { m_size = size; } // of the device's screen
    void drawImage(const QImage &image);

signals:
    void left();
    void input(const QByteArray &data); // a CastInput

protected:
    bool event(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    QRect picturePlace() const;

    QImage m_image;
    QSize m_size;
    pcmirror::PcMirrorEventSender m_input;
    QToolButton *m_leave;
};
