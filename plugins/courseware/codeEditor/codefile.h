#pragma once

#include "filekey.h"

#include <KvoBase/contentversion.h>

// A text file as the window that edits it knows it.
struct CodeFile
{
    // Who may save it. isOthers: the user would, but the file is another member's. Who has opened that gets a
    // file of his own.
    struct SaveRight
    {
        bool maySave;
        bool isOthers;
    };
    SaveRight saveRight(
        quint64 user, bool isPrivileged, bool isOpener = false) const; // a teacher or assistant
    bool belongsTo(quint64 user) const;

    bool isUnchanged(const QString &text) const;
    bool isKept(const QString &text) const; // somewhere

    // What isn't saved when its window ends: see UnsavedWork. False when the disk takes nothing.
    QString nameOfUnsaved() const;
    QString nameOfNotice() const; // that it is kept, whatever the file holds by now
    bool keepUnsaved(const QByteArray &text) const;
    QByteArray readUnsaved() const; // the newest of this text; empty: there is none
    void dropUnsaved(const QByteArray &text) const;
    // The file has another text by now than the one he wrote in: what was kept becomes a file of his own.
    // False: there is nothing.
    bool giveBackOutdated(const QString &fileName) const;

    // A new file's text, wherever it went. The class doesn't know of it: this computer tells who comes back.
    void noteSaved(const QString &text) const;
    void recallSaved();
    void forgetSaved() const;

    // What a new file is called when it is first saved: in that language, whose suffix may be empty.
    static QString nameWithSuffix(const QString &windowName, const QString &suffix);

    // As a new file. The client uploads it when it likes, and tells the user what became of it. False: the
    // disk is full.
    static bool sendToCloudDisk(const QString &name, quint64 folderId, const QString &text);

    FileKey key;
    quint64 userFileId = 0; // where it is saved
    QString windowId; // the window's: user file id, "-" and the owner's uid, or a name of its own
    bool isNewFile = false;
    bool isMade = false; // new, by this member: he may save it in any role
    bool isWritable = true; // else an earlier version, or written in letters that we don't write
    BaseVersions base; // of what was written since
    QString savedText; // as it lies in the cloud or on the disk; null where another member has loaded it
    QString sentText; // of a new file: the client puts it on the cloud disk when it likes, or has done so
    QString localSavePath; // where a new file was saved
};

// The text of a file. Not in UTF-8, it can be shown, but what is written back would be another file.
struct DecodedText
{
    explicit DecodedText(const QByteArray &bytes);

    QString text; // with its byte-order mark
    bool isUtf8;
};
