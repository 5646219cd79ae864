/*
 * Hands the failed resource loads of a window's page to the common failure report, together with
 * the file they belong to.
 */
#pragma once

#include "common/cloudresourcereload.h"
#include "sharingwidget/sharingwidget.h"

#include <KvoWidgets/kvowebview.h>

// What a window's page needed and didn't get becomes a usage event.
inline void reportPageFailures(const KvoWebView *view, const SharingWidget *window)
{
    const auto report = [window](const QString &loadUrl, const QString &resourceUrl, int status,
                            const QString &statusText) {
        CloudResourceFailure failure;
        failure.status = status;
        failure.text = statusText;
        failure.loadUrl = loadUrl;
        failure.resourceUrl = resourceUrl;
        // Read when the failure happens, so it is the key that the window has by then.
        failure.userFileId = window->getFileKey().userFileId;
        failure.fileType = window->getFileKey().fileType;
        reportPageFailure(failure);
    };
    // With the window as context Qt ends the connection when it is destroyed, before the captured
    // pointer could be used again.
    QObject::connect(view->webPage(), &QCefWebPage::loadResourceError, window, report);
}
