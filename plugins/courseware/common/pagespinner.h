#pragma once

#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoWidgets/kvowebview.h>

// Turns over a page that a window opens, until it has loaded for the first time.
inline void spinUntilLoaded(KvoWebView *view)
{
    auto *spinner = new LoadingSpinnerWidget(view, true, false);
    spinner->setAttribute(Qt::WA_TransparentForMouseEvents);
    spinner->setColor(QColor(0x8A93A3)); // seen on white pages and on dark ones
    spinner->start();
    QObject::connect(view->webPage(), &QCefWebPage::loadFinished, spinner, [spinner] {
        spinner->stop();
        spinner->deleteLater();
    });
}
