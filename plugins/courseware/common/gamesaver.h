#pragma once

#include "filekey.h"
#include "replacedfile.h"

#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QUrl>

#include <memory>

class BubbleTipsWidget;
class QCefWebView;
class QPushButton;
class UnsentText;

// Keeps the state of a web game, which stands in the address of its page, in the game's file of the cloud
// disk. The save button is enabled while something is unsaved; it lies on this computer, too, since the
// program may end at any time.
class GameSaver : public QObject
{
    Q_OBJECT

public:
    // The button lies in the window.
    GameSaver(QWidget *window, QPushButton *button, const FileKey &key, SavedFrom from = SavedFrom::Home);
    ~GameSaver() override;

    void setImage(const QString &address) { m_file.image = address; }
    void setBase(const BaseVersions &base) { m_file.base = m_foundBase ? m_foundBase : base; }
    void follow(const QCefWebView *view); // that shows the game, which isn't loaded yet
    bool isChanged() const { return !m_isLost && m_state != m_file.state; }
    void placeSaveTip(); // the window has got another size

    QUrl begin(const QUrl &start); // there, or where this member has left the game unsaved
    bool keepUnsaved(); // until the game begins again. False: the disk takes nothing
    QString keptAs() const { return m_keptAs; } // see UnsavedWork::endNotice()
    void giveUp(); // what isn't saved

    virtual void save(); // ends in saved(). Asked for again meanwhile, it goes on to the newest state

signals:
    void saved(bool success);
    void renamed(const QString &fileName); // it goes on as another file

protected:
    // Of a game that its opener finds again in the class, this says what its file is. Empty: that isn't
    // known.
    QJsonObject fileNote() const;
    virtual void noteFile() { } // its file is another one, or has another content
    void resume(const QUrl &state, const QJsonObject &fileNote);

    QByteArray beginSave(const QString &fileName); // gives the new content of the file
    virtual void endSave(bool success, bool isRefused = false); // refused: by the cloud, for good
    void upload(quint64 userFileId, const QString &fileName);

    bool isSaving() const { return m_isSaving; }
    virtual void setUserFileId(quint64 id) { m_file.key.userFileId = id; }

private:
    void goOn(const QUrl &state); // of a game that has begun before
    void onAddressChanged(const QUrl &url);
    void updateButton();
    void showTip();
    bool isButtonBelow() const;

    QWidget *const m_window;
    QPushButton *const m_button;
    SavedFrom m_from; // what a class has played stays the class's, also when it is saved at home
    struct // as the game was saved last, or opened
    {
        FileKey key;
        BaseVersions base;
        QString image; // address
        QUrl state;
    } m_file;
    BaseVersions m_foundBase; // of moves that begin() has found: the file may be another one by now
    QUrl m_start; // as its file says, or as it stood when this member came back
    QUrl m_state; // now
    QUrl m_stateInFile; // that is being saved
    BaseVersions m_baseInFile; // of a save that may have arrived
    bool m_hasBegun = false; // before, another address is no other state
    bool m_isLost = false; // its page couldn't be loaded
    bool m_isSaving = false;
    bool m_savesAgain = false;
    QTimer m_keepsSoon;
    std::unique_ptr<UnsentText> m_kept; // what lies on this computer: another window of the game has its own
    QString m_keptAs; // its name
    QPointer<BubbleTipsWidget> m_saveTip;
};
