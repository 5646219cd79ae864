<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en">
<context>
    <name></name>
    <message id="ID_Mirror_Guide1"><translation>Connect all devices to the same network</translation></message>
    <message id="ID_Mirror_Guide_Hotspot"><translation>Without a network, use the hotspot of this computer</translation></message>
    <message id="ID_Mirror_CurrentNetwork"><translation>Current network</translation></message>
    <message id="ID_Mirror_Guide11"><translation>Hotspot</translation></message>
    <message id="ID_Mirror_Guide12"><translation>Wired network</translation></message>
    <message id="ID_Mirror_Guide21"><translation>Scan to download the app</translation></message>
    <message id="ID_Mirror_Guide3"><translation>Choose this computer: </translation></message>
    <message id="ID_UserInfo_PWD"><translation>Password</translation></message>
    <message id="ID_deviceitemwidget_CurrentDevice"><translation>This computer</translation></message>
    <message id="ID_kvomirror_ZembraMirror"><translation>Zembra app</translation></message>
    <message id="ID_mirror_AppleMirror"><translation>Apple mirroring</translation></message>
    <message id="ID_mirror_VideoApp"><translation>Video apps</translation></message>
    <message id="ID_Mirror_Computer"><translation>Computer</translation></message>
    <message id="ID_Mirror_Phone"><translation>Phone</translation></message>
    <message id="ID_PCMirror_Guide1"><translation>Install the Zembra app there, and press its “Cast” button</translation></message>
    <message id="ID_PhoneMirror_Guide1"><translation>Scan the code on the right to download the Zembra app</translation></message>
    <message id="ID_AppleMirror_Open_Mirror"><translation>Open “Screen Mirroring”</translation></message>
    <message id="ID_VideoApp_Open_Mirror"><translation>Choose “Cast to TV” in the video app</translation></message>
    <message id="ID_Mirror_Support_Multi_Device"><translation>Several devices can cast at the same time</translation></message>
    <message id="ID_Mirror_Select_Device"><translation>Select the device:</translation></message>
    <message id="ID_Mirror_Input_Code"><translation>and enter the casting code</translation></message>
    <message id="ID_Mirror_Scan_Code"><translation>or scan the code on the right</translation></message>
    <message id="ID_Local_Name"><translation>Name of this computer</translation></message>
    <message id="ID_Local_HotPot"><translation>Hotspot</translation></message>
    <message id="ID_Mirror_Code"><translation>Casting code</translation></message>
    <message id="ID_Mirror_QRCode"><translation>Scan to cast</translation></message>
    <message id="ID_Recommend"><translation>Recommended</translation></message>
    <message id="ID_Network_Abnormal"><translation>The network isn’t working</translation></message>
    <message id="ID_Settings"><translation>Settings</translation></message>
    <message id="ID_MirrorSettings_ShareSetting"><translation>Sound</translation></message>
    <message id="ID_MirrorSettings_AudioOutput"><translation>Play the sound of casting devices on this computer</translation></message>
    <message id="ID_MirrorSettings_AudioShare"><translation>Share the sound of casting devices with the class</translation></message>
    <message id="ID_SettingsWidget_Privacy"><translation>Privacy</translation></message>
    <message id="ID_MirrorSettings_AllowAllDevice"><translation>Let every device cast</translation></message>
    <message id="ID_MirrorSettings_AllowAllDeviceWindow"><translation>Let every device cast while the casting window is open</translation></message>
    <message id="ID_MirrorSettings_NeedAgree"><translation>Ask me before a device casts</translation></message>
    <message id="ID_appleguidepage_UseMirroring"><translation>Show the screen of an iPhone, iPad or Mac with its own screen mirroring</translation></message>
    <message id="ID_appleguidepage_1"><translation>Connect the device to the network of this computer</translation></message>
    <message id="ID_appleguidepage_2"><translation>Open the Control Centre of the device</translation></message>
    <message id="ID_appleguidepage_3"><translation>Tap “Screen Mirroring”</translation></message>
    <message id="ID_appleguidepage_CurrentNetwork"><translation>Network:</translation></message>
    <message id="ID_appleguidepage_IPAddress"><translation>IP:</translation></message>
    <message id="ID_appleguidepage_WiredNetwork"><translation>Wired network</translation></message>
    <message id="ID_newguidepage_UseZembraMirrorApp"><translation>Cast with the Zembra app</translation></message>
    <message id="ID_newguidepage_1"><translation>1. Connect the device to the network of this computer.</translation></message>
    <message id="ID_newguidepage_2"><translation>2. Scan the code on the left with the Zembra app.</translation></message>
    <message id="ID_newguidepage_Note"><translation>Note: several devices can cast at the same time.</translation></message>
    <message id="ID_newguidepage_ScanToMirror"><translation>Scan to cast</translation></message>
</context>
</TS>
