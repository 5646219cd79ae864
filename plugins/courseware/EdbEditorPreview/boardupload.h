#pragma once

#include <KvoBase/contentversion.h>

#include <QFuture>
#include <QString>

// A board on its way into the cloud, as it was at one moment.
struct BoardUpload
{
    enum Target {
        Source, // the board's own file
        NewFile,
        OtherFile, // that the user has chosen to replace
    };

    enum Attention { Seen, Unseen }; // by the user. One that fails unseen is repeated when the user leaves

    Target target = NewFile;
    quint64 fileId = 0; // of the file that it replaces
    quint64 folderId = 0;
    quint64 schoolId = 0; // whose disk it goes to; 0: the user's own
    bool isForClass = false;
    Attention attention = Seen;
    QString name; // in the cloud
    QString path; // here
    QFuture<BaseVersions> base; // of what is changed after it

    int revision = 0; // of the board that it carries
    bool carriesChanges = true; // they are safe once it arrives; else it is a copy, or a picture
    bool becomesSource = false; // the board goes on as that file
};
