<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_vnc_VNC"><translation>Remote desktop </translation></message>
    <message id="ID_vnc_InitFramebufferError"><translation>The screen of the remote computer is too large to be shown.</translation></message>
    <message id="ID_vnc_ConnectError"><translation>The remote computer doesn't answer. Is it on, and does it share its screen?</translation></message>
    <message id="ID_vnc_PasswordError"><translation>The remote computer doesn't accept the password.</translation></message>
    <message id="ID_vnc_AuthorizeError"><translation>The remote computer doesn't let this program connect with a password.</translation></message>
    <message id="ID_vnc_RefusedError"><translation>The remote computer lets nobody in for the moment. Try again in a few seconds.</translation></message>
    <message id="ID_vnc_ServerBPPNotSupport"><translation>The colours of the remote computer can't be shown.</translation></message>
    <message id="ID_vnc_OneAtATime"><translation>Only one remote computer can be shown at a time. Close this one first.</translation></message>
    <message id="ID_vnc_UnknownError"><translation>The remote computer can't be shown.</translation></message>
</context>
</TS>
