<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Desktop_CloudDisk"><translation>Cloud disk</translation></message>
    <message id="ID_Desktop_ExtendedScreen"><translation>Extended screen</translation></message>
    <message id="ID_Desktop_Seats"><translation>Show or hide the members</translation></message>
    <message id="ID_Desktop_AddStudent"><translation>Add a student</translation></message>
    <message id="ID_Desktop_Leave"><translation>Leave</translation></message>
    <message id="ID_Desktop_Teacher"><translation>Teacher</translation></message>
    <message id="ID_Desktop_Assistant"><translation>Assistant</translation></message>
    <message id="ID_Desktop_Auditor"><translation>Auditor</translation></message>
    <message id="ID_Desktop_Student"><translation>Student</translation></message>
    <message id="ID_Desktop_GiveAuthority"><translation>Let %1 operate the courseware</translation></message>
    <message id="ID_Desktop_TakeAuthority"><translation>%1 may operate the courseware</translation></message>
    <message id="ID_Desktop_AuthorityGiven"><translation>You may operate the courseware now.</translation></message>
    <message id="ID_Desktop_AuthorityTaken"><translation>The teacher operates the courseware again.</translation></message>
    <message id="ID_Desktop_OpenCourseware"><translation>Open courseware</translation></message>
    <message id="ID_Desktop_Pointer"><translation>Pointer</translation></message>
    <message id="ID_Desktop_Select"><translation>Select</translation></message>
    <message id="ID_Desktop_Lasso"><translation>Select with a lasso</translation></message>
    <message id="ID_Desktop_Pen"><translation>Pen</translation></message>
    <message id="ID_Desktop_Marker"><translation>Marker</translation></message>
    <message id="ID_Desktop_Arrow"><translation>Arrow</translation></message>
    <message id="ID_Desktop_Rectangle"><translation>Rectangle</translation></message>
    <message id="ID_Desktop_Text"><translation>Text</translation></message>
    <message id="ID_Desktop_Eraser"><translation>Eraser</translation></message>
    <message id="ID_Desktop_Red"><translation>Red</translation></message>
    <message id="ID_Desktop_Yellow"><translation>Yellow</translation></message>
    <message id="ID_Desktop_Green"><translation>Green</translation></message>
    <message id="ID_Desktop_Blue"><translation>Blue</translation></message>
    <message id="ID_Desktop_White"><translation>White</translation></message>
    <message id="ID_Desktop_ClearBoard"><translation>Clear a board</translation></message>
    <message id="ID_Desktop_ClassBoard"><translation>Class board</translation></message>
    <message id="ID_Desktop_NoFiles"><translation>There are no files on your cloud disk.</translation></message>
    <message id="ID_Desktop_OpenInClass"><translation>Open in class</translation></message>
    <message id="ID_Desktop_OpenExtended"><translation>Extended screen</translation></message>
    <message id="ID_Desktop_Close"><translation>Close</translation></message>
    <message id="ID_Desktop_YouLeft"><translation>You are no longer in “%1”.</translation></message>
    <message id="ID_Desktop_JoinAgain"><translation>Join again</translation></message>
    <message id="ID_Desktop_PreviousPage"><translation>Previous page</translation></message>
    <message id="ID_Desktop_NextPage"><translation>Next page</translation></message>
    <message id="ID_Desktop_FitWidth"><translation>Fit the width</translation></message>
    <message id="ID_Desktop_FitPage"><translation>Fit the page</translation></message>
    <message id="ID_Desktop_FreeRead"><translation>Let students read freely</translation></message>
    <message id="ID_Desktop_CloseExtended"><translation>Take it off the extended screen</translation></message>
    <message id="ID_Desktop_NothingExtended"><translation>Nothing is on the extended screen.</translation></message>
    <message id="ID_Desktop_ExtendedTitle"><translation>Extended screen – %1</translation></message>
    <message id="ID_Desktop_PictureFailed"><translation>The picture could not be loaded.</translation></message>
    <message id="ID_Desktop_NoLessonPlayer"><translation>This kind of lesson cannot be played here.</translation></message>
    <message id="ID_Desktop_CannotStart"><translation>The class cannot open</translation></message>
    <message id="ID_Desktop_PluginMissing"><translation>The courseware plugin is missing: there is no file “%1”.</translation></message>
    <message id="ID_Desktop_PluginForeign"><translation>“%1” is no plugin of this client.</translation></message>
    <message id="ID_Desktop_PluginBroken"><translation>The courseware plugin “%1” cannot be loaded: %2</translation></message>
    <message id="ID_Desktop_PluginRefused"><translation>The courseware plugin “%1” did not start.</translation></message>
    <message id="ID_Desktop_SettingsDamaged"><translation>Your settings file is damaged. What cannot be read has its default.</translation></message>
    <message id="ID_Desktop_PortInUse"><translation>Another program uses port %1 already. Choose another one for the cloud, or 0 for any free one.</translation></message>
    <message id="ID_Desktop_NoBoardFiles"><translation>“%1” is a board file. The class board can only show pictures.</translation></message>
    <message id="ID_Desktop_Tools"><translation>Open a tool</translation></message>
    <message id="ID_Desktop_Tool_WebPage"><translation>Web page…</translation></message>
    <message id="ID_Desktop_Tool_WebPages"><translation>Several web pages…</translation></message>
    <message id="ID_Desktop_Tool_Casting"><translation>Cast a screen</translation></message>
    <message id="ID_Desktop_Tool_Phone"><translation>Phone screen</translation></message>
    <message id="ID_Desktop_Tool_RemoteDesktop"><translation>Remote desktop…</translation></message>
    <message id="ID_Desktop_Tool_CodeFile"><translation>New code file</translation></message>
    <message id="ID_Desktop_Tool_OnlineDocument"><translation>New online document</translation></message>
    <message id="ID_Desktop_Tool_StudyRoom"><translation>Study room</translation></message>
    <message id="ID_Desktop_Tool_Homework"><translation>Homework…</translation></message>
    <message id="ID_Desktop_Tool_StudyActivity"><translation>Study activity…</translation></message>
    <message id="ID_Desktop_Tool_Exam"><translation>Exam…</translation></message>
    <message id="ID_Desktop_Tool_ExamPictures"><translation>Pictures of an exam</translation></message>
    <message id="ID_Desktop_Tool_Pictures"><translation>Pictures of a homework</translation></message>
    <message id="ID_Desktop_Tool_Address"><translation>Address:</translation></message>
    <message id="ID_Desktop_Tool_Computer"><translation>Computer and port:</translation></message>
    <message id="ID_Desktop_Tool_Password"><translation>Password:</translation></message>
</context>
</TS>
