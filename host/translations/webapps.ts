<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_edurlwidget_ParseContentError"><translation>This file can't be opened: it names no web page, or sizes that make no sense.</translation></message>
    <message id="ID_Close_UnkeptWork"><translation>What was done in “%1” isn't kept when it closes. Close it for everybody?</translation></message>
    <message id="ID_WebApp_TooLong"><translation>This is too much at once for the class: only you see it.</translation></message>
    <message id="ID_SelfStudyRoom"><translation>Study room – only you see it</translation></message>
</context>
</TS>
