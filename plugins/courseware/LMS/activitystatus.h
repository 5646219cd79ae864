#pragma once

#include <QString>

class StatusReader;
class StatusWriter;
namespace WebCommon {
class ActivityPod;
}

// What the class knows of the activity that a window shows.
struct ActivityStatus
{
    quint64 id = 0;
    qint32 type = -1; // a WebCommon::EnLMSActivityFrom
    qint32 status = 0; // a WebCommon::EnLMSExamStatus
    QString passThrough; // the pages' own
    quint64 explainerId = 0;

    static ActivityStatus of(const WebCommon::ActivityPod &pod);
    static ActivityStatus read(StatusReader &reader);
    void write(StatusWriter &writer) const;
    QString toJson() const; // for the pages

    bool operator==(const ActivityStatus &other) const;
    bool operator!=(const ActivityStatus &other) const { return !(*this == other); }
};
