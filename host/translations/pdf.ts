<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Speed"><translation>Speed: </translation></message>
    <message id="ID_Size"><translation>Size: </translation></message>
    <message id="ID_SyncScroll"><translation>Sync scroll</translation></message>
    <message id="ID_pdfsidepanel_Bookmark"><translation>Bookmarks</translation></message>
    <message id="ID_pdfsidepanel_Thumbnail"><translation>Pages</translation></message>
    <message id="ID_emptyfile"><translation>The file is empty.</translation></message>
    <message id="ID_FileNotFound"><translation>The file can't be found.</translation></message>
    <message id="ID_pdfform_PageCountIsXero"><translation>The document has no pages.</translation></message>
    <message id="ID_pdfform_ParseFileError"><translation>The document can't be read.</translation></message>
    <message id="ID_pdfform_FileCorrupted"><translation>The document is damaged.</translation></message>
    <message id="ID_pdfform_InvalidFileFormat"><translation>The file is not a document that can be shown here.</translation></message>
    <message id="ID_pdfform_PasswordError"><translation>The document's password is wrong.</translation></message>
    <message id="ID_pdfform_UnsupportedSecurityScheme"><translation>The document is protected in a way that is not supported.</translation></message>
    <message id="ID_pdfform_EncryptedFileNotSupported"><translation>The document is protected with a password and can't be shown.</translation></message>
    <message id="ID_pdfform_CannotStoreFile"><translation>There is no room on this computer for the document.</translation></message>
</context>
</TS>
