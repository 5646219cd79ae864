#pragma once

#include <QWidget>

class LoadingSpinnerWidget;
class QLabel;

// What stands in the place of a QR code: it is being made, it is there, or it can't be had.

class KvoQRcodeGenerating final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoQRcodeGenerating(QWidget *parent = nullptr);

    void setIsShowBackgroundImage(bool) { } // these have none
    void start();
    void stop();

private:
    LoadingSpinnerWidget *const m_spinner;
};

class KvoQRcodeSucessWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoQRcodeSucessWidget(QWidget *parent = nullptr);

    void setIsShowBackgroundImage(bool) { }
    void setQrCodeixmap(const QPixmap &code, int margin); // as large as the widget, less the margins

signals:
    void enlargeQRCodeClicked();

protected:
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    QLabel *const m_code;
};

class KvoQRcodeGeneratError final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoQRcodeGeneratError(QWidget *parent = nullptr);

    void setIsShowBackgroundImage(bool) { }

signals:
    void refreshBtnClicked();
};
