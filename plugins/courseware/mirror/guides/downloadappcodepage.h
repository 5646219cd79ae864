/*
 * Declares a popup card that keeps an address and a ratio and redraws its QR code when either
 * changes.
 */
#pragma once

#include <QWidget>

#include <memory>

namespace Ui {
class DownloadAppCodePage;
}

// A card that leads a phone to the casting app.
class DownloadAppCodePage final : public QWidget
{
    Q_OBJECT

public:
    explicit DownloadAppCodePage(QWidget *parent);
    // Defined in the .cpp, as the unique_ptr can delete the form only where its type is complete.
    ~DownloadAppCodePage() override;

    void setDownloadCode(QString link, QString code);
    void setRatio(float ratio);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void showCode();

    const std::unique_ptr<Ui::DownloadAppCodePage> ui;
    float m_ratio = 1;
    QString m_url;
};
