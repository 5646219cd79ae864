<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_documenteditor_NewWritingDocuments"><translation>Document</translation></message>
    <message id="ID_documenteditor_LeadsElsewhere"><translation>This document isn't on your school's server, so it isn't opened.</translation></message>
    <message id="ID_documenteditor_Downloaded"><translation>“%1” is in the folder that you chose.</translation></message>
    <message id="ID_Syncscroll"><translation>Sync scroll</translation></message>
    <message id="ID_ModifyPath"><translation>Choose a folder</translation></message>
</context>
</TS>
