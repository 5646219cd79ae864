<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Desktop_Tool_Picture"><translation>Sample picture</translation></message>
    <message id="ID_Loading"><translation>Loading …</translation></message>
    <message id="ID_SAVE"><translation>Save</translation></message>
    <message id="ID_AdaptiveImageSize"><translation>Fit to the window</translation></message>
    <message id="ID_OriginalImageSize"><translation>Original size</translation></message>
    <message id="ID_Image_ScalingRatio"><translation>Scale</translation></message>
    <message id="ID_Rotate_Flip"><translation>Turn</translation></message>
    <message id="ID_Image_ShowEindowSize"><translation>Window size</translation></message>
    <message id="ID_Image_ShowOriginalSize"><translation>Original size</translation></message>
    <message id="ID_DownloadImageError"><translation>The picture could not be loaded.</translation></message>
    <message id="ID_HomeworkImagePreview_AreYouSureToSaveChange"><translation>Do you want to save what you or others have changed in this picture?</translation></message>
    <message id="ID_HomeworkImagePreview_SaveOwnChange"><translation>Do you want to save what you have changed in this picture?</translation></message>
    <message id="ID_HomeworkImagePreview_NoSave"><translation>Don't save</translation></message>
    <message id="ID_HomeworkImagePreview_EditsLost"><translation>What is written on the picture will be lost when it is turned. Turn it?</translation></message>
    <message id="ID_InRoom_LMS_CloseImgFirst"><translation>Please close the picture first.</translation></message>
    <message id="ID_Image_StillLoading"><translation>The picture is still loading.</translation></message>
    <message id="ID_ImageEditor_StillSaving"><translation>Your picture is still being saved. You can go on meanwhile.</translation></message>
    <message id="ID_ImageEditor_TryingAgain"><translation>Time is up, and your picture isn't handed in yet. Trying again until the cloud takes it …</translation></message>
    <message id="ID_ImageEditor_TakenOver"><translation>%1 has opened pictures here, and saves them from now on.</translation></message>
    <message id="ID_ImageEditor_NotTaken"><translation>The page of these pictures has been closed or loaded again. What is on them now is saved. This computer shows it when you open them there again.</translation></message>
    <message id="ID_ImageEditor_SavedHere"><translation>What is on these pictures now is saved. This computer shows it when you open them again.</translation></message>
    <message id="ID_ImageEditor_UnsavedKept"><translation>What was written on the picture isn't saved yet. This computer keeps it until you open the picture again.</translation></message>
    <message id="ID_ImageEditor_UnsavedLost"><translation>What you wrote on the picture could not be saved: the disk of this computer is full.</translation></message>
    <message id="ID_ImageEditor_MarksStay"><translation>Only teachers can turn this picture now: what is written on it would be gone.</translation></message>
    <message id="ID_ImageEditor_AddUnsaved"><translation>This picture has changed. Some of what was written on it before is missing. Add it?</translation></message>
</context>
</TS>
