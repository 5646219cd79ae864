#pragma once

#include <QDialog>
#include <QMessageBox>
#include <QPointer>
#include <QSharedPointer>

class QDialogButtonBox;
class QVBoxLayout;

// What a box shows below its text.
struct CustomMessageBoxPod
{
    QPointer<QWidget> widget; // the box takes it over
};

// The client's message box: a title, a text and standard buttons. exec() returns the button that was pressed,
// QMessageBox::NoButton when the box was dismissed.
class KvoMessageBox : public QDialog
{
    Q_OBJECT

public:
    enum Theme {
        Classroom = 0, // dark
        Light = 1,
    };
    using StandardButton = QMessageBox::StandardButton;
    using StandardButtons = QMessageBox::StandardButtons;

    KvoMessageBox(QWidget *parent, Theme theme, const QString &title, const QString &text,
        StandardButtons buttons, StandardButton defaultButton,
        const QSharedPointer<CustomMessageBoxPod> &content = {});

    QPushButton *button(StandardButton which) const; // null when the box has none such

signals:
    void buttonClicked(KvoMessageBox::StandardButton button);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    QWidget *makeTitleBar(const QString &title);
    QDialogButtonBox *makeButtons(StandardButtons buttons, StandardButton defaultButton);

    QDialogButtonBox *m_buttons;
};
