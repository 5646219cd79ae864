<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="zh">
<context>
    <name>KvoMirrorHelpWidget</name>
    <message><source>投屏说明</source><translation>About casting</translation></message>
    <message><source>Zembra投屏支持将多个设备同时投至接收端</source><translation>With Zembra, several devices can cast at the same time.</translation></message>
    <message><source>苹果设备同时仅支持将一个设备投至接收端，有其他设备采用该方式投屏时，将替换第一个设备 </source><translation>Of Apple devices only one can cast at a time. Another one takes its place.</translation></message>
    <message><source>视频app投屏支持将各视频网站的视频内容投至接收端，同时仅支持一个设备，有其他设备采用该方式投屏时，将替换第一个设备</source><translation>Video apps cast what they play, from one device at a time. Another one takes its place.</translation></message>
</context>
</TS>
