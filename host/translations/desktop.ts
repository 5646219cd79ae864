<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Desktop_Title"><translation>Classroom</translation></message>
</context>
</TS>
