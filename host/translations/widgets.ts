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
</context>
</TS>
