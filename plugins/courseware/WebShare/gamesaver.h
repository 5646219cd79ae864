#pragma once

#include "filekey.h"

#include <QObject>
#include <QPointer>
#include <QTemporaryDir>
#include <QUrl>

#include <memory>

class BubbleTipsWidget;
class QPushButton;
class SaveToCloudDiskWidget;
class WebShareWidget;

// Keeps the state of a web game, which stands in the game's address, as a file of the cloud disk or a folder.
class GameSaver final : public QObject
{
    Q_OBJECT

public:
    // The button is enabled while something is unsaved.
    GameSaver(WebShareWidget *window, QPushButton *button, const FileKey &key);

    void setImage(const QString &address) { m_image = address; }
    void onAddressChanged(const QUrl &url);
    void begin() { m_hasBegun = !m_state.isEmpty(); } // from now on another address is another state
    void placeTip();
    void requestClose(); // asks first when something is unsaved, and waits for a save that runs

signals:
    void renamed(const QString &fileName);
    void mayClose();

private:
    void save();
    void saveNew(const QByteArray &game);
    void moveToPointer(QWidget *dialog) const;
    void saveHere(const QString &path, const QByteArray &game);
    void replace(const QByteArray &game);
    void onSaved();
    void onFailed(const QString &text);
    void reportOpened();
    void updateButton();
    void showTip();
    bool isButtonBelow() const;
    QByteArray toFile() const;

    WebShareWidget *const m_window;
    QPushButton *const m_button;
    const FileKey m_key;
    quint64 m_userFileId; // 0: not in the cloud yet
    QString m_image;
    QUrl m_state; // now
    QUrl m_savedState;
    QUrl m_stateInFile; // that is being saved
    bool m_hasBegun = false;
    bool m_isAsking = false; // a box of this object is open
    bool m_isUploading = false;
    bool m_closeAfterSave = false;
    QPointer<BubbleTipsWidget> m_tip;
    SaveToCloudDiskWidget *m_upload;
    std::unique_ptr<QTemporaryDir> m_folder; // of the file on its way
};
