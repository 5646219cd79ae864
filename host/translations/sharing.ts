<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_CloudChoice_Loading"><translation>Loading …</translation></message>
    <message id="ID_CloudDisk_My"><translation>My cloud disk</translation></message>
    <message id="ID_CloudFolder_Save"><translation>Save here</translation></message>
    <message id="ID_ChatSelect_Title"><translation>Share with</translation></message>
    <message id="ID_ChatSelect_Send"><translation>Send</translation></message>
    <message id="ID_ChatSelect_Sent"><translation>The file has been sent.</translation></message>
</context>
</TS>
