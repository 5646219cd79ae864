#pragma once

#include <KvoWidgets/kvoairplayersenderconnectioninfo.h>

#include <QMap>
#include <QWidget>

class ElidedComboBox;
class QHBoxLayout;
class QToolButton;
class TabButton;

// The controls over a cast screen: which of the devices is shown, the mirror code, settings and full screen.
// Classes on tablets have tabs for up to three devices, others a list.
class CastSenderBar final : public QWidget
{
    Q_OBJECT

public:
    explicit CastSenderBar(QWidget *parent);

    void add(const KvoAirPlayerSenderConnectionInfo &info); // the first one is shown at once
    void remove(const QString &uuid); // another one takes its place
    void clear();
    int count() const;
    QString current() const; // empty without devices
    int currentIndex() const;

    bool isListVisible() const;
    void setListOpen(bool open);
    void setPlaying(bool playing); // else there is nothing to choose, and the guide page shows the code

    QToolButton *codeButton() const { return m_mirrorCodeBtn; }
    QToolButton *settingButton() const { return m_settingBtn; }
    QToolButton *fullScreenButton() const { return m_fullScreenBtn; }

public slots:
    void showNext();
    void showPrevious();

signals:
    void senderChosen(const QString &uuid); // once for each change
    void codeWanted();
    void settingsWanted();
    void fullScreenWanted();
    void used(const QString &what); // for usage events

private:
    QWidget *makeSwitcher();
    void onCurrentChanged(int index);
    void updateSwitchBtns();
    void updateTabs();
    void addTabBtn(const KvoAirPlayerSenderConnectionInfo &info);
    void checkTab(const QString &uuid);

    QWidget *m_tabBar;
    QHBoxLayout *m_tabLayout;
    QMap<QString, TabButton *> m_tabButtons; // by the device's uuid
    QWidget *m_senderSwitcher;
    QToolButton *m_prevBtn;
    ElidedComboBox *m_senderCombo;
    QToolButton *m_nextBtn;
    QToolButton *m_mirrorCodeBtn;
    QToolButton *m_settingBtn;
    QToolButton *m_fullScreenBtn;
    QString m_chosen; // the device that was asked for last
};
