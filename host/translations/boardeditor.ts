<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Background"><translation>Background</translation></message>
    <message id="ID_Blackboard_WritingOnnlackboard"><translation> board</translation></message>
    <message id="ID_ChatMessageExam_Transmit"><translation>Share</translation></message>
    <message id="ID_Delete"><translation>Delete what is selected</translation></message>
    <message id="ID_Download"><translation>Download</translation></message>
    <message id="ID_EdbEditorPreview_AnUnuploadedLocalCache"><translation>This computer has changes of the board that never reached the cloud. Open them?</translation></message>
    <message id="ID_EdbEditorPreview_Arrow"><translation>Arrow</translation></message>
    <message id="ID_EdbEditorPreview_BackgroundColor"><translation>Color of the background</translation></message>
    <message id="ID_EdbEditorPreview_Chalk"><translation>Chalk</translation></message>
    <message id="ID_EdbEditorPreview_Ellipse"><translation>Ellipse</translation></message>
    <message id="ID_EdbEditorPreview_EraseStrokes"><translation>Whole strokes</translation></message>
    <message id="ID_EdbEditorPreview_EraserLarge"><translation>Large</translation></message>
    <message id="ID_EdbEditorPreview_EraserMedium"><translation>Medium</translation></message>
    <message id="ID_EdbEditorPreview_EraserSmall"><translation>Small</translation></message>
    <message id="ID_EdbEditorPreview_Line"><translation>Line</translation></message>
    <message id="ID_EdbEditorPreview_Marker"><translation>Marker</translation></message>
    <message id="ID_EdbEditorPreview_MoreColors"><translation>More colors</translation></message>
    <message id="ID_EdbEditorPreview_New"><translation>New </translation></message>
    <message id="ID_EdbEditorPreview_OpenLocalImage"><translation>Pictures of this computer…</translation></message>
    <message id="ID_EdbEditorPreview_Rectangle"><translation>Rectangle</translation></message>
    <message id="ID_EdbEditorPreview_SaveFile"><translation>Save the board</translation></message>
    <message id="ID_EdbEditorPreview_loadCache"><translation>Changes found</translation></message>
    <message id="ID_Edb_ScanToSendPictures"><translation>Scan this with a phone to send pictures</translation></message>
    <message id="ID_Edb_Screenshot"><translation>Screenshot</translation></message>
    <message id="ID_Edb_UploadByQRC"><translation>Pictures of a phone</translation></message>
    <message id="ID_Edit"><translation>Edit</translation></message>
    <message id="ID_Eraser"><translation>Eraser</translation></message>
    <message id="ID_FrameSelection"><translation>Select with a frame</translation></message>
    <message id="ID_FreeSelection"><translation>Select with a lasso</translation></message>
    <message id="ID_IsSaveBoardContent"><translation>Save the changes of the board?</translation></message>
    <message id="ID_Local_Edit"><translation>Edit</translation></message>
    <message id="ID_PaintBrush"><translation>Pen</translation></message>
    <message id="ID_ScreenshotHide"><translation>Screenshot without this window</translation></message>
    <message id="ID_SelectMove_And"><translation>Select and move</translation></message>
    <message id="ID_TextBox_tool"><translation>Text</translation></message>
</context>
</TS>
