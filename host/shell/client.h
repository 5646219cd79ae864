#pragma once

#include "options.h"

#include <KvoUtils/iclouddiskmgr.h>

#include <QJsonArray>
#include <QTimer>

#include <memory>

class ClassroomWindow;
class CloudLink;
class DiskUploads;
class FilesWindow;
class HomeworkBoards;
class QApplication;

// The client of one member: its plugin, its window, and the cloud behind it.
class Client final
{
public:
    static void prepareApplication(); // before the application object is made

    Client(QApplication &application, const Options &options);
    ~Client();

    // Loads the plugin, opens the window and joins the class. Returns what stands in the way, for the user,
    // or an empty text.
    QString start();

    const Options &options() const { return m_options; }
    ClassroomWindow &window() const { return *m_window; }

private:
    bool findCloud();
    void followDisk();
    void listFiles();
    void showListed();
    void tellWhatHasArrived();
    void showFiles();
    void showNotice(const QString &text);

    const Options m_options;
    const std::unique_ptr<CloudLink> m_cloud; // null: another one is used
    ICloudDiskMgr m_cloudDisk;
    qint64 m_heardUntil; // of what has arrived, ms since the epoch
    QTimer m_diskSettles;
    QTimer m_looksAgain; // for what others send, while the user looks at the files
    std::unique_ptr<QObject> m_listing; // waits for the answer
    QJsonArray m_files; // as the cloud has listed them last
    std::unique_ptr<ClassroomWindow> m_window;
    std::unique_ptr<FilesWindow> m_filesWindow;
    std::unique_ptr<HomeworkBoards> m_homeworkBoards;
    std::unique_ptr<DiskUploads> m_diskUploads;
};
