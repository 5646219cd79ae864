#include "edbeditorpreview.h"

#include "common/notbuilt.h"

void EdbEditorPreview::returnBtnSlot()
{
    notBuilt("returnBtnSlot");
}

void EdbEditorPreview::closeBtnSlot()
{
    notBuilt("closeBtnSlot");
}

void EdbEditorPreview::minBtnSlot()
{
    notBuilt("minBtnSlot");
}

void EdbEditorPreview::maxBtnSlot()
{
    notBuilt("maxBtnSlot");
}

void EdbEditorPreview::startLoading(QString)
{
    notBuilt("startLoading");
}

void EdbEditorPreview::stopLoading()
{
    notBuilt("stopLoading");
}

void EdbEditorPreview::loadEdbFinishedSlot()
{
    notBuilt("loadEdbFinishedSlot");
}

void EdbEditorPreview::loadEdbFailedSlot(QString)
{
    notBuilt("loadEdbFailedSlot");
}

void EdbEditorPreview::selectBtnSlot()
{
    notBuilt("selectBtnSlot");
}

void EdbEditorPreview::frameSelectBtnSlot()
{
    notBuilt("frameSelectBtnSlot");
}

void EdbEditorPreview::freeSelectBtnSlot()
{
    notBuilt("freeSelectBtnSlot");
}

void EdbEditorPreview::penBtnSlot()
{
    notBuilt("penBtnSlot");
}

void EdbEditorPreview::onChalkShapeTypeChange()
{
    notBuilt("onChalkShapeTypeChange");
}

void EdbEditorPreview::onChalkPenColorChange(int)
{
    notBuilt("onChalkPenColorChange");
}

void EdbEditorPreview::onColorPenPickFinsh(QColor)
{
    notBuilt("onColorPenPickFinsh");
}

void EdbEditorPreview::onColorTextPickFinsh(QColor)
{
    notBuilt("onColorTextPickFinsh");
}

void EdbEditorPreview::eraserBtnSlot()
{
    notBuilt("eraserBtnSlot");
}

void EdbEditorPreview::eraserSateChange(int)
{
    notBuilt("eraserSateChange");
}

void EdbEditorPreview::textBtnSlot()
{
    notBuilt("textBtnSlot");
}

void EdbEditorPreview::onTextColorChange(int)
{
    notBuilt("onTextColorChange");
}

void EdbEditorPreview::deleteBtnSlot()
{
    notBuilt("deleteBtnSlot");
}

void EdbEditorPreview::onBoardToolNewChanged(bool)
{
    notBuilt("onBoardToolNewChanged");
}

void EdbEditorPreview::shotBtnSlot()
{
    notBuilt("shotBtnSlot");
}

void EdbEditorPreview::onMenuShot()
{
    notBuilt("onMenuShot");
}

void EdbEditorPreview::onMenuShotWithHide()
{
    notBuilt("onMenuShotWithHide");
}

void EdbEditorPreview::onShotFinished()
{
    notBuilt("onShotFinished");
}

void EdbEditorPreview::onShotCanceled()
{
    notBuilt("onShotCanceled");
}

void EdbEditorPreview::onMenuUploadImageByQrCode()
{
    notBuilt("onMenuUploadImageByQrCode");
}

void EdbEditorPreview::onAcceptUploadImage(QPixmap)
{
    notBuilt("onAcceptUploadImage");
}

void EdbEditorPreview::onRejectUploadImage()
{
    notBuilt("onRejectUploadImage");
}

void EdbEditorPreview::onQRCodeUploadMultipleImagesFinished(std::vector<std::pair<QString, QSize>>)
{
    notBuilt("onQRCodeUploadMultipleImagesFinished");
}

void EdbEditorPreview::onMenuOpenLocalImage()
{
    notBuilt("onMenuOpenLocalImage");
}

void EdbEditorPreview::loadImageBtnSlot()
{
    notBuilt("loadImageBtnSlot");
}

void EdbEditorPreview::backgroundColorBtnSlot()
{
    notBuilt("backgroundColorBtnSlot");
}

void EdbEditorPreview::onPageNumChanged()
{
    notBuilt("onPageNumChanged");
}

void EdbEditorPreview::leftSwitchBtnSlot()
{
    notBuilt("leftSwitchBtnSlot");
}

void EdbEditorPreview::rightSwitchBtnSlot()
{
    notBuilt("rightSwitchBtnSlot");
}

void EdbEditorPreview::edbPageNumModifiedSlot(double)
{
    notBuilt("edbPageNumModifiedSlot");
}

void EdbEditorPreview::EditSaveSlot()
{
    notBuilt("EditSaveSlot");
}

void EdbEditorPreview::EditCancelSaveSlot()
{
    notBuilt("EditCancelSaveSlot");
}

void EdbEditorPreview::slotSaveWithScaledImages()
{
    notBuilt("slotSaveWithScaledImages");
}

void EdbEditorPreview::slotSaveWithUnscaledImages()
{
    notBuilt("slotSaveWithUnscaledImages");
}

void EdbEditorPreview::slotSaveWithScaled150Images()
{
    notBuilt("slotSaveWithScaled150Images");
}

bool EdbEditorPreview::eventFilter(QObject *watched, QEvent *event)
{
    return QWidget::eventFilter(watched, event);
}
void EdbEditorPreview::mouseDoubleClickEvent(QMouseEvent *) { }
void EdbEditorPreview::keyPressEvent(QKeyEvent *) { }
void EdbEditorPreview::paintEvent(QPaintEvent *) { }
void EdbEditorPreview::resizeEvent(QResizeEvent *) { }
void EdbEditorPreview::closeEvent(QCloseEvent *) { }
void EdbEditorPreview::saveEnded(bool) { }
