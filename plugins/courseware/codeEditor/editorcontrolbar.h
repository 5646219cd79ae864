#pragma once

#include "common/styledwidget.h"

#include <QTimer>

class QCheckBox;
class QHBoxLayout;
class QLabel;
class QPushButton;

// The bar under an editor that a class shares: whether the others scroll along, a message, and the save
// button. Its layout may move into the frame of an electronic classroom's window: so disable and hide the
// controls, not the bar.
class EditorControlBar : public StyledWidget
{
    Q_OBJECT

public:
    enum HintLevel { Success = 0, Error = 1, Normal = 2 };

    explicit EditorControlBar(const QString &syncText, QWidget *parent = nullptr);

    bool isSyncScroll() const;
    void setEClassroomStyle(bool eClassroom);

public slots:
    void setSyncScroll(bool on); // without a signal
    void setSaveButtonVisible(bool visible);
    virtual void setAuthority(bool authority);
    void displayMessage(HintLevel level, const QString &text, int milliseconds = 0); // 0: until the next one

signals:
    void signalSyncScrollClicked(bool on);
    void signalSaveClicked();

protected:
    QHBoxLayout *const m_layout;
    QCheckBox *const m_syncScroll;
    QLabel *const m_message;
    QPushButton *const m_saveButton;

private:
    QTimer m_messageTimer;
};
