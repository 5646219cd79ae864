/*
 * Shows a file name that can be edited in place, with buttons to begin and end the editing.
 * setEditing() switches between the two states, and the end of editing is reported from one place,
 * onEditingFinished(), when the field loses its focus. The buttons therefore only disable the
 * field and leave the signal to that slot.
 */
#include "kvolineedit.h"

#include <KvoWidgets/kvofilelineedit.h>

#include <QDebug>
#include <QHBoxLayout>
#include <QPushButton>

// addButton() may be called among the initialisers because the QWidget base is already built and
// the function reads no member.
KvoLineEdit::KvoLineEdit(QWidget *parent)
    : QWidget(parent)
    , m_lineEdit(new KvoFileLineEdit(this))
    , m_editBtn(addButton(QStringLiteral(":/im/images/userinfo/edit_normal.svg"),
          QStringLiteral(":/im/images/userinfo/edit_pressed.svg")))
    , m_saveBtn(addButton(QStringLiteral(":/SharingWidget/images/SharingWidget/save.svg"),
          QStringLiteral(":/SharingWidget/images/SharingWidget/save.svg")))
    , m_cancelBtn(addButton(QStringLiteral(":/SharingWidget/images/SharingWidget/cancel.svg"),
          QStringLiteral(":/SharingWidget/images/SharingWidget/cancel.svg")))
{
    m_lineEdit->setFixedHeight(30);
    m_lineEdit->setStyleSheet(QStringLiteral(
        "QLineEdit{border:2px solid #009265;font-size:16px;color:#232323;font-weight:500;"
        "background:transparent;}QLineEdit::disabled{border:0px solid green;background:transparent;}"));
    // Starts in the state that setEditing(false) gives: name disabled, edit button shown, the
    // other two hidden below.
    m_lineEdit->setEnabled(false);
    m_lineEdit->setMaximumWidth(980);

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(10);
    for (QWidget *widget : {static_cast<QWidget *>(m_lineEdit), static_cast<QWidget *>(m_editBtn),
             static_cast<QWidget *>(m_saveBtn), static_cast<QWidget *>(m_cancelBtn)})
        layout->addWidget(widget);
    layout->addStretch();

    connect(m_editBtn, &QPushButton::clicked, this, &KvoLineEdit::onEditBtnClicked);
    connect(m_saveBtn, &QPushButton::clicked, this, &KvoLineEdit::onSaveBtnClicked);
    connect(m_cancelBtn, &QPushButton::clicked, this, &KvoLineEdit::onCancelBtnClicked);
    connect(m_lineEdit, &KvoFileLineEdit::focusOut, this, &KvoLineEdit::onEditingFinished);
    m_saveBtn->hide();
    m_cancelBtn->hide();
}

// Both paths are filled in by one arg() call, so a percent sign in the first cannot be taken for a
// place of the second. A button with the same picture twice does not change below the mouse.
QPushButton *KvoLineEdit::addButton(const QString &picture, const QString &pictureBelowMouse)
{
    auto *button = new QPushButton(this);
    button->setFixedSize(16, 16);
    button->setStyleSheet(
        QStringLiteral("QPushButton{background:transparent; border:none;image:url(%1);}"
                       "QPushButton::hover{image:url(%2)}QPushButton::pressed{image:url(%2)}")
            .arg(picture, pictureBelowMouse));
    return button;
}

void KvoLineEdit::setText(const QString &text)
{
    m_lineEdit->setText(text);
    m_lineEdit->setCursorPosition(0); // of a long name the beginning shows
}

// Hides the function of QWidget, which is not virtual: a call through a QWidget pointer sets the
// width of the whole widget instead.
void KvoLineEdit::setFixedWidth(int width)
{
    m_lineEdit->setFixedWidth(width);
}

void KvoLineEdit::setLineEditWidth(int width)
{
    m_lineEdit->setMaximumWidth(width);
    m_lineEdit->setFixedWidth(width);
}

void KvoLineEdit::setEditing(bool on)
{
    m_editBtn->setVisible(!on);
    m_lineEdit->setEnabled(on);
    m_saveBtn->setVisible(on);
    m_cancelBtn->setVisible(on);
}

// The next setEditing(false) shows the edit button again, so hiding it has to come after that
// call.
void KvoLineEdit::setEditBtnVisible(bool visible)
{
    m_editBtn->setVisible(visible);
}

void KvoLineEdit::onEditBtnClicked()
{
    // Enabled first, because a disabled field cannot take the focus. The cursor then goes to the
    // end without selecting, as setText() had left it at the beginning.
    setEditing(true);
    m_lineEdit->setFocus();
    m_lineEdit->end(false);
}

// Disabling the name takes its focus away, which reports it.
void KvoLineEdit::onSaveBtnClicked()
{
    setEditing(false);
}

void KvoLineEdit::onCancelBtnClicked()
{
    setEditing(false);
}

void KvoLineEdit::onEditingFinished()
{
    // After a button this changes nothing, as the field is already disabled; it matters when the
    // focus went elsewhere. Disabling a field without focus causes no second report.
    setEditing(false);
    qInfo() << "m_lineEdit" << m_lineEdit->text();
    emit signalLineTextChanged(m_lineEdit->text());
}
