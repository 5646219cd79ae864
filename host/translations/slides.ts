<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_YouthMode"><translation>Web pages are switched off for young users.</translation></message>
    <message id="ID_slideform_PreviousSlide"><translation>Previous slide</translation></message>
    <message id="ID_slideform_NextSlide"><translation>Next slide</translation></message>
    <message id="ID_slideform_Play"><translation>Play</translation></message>
    <message id="ID_slideform_Pause"><translation>Pause</translation></message>
    <message id="ID_slideform_GoToSlide"><translation>Go to slide</translation></message>
    <message id="ID_slideform_Slides"><translation>Slides</translation></message>
    <message id="ID_slideform_Notes"><translation>Speaker notes</translation></message>
    <message id="ID_pptpreview_Untitled"><translation>Untitled</translation></message>
    <message id="ID_pptnotewidget_PPTNotes"><translation>Notes: </translation></message>
    <message id="ID_pptnotewidget_NoNotes"><translation>This slide has no notes.</translation></message>
    <message id="ID_Courseware_Loading_Failed"><translation>The courseware can't be loaded.</translation></message>
    <message id="ID_Courseware_TrySolutions"><translation>What may help:</translation></message>
    <message id="ID_Courseware_Reopen"><translation>Close the courseware and open it again</translation></message>
    <message id="ID_Courseware_ReenterClassroom"><translation>Leave the class and enter it again</translation></message>
</context>
</TS>
