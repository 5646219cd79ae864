#pragma once

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QWidget>

#include <algorithm>
#include <vector>

constexpr double Frame = 16; // ms

struct Times
{
    double median = 0;
    double slow = 0; // one in a hundred takes longer
};

inline double middle(std::vector<double> values)
{
    std::sort(values.begin(), values.end());
    return values.at(values.size() / 2);
}

// What the widgets of the window have to show anew, now and not at the next turn of the screen.
inline void paint(QWidget *window)
{
    QEvent update(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(window, &update);
}

// Others may use this computer at the same time: all steps are taken several times, and the middle pass
// counts. What stalls in most of them shows.
template <class Step>
Times measure(QWidget *window, int count, Step step)
{
    constexpr int Passes = 5;
    std::vector<double> medians, slow;
    for (int pass = 0; pass < Passes; ++pass) {
        std::vector<double> times;
        for (int i = 0; i < count; ++i) {
            QElapsedTimer timer;
            timer.start();
            step(i);
            paint(window);
            times.push_back(timer.nsecsElapsed() / 1e6);
        }
        std::sort(times.begin(), times.end());
        medians.push_back(times.at(times.size() / 2));
        slow.push_back(times.at(times.size() * 99 / 100));
    }
    return {middle(medians), middle(slow)};
}
