#pragma once

#include "swipesteps.h"

#include <QObject>

class HoverPopup;
class KvoSliderWidgetVer;
class QLabel;
class QSlider;
class QToolButton;
class QVolumeToolButton;

// The controls that the bars of sound and video have in common, with their looks. Each bar lays them out
// itself. Times are in ms.
class MediaControls final : public QObject
{
    Q_OBJECT

public:
    // The large ones are for the electronic classroom. There, and in previews, a click opens what otherwise
    // the pointer opens. Those of previews follow the window's style sheet, by their names and by the
    // properties "playing" and "muted".
    enum Look { Classroom, LargeClassroom, Preview };
    MediaControls(QWidget *window, Look look);

    QToolButton *playButton() const { return m_playButton; }
    QSlider *positionSlider() const { return m_positionSlider; }
    QWidget *timeText() const { return m_timeText; }
    QVolumeToolButton *volumeButton() const { return m_volumeButton; }
    QToolButton *repeatButton() const { return m_repeatButton; }

    void setControlButtonSize(QToolButton *button) const; // of the bar's other buttons too

    void setPlayButtonStyle(bool playIcon); // else the one that pauses
    void setDuration(qint64 duration);
    // The slider stays while the user holds it.
    void setPosition(qint64 position);
    void setControlsEnabled(bool enabled);
    void setControlsEnabledLook(bool enabled); // of slider and time

    static int usualVolume(); // for a new player
    int volume() const;
    void setVolume(int volume);

    void followSwipes(QWidget *target); // two fingers change volume and position

signals:
    void activated(); // the user's hand is on one of them
    void playPressed();
    void positionMoved(int position); // still held
    void positionChosen(int position);
    void positionGivenUp(); // the slider was taken out of the user's hand
    void positionSwiped(int position);
    void volumeChanged(int volume);
    void volumeChosen();

private:
    void initSlider();
    void initTime();
    void initVolume(QWidget *window);
    void setVolumeButtonStyle(bool muted);
    void onVerticalScrollGesture(int delta, bool isBegin);
    void onHorizontalScrollGesture(int delta, bool isBegin);

    const Look m_look;
    QToolButton *m_playButton;
    QSlider *m_positionSlider;
    QWidget *m_timeText;
    QLabel *m_currentTimeLabel;
    QLabel *m_separatorLabel;
    QLabel *m_durationLabel;
    QVolumeToolButton *m_volumeButton;
    KvoSliderWidgetVer *m_volumeSlider;
    HoverPopup *m_volumePopup;
    QToolButton *m_repeatButton;
    SwipeSteps m_swipe;
};
