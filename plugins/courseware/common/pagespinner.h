#pragma once

#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoWidgets/kvowebview.h>

#include <QTimer>

// Turns over a page that a window opens, until somebody deletes it.
inline LoadingSpinnerWidget *spinOver(KvoWebView *view)
{
    auto *spinner = new LoadingSpinnerWidget(view, true, false);
    spinner->setAttribute(Qt::WA_TransparentForMouseEvents);
    spinner->setColor(QColor(0x8A93A3)); // seen on white pages and on dark ones
    spinner->start();
    return spinner;
}

inline void spinUntilLoaded(KvoWebView *view)
{
    QObject::connect(view->webPage(), &QCefWebPage::loadFinished, spinOver(view), &QObject::deleteLater);
}

// For pages that fetch their content themselves. ready: a signal of the view. After the limit the page may
// say what is wrong.
template <typename View, typename Signal>
void spinUntilReady(View *view, Signal ready)
{
    LoadingSpinnerWidget *spinner = spinOver(view);
    QObject::connect(view, ready, spinner, &QObject::deleteLater);
    QObject::connect(view->webPage(), &QCefWebPage::loadFinished, spinner, [spinner](bool ok) {
        constexpr int Limit = 10000; // ms
        QTimer::singleShot(ok ? Limit : 0, spinner, &QObject::deleteLater);
    });
}
