<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_WebShare_Browser"><translation>Browser</translation></message>
    <message id="ID_Mult_WebShare_Browser"><translation>Practice browser</translation></message>
    <message id="ID_ButtonPhysical_PhysicsExperiment"><translation>Physics experiment</translation></message>
    <message id="ID_ButtonChemistry_ChemistryExperiment"><translation>Chemistry experiment</translation></message>
    <message id="ID_WebShare_PleaseInputUrl"><translation>Enter an address</translation></message>
    <message id="ID_WebShare_NoAddress"><translation>These are words, and can't be searched for here. Enter the address of a page.</translation></message>
    <message id="ID_WebShare_OnlyOpener"><translation>%1 is showing this page. You can draw on it, but not use it.</translation></message>
    <message id="ID_WebShare_Back"><translation>Back</translation></message>
    <message id="ID_WebShare_Forward"><translation>Forward</translation></message>
    <message id="ID_WebShare_Reload"><translation>Load again</translation></message>
    <message id="ID_WebShare_Stop"><translation>Stop loading</translation></message>
    <message id="ID_WebShare_AddressFromPhone"><translation>Address from a phone</translation></message>
    <message id="ID_WebShare_StartPage"><translation>Bookmarks</translation></message>
    <message id="ID_WebShare_Find"><translation>Find in page</translation></message>
    <message id="ID_Cut"><translation>Cut</translation></message>
    <message id="ID_Copy"><translation>Copy</translation></message>
    <message id="ID_Paste"><translation>Paste</translation></message>
    <message id="ID_WebShareSearch_PasteAndGoTo"><translation>Paste and open</translation></message>
    <message id="ID_WebShareSender_WebsiteSavedSucc"><translation>Bookmark added</translation></message>
    <message id="ID_WebShareSender_WebsiteSavedFailed"><translation>The bookmark can't be added</translation></message>
    <message id="ID_WebShareSender_WebsiteDeleteSucc"><translation>Bookmark removed</translation></message>
    <message id="ID_WebShareSender_WebsiteDeleteFailed"><translation>The bookmark can't be removed</translation></message>
    <message id="ID_WebShareSender_BookmarkedWebsitesExceeds"><translation>You can keep up to %1 bookmarks. Remove some first.</translation></message>
    <message id="ID_Start_Practicing"><translation>Start practice</translation></message>
    <message id="ID_Stop_Practicing"><translation>Stop practice</translation></message>
    <message id="ID_Continue_Practicing"><translation>Continue practice</translation></message>
    <message id="ID_Previous_Student"><translation>Previous student</translation></message>
    <message id="ID_Next_Student"><translation>Next student</translation></message>
    <message id="ID_Need_Open_Page_Before_Practicing"><translation>Open a page first: the practice begins there.</translation></message>
    <message id="ID_Unable_Operate_Not_PC"><translation>You can only watch this page: it is on a phone or tablet.</translation></message>
    <message id="ID_Student_View_My_Page_When_End"><translation>The students see your page again. Theirs stay until you practise on another page or close this browser.</translation></message>
    <message id="ID_Close_Students_Pages"><translation>The students' pages close with the practice browser, and what they typed there is lost. Close it?</translation></message>
    <message id="ID_Practice_OnAnotherPage"><translation>The students go on with your new page. What they typed on their old ones is lost. Continue?</translation></message>
    <message id="ID_LiveScreen_SharerGone"><translation>Whoever shows this isn't in the class at the moment.</translation></message>
    <message id="ID_LiveScreen_SharerOnlyWatches"><translation>%1 can only watch this page now.</translation></message>
    <message id="ID_LiveScreen_GoOn"><translation>Go on here</translation></message>
    <message id="ID_View_Teacher_Page"><translation>You are watching the teacher's page.</translation></message>
    <message id="ID_View_Teacher_Page_When_End"><translation>The practice has ended. You are watching the teacher's page.</translation></message>
    <message id="ID_Can_Operate_Page"><translation>This page is yours now: try it yourself.</translation></message>
    <message id="ID_Watching_Who_Page"><translation>You are watching the page of %1.</translation></message>
    <message id="ID_MutiPartScreenShareHandler_LookingAtScreen"><translation>Others are watching %1</translation></message>
    <message id="ID_me"><translation>you</translation></message>
    <message id="ID_comma1"><translation>. </translation></message>
    <message id="ID_Teacher_Operator"><translation>The teacher can work on your page too.</translation></message>
    <message id="ID_Back_Start"><translation>Back to the start of the practice</translation></message>
    <message id="ID_Back_Start_Ready"><translation>Back at the start</translation></message>
    <message id="ID_Stop_Ppracticing_When_Close"><translation>Stop the practice first.</translation></message>
    <message id="ID_Practice_LedBy"><translation>%1 leads a practice here, and has to end it first.</translation></message>
    <message id="ID_You_Need_To_Close_MultWebShare"><translation>Close the practice browser first.</translation></message>
    <message id="ID_ScanCodeEnterUrl"><translation>Scan to type the address on a phone</translation></message>
    <message id="ID_WebShare_SaveGame"><translation>Save the game</translation></message>
    <message id="ID_WebShare_SwitchSides"><translation>Change sides</translation></message>
    <message id="ID_SavetoDrive"><translation>Save</translation></message>
    <message id="ID_SaveFile_ToCloud"><translation>In my cloud disk</translation></message>
    <message id="ID_SaveFile_ToFolder"><translation>In a folder of this computer</translation></message>
    <message id="ID_SaveFile_Save"><translation>Save</translation></message>
    <message id="ID_SaveFile_Cancel"><translation>Cancel</translation></message>
    <message id="ID_SAVEFAILED"><translation>The file could not be saved.</translation></message>
    <message id="ID_SaveSuccessfully"><translation>Saved</translation></message>
    <message id="ID_Save_EgameContent"><translation>Save the game before it closes?</translation></message>
    <message id="ID_Egame_OpenUnsaved"><translation>You left this game unsaved in another class. Go on there? The class will see it.</translation></message>
    <message id="ID_SaveToCloudDiskForNextUse"><translation>Save the game to go on with it another time.</translation></message>
    <message id="ID_Ok_d"><translation>Got it</translation></message>
    <message id="ID_VoiceAI_PermissionDenied"><translation>Only who may write and draw can do this.</translation></message>
    <message id="ID_Share"><translation>Share</translation></message>
    <message id="ID_QRC_ScanTakeAway2"><translation>Scan to get it</translation></message>
    <message id="ID_QRC_Failed"><translation>The code can't be made.</translation></message>
    <message id="ID_QRC_Refresh"><translation>Try again</translation></message>
    <message id="ID_ShareToZembra"><translation>Send to chat</translation></message>
    <message id="ID_CopyImage"><translation>Copy picture</translation></message>
    <message id="ID_Share_ImageCopy"><translation>Picture copied</translation></message>
</context>
</TS>
