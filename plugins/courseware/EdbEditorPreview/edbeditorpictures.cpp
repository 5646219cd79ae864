/*
 * Puts pictures on the board from the screen, from local files and from a phone by QR code. Each
 * way closes the tool popups and leaves the capturing or inserting to m_edbView. A shot with the
 * window hidden sets m_hiddenForShot, by which onShotFinished() knows that it has to bring the
 * window back; a cancelled shot takes the same path.
 */
#include "edbeditorpreview.h"

#include "toolpopups.h"

#include <KvoCommon/uploadimagebyqrcodewidget.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoPainter/kvoxpainter.h>

#include <QTimer>

// --- Screenshots. The board captures a region of the screen and keeps it.

void EdbEditorPreview::shotBtnSlot()
{
    m_popups->close();
    m_edbView->startScreenshot(false);
}

void EdbEditorPreview::onMenuShot()
{
    shotBtnSlot();
}

void EdbEditorPreview::onMenuShotWithHide()
{
    constexpr int HidingMs = 200; // until the desktop has painted what lay below
    m_hiddenForShot = true;
    m_popups->close();
    emit ImSignalObject::instance()->hideImOnScreenshot(true);
    hide();
    // With this window as its context, the timer is dropped if the window goes within those 200
    // ms.
    QTimer::singleShot(HidingMs, this, [this] { m_edbView->startScreenshot(false); });
}

void EdbEditorPreview::onShotFinished()
{
    selectBtnSlot();
    if (!m_hiddenForShot)
        return;
    m_hiddenForShot = false;
    emit ImSignalObject::instance()->hideImOnScreenshot(false);
    destroy(); // else Qt shows a window minimised that was so once, and that the desktop has brought back
    // destroy() took the native window away, so the frame needs a new handle before show().
    makeFrame();
    show();
}

void EdbEditorPreview::onShotCanceled()
{
    onShotFinished();
}

// --- Pictures from files and phones

void EdbEditorPreview::onMenuOpenLocalImage()
{
    loadImageBtnSlot();
}

void EdbEditorPreview::loadImageBtnSlot()
{
    m_popups->close();
    m_edbView->insertLocalImage();
}

void EdbEditorPreview::onMenuUploadImageByQrCode()
{
    m_popups->close();
    // Made once and connected once; another click while it exists only raises it, and no signal
    // arrives twice.
    if (!m_uploadImageWidget) {
        m_uploadImageWidget = new UploadImageByQRCodeWidget(this);
        connect(m_uploadImageWidget, &UploadImageByQRCodeWidget::acceptUploadImage, this,
            &EdbEditorPreview::onAcceptUploadImage);
        connect(m_uploadImageWidget, &UploadImageByQRCodeWidget::acceptUploadMultipleImages, this,
            &EdbEditorPreview::onQRCodeUploadMultipleImagesFinished);
        connect(m_uploadImageWidget, &UploadImageByQRCodeWidget::rejectUploadImage, this,
            &EdbEditorPreview::onRejectUploadImage);
    }
    m_uploadImageWidget->show();
    m_uploadImageWidget->raise();
}

void EdbEditorPreview::onAcceptUploadImage(QPixmap pixmap)
{
    closeImageUpload();
    m_edbView->insertPixmap(pixmap, true, {}, true);
}

void EdbEditorPreview::onQRCodeUploadMultipleImagesFinished(std::vector<std::pair<QString, QSize>> images)
{
    closeImageUpload();
    m_edbView->insertImages(images);
}

void EdbEditorPreview::onRejectUploadImage()
{
    closeImageUpload();
}

void EdbEditorPreview::closeImageUpload()
{
    if (!m_uploadImageWidget)
        return;
    m_uploadImageWidget->hide();
    m_uploadImageWidget->deleteLater(); // it may be telling us
    // Cleared at once although the deletion waits, so the next click makes a new widget. With none
    // open the method does nothing, so setEditing(false) can call it regardless.
    m_uploadImageWidget = nullptr;
}
