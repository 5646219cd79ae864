#pragma once

#include <QString>

// Sends the usage event "PPTLoadFailed". errorCode: as the player reports it.
void trackLoadFailed(
    int pptType, quint64 fileId, int errorCode, const QString &errorMessage, bool fromClassroom);
