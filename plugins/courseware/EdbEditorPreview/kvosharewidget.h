#pragma once

#include <QPixmap>
#include <QWidget>

#include <memory>

namespace Ui {
class KvoShareWidget;
}

// Hands out the picture of a board: phones get it by a QR code, the user by the clipboard. A small window
// that the user moves; its owner closes it.
class KvoShareWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoShareWidget(QWidget *parent);
    ~KvoShareWidget() override;

    void setPixMap(const QPixmap &picture); // uploads it and shows its code

public slots:
    void onEnlargeQRCode() { } // it is as large as it gets
    void onRefreshBtnClicled();
    void onCopyImage();

signals:
    void signalClosed();
    void signalShareToZembra();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void shorten(const QString &pictureUrl);
    void showCode(const QString &path);
    void showFailure();

    const std::unique_ptr<Ui::KvoShareWidget> m_form;
    const bool m_isBlended; // with what lies below it
    QPixmap m_picture;
    int m_lastShare = 0; // answers to earlier ones are late
};
