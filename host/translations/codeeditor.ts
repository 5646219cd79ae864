<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_sharing_ExtEditor"><translation>Code file %1</translation></message>
    <message id="ID_Codeeditor_Syncscroll"><translation>Sync scroll</translation></message>
    <message id="ID_codeeditorcontrol_Saving"><translation>Saving…</translation></message>
    <message id="ID_codeeditor_NoChangesNeedToBeSaved"><translation>There is nothing new to save.</translation></message>
    <message id="ID_codeeditor_NotYourFilecannotSave"><translation>Only its owner can save this file.</translation></message>
    <message id="ID_codeeditor_OnlyReadable"><translation>Read only: an earlier version, or a text in an older format</translation></message>
    <message id="ID_codeeditorform_ErrorTip"><translation>The page can't be loaded. Please check its address and the network.</translation></message>
    <message id="ID_codeeditor_OnlyBeginning"><translation>This file is too long: only its beginning is shown.</translation></message>
    <message id="ID_codeeditor_ShowsUnsaved"><translation>This was written in a class and isn't saved: the file still has its old text. Open it in a class to save this.</translation></message>
    <message id="ID_codeeditor_CopyWithoutUnsaved"><translation>What you wrote in class isn't in this file yet. To have it in it, open the file in a class and save it there. Go on without it?</translation></message>
    <message id="ID_codeeditor_EditInClass"><translation>Change it in a class where you may write.</translation></message>
    <message id="ID_codeeditor_Source"><translation>Show its text</translation></message>
    <message id="ID_codeeditor_Preview"><translation>Show it as a web page</translation></message>
    <message id="ID_codeeditor_SourceLosesEntries"><translation>What you have entered on this page is lost when its text shows. Show it?</translation></message>
    <message id="ID_codeeditor_SavedTooLarge"><translation>Saved, but too large to be opened again: more than 1 MB.</translation></message>
    <message id="ID_codeeditor_SaveBeforeClosing"><translation>Save this text before it closes for everybody?</translation></message>
    <message id="ID_codeeditor_NewTextKept"><translation>What you wrote in “%1” isn't saved yet. This computer keeps it, and asks about it when you choose “New code file”.</translation></message>
    <message id="ID_codeeditor_TextWaits"><translation>A text of yours isn't saved yet. This computer keeps it, and asks about it when you choose “New code file”.</translation></message>
    <message id="ID_codeeditor_OwnCopy"><translation>“%1” was closed while you weren't connected. The text as you last saw it goes to your cloud disk.</translation></message>
    <message id="ID_codeeditor_ClosedWhileSaving"><translation>“%1” was closed before you had saved all of it. The text goes to your cloud disk.</translation></message>
    <message id="ID_codeeditor_LeftToYou"><translation>The owner of “%1” has left, and nobody else can save it. The text as it was goes to your cloud disk.</translation></message>
    <message id="ID_codeeditor_OpenUnsaved"><translation>This computer has a text that isn't saved yet. Open it? The class will see it.</translation></message>
    <message id="ID_codeeditor_OpenOthersText"><translation>This computer has a text of this file that isn't saved yet. Others may have written in it. Open the file with it? “No” opens it as it is saved.</translation></message>
    <message id="ID_codeeditor_LaterTextKept"><translation>This computer has a later text of “%1” that isn't saved. To see it, close the file and open it yourself.</translation></message>
    <message id="ID_codeeditor_OutdatedCopy"><translation>“%1” has another text than the one you wrote in. What you hadn't saved goes to your cloud disk, as a file of its own.</translation></message>
    <message id="ID_codeeditor_UnsavedLost"><translation>What you hadn't saved in “%1” is lost: its page no longer answered.</translation></message>
    <message id="ID_codeeditor_CloseUnsaved"><translation>Don't save</translation></message>
    <message id="ID_codeeditor_SavedAs"><translation>Saved as “%1”.</translation></message>
    <message id="ID_documenteditor_SaveSuccess"><translation>Saved.</translation></message>
    <message id="ID_documenteditor_FileWillClosed"><translation>The file will be closed.</translation></message>
    <message id="ID_documenteditor_OnlyTeacherOrOwnerCanClose"><translation>Only a teacher or who has opened this can close it.</translation></message>
    <message id="ID_kvoconvertepptwidget_ConvertFail"><translation>The file could not be converted.</translation></message>
</context>
</TS>
