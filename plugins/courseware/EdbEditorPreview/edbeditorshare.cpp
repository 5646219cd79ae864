#include "edbeditorpreview.h"

#include "common/notbuilt.h"

void EdbEditorPreview::shareBtnSlot()
{
    notBuilt("shareBtnSlot");
}

void EdbEditorPreview::downloadBtnSlot()
{
    notBuilt("downloadBtnSlot");
}

void EdbEditorPreview::dropdownBtnSlot()
{
    notBuilt("dropdownBtnSlot");
}

void EdbEditorPreview::onMenuOpenFile()
{
    notBuilt("onMenuOpenFile");
}

void EdbEditorPreview::onMenuOpenFolder()
{
    notBuilt("onMenuOpenFolder");
}

void EdbEditorPreview::downloadProgress(QString, int) { }

void EdbEditorPreview::downloadStatus(QString, FileTransferState::TransferState) { }

void EdbEditorPreview::onDownloadOk(QString) { }

void EdbEditorPreview::onDownloadError(QString) { }
