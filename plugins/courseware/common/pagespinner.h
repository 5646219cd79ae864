#pragma once

#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoWidgets/kvowebview.h>

#include <QTimer>

#include <utility>

// Turning costs time, too, which a page that is there in a moment doesn't have to lose. But the first one
// waits for the browser, and nothing moves while that starts.
inline void spinAfterMoment(LoadingSpinnerWidget *spinner)
{
    constexpr int MomentMs = 400;
    static bool isFirst = true;
    if (std::exchange(isFirst, false))
        spinner->start();
    else
        QTimer::singleShot(MomentMs, spinner, &LoadingSpinnerWidget::start);
}

// Turns over a page until the signal tells that there is something to see.
template <class Sender, class Signal>
LoadingSpinnerWidget *spinUntil(KvoWebView *view, const Sender *sender, Signal shown)
{
    auto *spinner = new LoadingSpinnerWidget(view, true, false);
    spinner->setColor(QColor(0x8A93A3)); // seen on white pages and on dark ones
    spinAfterMoment(spinner);
    QObject::connect(sender, shown, spinner, &QObject::deleteLater);
    return spinner;
}

// Until the page has loaded for the first time.
inline void spinUntilLoaded(KvoWebView *view)
{
    spinUntil(view, view->webPage(), &QCefWebPage::loadFinished);
}

// For pages that fetch their content themselves. After the limit they may say what is wrong.
template <class View, class Signal>
LoadingSpinnerWidget *spinUntilReady(View *view, Signal ready)
{
    LoadingSpinnerWidget *spinner = spinUntil(view, view, ready);
    QObject::connect(view->webPage(), &QCefWebPage::loadFinished, spinner, [spinner](bool ok) {
        constexpr int Limit = 10000; // ms
        QTimer::singleShot(ok ? Limit : 0, spinner, &QObject::deleteLater);
    });
    return spinner;
}
