#pragma once

#include "kvovideoplayer.h"

class MirrorWidget;
class PhoneReceiver;

// Shows the phone that this computer receives, to its user and to the class.
class ScreenMirrorSendWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit ScreenMirrorSendWidget(MirrorWidget *parent);
    ~ScreenMirrorSendWidget() override;

    void startServer(); // phones find this computer from then on
    void stopServer(); // else another window may go on with the phone soon
    bool isStarted() const;
    PhoneReceiver *receiver() const { return m_receiver.get(); } // null once it was stopped

protected:
    void showEvent(QShowEvent *event) override;

private:
    void showPicture();

    std::unique_ptr<PhoneReceiver> m_receiver;
    KvoVideoPlayer m_player;
};
