#pragma once

#include <QString>

#include <memory>

class ProgramLock;
class QDir;

// The files that an editor of boards keeps on this computer. What it writes lies in a folder of its own,
// which goes with it. Beside that folder lie copies of boards whose changes never reached the cloud: they
// outlive the program, and are offered when their board is opened again. Of a board that isn't in the cloud
// yet, the id is 0.
//
// Empty paths: there is no place for such a file.
class BoardCache final
{
public:
    enum Kind { CloudBoards, Homework };

    explicit BoardCache(Kind kind);
    ~BoardCache();

    // The name of a board with its suffix. Only ".edb" counts as one.
    static QString fileNameOf(const QString &boardName);

    QString folder() const; // ends with "/"
    QString savedBoard(const QString &boardName); // as it was saved last
    QString outgoingFile(const QString &fileName); // on its way into the cloud

    QString unsentBoard(quint64 fileId) const; // empty: there is none
    bool isOutdated(quint64 fileId, const QString &unsentBoard) const; // the cloud got a later one from here
    void noteArrival(quint64 fileId) const; // in the cloud; on any thread
    // Where this window keeps its own: a new file, or the one that it has taken over.
    QString ownUnsentBoard(quint64 fileId, const QString &boardName);
    QString takeUnsentBoard(quint64 fileId, const QString &path); // where it lies from now on
    // While the user hasn't decided whether to save it. Offered if the window goes before he has.
    QString undecidedBoard(quint64 fileId, const QString &boardName);
    // Whole or not at all; on any thread.
    static bool copy(const QString &from, const QString &to);

    void leaveFolder(); // somebody else removes its files

private:
    QString ownFolder();
    QString undecidedFile(const QString &name);
    QString newestCopy(quint64 fileId) const;
    QString arrivalOf(quint64 fileId) const;
    void clearUp() const;
    void offerUndecided(const QDir &own) const; // once its window has gone

    const QString m_path;
    QString m_ownFolder;
    QString m_unsentBoard;
    std::unique_ptr<ProgramLock> m_lock; // tells others that the folder is in use
};
