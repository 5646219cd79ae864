#pragma once

#include <KvoBase/keptwork.h>

#include <QJsonObject>
#include <QStringList>

#include <list>

struct BoardSnapshot;

// What this computer keeps of what its user writes on the pictures of one window.
class UnsavedBoards final
{
public:
    struct Key // of a picture, whatever version of it shows
    {
        QString name;
        QStringList versions; // as it is now, then as it was before
    };
    // The board of one picture. What isn't saved yet is a board file, too.
    struct Board
    {
        explicit Board(const Key &key);
        void save(const BoardSnapshot &board, const QStringList &versions);

        const Key key;
        KeptWork work;
        enum State {
            Open, // not saved by this window
            Saved, // whoever has asked for the picture may not know it yet
            Taken, // by the page that asked
        };
        State state = Open;
        bool wasBrought = false; // to the class, which decides about it since
        bool isSaved() const { return state != Open; }
        QByteArray unknown() const; // to who knows the picture as it is now
    };
    Board &of(const Key &key);
    void keep(const Key &key, const BoardSnapshot &board); // until it is saved
    bool areKept() const { return m_areKept; } // false: the disk didn't take the last one
    void giveUp(const QStringList &names); // what isn't saved
    void onTaken(); // the page that asked for the pictures has what was saved
    void leaveToNextWindow(bool isPageNew); // a new page may not know what it took: that stays here, too
    bool areSavedHere() const { return m_areSavedHere; } // some of those that were left: no page took them

    // The newest that was drawn on none of the present versions of the picture, which has changed since.
    static std::unique_ptr<KeptWork> findOther(const Key &key);
    // In what a board file says of its picture: as what that was saved before.
    static constexpr QLatin1String VersionsKey{"versions"};
    static bool knowsSaved(const QJsonObject &picture, const KeptWork &work);

    // The pictures that a window of the class has open, until its user closes it.
    static void keepRequest(const QString &fileId, const QJsonObject &request);
    static QJsonObject findRequest(const QString &fileId); // empty when there is none
    static void dropRequest(const QString &fileId);

private:
    std::list<Board> m_boards;
    bool m_areKept = true;
    bool m_areSavedHere = false;
};
