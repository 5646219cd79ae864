#pragma once

#include <QLabel>
#include <QTimer>

// A short notice over its parent that goes by itself, or with the next press anywhere.
class Toast final : public QLabel
{
    Q_OBJECT

public:
    explicit Toast(QWidget *parent);

    void setTop(int top); // where it begins, in the middle of its parent
    void showText(const QString &text);
    void showUntilNext(const QString &text); // stays until another one takes its place

private:
    QTimer m_hideTimer;
    int m_top = 0;
};
