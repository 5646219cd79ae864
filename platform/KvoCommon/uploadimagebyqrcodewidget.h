#pragma once

#include <LinkEngine/commanduploadphoto.h>

#include <QPixmap>
#include <QWidget>

#include <utility>
#include <vector>

class KvoQRcodeGeneratError;
class KvoQRcodeGenerating;
class KvoQRcodeSucessWidget;
class MultipleFileDownloader;
class QStackedLayout;

// A window with a QR code: on the page behind it a phone picks pictures. One signal ends it; who has made it
// closes it.
class UploadImageByQRCodeWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit UploadImageByQRCodeWidget(QWidget *parent);
    ~UploadImageByQRCodeWidget() override;

signals:
    void acceptUploadImage(QPixmap picture);
    void acceptUploadMultipleImages(std::vector<std::pair<QString, QSize>> files); // gone with the program
    void rejectUploadImage();

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void requestCode();
    void showCode(const QString &address, const QString &requestId);
    void fetchPictures();
    void acceptPictures(const QStringList &files);

    QStackedLayout *m_states;
    KvoQRcodeGenerating *m_making;
    KvoQRcodeSucessWidget *m_code;
    KvoQRcodeGeneratError *m_failure;
    CommandUploadPhoto m_phone;
    MultipleFileDownloader *m_downloads = nullptr;
};
