<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Information"><translation>Note</translation></message>
    <message id="ID_Question"><translation>Question</translation></message>
    <message id="ID_Warning"><translation>Warning</translation></message>
</context>
</TS>
