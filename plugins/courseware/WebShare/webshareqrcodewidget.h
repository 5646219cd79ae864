#pragma once

#include <QMargins>
#include <QWidget>

class QLabel;
class TimedSpinner;

// A bubble with a QR code: on the page behind it a phone types the address that the browser opens. Closes
// with a press beside it, and deletes itself.
class WebShareQRCodeWidget : public QWidget
{
    Q_OBJECT

public:
    enum Placement { BelowButton = 1, AboveButton = 2 };

    WebShareQRCodeWidget(QWidget *parent, int placement);

signals:
    void requestUUidChange(const QString &requestUUid); // the code is shown: this comes with the address

protected:
    struct Look
    {
        const char *name;
        int height;
        QMargins margins;
        const char *picture; // of the bubble itself
    };

    WebShareQRCodeWidget(QWidget *parent, const Look &look);

    void paintEvent(QPaintEvent *event) override;

private:
    void requestQRCode();
    void shorten(const QString &pageUrl);
    void showCode(const QString &path);

    const QString m_picture;
    QLabel *m_qrcodeLabel;
    TimedSpinner *m_spinner;
    QString m_requestUUid;
};
