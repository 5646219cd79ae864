#pragma once

#include <QObject>
#include <QPoint>

namespace pcmirror {

// Event filter for a widget that shows a cast screen: turns what is done there into a CastInput for the
// device.
class PcMirrorEventSender final : public QObject
{
    Q_OBJECT

public:
    explicit PcMirrorEventSender(QObject *parent, unsigned int = 0, quint64 = 0);

    void setTransform(double sx, double sy); // the device's pixels in one of the widget's
    void setOrigin(const QPoint &origin) { m_origin = origin; } // of the picture in the widget

    bool eventFilter(QObject *watched, QEvent *event) override;

signals:
    void sendCtrlData(const QByteArray &data);

private:
    QPoint toDevice(const QPointF &place) const;

    QPoint m_origin;
    double m_scaleX = 1.0;
    double m_scaleY = 1.0;
};

} // namespace pcmirror
