#pragma once

// What a window with a media player offers the assistant, beside being a SharingWidget.
class Player
{
public:
    virtual bool playOrPause(bool play) = 0; // false: the member may not

protected:
    ~Player() = default;
};
