#pragma once

#include <functional>

// A box takes the pen from everybody, so it opens only when nobody draws any more.
class WaitingBox final
{
public:
    void waitWhile(const std::function<bool()> &isOneDrawing); // some seconds at most
    bool isWaiting() const { return m_isWaiting; }

private:
    bool m_isWaiting = false;
};
