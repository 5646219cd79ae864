<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_kvomirror_PlaySoundLocally"><translation>Play sound</translation></message>
    <message id="ID_kvomirror_ShareSound"><translation>Share sound</translation></message>
</context>
</TS>
