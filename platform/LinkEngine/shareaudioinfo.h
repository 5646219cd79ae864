#pragma once

#include <QObject>

// Switches on and off that this member's sound goes to the class: that of pages with
// QCefWebPage::SharedAudio and of players for the class. It does as long as one key wants it, also after this
// object has gone.
class ShareAudioInfo final : public QObject
{
    Q_OBJECT

public:
    explicit ShareAudioInfo(const QString &key, QObject *parent = nullptr);

    void startShareAudio();
    void stopShareAudio();

private:
    const QString m_key; // a window's file id
};
