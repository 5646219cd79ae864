<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Download"><translation>Download</translation></message>
    <message id="ID_ChatMessageExam_Transmit"><translation>Share</translation></message>
    <message id="ID_Print"><translation>Print</translation></message>
    <message id="ID_Open"><translation>Open</translation></message>
    <message id="ID_OpenFolder"><translation>Show in folder</translation></message>
    <message id="ID_Online_Editing"><translation>Edit online</translation></message>
    <message id="ID_Online_Converting"><translation>Converting</translation></message>
    <message id="ID_Conversion_Failed"><translation>The conversion failed. Please try again.</translation></message>
    <message id="ID_Conversion_Saved"><translation>This is “%1” now, a file of its own on your cloud disk. To go on with it later, open that one.</translation></message>
    <message id="ID_WebProxyError_FileFormatSotSupported"><translation>Files of this kind can't be opened here.</translation></message>
    <message id="ID_coursewarepreview_NoSupported"><translation>This file can't be shown. If it is a picture, save it as a JPEG; if it holds a text, slides or a sheet, as a PDF.</translation></message>
    <message id="ID_coursewarepreview_NoSupportedViewInClassroom"><translation>This file can only be opened in a class, by “Cloud disk”.</translation></message>
    <message id="ID_coursewarepreview_NoPage"><translation>This file names no web page.</translation></message>
    <message id="ID_TheFileEncounteredProblem"><translation>This picture could not be loaded.</translation></message>
</context>
</TS>
