#pragma once

#include <QImage>
#include <QWidget>

class QLabel;

// How to cast with the client's own app. Grows with its own size.
class NewGuidePage final : public QWidget
{
    Q_OBJECT

public:
    NewGuidePage(QString code, QWidget *parent); // what is to be scanned

    void setRatio(float ratio);
    void setHeaderText(QString text); // above the code: for the client

signals:
    void sizeChanged(int width, int height);

public slots:
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    float fittingRatio() const;

    const QImage m_qrImage;
    QLabel *m_headerLabel;
    QLabel *m_qrLabel;
    QLabel *m_scanHintLabel;
    QWidget *m_spacer;
    QLabel *m_networkIcon;
};
