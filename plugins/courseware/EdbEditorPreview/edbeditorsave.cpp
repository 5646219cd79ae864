#include "edbeditorpreview.h"

#include "common/notbuilt.h"

void EdbEditorPreview::saveBoard(int)
{
    notBuilt("saveBoard");
}

bool EdbEditorPreview::saveToLocal(int, bool)
{
    notBuilt("saveToLocal");
    return false;
}

bool EdbEditorPreview::saveLocalBoardFile(int)
{
    notBuilt("saveLocalBoardFile");
    return false;
}

void EdbEditorPreview::saveAsLocalFile(int)
{
    notBuilt("saveAsLocalFile");
}

void EdbEditorPreview::EditSaveAsSlot()
{
    notBuilt("EditSaveAsSlot");
}

void EdbEditorPreview::onSaveAs()
{
    notBuilt("onSaveAs");
}

void EdbEditorPreview::onCloseSaveAsWidgetTimeOut()
{
    closeSaveAsMenu();
}

void EdbEditorPreview::closeSaveAsMenu() { }

bool EdbEditorPreview::canSaveInPlace() const
{
    return false;
}

QString EdbEditorPreview::cacheFolder() const
{
    return {};
}

QString EdbEditorPreview::offeredCache() const
{
    return {};
}
