#pragma once

#include <support/result.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QWidget>

#include <vector>

struct Times
{
    double median = 0;
    double slow = 0; // one in a hundred takes longer
};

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
        medians.push_back(median(times));
        slow.push_back(quantile(times, 0.99));
    }
    return {median(medians), median(slow)};
}
