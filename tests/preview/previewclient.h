#pragma once

#include <quarnelplugin.h>
#include <support/testcloud.h>

#include <cloud/coursewarefolder.h>

#include <QVariant>
#include <QWidget>

class CoursewarePreviewWidget;
class ICoursewareMgr;
class QCefWebView;

// A client outside a class: its cloud with the sample files, and the window over which previews open.
struct PreviewClient
{
    static constexpr quint64 User = 7;

    bool start();
    CoursewarePreviewWidget *open(const QString &file); // of the samples
    void request(const QString &file); // boards and pictures have windows of their own
    // What the cloud says it is: {"kvoFileType": …, "output": …}
    CoursewarePreviewWidget *open(const QString &name, const QByteArray &record);
    static CoursewarePreviewWidget *openWindow(); // that has opened last

    static QVariant valueInPage(const QCefWebView *view, const QString &script);

    // Of the screen, into the folder that QUARNEL_PICTURES names, if it does.
    static void takePicture(const QString &name);

    TestCloud cloud;
    const CoursewareFolder folder = CoursewareFolder::sample();
    QuarnelPlugin plugin;
    QWidget desktop;
    ICoursewareMgr *manager = nullptr;
};
