#pragma once

#include "options.h"

#include <cloud/coursewarefolder.h>
#include <KvoUtils/iclouddiskmgr.h>

#include <memory>

class ClassroomWindow;
class CloudServer;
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
    QString cloudAddress() const { return m_cloudAddress; }

private:
    QString openCloud();
    void saveFilesToDisk();
    void showFiles();

    const Options m_options;
    const CoursewareFolder m_disk;
    QString m_cloudAddress;
    std::unique_ptr<CloudServer> m_cloud;
    ICloudDiskMgr m_cloudDisk;
    std::unique_ptr<ClassroomWindow> m_window;
    std::unique_ptr<FilesWindow> m_filesWindow;
    std::unique_ptr<HomeworkBoards> m_homeworkBoards;
};
