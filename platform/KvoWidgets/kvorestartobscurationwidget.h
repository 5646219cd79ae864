#pragma once

#include <QWidget>

class QPushButton;

// Covers its parent when a video has ended: play it again, or close it.
class KvoRestartObscurationWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoRestartObscurationWidget(QWidget *parent);

    void updateButtonSize(bool fullScreen);

signals:
    void restart();
    void closeWidget();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QPushButton *m_restart;
    QPushButton *m_close;
};
