#pragma once

#include "titleddialog.h"

#include <QMessageBox>
#include <QPointer>
#include <QSharedPointer>

class QDialogButtonBox;

// What a box shows below its text.
struct CustomMessageBoxPod
{
    QPointer<QWidget> widget; // the box takes it over
};

// The client's message box: a title, a text and standard buttons. exec() returns the button that was pressed,
// QMessageBox::NoButton when the box was dismissed.
class KvoMessageBox : public TitledDialog
{
    Q_OBJECT

public:
    using StandardButton = QMessageBox::StandardButton;
    using StandardButtons = QMessageBox::StandardButtons;

    KvoMessageBox(QWidget *parent, Theme theme, const QString &title, const QString &text,
        StandardButtons buttons, StandardButton defaultButton,
        const QSharedPointer<CustomMessageBoxPod> &content = {});

    QPushButton *button(StandardButton which) const; // null when the box has none such

signals:
    void buttonClicked(KvoMessageBox::StandardButton button);

private:
    QDialogButtonBox *makeButtons(StandardButtons buttons, StandardButton defaultButton);

    QDialogButtonBox *m_buttons;
};
