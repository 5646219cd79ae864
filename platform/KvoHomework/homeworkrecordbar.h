#pragma once

#include <QWidget>

namespace HomeworkRecording {

enum ToastEnum { EndRecordingFirst = 0 };

}

// Shows while the user records an explanation of a homework, which nothing may cut short. This client records
// none: nobody makes a bar yet.
class HomeworkRecordBar final : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    bool isCurrentShowing() const { return isVisible(); }
    static bool anyInstanceShowing();
    void quitRecord() { hide(); }

    static void toastTip(QWidget *over, HomeworkRecording::ToastEnum toast);
};
