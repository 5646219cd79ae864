#pragma once

#include <QPixmap>
#include <QPointer>
#include <QWidget>

// A picture on its way. Rectangles are global.
struct PixAnimateInfo
{
    QPixmap picture;
    QPointer<QWidget> window; // that the picture shows
    QRect start;
    QRect unused;
    QRect end;
    int milliseconds = 0;
};

// Lets pictures fly over a window. Covers the window until it is deleted; input passes through.
class PixAnimateView final : public QWidget
{
    Q_OBJECT

public:
    explicit PixAnimateView(QWidget *window);

    void setAnimates(const QList<PixAnimateInfo> &animates) { m_animates = animates; }
    void start();

signals:
    void finished(); // all have arrived

private:
    QList<PixAnimateInfo> m_animates;
};
