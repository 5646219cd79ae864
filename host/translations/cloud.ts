<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_WebProxyError_NoConnection"><translation>The cloud can't be reached. Check the network and try again.</translation></message>
    <message id="ID_WebProxyError_Timeout"><translation>The cloud did not answer in time. Try again later.</translation></message>
    <message id="ID_WebProxyError_NotFound"><translation>The file does not exist any more.</translation></message>
    <message id="ID_WebProxyError_IncompleteOrIncorrectParameters"><translation>The cloud can't find this. It may have been deleted.</translation></message>
    <message id="ID_WebProxyError_UnknownError"><translation>The cloud reported an unknown error.</translation></message>
    <message id="ID_WebProxyError_NotAllowed"><translation>The cloud refuses this file: it is not approved.</translation></message>
    <message id="ID_WebProxyError_CannotReadFile"><translation>The file to send can't be read.</translation></message>
    <message id="ID_WebProxyError_NotKept"><translation>Not saved: the cloud's disk is full, gone or locked.</translation></message>
    <message id="ID_WebProxyError_NoOriginal"><translation>The cloud has only what it shows of this file, and no original to download.</translation></message>
    <message id="ID_WebProxyError_Blocked"><translation>This file has been blocked because of its content.</translation></message>
    <message id="ID_SavedAsNewFile"><translation>“%1” was no longer in the cloud. It has been saved there again, as a new file.</translation></message>
    <message id="ID_SavedAsOwnFile"><translation>“%1” is somebody else's, and stays as it is. What you have saved is “%2” on your cloud disk.</translation></message>
    <message id="ID_SavedBesideOthers"><translation>“%1” has been changed elsewhere meanwhile. That version stays; yours lies beside it now, as “%2”.</translation></message>
    <message id="ID_Download_CannotSave"><translation>The file can't be saved. Check the folder and the space on the disk.</translation></message>
</context>
</TS>
