#pragma once

#include <KvoBasicWidgets/titleddialog.h>

// The client's light dialog around a widget of the caller's. It blocks its parent's window, not others.
class KvoCustomNormalDialog final : public TitledDialog
{
    Q_OBJECT

public:
    // sendCloseStatus: see there.
    KvoCustomNormalDialog(
        int, QWidget *parent, Qt::WindowFlags flags = {}, QWidget * = nullptr, bool sendCloseStatus = false);

    void setCenterWidget(QWidget *widget, bool = true); // takes it over
    // Then closing it, in whatever way, only signals: the caller ends the dialog.
    void setSendCloseStatus(bool send) { m_sendsCloseStatus = send; }

signals:
    void closeBtnClicked();

protected:
    void closePressed() override;
    void keyPressEvent(QKeyEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private:
    bool m_sendsCloseStatus;
};
