<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_CloudChoice_Loading"><translation>Loading …</translation></message>
    <message id="ID_coursewarepreviewwidget_SaveToClouddiskSucess"><translation>The file is saved in the place that you chose.</translation></message>
    <message id="ID_CloudDisk_My"><translation>My cloud disk</translation></message>
    <message id="ID_CloudFolder_Save"><translation>Save here</translation></message>
    <message id="ID_ChatSelect_Title"><translation>Share with</translation></message>
    <message id="ID_ChatSelect_Send"><translation>Send</translation></message>
    <message id="ID_ChatSelect_Sent"><translation>The file has been sent.</translation></message>
    <message id="ID_Convert_Slides"><translation>The slides are being made ready for editing online. You can go on reading.</translation></message>
    <message id="ID_Convert_Document"><translation>The document is being made ready for editing online. You can go on reading.</translation></message>
    <message id="ID_PrintPanel_Preparing"><translation>The file is being prepared for printing …</translation></message>
    <message id="ID_PrintPanel_Choose"><translation>Where do you want to print it?</translation></message>
    <message id="ID_PrintPanel_Printing"><translation>The pages are being printed …</translation></message>
    <message id="ID_PrintPanel_Printed"><translation>“%1” has been sent to the printer.</translation></message>
    <message id="ID_PrintPanel_Written"><translation>The pages are in the file “%1” now.</translation></message>
    <message id="ID_PrintPanel_Failed"><translation>The file could not be prepared for printing. Please try again later.</translation></message>
    <message id="ID_PrintPanel_File"><translation>Into a PDF file</translation></message>
    <message id="ID_DocumentShare_Title"><translation>Share the document</translation></message>
    <message id="ID_DocumentShare_Copy"><translation>Copy the link</translation></message>
    <message id="ID_DocumentShare_Copied"><translation>The link is on the clipboard.</translation></message>
    <message id="ID_DocumentShare_Readers"><translation>Everybody can read the document</translation></message>
    <message id="ID_DocumentShare_Editors"><translation>Everybody can write in the document</translation></message>
    <message id="ID_File_Conversion_In_Progress"><translation>The file is being converted. You can print it afterwards.</translation></message>
    <message id="ID_File_Loading"><translation>The file is still loading. Please wait a moment.</translation></message>
    <message id="ID_Print_File_Overrun"><translation>Files with more than 100 pages can't be printed.</translation></message>
    <message id="ID_PrintDevice_Error"><translation>The printer reports an error, or the file can't be written. Nothing was printed.</translation></message>
    <message id="ID_Not_Support_Doc"><translation>Documents in the old Word format can't be edited online. Save it as .docx first.</translation></message>
    <message id="ID_Iknow"><translation>Got it</translation></message>
    <message id="ID_MessageBox_Hint"><translation>Please note</translation></message>
</context>
</TS>
