#pragma once

#include <QPointer>
#include <QTimer>

#include <functional>

class BalloonTipInRoom;
class QWidget;

// Saves the picture that an editor shows, one upload at a time. What was drawn during the first one is saved
// by a second one; who waits doesn't wait longer, however long others go on drawing.
class PictureSaver final
{
public:
    // window: of the editor. upload: begins one, and tells end() how it went.
    PictureSaver(QWidget *window, std::function<bool()> hasChanges, std::function<void()> upload);
    ~PictureSaver();

    bool isSaving() const { return m_isSaving; }
    // The function only runs when the picture is saved, and not when another one follows meanwhile.
    void save(std::function<void()> then = {});
    bool end(bool isSaved); // false: it was refused, and isn't tried again
    bool wasRefused() const { return m_wasRefused; } // the last time

    // From now on it tries until the cloud takes the picture. The user is told that it waits.
    void insist() { m_insists = true; }
    bool insists() const { return m_insists; }
    bool isWaiting() const; // for the cloud
    void tellThatItWaits();
    void reset(); // other pictures follow, for which there is time

private:
    void upload();

    QWidget *const m_window;
    const std::function<bool()> m_hasChanges;
    const std::function<void()> m_upload;
    std::function<void()> m_then;
    bool m_isSaving = false;
    bool m_wasRefused = false;
    bool m_savesAgain = false; // what was drawn while it saved
    bool m_mayRepeat = false;
    bool m_insists = false;
    QTimer m_again;
    QPointer<BalloonTipInRoom> m_notice;
};
