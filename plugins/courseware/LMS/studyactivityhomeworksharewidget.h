#pragma once

#include "studyactivitysharewidget/studyactivitysharewidget.h"

// The page of a homework. All see the page of who has opened it, whatever it reports: the class knows no
// status of an activity here.
class StudyActivityHomeworkShareWidget final : public StudyActivityShareWidget
{
    Q_OBJECT

public:
    StudyActivityHomeworkShareWidget(QWidget *parent, bool noWhiteBoard);

    void createHomeworkAsTool(const QString &url, const QRect &area); // opens it for the class

protected:
    bool hasPageForAll() const override { return true; }
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
};
