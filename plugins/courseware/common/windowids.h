#pragma once

#include <QString>

// The file ids of windows of which a class has one. Files have ids of their own, see windowFileId().
namespace WindowIds {

constexpr QLatin1String Browser("browser");
constexpr QLatin1String LocalBrowser("browser_local"); // nobody else sees it
constexpr QLatin1String PracticeBrowser("MultBrowser");
constexpr QLatin1String RemoteDesktop("VNC");
constexpr QLatin1String WebApp("edav2"); // one that no file names
constexpr QLatin1String StudyRoom("StudyRoomWidget");
constexpr QLatin1String Casting("KvoScreenMirror");
constexpr QLatin1String Phone("ScreenMirror");
constexpr QLatin1String SlideVideo("ppt_video_id"); // with which they begin

// --- Pages of the learning management system

constexpr QLatin1String StudyActivity("StudyActivity");
constexpr QLatin1String SubStudyActivity("SubStudyActivity");
constexpr QLatin1String Homework("Homework");
constexpr QLatin1String Exam("Exam");
constexpr QLatin1String ExplainedExam("ExplainExam");
constexpr QLatin1String ExamResource("ExamResource");
constexpr QLatin1String TestPaper("PaperResource");

// --- Pictures that were opened from these pages

constexpr QLatin1String HomeworkImage("HomeworkImage");
constexpr QLatin1String StudyActivityImage("StudyActivityImage");
constexpr QLatin1String ExamImage("ExamImage");
constexpr QLatin1String OwnExamImage("ExamImage-PC"); // nobody else sees it
constexpr QLatin1String SingleExamImage("ExamImageSingle");
constexpr QLatin1String StudyActivityExamImage("StudyActivityExamImage");
constexpr QLatin1String OwnStudyActivityExamImage("StudyActivityExamImage-PC"); // nobody else sees it
constexpr QLatin1String SingleStudyActivityExamImage("StudyActivityExamImageSingle");

// --- What a member has for himself, whatever the class does

inline bool isOwnPage(const QString &fileId)
{
    return fileId == LocalBrowser || fileId == StudyRoom;
}

} // namespace WindowIds
