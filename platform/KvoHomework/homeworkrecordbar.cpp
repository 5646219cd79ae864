/*
 * Looks through all widgets of the application for a visible record bar, and shows one fixed tip
 * over a given widget, whichever toast value comes.
 */
#include "homeworkrecordbar.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QApplication>

bool HomeworkRecordBar::anyInstanceShowing()
{
    const QWidgetList widgets = QApplication::allWidgets();
    return std::any_of(widgets.begin(), widgets.end(), [](const QWidget *widget) {
        return widget->isVisible() && qobject_cast<const HomeworkRecordBar *>(widget);
    });
}

void HomeworkRecordBar::toastTip(QWidget *over, HomeworkRecording::ToastEnum)
{
    SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Homework_EndRecordingFirst"), over);
}
