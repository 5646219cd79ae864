#pragma once

#include <QMetaType>
#include <QSharedPointer>
#include <QString>

// Values that the pages of the learning management system use.
namespace WebCommon {

enum EnLMSActivityFrom {
    UnknownActivity = -1,
    ExamActivity = 3,
    AnswerSheetActivity = 7,
};

enum EnLMSExamStatus {
    Overview = 0, // the class sees the opener's page
    Answering = 1, // everybody has a page of his own
    Testing = 2, // the same, and the window can't be closed
    Ended = 3,
    Explaining = 4, // the class sees the page of the member who explains
    Reviewing = 5, // students see the opener's page, teachers and assistants have one of their own
};

enum EnActivityEndStatus {
    ExplanationEnded = 1, // whoever opened the activity has it back
};

// What a page reports of the activity that it shows.
class ActivityPod final
{
public:
    ActivityPod(quint64 activityId, EnLMSActivityFrom type, EnLMSExamStatus status,
        const QString &passThrough, quint64 explainerId, EnActivityEndStatus endStatus);

    bool isExplaining() const { return status == Explaining; }
    QString toString() const; // for the log

    const quint64 activityId;
    const EnLMSActivityFrom type;
    const EnLMSExamStatus status;
    const QString passThrough; // the pages' own, carried unchanged
    const quint64 explainerId; // 0: nobody
    const EnActivityEndStatus endStatus;
};

} // namespace WebCommon

Q_DECLARE_METATYPE(QSharedPointer<WebCommon::ActivityPod>)
