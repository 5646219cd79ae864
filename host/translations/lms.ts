<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Course"><translation>Course</translation></message>
    <message id="ID_lmsInRoom_Exam"><translation>Exam</translation></message>
    <message id="ID_ClusterInfoDisplay_Task"><translation>Homework</translation></message>
    <message id="ID_ExamResourceShare_OnlyTeacherOrOwnerCanClose"><translation>Only the teachers and whoever opened this window can close it.</translation></message>
    <message id="ID_ExamShare_EndTestBeforeClosing"><translation>Please end the test before you close this window.</translation></message>
    <message id="ID_InRoom_LMS_PleaseCloseExamFirst"><translation>Please end the exam before you close this window.</translation></message>
    <message id="ID_LMS_TakenOver"><translation>A teacher has gone on here: only teachers can close this window now.</translation></message>
    <message id="ID_LMS_HowToGoOn"><translation>%1 is showing this page now, and can use it if allowed to write and draw. To go on yourself, press “%2” in the window's bar.</translation></message>
    <message id="ID_LMS_HowToTakeBack"><translation>%1 is showing this page now, and can use it if allowed to write and draw. To go on yourself, choose “%2” among the tools.</translation></message>
    <message id="ID_LMS_ExplainerIsAway"><translation>This member isn't in the class at the moment.</translation></message>
    <message id="ID_LMS_OnlyYouSeeLink"><translation>Only you see this page: you can't open one for the class.</translation></message>
    <message id="ID_LMS_LinkForYou"><translation>Only you see this page.</translation></message>
    <message id="ID_InRoom_LMS_PleaseCloseAnswerSheetFirst"><translation>Please end the test before you close this window.</translation></message>
    <message id="ID_Homework_EndRecordingFirst"><translation>Please end the recording first.</translation></message>
    <message id="ID_KvoPainter_NotSupportDoubleTeacher"><translation>This can't be opened in a class of two rooms.</translation></message>
</context>
</TS>
