#pragma once

#include "common/gamesaver.h"

#include <QTemporaryDir>

#include <functional>
#include <memory>

class SaveToCloudDiskWidget;
class WebShareWidget;

// Saves a game that is played in class: also one without a file, into the cloud disk or a folder.
class SharedGameSaver final : public GameSaver
{
    Q_OBJECT

public:
    SharedGameSaver(WebShareWidget *window, QPushButton *button, const FileKey &key);

    // With a game that the class has kept while this member was away: it may have moves that nobody has
    // saved.
    void resume(const QUrl &state);
    void save() override;
    // Calls it once nothing is unsaved, or the user doesn't want to save. Drops it when the user goes on
    // playing.
    void settle(const std::function<void()> &then);

private:
    void noteFile() override;
    void setUserFileId(quint64 id) override;
    void endSave(bool success, bool isRefused = false) override;
    void onSaved();
    void fail(const QString &text); // empty: without a word
    void saveNew();
    void moveToPointer(QWidget *dialog) const;
    void saveEgameToLocal(const QString &path, const QByteArray &game);
    void reportOpened();
    void settleIfAsked();

    WebShareWidget *const m_window;
    quint64 m_userFileId; // 0: not in the cloud yet
    bool m_isAsking = false; // a box of this object is open
    std::function<void()> m_onceSaved;
    SaveToCloudDiskWidget *m_saveToCloudWidget;
    std::unique_ptr<QTemporaryDir> m_folder; // of the file on its way
};
