<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_mavoDesk_CannotParseFileidErrorInfo">
        <source></source>
        <translation>The server's answer could not be read.</translation>
    </message>
    <message id="ID_mavoDesk_CannotGetErrorCode">
        <source></source>
        <translation>The server's answer is incomplete.</translation>
    </message>
    <message id="ID_mavoDesk_FileConertedPleaseWait">
        <source></source>
        <translation>The file is being converted. Please try again in a moment.</translation>
    </message>
    <message id="ID_WebRelayEngine_FileIsBeingConverted">
        <source></source>
        <translation>The file is being converted. Please try again in a moment.</translation>
    </message>
    <message id="ID_sharing_OnlyWatches">
        <source></source>
        <translation>You can only watch here until the teacher lets you write and draw.</translation>
    </message>
    <message id="ID_NewChat_FileSizeOver">
        <source></source>
        <translation>The file is too large to be opened.</translation>
    </message>
    <message id="ID_downloadfailed">
        <source></source>
        <translation>The download failed.</translation>
    </message>
    <message id="ID_SaveFile">
        <source></source>
        <translation>Save file</translation>
    </message>
    <message id="ID_XFiles">
        <source></source>
        <translation>%1 files</translation>
    </message>
    <message id="ID_AllFiles">
        <source></source>
        <translation>All files</translation>
    </message>
    <message id="ID_NoProgramOpensIt">
        <source></source>
        <translation>No program here opens it. It is in the folder %1.</translation>
    </message>
    <message id="ID_ReplaceFile">
        <source></source>
        <translation>“%1” already exists. Replace it?</translation>
    </message>
    <message id="ID_ReplaceChangedFile">
        <source></source>
        <translation>“%1” has changed since you opened or saved it here. Replace it?</translation>
    </message>
    <message id="ID_coursewarecontainerswidget_AllShrink">
        <source></source>
        <translation>Minimise all</translation>
    </message>
    <message id="ID_coursewarecontainerswidget_AllExtend">
        <source></source>
        <translation>Show all</translation>
    </message>
    <message id="PreLessonPkg_TooManyFiles">
        <source></source>
        <translation>Only ten files open at a time. Choose “Show all” again for the next ones.</translation>
    </message>
    <message id="ID_Exten_CanNot_AddFile">
        <source></source>
        <translation>Only PDF and Word files, slides and sheets can be shown on the extended screen.</translation>
    </message>
    <message id="ID_Exten_TwoFilesOnly">
        <source></source>
        <translation>The extended screen has room for two files only. Close one of them first.</translation>
    </message>
    <message id="ID_Sharing_UnsentBoard"><translation>What you last changed in “%1” isn't saved, so the class doesn't see it. Open it in “My files” to save it.</translation></message>
    <message id="ID_Sharing_OlderVersion">
        <source></source>
        <translation>“%1” has changed since it was opened. Close it and open it again to show the new version.</translation>
    </message>
    <message id="ID_The_FileNotSupport">
        <source></source>
        <translation>Only the teacher can open this file, and not during group work.</translation>
    </message>
    <message id="ID_sharing_FileTypeCannotOpen">
        <source></source>
        <translation>This file can't be shown to a class. If it is a picture, save it as a JPEG; if it holds a text, slides or a sheet, as a PDF.</translation>
    </message>
    <message id="ID_codeeditor_NoErrorOccurred"><translation>Nothing went wrong.</translation></message>
    <message id="ID_codeeditor_AnErrorOccurredWhenReading"><translation>The file can't be read.</translation></message>
    <message id="ID_codeeditor_AnErrorOccurredWhenWriting"><translation>The file can't be written.</translation></message>
    <message id="ID_codeeditor_AFatalErrorOccurred"><translation>The disk doesn't work as it should.</translation></message>
    <message id="ID_codeeditor_OutOfResources"><translation>There is no room left for the file.</translation></message>
    <message id="ID_codeeditor_FileCouldNotBeOpened"><translation>The file can't be opened.</translation></message>
    <message id="ID_codeeditor_OperationWasAborted"><translation>Saving the file was stopped.</translation></message>
    <message id="ID_timeoutoccurred"><translation>Saving the file took too long.</translation></message>
    <message id="ID_codeeditor_UnspecifiedErrorOccurred"><translation>The file can't be saved.</translation></message>
    <message id="ID_codeeditor_FileCouldNotBeRemoved"><translation>The old file can't be removed.</translation></message>
    <message id="ID_codeeditor_FileCouldNotBeRenamed"><translation>The file can't get its name.</translation></message>
    <message id="ID_codeeditor_PositionInFileCouldNotBeChanged"><translation>The file can't be written at this place.</translation></message>
    <message id="ID_codeeditor_FileCouldNotBeResized"><translation>The file can't get larger.</translation></message>
    <message id="ID_codeeditor_FileCouldNotBeAccessed"><translation>You may not write this file.</translation></message>
    <message id="ID_codeeditor_FileCouldNotbeCopied"><translation>The file can't be copied.</translation></message>
    <message id="ID_codeeditor_UnknownErrorWhenSaveFile"><translation>The file can't be saved.</translation></message>
    <message id="ID_FolderNotWriteable"><translation>Nothing can be saved in the folder "%1". Choose another one.</translation></message>
</context>
</TS>
