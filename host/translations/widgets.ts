<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Ok"><translation>OK</translation></message>
    <message id="ID_Cancel"><translation>Cancel</translation></message>
    <message id="ID_Yes"><translation>Yes</translation></message>
    <message id="ID_No"><translation>No</translation></message>
    <message id="ID_errorwidget_Reload"><translation>Reload</translation></message>
    <message id="ID_GestureGuide_Extended"><translation>Swipe sideways with two fingers to turn pages.</translation></message>
    <message id="ID_GestureGuide_Pages"><translation>Swipe sideways with two fingers to turn pages. Move them apart to make the window larger.</translation></message>
    <message id="ID_GestureGuide_Media"><translation>Swipe with two fingers: sideways to go to another place, up and down for the volume.</translation></message>
    <message id="ID_GestureGuide_Zoom"><translation>Move with two fingers to scroll, and apart to make it larger.</translation></message>
    <message id="ID_GestureGuide_Close"><translation>Tap to close</translation></message>
</context>
</TS>
