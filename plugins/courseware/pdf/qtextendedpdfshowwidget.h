#pragma once

#include "pdfwindowbase.h"

class ExtendedPdfControlForm;
class QStackedWidget;

// The same on an extended screen of the classroom, whose controls belong to the client.
class QtExtendedPdfShowWidget final : public PdfWindowBase
{
    Q_OBJECT
    Q_PROPERTY(bool followed READ isSyncScroll)

public:
    QtExtendedPdfShowWidget(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context);

    QStackedWidget *stackedWidget() const; // for the client's frame around it
    void nextPage();
    void prevPage();

    void onWatchedKeysPressed(QKeyEvent *event) override;
    QPixmap captureContent() override;
    void handToClient() override;

public slots:
    void onFitPageClicked();
    void onFitWidthClicked();

protected:
    void onPdfReady() override;
    void showOpened() override;
    void showReadMode(quint8 mode) override;
    void setFreeReading(bool free, bool follows) override;

private:
    ExtendedPdfControlForm *m_form;
};
