<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_browser_EntriesLost"><translation>This page had to be loaded again. What was entered there is lost.</translation></message>
    <message id="ID_browser_LoadFailed"><translation>This page can't be shown</translation></message>
    <message id="ID_browser_PageSays"><translation>The page says</translation></message>
    <message id="ID_browser_Find"><translation>Find in page</translation></message>
    <message id="ID_browser_FindPrevious"><translation>Previous</translation></message>
    <message id="ID_browser_FindNext"><translation>Next</translation></message>
    <message id="ID_browser_FindClose"><translation>Close</translation></message>
    <message id="ID_browser_Cut"><translation>Cut</translation></message>
    <message id="ID_browser_Copy"><translation>Copy</translation></message>
    <message id="ID_browser_Paste"><translation>Paste</translation></message>
    <message id="ID_browser_SelectAll"><translation>Select all</translation></message>
    <message id="ID_browser_CopyLink"><translation>Copy link</translation></message>
</context>
</TS>
