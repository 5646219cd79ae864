<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_ButtonMirror_MirrorTool"><translation>Screen casting</translation></message>
    <message id="ID_screenmirrorrec_TeacherPreparingToMirror"><translation>The screen is about to be shared…</translation></message>
    <message id="ID_Mirror_Waiting"><translation>Waiting for the picture…</translation></message>
    <message id="ID_Mirror_OnlyWatched"><translation>You are watching this device: nobody can draw on it, and it can't be used from here.</translation></message>
    <message id="ID_Mirror_NotSeenYet"><translation>Only you see this device. The class does once the teacher lets you write and draw again.</translation></message>
    <message id="ID_Mirror_NoWriting"><translation>Nothing can be written here. Take the arrow to operate the device, if it allows that.</translation></message>
    <message id="ID_Mirror_AppleDevice"><translation>Apple device</translation></message>
    <message id="ID_Mirror_OtherDevice"><translation>Other device</translation></message>
    <message id="ID_Mirror_AskToAllow"><translation>%1 wants to cast its screen into the class. Do you agree?</translation></message>
    <message id="ID_Mirror_ShowCode"><translation>Show the mirror code</translation></message>
    <message id="ID_Mirror_FullScreen"><translation>Show on the whole screen</translation></message>
    <message id="ID_Mirror_LeaveFullScreen"><translation>Leave full screen</translation></message>
    <message id="ID_Mirror_PreviousDevice"><translation>Previous device</translation></message>
    <message id="ID_Mirror_NextDevice"><translation>Next device</translation></message>
    <message id="ID_VoiceAI_DoNotNeedSwitchOrder"><translation>There is no other device to switch to.</translation></message>
    <message id="ID_VoiceAI_HasSwitchedLast"><translation>This is the last device already.</translation></message>
    <message id="ID_VoiceAI_HasSwitchedFirst"><translation>This is the first device already.</translation></message>
    <message id="ID_VoiceAI_HasSwitchedNext"><translation>The next device is shown.</translation></message>
    <message id="ID_VoiceAI_HasSwitchedPrevious"><translation>The previous device is shown.</translation></message>
    <message id="ID_VoiceAI_MirrorFullScreenNotSupport"><translation>The cast screen can't be shown on the whole screen now.</translation></message>

    <message id="ID_Desktop_Tool_Caster"><translation>Start a sample device that casts…</translation></message>
    <message id="ID_Caster_Title"><translation>Cast into a class</translation></message>
    <message id="ID_Caster_Code"><translation>Casting code</translation></message>
    <message id="ID_Caster_Computer"><translation>Computer</translation></message>
    <message id="ID_Caster_ThisComputer"><translation>this computer</translation></message>
    <message id="ID_Caster_Name"><translation>Name of the device</translation></message>
    <message id="ID_Caster_Type"><translation>Kind of device</translation></message>
    <message id="ID_Caster_App"><translation>Computer</translation></message>
    <message id="ID_Caster_Apple"><translation>Apple phone</translation></message>
    <message id="ID_Caster_Video"><translation>Video app</translation></message>
    <message id="ID_Caster_Content"><translation>Cast</translation></message>
    <message id="ID_Caster_Page"><translation>A sample page</translation></message>
    <message id="ID_Caster_Screen"><translation>The whole screen</translation></message>
    <message id="ID_Caster_Sound"><translation>With sound</translation></message>
    <message id="ID_Caster_Start"><translation>Cast</translation></message>
    <message id="ID_Caster_Stop"><translation>Stop casting</translation></message>
    <message id="ID_Caster_Waits"><translation>Connected. The class shows another device.</translation></message>
    <message id="ID_Caster_Shown"><translation>The casting window shows this device.</translation></message>
    <message id="ID_Caster_Ended"><translation>The class doesn't show this device any more.</translation></message>
    <message id="ID_Caster_WrongCode"><translation>No class has this code.</translation></message>
    <message id="ID_Caster_Refused"><translation>The class doesn't want this device.</translation></message>
    <message id="ID_Caster_Nobody"><translation>No class receives devices on that computer.</translation></message>
    <message id="ID_Caster_SampleText"><translation>The water cycle: the sun warms the sea, water rises as vapour, cools into clouds, and comes back as rain and snow. Draw on this page, here or from the class.</translation></message>
</context>
</TS>
