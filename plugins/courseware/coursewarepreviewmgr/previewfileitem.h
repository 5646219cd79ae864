#pragma once

#include <QString>

// One file of a list that is paged through: pictures of a folder, appendices, or a gallery.
struct PreviewFileItem
{
    qint32 kind = 0; // a FileKey::Kind
    quint64 userFileId = 0;
    QString fileName; // as shown
    quint64 ownerUid = 0;
    QString fileUrl;
    bool isClassFile = false;
    quint64 courseId = 0;
    bool allowOperate = false;
    qint32 fileSource = 0; // a FileKey::Source
    quint64 fileId = 0; // the underlying cloud file
    qint32 fileSize = 0;
    QString resourceName;
    QString schoolUidList;
    QString userFileName; // the user's own name for the file, if he gave it one
    qint32 addRecent = 0;
    qint32 referenceType = 0;
    qint32 startFolderId = 0;
    qint32 sid = 0; // school
    qint32 type = 0;
    quint64 orgDiskId = 0;
    quint64 auth = 0; // permission bits of an organisation's disk
    qint32 from = 0;
};
