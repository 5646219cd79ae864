#pragma once

#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoWidgets/kvowebview.h>

// Turns over a page that takes longer than a moment, until the signal tells that there is something to see.
template <class Sender, class Signal>
void spinUntil(KvoWebView *view, const Sender *sender, Signal shown)
{
    constexpr int MomentMs = 400;
    auto *spinner = new LoadingSpinnerWidget(view, true, false);
    spinner->setColor(QColor(0x8A93A3)); // seen on white pages and on dark ones
    QTimer::singleShot(MomentMs, spinner, &LoadingSpinnerWidget::start);
    QObject::connect(sender, shown, spinner, &QObject::deleteLater);
}

// Until the page has loaded for the first time.
inline void spinUntilLoaded(KvoWebView *view)
{
    spinUntil(view, view->webPage(), &QCefWebPage::loadFinished);
}
