#pragma once

#include "common/styledwidget.h"

#include <KvoCamera/kvoavplayer.h>

class MediaControls;
class QHBoxLayout;

// Sound or video outside a class, over a bar with its controls. It begins to play by itself.
class MediaFormBase : public StyledWidget
{
    Q_OBJECT

public:
    void setUserFileId(quint64 id) { m_userFileId = id; }
    void setStartPosition(int position) { seek(position); } // ms, of the file that is set
    void pause();

protected:
    // fileType: in usage events. output: over the bar.
    MediaFormBase(const QString &fileType, QWidget *parent);
    void setOutput(QWidget *output);

    void togglePlay();
    void seek(int position);
    virtual void showState(emPlayState) { }
    virtual void showError() { }

    KvoAVPlayer *const m_player;
    MediaControls *const m_controls;
    QWidget *const m_bar;
    QHBoxLayout *const m_barLayout;

private:
    void onLoaded();
    void onStateChanged(emPlayState state);
    void onError(const KVOAVPlayerError &error);

    const QString m_fileType;
    quint64 m_userFileId = 0;
    bool m_hasLoaded = false; // once: what broke off since can be played again
};
