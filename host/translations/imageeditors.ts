<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_buttonaddimage_Image"><translation>Picture</translation></message>
    <message id="ID_sharing_HomeworkImage"><translation>Homework picture</translation></message>
    <message id="ID_HomeworkImageEditor_TaskImage"><translation>Homework picture</translation></message>
    <message id="ID_FileConvert_waiting"><translation>This file waits to be converted. Try again later.</translation></message>
    <message id="ID_FileConvert_ing"><translation>This file is being converted. Try again later.</translation></message>
    <message id="ID_FileConvert_Failed"><translation>This file could not be converted.</translation></message>
    <message id="ID_FileConvert_NeedConvertAgain"><translation>This file has to be converted again.</translation></message>
    <message id="ID_ImageEditor_Hand"><translation>Move the picture</translation></message>
    <message id="ID_ImageEditor_Pen"><translation>Write</translation></message>
    <message id="ID_ImageEditor_Eraser"><translation>Erase</translation></message>
</context>
</TS>
