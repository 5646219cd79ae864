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
    <message id="ID_pdfform_Indigestible"><translation>The document is damaged or too demanding to be shown.</translation></message>
    <message id="ID_pdfform_FileCorrupted"><translation>The document is damaged.</translation></message>
    <message id="ID_pdfform_InvalidFileFormat"><translation>The file is not a document that can be shown here.</translation></message>
    <message id="ID_pdfform_PasswordError"><translation>The document's password is wrong.</translation></message>
    <message id="ID_pdfform_UnsupportedSecurityScheme"><translation>The document is protected in a way that is not supported.</translation></message>
    <message id="ID_pdfform_EncryptedFileNotSupported"><translation>The document is protected with a password and can't be shown.</translation></message>
    <message id="ID_pdfform_BookmarksAndPages"><translation>Bookmarks and pages</translation></message>
    <message id="ID_pdfform_PreviousPage"><translation>Previous page</translation></message>
    <message id="ID_pdfform_NextPage"><translation>Next page</translation></message>
    <message id="ID_pdfform_GoToPage"><translation>Go to page</translation></message>
    <message id="ID_pdfform_ControlsToOtherSide"><translation>Controls to the other side</translation></message>
    <message id="ID_pdfform_CannotStoreFile"><translation>There is no room on this computer for the document.</translation></message>
    <message id="ID_FitPageSize">
        <source></source>
        <translation>One whole page</translation>
    </message>
    <message id="ID_FitWindowWidth">
        <source></source>
        <translation>Full width</translation>
    </message>
    <message id="ID_InRoom_LMS_CloseFileFirst">
        <source></source>
        <translation>Please close the file first.</translation>
    </message>
    <message id="ID_NoEditPermission">
        <source></source>
        <translation>You may not edit this file.</translation>
    </message>
    <message id="ID_PdfPageSizeSame">
        <source></source>
        <translation>The pages of this document differ in size: they can't be shown one at a time.</translation>
    </message>
    <message id="ID_qtpdfshow_NoLongerScrollsSynchronously">
        <source></source>
        <translation>The students read on by themselves now</translation>
    </message>
    <message id="ID_qtpdfshow_ScrolledSynchronously">
        <source></source>
        <translation>The students read together with you now</translation>
    </message>
</context>
</TS>
