#pragma once

#include <QObject>

// Notices about the homework of the user's courses.
class HomeworkManager final : public QObject
{
    Q_OBJECT

public:
    static HomeworkManager *instance();

signals:
    void homeworkPageRefreshSignal(quint64 courseId); // the course's list of homework has changed

private:
    HomeworkManager() = default;
};
