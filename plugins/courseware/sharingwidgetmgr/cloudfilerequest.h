#pragma once

#include "filekey.h"

#include <QJsonObject>
#include <QString>

// What the client asks for when it opens one cloud file in class.
struct CloudFileRequest
{
    // An entry of a cloud-disk list. The local user may operate his own references.
    static CloudFileRequest fromListEntry(const QJsonObject &entry, quint64 localUid);

    FileKey toKey(quint64 classroomId, QWidget *parent) const;

    bool isForExtendedScreen() const { return openMode == 4; }
    bool hasSuffix(const char *suffix) const;

    quint64 userFileId = 0;
    quint64 ownerUid = 0;
    QString fileName;
    int allowOperate = 1;
    int fileSource = 0;
    int createEppt = 0;
    quint64 fileId = 0;
    int fileSize = 0;
    QString keyFileName;
    int addRecent = 1;
    int referenceType = 1; // of a reference: where the file it points to comes from
    quint64 folderId = 0;
    int startFolderId = 0;
    int schoolUid = 0;
    int type = 0;
    int openMode = 0;
    QString epptVersion;
    quint64 orgDiskId = 0;
    quint64 auth = 0;
    int from = 0;
};
