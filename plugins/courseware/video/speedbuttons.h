#pragma once

#include <QObject>

class QAbstractButton;
class QButtonGroup;

// The speeds of a pop-up: buttons that are called so, of which one is pressed.
class SpeedButtons final : public QObject
{
    Q_OBJECT

public:
    explicit SpeedButtons(QButtonGroup *buttons); // becomes the parent

    void setSpeed(float speed); // a speed without button leaves the one before pressed
    float speed() const { return m_speed; }

signals:
    void chosen(float speed); // by the user, and another one than before

private:
    void btntriggered(const QAbstractButton *button);

    QButtonGroup *m_buttons;
    float m_speed = 1;
};
