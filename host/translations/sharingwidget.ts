<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_SharingWidget_Minimize"><translation>Minimise</translation></message>
    <message id="ID_SharingWidget_FullScreen"><translation>Full screen</translation></message>
    <message id="ID_SharingWidget_Restore"><translation>Leave full screen</translation></message>
    <message id="ID_SharingWidget_Close"><translation>Close</translation></message>
    <message id="ID_SharingWidget_OpenedBy"><translation>%1 is showing this.</translation></message>
    <message id="ID_SharingWidget_WritingLost"><translation>What is written on “%1” will be lost when it closes. Close it?</translation></message>
    <message id="ID_Close_WrittenOnPage"><translation>Anything entered in “%1” will be lost when it closes. Close it?</translation></message>
    <message id="ID_Close_ConnectedDevice"><translation>The device that shows its screen here has to connect again then. Close it?</translation></message>
    <message id="ID_Close_Answers"><translation>Everybody is working in “%1”. When it closes, answers are handed in as they stand. Close it?</translation></message>
    <message id="ID_SharingWidget_MakesWay"><translation>What you are opening takes the place of “%1”.</translation></message>
    <message id="ID_SharingWidget_OnlyAuthorized"><translation>Only for who may write and draw</translation></message>
    <message id="ID_SharingWidget_OnlyOpener"><translation>Only for who has opened this</translation></message>
    <message id="ID_SharingWidget_OnlyTeachers"><translation>Only for teachers</translation></message>
    <message id="ID_SharingWidget_OnlyWatched"><translation>You are watching this page: it can't be used from here.</translation></message>
    <message id="ID_SharingWidget_PageForEach"><translation>Everybody is working here: only a teacher can put this window away.</translation></message>
    <message id="ID_SharingWidget_NoBoard"><translation>Nobody can draw here.</translation></message>
    <message id="ID_SharingWidget_PressToType"><translation>Click where you want to write.</translation></message>
    <message id="ID_SharingWidget_WritesBehind"><translation>You are writing in “%1”, behind this window.</translation></message>
    <message id="ID_SharingWidget_TakeTextTool"><translation>To write here, choose “Text” among the drawing tools, then click.</translation></message>
    <message id="ID_SharingWidget_OnlyTyped"><translation>You can type here, but not draw.</translation></message>
    <message id="ID_SharingWidget_NotShared"><translation>“%1” has closed: you may not show it to the class any more.</translation></message>
    <message id="ID_SharingWidget_ClosedBy"><translation>%1 has closed “%2”.</translation></message>
    <message id="ID_SharingWidget_ShownBy"><translation>%1 shows “%2” to the class now.</translation></message>
    <message id="ID_SharingWidget_TurnsAlone"><translation>You can read on by yourself now.</translation></message>
    <message id="ID_SharingWidget_OnlyFollows"><translation>You read together with the class now. The teacher can let you read on by yourself.</translation></message>
    <message id="ID_SharingWidget_FollowsAgain"><translation>You read together with the class again.</translation></message>
    <message id="ID_SharingWidget_OpenWindows"><translation>Open windows</translation></message>
    <message id="ID_sharing_HasBeenSaveToMyDrive"><translation>The file has been saved to your drive.</translation></message>
    <message id="ID_HomeworkImageEditort_CloseTaskImageFirst"><translation>Please close the task image first.</translation></message>
</context>
</TS>
