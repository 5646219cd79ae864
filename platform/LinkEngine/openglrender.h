#pragma once

#include "renderbase.h"

#include <QOpenGLWidget>

// Draws live pictures through the graphics card.
class OpenGLRender final
    : public QOpenGLWidget
    , public RenderBase
{
    Q_OBJECT

public:
    explicit OpenGLRender(QWidget *parent = nullptr);

    void drawImage(const QImage &image) override;

protected:
    void paintGL() override;

private:
    QImage m_image;
};
