#pragma once

#include <WebRelayEngine/fileuploadmanager.h>

#include <QObject>

#include <memory>

class ProgramLock;

// Sends files of the class to the user's cloud disk that windows hand over. Their window may have closed, and
// with it the only other copy: so each file waits on this computer until the cloud has it. The user's next
// program goes on with what is left.
class DiskUploads final : public QObject
{
    Q_OBJECT

public:
    DiskUploads();
    void add(const QString &path, quint64 folderId, const FileOrigin &origin = {});

signals:
    void notice(const QString &text); // what became of one

private:
    struct File
    {
        QString path;
        QString name;
        quint64 folderId; // on the cloud disk
        FileOrigin origin;
        std::shared_ptr<ProgramLock> lock = {}; // one program sends it. Null: it couldn't be kept here
        QString givenAs = {}; // its path at the window; empty: that was in a former program
    };
    static File waitingAt(const QString &path);
    static bool keep(const File &file, const QString &path);
    void send(const File &file, bool isFirst);
};
