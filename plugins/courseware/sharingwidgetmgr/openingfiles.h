#pragma once

#include <QHash>
#include <QSet>
#include <QString>

class CoursewareFileDetail;
class QObject;
class QWidget;
class SharingWidgetMgr;
class WindowOpener;
class WindowStack;
struct CloudFileRequest;
struct FileKey;

// Files that were asked for and have not opened yet: the cloud says first what they are. Each is known by its
// resolver.
class OpeningFiles final
{
public:
    OpeningFiles(SharingWidgetMgr *manager, WindowOpener &opener);

    void openCloudFile(const CloudFileRequest &file, QWidget *parent);
    // For who has asked whether one more may open. See isLimited().
    void openChecked(const FileKey &key, const QString &fileName, int mode, const QString &waitingId = {});
    CoursewareFileDetail *resolverFor(
        const FileKey &key, const QString &fileName, const QString &waitingId = {});
    // What the resolver finds opens here. It is for one file, and goes after it.
    void initConverter(CoursewareFileDetail *detail, const FileKey &fileKey, const QString &fileName,
        bool homework, bool dragged, bool notSharedOverMessages);
    void stopResolving(); // what was asked for in this class is not to open in the next one

    struct File
    {
        QString windowId;
        bool takesWindow = false;
        QString waitingId; // under which all members list it until it opens; empty: they don't
    };

    File take(const QObject *resolver) { return m_files.take(resolver); }
    bool isWaitedFor(const QString &waitingId) const;
    bool isOnItsWay(const QString &windowId) const;
    int newWindows(const WindowStack &open) const;
    // Others may have opened files at the same moment: then this window is one too many.
    bool isLimited(const QString &windowId) const { return m_limited.contains(windowId); }

private:
    void onFileSupported(const QString &fileType);

    SharingWidgetMgr *const m_manager;
    WindowOpener &m_opener;
    QHash<const QObject *, File> m_files;
    QSet<QString> m_limited; // ids of windows
    QSet<quint64> m_openingEdtFiles; // the client needs a moment to show one
};
