#pragma once

// Turns the movement of two fingers into whole steps. What is left of one counts for the next.
class SwipeSteps final
{
public:
    int move(int pixels, bool isBegin)
    {
        constexpr int StepPixels = 20;
        m_rest = isBegin ? pixels : m_rest + pixels;
        const int steps = m_rest / StepPixels;
        m_rest -= steps * StepPixels;
        return steps;
    }

private:
    int m_rest = 0;
};
