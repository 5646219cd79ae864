#pragma once

#include <QElapsedTimer>
#include <QLabel>
#include <QTimer>

// Short notices over their parent, one after the other. Each goes by itself, or with the next press anywhere.
class Toast final : public QLabel
{
    Q_OBJECT

public:
    explicit Toast(QWidget *parent);

    void setTop(int top); // where it begins, in the middle of its parent
    void showText(const QString &text);
    void showUntilNext(const QString &text); // at once, and stays until another one takes its place
    void withdraw(const QString &text); // it isn't so any more
    void clear();

private:
    void present(const QString &text);
    void showNext();

    QStringList m_waiting;
    QElapsedTimer m_sinceShown;
    QTimer m_hideTimer;
    int m_top = 0;
};
