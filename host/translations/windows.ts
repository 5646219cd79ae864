<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_CanNotOpenMore"><translation>No more than 10 windows can be open at the same time. Please close one first.</translation></message>
    <message id="ID_VoiceAI_DoNotSupportTurnPage"><translation>This window has no pages to turn.</translation></message>
    <message id="ID_VoiceAI_MaxPageTip"><translation>The file has only %1 pages.</translation></message>
    <message id="ID_VoiceAI_NoAVFile"><translation>No audio or video is open.</translation></message>
    <message id="ID_VoiceAI_NoFile"><translation>No such file is open.</translation></message>
    <message id="ID_VoiceAI_NoPreviewTip"><translation>This window has no preview.</translation></message>
    <message id="ID_UnsavedWork_Kept"><translation>What was done in “%1” isn't saved yet. This computer keeps it until you open it again.</translation></message>
    <message id="ID_UnsavedWork_Waits"><translation>What was done in “%1” isn't saved yet, and the disk of this computer is full. That is tried again until you close this program.</translation></message>
    <message id="ID_UnsavedWork_Delete"><translation>Delete it</translation></message>
    <message id="ID_UnsavedWork_Lost"><translation>What was done in “%1” could not be saved: the disk of this computer is full.</translation></message>
</context>
</TS>
