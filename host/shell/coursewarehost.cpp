/*
 * Passes news both ways between the plugin's courseware manager and the classroom area. The
 * manager's windows are placed and stacked in the area, the area's size changes go to the manager,
 * and refusals and finished openings leave as signals of this object. The manager is fetched once,
 * in the constructor; without one, the public methods do nothing or return empty lists. The
 * constructor joins the signals, and enterClass and leaveClass then frame each class.
 */
#include "coursewarehost.h"

#include "classroomarea.h"

#include <ExtensionHost/extension.h>
#include <KvoUtils/iclouddiskmgr.h>

#include <QJsonDocument>

CoursewareHost::CoursewareHost(ClassroomArea *area)
    : m_area(area)
    , m_manager(Extension::instance()->getObject<IPptMgr>())
{
    if (m_manager)
        connectManager();
}

CoursewareHost::~CoursewareHost()
{
    // The manager is the plugin's and stays in the pool; only its place on screen goes.
    if (m_manager)
        m_manager->setParent(nullptr);
}

void CoursewareHost::connectManager()
{
    // Qt deletes children with their parent, which is why the destructor takes this parent away
    // again.
    m_manager->setParent(m_area);
    m_area->follow(m_manager); // it has the windows in full screen

    // Connections by text are matched at run time: a changed name or argument type on either side
    // still compiles, and the call then just doesn't arrive.
    connect(m_manager, SIGNAL(showSharingWidget(QWidget *, uint)), this,
        SLOT(onShowSharingWidget(QWidget *, uint)));
    connect(m_manager, SIGNAL(reorderSharingWidget(QVector<QWidget *>)), this,
        SLOT(onReorderSharingWidget(QVector<QWidget *>)));
    connect(m_manager, SIGNAL(maximizeSharingWidget()), this, SLOT(onMaximizeSharingWidget()));
    connect(m_manager, SIGNAL(sigFullScreenChanged(bool)), this, SLOT(onFullScreenChanged(bool)));
    connect(this, SIGNAL(beforeClassroomSizeChanged()), m_manager, SLOT(onBeforeClassroomSizeChanged()));
    connect(this, SIGNAL(classroomSizeChanged(QRect)), m_manager, SLOT(onParentSizeChanged(QRect)));

    // The area's signals lead to signals of this object, which the lines above have joined to the
    // manager's slots.
    connect(m_area, &ClassroomArea::aboutToResize, this, &CoursewareHost::beforeClassroomSizeChanged);
    connect(m_area, &ClassroomArea::boundingRectChanged, this, &CoursewareHost::classroomSizeChanged);
    connect(m_area, &ClassroomArea::seatsVisibleChanged, m_manager, &IPptMgr::onSeatAreaVisibleChanged);

    connect(m_manager, &IPptMgr::hideCloudDisk, this, &CoursewareHost::fileResolved);
    connect(m_manager, &IPptMgr::extendFileNoSupport, this, &CoursewareHost::notice);
    connect(m_manager, &IPptMgr::extendFileToast, this, &CoursewareHost::notice);

    const auto refuseLesson = [this] { emit notice(qtTrId("ID_Desktop_NoLessonPlayer")); };
    connect(m_manager, &IPptMgr::signalOpenEdpxByUrl, this, refuseLesson);
    const auto *cloudDisk = Extension::instance()->getObject<ICloudDiskMgr>();
    connect(cloudDisk, &ICloudDiskMgr::edtShowRequested, this, refuseLesson);
    connect(cloudDisk, &ICloudDiskMgr::edvShowRequested, this, refuseLesson);
}

void CoursewareHost::enterClass()
{
    if (!m_manager)
        return;

    m_restoreButton = new RestoreButton(m_area);
    m_area->addBar(m_restoreButton);
    // The connection carries later changes only, so the manager is told the present rectangle
    // here.
    emit classroomSizeChanged(m_area->boundingRect());
    m_manager->connectMoleInform();
    m_manager->createBtnRestoreShareWidget(m_area, m_restoreButton);
}

void CoursewareHost::leaveClass()
{
    if (!m_manager)
        return;

    m_manager->clearPptMgr();
    m_manager->setAuthority(false);
    if (m_restoreButton)
        m_restoreButton->close();
}

void CoursewareHost::setAuthority(bool authority)
{
    if (m_manager)
        m_manager->setAuthority(authority);
}

QStringList CoursewareHost::unkeptWork() const
{
    return windowsWith("unkeptWork");
}

QStringList CoursewareHost::ownEntries() const
{
    return windowsWith("ownEntries");
}

// Called by name, so the interface needn't declare the method. Where the manager has none of that
// name, the list stays empty.
QStringList CoursewareHost::windowsWith(const char *what) const
{
    QStringList windows;
    if (m_manager)
        QMetaObject::invokeMethod(m_manager, what, Q_RETURN_ARG(QStringList, windows));
    return windows;
}

void CoursewareHost::open(const QJsonArray &files, int index, Place place)
{
    if (!m_manager)
        return;

    // The manager gets a list of one, hence the 0 below: for index 7 of 2000 files it sees just
    // that file, as its first.
    const QJsonArray chosen{files.at(index)}; // a disk may have thousands
    const QString json = QString::fromUtf8(QJsonDocument(chosen).toJson(QJsonDocument::Compact));
    m_manager->viewFileList(json, 0, m_area, place);
}

// The z-index that comes along isn't used; the order comes with onReorderSharingWidget.
void CoursewareHost::onShowSharingWidget(QWidget *window, uint)
{
    m_area->take(window);
    window->show();
}

void CoursewareHost::onReorderSharingWidget(QVector<QWidget *> windows)
{
    m_area->stack(windows);
}

void CoursewareHost::onMaximizeSharingWidget()
{
    if (m_manager->count() == 0)
        return; // every window is minimised

    m_manager->show();
    m_area->stack({m_manager});
}

void CoursewareHost::onFullScreenChanged(bool fullScreen)
{
    // The counterpart of onMaximizeSharingWidget, which has shown the manager on top of the area.
    if (!fullScreen)
        m_manager->hide();
    emit fullScreenChanged(fullScreen);
}
