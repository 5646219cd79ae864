<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_InRoom_LMS_CloseAudioFirst"><translation>Please close the audio first.</translation></message>
    <message id="ID_Repeatplay"><translation>Repeat</translation></message>
    <message id="ID_Repeatplay_Close"><translation>Repeat is off</translation></message>
    <message id="ID_Repeatplay_Open"><translation>Repeat is on</translation></message>
    <message id="ID_RestartObscuration_Close"><translation>Close</translation></message>
    <message id="ID_RestartObscuration_Restart"><translation>Play again</translation></message>
    <message id="ID_microlectureform_ErrorTryReOpen"><translation>This file can't be played: it is damaged, or the cloud can't be reached.</translation></message>
    <message id="ID_videoplayback_DoubleSpeed"><translation>Speed</translation></message>
    <message id="ID_SpeedX"><translation>Speed</translation></message>
    <message id="ID_mediavideoshow_ErrorWithTwoParameter"><translation>This video can't be played (%1: %2).</translation></message>
</context>
</TS>
