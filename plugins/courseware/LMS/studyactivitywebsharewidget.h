#pragma once

#include "common/pagespinner.h"

#include <KvoHomework/examwidget.h>

// An exam's page in the classroom.
class StudyActivityWebShareWidget final : public ExamWidget
{
    Q_OBJECT

public:
    explicit StudyActivityWebShareWidget(QWidget *parent)
        : ExamWidget(parent, WebCommon::ExamActivity)
    {
        setIsInClassroom(true);
        spinUntilLoaded(getWebView());
    }
};
