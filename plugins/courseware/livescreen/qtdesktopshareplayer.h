#pragma once

#include <LinkEngine/renderbase.h>

#include <QImage>
#include <QWidget>

// Draws live pictures with QPainter: as large as they fit, in the middle of black. Made without a parent, for
// the layout that takes it.
class QtDesktopSharePlayer final
    : public QWidget
    , public RenderBase
{
    Q_OBJECT

public:
    QtDesktopSharePlayer();

    void drawImage(const QImage &image) override;
    QRect pictureRect() const; // in this widget; without a picture all of it

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QImage m_image;
};
