#pragma once

#include <quarnelplugin.h>

#include <ExtensionHost/extension.h>
#include <KvoUtils/icoursewaremgr.h>

#include <QWidget>

// The plugin in a client without a class, over whose window files open.
struct OutsideClass
{
    OutsideClass()
    {
        plugin.load();
        manager = Extension::instance()->getObject<ICoursewareMgr>();
        window.resize(1000, 700);
        window.show();
        manager->setParentWidget(&window);
    }

    QuarnelPlugin plugin;
    ICoursewareMgr *manager = nullptr;
    QWidget window;
};
