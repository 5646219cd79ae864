/*
 * Leads the ways a user closes the dialog into closePressed(), which signals and then rejects,
 * unless the caller has chosen to end the dialog itself.
 */
#include "kvocustomnormaldialog.h"

#include <QCloseEvent>
#include <QKeyEvent>
#include <QVBoxLayout>

KvoCustomNormalDialog::KvoCustomNormalDialog(
    int, QWidget *parent, Qt::WindowFlags flags, QWidget *, bool sendCloseStatus)
    : TitledDialog(parent, Light, QString(), flags)
    , m_sendsCloseStatus(sendCloseStatus)
{
    setWindowModality(Qt::WindowModal);
}

void KvoCustomNormalDialog::setCenterWidget(QWidget *widget, bool)
{
    auto *layout = new QVBoxLayout;
    layout->addWidget(widget);
    setContent(layout);
}

void KvoCustomNormalDialog::closePressed()
{
    emit closeBtnClicked();
    if (!m_sendsCloseStatus)
        reject();
}

void KvoCustomNormalDialog::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        closePressed();
    else
        TitledDialog::keyPressEvent(event);
}

void KvoCustomNormalDialog::closeEvent(QCloseEvent *event)
{
    // Spontaneous means from the window system. A close() from code passes through, so the caller
    // can still end the dialog.
    if (event->spontaneous()) {
        event->ignore();
        closePressed();
    } else {
        TitledDialog::closeEvent(event);
    }
}
