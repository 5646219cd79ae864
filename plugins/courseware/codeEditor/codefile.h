#pragma once

#include "filekey.h"

#include <KvoBase/contentversion.h>

#include <memory>

class UnsentText;

// A text file as the window that edits it knows it.
struct CodeFile
{
    // Whether a user may save it. isOthers: not, since the file is another member's. But the member who has
    // opened that in the class saves a copy.
    struct SaveRight
    {
        bool maySave;
        bool isOthers;
    };
    SaveRight saveRight(
        quint64 user, bool isPrivileged, bool isOpener = false) const; // a teacher or assistant
    bool belongsTo(quint64 user) const;

    bool isUnchanged(const QString &text) const;
    bool isSettled(const QString &text) const; // saved, or given up by its user

    // --- What isn't saved is kept on this computer, since a program may end at any time

    QString keptAs() const;
    // The newest that another window has left. Of new texts one in which their user has written comes first:
    // others may have put theirs in its place since.
    std::unique_ptr<UnsentText> findKept() const;
    std::unique_ptr<UnsentText> findLeft() const; // see leave()
    // What was kept of the class's own text, before its user came back to it. The state is one that the class
    // has, see TextWebView::sendPalette(). Without one nothing is found, and a new copy begins.
    std::unique_ptr<UnsentText> findKeptOf(const QString &state) const;
    bool keep(UnsentText &copy, const QString &text, const QString &state) const; // false: the disk is full
    // Others have taken it away: nothing that follows belongs to it.
    static void leave(UnsentText &copy, const QString &text);
    static QString unsavedIn(const UnsentText &copy); // empty: all is saved
    static bool takeNews(const UnsentText &copy); // something isn't saved, and this wasn't asked before
    bool isOutdated(const UnsentText &copy) const; // the file was saved since by others
    static bool isOfOthers(const UnsentText &copy); // in part at least: its user may not want it
    static bool isOwn(const UnsentText &copy); // in part at least
    void recallSaved(const UnsentText &copy); // the class doesn't know what is saved of a new file, and where

    // What a new file is called when it is saved: in that language, whose suffix may be empty.
    QString nextName(const QString &windowName, const QString &suffix) const;

    // As a new file. The client uploads it when it likes, and tells the user what became of it. Returns the
    // path under which it says so; empty: the disk is full.
    static QString sendToCloudDisk(const QString &name, quint64 folderId, const QString &text);

    FileKey key;
    quint64 userFileId = 0; // where it is saved
    QString windowId; // the window's: user file id, "-" and the owner's uid, or a name of its own
    bool isNewFile = false;
    bool isMade = false; // new, by this member, who may save it in any role
    bool isWritable = true; // else an earlier version, or written in letters that we don't write
    bool isOthersToo = false; // other members have written of what isn't saved …
    bool isOwnToo = false; // … and this user has
    BaseVersions base; // of what was written since
    QString savedText; // as it lies in the cloud or on the disk; null where another member has loaded it
    QString sentText; // of a new file: the client puts it on the cloud disk when it likes, or has done so
    QString givenUpText; // its user has closed it without saving
    struct CloudPlace
    {
        QString name;
        quint64 folderId = 0;
        QString folder = {}; // as the user reads it
        quint64 userFileId = 0; // 0: the cloud hasn't said that it has the file
        BaseVersions base = {};
        QString chosenName = {}; // the cloud may have given it another one
    };
    CloudPlace onCloudDisk; // where a new file was saved
    QString localSavePath; // likewise, on this computer
    QString localSaveVersion; // what lies there since, see mayReplaceLocalFile()
};

// The address of the text also says in which file its owner goes on, if not in the one that was opened, since
// somebody else's version has stayed there. 0: in that one. But for that it stays as it came, letter by
// letter.
QString withFile(const QString &address, quint64 userFileId);
quint64 userFileIn(const QString &address);
// Likewise which version was saved last. Empty: the address says nothing of that.
QString withSavedVersion(const QString &address, const QByteArray &version);

// The text of a file. Not in UTF-8, it can be shown, but what is written back would be another file.
struct DecodedText
{
    explicit DecodedText(const QByteArray &bytes);

    QString text; // with its byte-order mark
    bool isUtf8;
};
