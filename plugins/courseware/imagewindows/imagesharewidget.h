#pragma once

#include "imagewindow.h"

class FileDownloader;
class PictureLoader;

// Shows one picture of the cloud to the class.
class ImageShareWidget final : public ImageWindow
{
    Q_OBJECT

public:
    explicit ImageShareWidget(QWidget *parent);
    ~ImageShareWidget() override;

    void initWidget(const QString &fileId, const QString &fileName, const QRect &area);
    // A path on the web host or a whole address (http and https).
    void setImageUrl(const QString &source);

    void noticeCloseImageFirst(bool isFromBuffer); // from a buffer: the window stays where it is
    KvoPainterBase::KvoPainter *getWhiteBoard() const override;

protected:
    void rotateBtnSlot() override;
    void onOperation(Operation operation) override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    void showAsClass() override;

private:
    void downloadFile();
    void fetchAgain() override { downloadFile(); }
    void downloadFileSlot();
    void show(const ScaledPicture &picture);
    void downloadFileError(int code, const QString &text);
    QString boardName() const;
    void trackPictureOperation(const QString &operation);

    ImageViewTail m_tail; // as last sent or received
    QString m_address;
    bool m_isMineHandle = false; // the picture was chosen here
    bool m_isFailureTold = false; // in a box. It is tried again and again
    bool m_isShown = false; // the picture of m_tail, not the one before it
    FileDownloader *m_downloader;
    PictureLoader *m_loader;
};
