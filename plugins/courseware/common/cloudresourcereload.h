#pragma once

#include <QString>

// A file or page from the cloud that could not be loaded.
struct CloudResourceFailure
{
    int status = -1; // of the transfer or the reader; -1 when there is none
    QString text;
    QString loadUrl;
    QString resourceUrl; // what the address needed, itself when it is no page
    QString errorType = QStringLiteral("报错");
    bool fromClassroom = true;
    bool namesLesson = true; // that runs meanwhile, if one does
    quint64 userFileId = 0;
    QString fileType;
    int retryCount = 1;
};

// Sends the usage event "CloudResourceReload".
void reportCloudResourceReload(const CloudResourceFailure &failure);
// The same for what a page needs, but for what the server never had: that is the page's own mistake.
void reportPageFailure(const CloudResourceFailure &failure);
