/*
 * Puts a signed-in member into a class on screen and takes him out again in the destructor. The
 * plugin is loaded while the fields are initialised, so before the constructor body signs in and
 * joins. The body then registers m_mgr, shows the area and lets the host enter; the destructor
 * undoes joining, registering and entering in reverse order.
 */
#pragma once

#include "quarnelplugin.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <ExtensionHost/extension.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>
#include <shell/classroomarea.h>
#include <shell/classroommgr.h>
#include <shell/coursewarehost.h>
#include <shell/mainmenubar.h>

// A classroom of one member on screen, with the plugin's manager in it as the client has it.
class Classroom final
{
public:
    explicit Classroom(const QSize &size = QSize(1280, 900), const ClassroomSession &session = localSession())
    {
        KvoEngine::CoreEngine::instance()->signIn({session.userId, session.userName, {}});
        Model::join(session);
        Extension::instance()->addObject(&m_mgr);

        area.resize(size);
        area.setSeatsVisible(false);
        area.show();
        host = std::make_unique<CoursewareHost>(&area);
        host->enterClass();
        host->setAuthority(true);
    }

    ~Classroom()
    {
        host->leaveClass();
        // m_mgr is destroyed with this object, so it must be taken out first.
        Extension::instance()->removeObject(&m_mgr);
        Model::leave();
    }

    static ClassroomSession localSession()
    {
        ClassroomSession session;
        session.userId = 7;
        session.role = ClassroomSession::Teacher;
        session.isLocal = true;
        return session;
    }

    // Loaded once: the plugin's manager lives as long as the process.
    static SharingWidgetMgr *pluginManager()
    {
        static QuarnelPlugin plugin;
        static const bool loaded = plugin.load();
        Q_UNUSED(loaded)
        return Extension::instance()->getObject<SharingWidgetMgr>();
    }

    SharingWidgetMgr *const manager = pluginManager();
    MainMenuBar menuBar;
    // Stands after menuBar, whose address it takes, and before host, which points to it and so
    // must be destroyed earlier.
    ClassroomArea area{&menuBar, nullptr};
    std::unique_ptr<CoursewareHost> host;

private:
    ClassRoomMgr m_mgr;
};
