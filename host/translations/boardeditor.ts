<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Background"><translation>Background</translation></message>
    <message id="ID_BlackboardContent_SaveToEdbFailed"><translation>The board could not be written.</translation></message>
    <message id="ID_BlackboardContent_SaveToPDFFailed"><translation>The PDF could not be written.</translation></message>
    <message id="ID_BlackboardContent_SaveToPNGFailed"><translation>The picture could not be written.</translation></message>
    <message id="ID_Blackboard_WritingOnnlackboard"><translation> board</translation></message>
    <message id="ID_CloudDisk_CompanyCloudDisk"><translation>My cloud disk</translation></message>
    <message id="ID_Delete"><translation>Delete what is selected</translation></message>
    <message id="ID_EdbEditorPreview_UnsavedBoard"><translation>This computer has a board that was never saved. Open it?</translation></message>
    <message id="ID_EdbEditorPreview_UnsavedChanges"><translation>This computer has a version of the board that was never saved. Open it?</translation></message>
    <message id="ID_EdbEditorPreview_OlderLocalCache"><translation>This computer has a version of the board that never reached the cloud. It is older than the board there. Open it?</translation></message>
    <message id="ID_EdbEditorPreview_AnUnuploadedLocalCache"><translation>This computer has a version of the board that never reached the cloud. Open it?</translation></message>
    <message id="ID_EdbEditorPreview_Arrow"><translation>Arrow</translation></message>
    <message id="ID_EdbEditorPreview_BackgroundColor"><translation>Color of the background</translation></message>
    <message id="ID_EdbEditorPreview_Chalk"><translation>Chalk</translation></message>
    <message id="ID_EdbEditorPreview_Ellipse"><translation>Ellipse</translation></message>
    <message id="ID_EdbEditorPreview_EraseStrokes"><translation>Whole strokes</translation></message>
    <message id="ID_EdbEditorPreview_EraserLarge"><translation>Large</translation></message>
    <message id="ID_EdbEditorPreview_EraserMedium"><translation>Medium</translation></message>
    <message id="ID_EdbEditorPreview_EraserSmall"><translation>Small</translation></message>
    <message id="ID_EdbEditorPreview_FileWithoutChanges"><translation>Your changes aren't in this file. To have them in it, save the board to your cloud disk, and send or download it from there. Go on without them?</translation></message>
    <message id="ID_EdbEditorPreview_Line"><translation>Line</translation></message>
    <message id="ID_EdbEditorPreview_Marker"><translation>Marker</translation></message>
    <message id="ID_EdbEditorPreview_MoreColors"><translation>More colors</translation></message>
    <message id="ID_EdbEditorPreview_New"><translation>New </translation></message>
    <message id="ID_EdbEditorPreview_OpenLocalImage"><translation>Pictures of this computer…</translation></message>
    <message id="ID_EdbEditorPreview_Rectangle"><translation>Rectangle</translation></message>
    <message id="ID_EdbEditorPreview_SaveAsToCloudDisk"><translation>Save as a file of my cloud disk</translation></message>
    <message id="ID_EdbEditorPreview_SaveAsToFiles"><translation>Save as a file of the class</translation></message>
    <message id="ID_EdbEditorPreview_SaveFailed"><translation>The board did not reach the cloud. Its changes are still here.</translation></message>
    <message id="ID_EdbEditorPreview_SaveFile"><translation>Save the board</translation></message>
    <message id="ID_EdbEditorPreview_SaveToFiles"><translation>Save to the files of the class</translation></message>
    <message id="ID_EdbEditorPreview_SaveToOrgFailed"><translation>The board did not reach the school’s disk. Its changes are still here.</translation></message>
    <message id="ID_EdbEditorPreview_loadCache"><translation>Changes found</translation></message>
    <message id="ID_Edb_ScanToSendPictures"><translation>Scan this with a phone to send pictures</translation></message>
    <message id="ID_Edb_Screenshot"><translation>Screenshot</translation></message>
    <message id="ID_Edb_UploadByQRC"><translation>Pictures of a phone</translation></message>
    <message id="ID_Edit"><translation>Edit</translation></message>
    <message id="ID_Eraser"><translation>Eraser</translation></message>
    <message id="ID_Files"><translation>Files of the class</translation></message>
    <message id="ID_FrameSelection"><translation>Select with a frame</translation></message>
    <message id="ID_FreeSelection"><translation>Select with a lasso</translation></message>
    <message id="ID_IsSaveBoardContent"><translation>Save the changes of the board?</translation></message>
    <message id="ID_Local_Edit"><translation>Edit</translation></message>
    <message id="ID_OrgCloudDisk_CompanyCloudDisk"><translation>Disk of the school</translation></message>
    <message id="ID_PaintBrush"><translation>Pen</translation></message>
    <message id="ID_SAVEFILEFAILED"><translation>There is no place on this computer to keep the board.</translation></message>
    <message id="ID_SaveAs"><translation>Save as…</translation></message>
    <message id="ID_SaveBoard_AsBoard"><translation>Board</translation></message>
    <message id="ID_SaveBoard_AsPdf"><translation>PDF</translation></message>
    <message id="ID_SaveBoard_AsPicture"><translation>Picture</translation></message>
    <message id="ID_SaveBoard_ChooseFolder"><translation>Choose…</translation></message>
    <message id="ID_SaveBoard_Folder"><translation>Folder</translation></message>
    <message id="ID_SaveBoard_Name"><translation>Name</translation></message>
    <message id="ID_SaveBoard_Pictures"><translation>Pictures</translation></message>
    <message id="ID_SaveBoard_PicturesAsShown"><translation>As shown</translation></message>
    <message id="ID_SaveBoard_PicturesLarger"><translation>Larger</translation></message>
    <message id="ID_SaveBoard_PicturesUnscaled"><translation>Full size</translation></message>
    <message id="ID_SaveBoard_Type"><translation>File</translation></message>
    <message id="ID_SavetoOrgDrive"><translation>Save to the disk of the school</translation></message>
    <message id="ID_ScreenshotHide"><translation>Screenshot without this window</translation></message>
    <message id="ID_SelectMove_And"><translation>Select and move</translation></message>
    <message id="ID_TextBox_tool"><translation>Text</translation></message>
</context>
</TS>
