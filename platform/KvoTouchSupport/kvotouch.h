#pragma once

#include <QObject>
#include <QPoint>

class QWindow;

// Every press in the program, by mouse or by finger, wherever it goes.
class KvoTouch final : public QObject
{
    Q_OBJECT

public:
    // What the screen is touched with. The host tells it.
    enum DeviceType {
        Ordinary = 0,
        NoisyFrame = 1, // reports presses that nobody made: windows don't take them for the user's hand
        WritingFrame = 2, // boards keep their input
        NoisyPen = 4, // as NoisyFrame
    };

    static KvoTouch *instance();

    DeviceType deviceType() const { return m_deviceType; }
    void setDeviceType(DeviceType type) { m_deviceType = type; }
    // The screen is written on with fine tips, so that every touch may be one of a pen. The host tells it.
    bool isThinTouch() const { return m_isThinTouch; }
    void setThinTouch(bool thin) { m_isThinTouch = thin; }
    // A display of the client's own, which offers a wireless network to the devices around it. The host tells
    // it.
    static bool hasKvoDisplay() { return instance()->m_hasKvoDisplay; }
    void setKvoDisplay(bool present) { m_hasKvoDisplay = present; }

    void tellPress(QWindow *window, const QPoint &globalPos, bool byTouch);

signals:
    void mousePressed(QWindow *window, const QPoint &globalPos, bool byTouch);
    // Closes what somebody has opened, unless he pressed there. Who goes on writing beside him doesn't.
    void turnedAway(QWindow *window, const QPoint &globalPos);
    void touchBegin(const QPoint &globalPos);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    KvoTouch();

    DeviceType m_deviceType = Ordinary;
    bool m_isThinTouch = false;
    bool m_hasKvoDisplay = false;
};
