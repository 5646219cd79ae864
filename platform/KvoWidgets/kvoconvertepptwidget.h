#pragma once

#include <QWidget>

class QLabel;
class WaitingBar;

// Tells, floating over its window, that a file is being converted. Its place is one on the screen. A
// press takes it out of the way.
class KvoConvertEpptWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoConvertEpptWidget(QWidget *parent);

    void setIsWord(bool isWord); // a document; else a slide deck

    void startConvert();
    void compliteConvert(); // leads to the signal

signals:
    void signalCompliteConvert(); // the user has seen the end

protected:
    void mousePressEvent(QMouseEvent *event) override;

private:
    QLabel *m_text;
    WaitingBar *m_bar;
};
