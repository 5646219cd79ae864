/*
 * Declares the window that joins the shared behaviour of PdfWindowBase to a control form and a
 * page list. The protected overrides are called by the base class as loading and status changes go
 * on; the private slots take the user's choices from the form.
 */
#pragma once

#include "pdfwindowbase.h"

class PageListPopup;
class PdfControlForm;

// A PDF, Word or EPUB document in class.
class QtPdfShowWidget final : public PdfWindowBase
{
    Q_OBJECT

public:
    QtPdfShowWidget(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context);

    void setMaximum(bool maximum) override;
    void leaveRoomForTabs(int width) override;
    using PdfWindowBase::restoreStatusFromByteArray;
    bool restoreStatusFromByteArray(QByteArray &data) override; // "…*address*file name"
    void setAsActiveWidget(bool active) override;
    QPixmap captureContent() override;

    bool isSupportPageOperation(int &pageCount) override;
    // Counts from 0, as the form does.
    void onTurnToPage(int page) override;
    bool isSupportPreview() override { return true; }
    void onShowPreview(bool show) override;
    void onWatchedKeysPressed(QKeyEvent *event) override;

protected:
    void onPdfReady() override;
    void showOpened() override;
    void showReadMode(quint8 mode) override;
    void setFreeReading(bool free, bool follows) override;

private:
    void setUpClassroomBar();
    void onPageIndexClicked(int page); // from 1

    void onSyncScrollChosen(bool isSyncScroll);
    void onReadModeStatusChanged(quint8 readMode);

    // Both are created with this window as parent, which deletes them.
    PdfControlForm *m_pdfForm;
    PageListPopup *m_pageListView;
};
