#pragma once

#include <QWidget>

class KvoFileLineEdit;
class QPushButton;

// The name of a file, with a button to change it. Whatever ends the change, the text stays as it was typed
// and is reported.
class KvoLineEdit final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoLineEdit(QWidget *parent);

    void setText(const QString &text);
    void setFixedWidth(int width); // of the name alone
    void setLineEditWidth(int width); // also beyond what it may have else
    void setEditing(bool on);
    void setEditBtnVisible(bool visible);

public slots:
    void onEditBtnClicked();
    void onSaveBtnClicked();
    void onCancelBtnClicked();
    void onEditingFinished();

signals:
    void signalLineTextChanged(QString text);

private:
    QPushButton *addButton(const QString &picture, const QString &pictureBelowMouse);

    KvoFileLineEdit *m_lineEdit;
    QPushButton *m_editBtn;
    QPushButton *m_saveBtn;
    QPushButton *m_cancelBtn;
};
