#pragma once

// What a window with a media player offers the assistant, beside being a SharingWidget.
class Player
{
public:
    virtual void playOrPause(bool play) = 0;

protected:
    ~Player() = default;
};
