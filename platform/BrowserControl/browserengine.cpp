/*
 * Finds the browser module beside the library that holds this code, loads it with the first
 * request and hands out its factory.
 */
#include "browserengine.h"

#include <QFileInfo>
#include <QPluginLoader>

#include <dlfcn.h>

// The module lies beside this library.
static QString modulePath()
{
    Dl_info self;
    if (dladdr(reinterpret_cast<void *>(&browserEngineFactory), &self) == 0)
        return QString();
    return QFileInfo(QFile::decodeName(self.dli_fname)).absolutePath()
        + QStringLiteral("/libbrowserengine.so");
}

BrowserEngineFactory *browserEngineFactory()
{
    // The initialiser runs once, so a failure is kept as well: later calls return null without
    // another try.
    static BrowserEngineFactory *factory = [] {
        QPluginLoader loader(modulePath());
        loader.setLoadHints(QLibrary::PreventUnloadHint);
        auto *found = qobject_cast<BrowserEngineFactory *>(loader.instance());
        if (!found)
            qCritical("The browser can't be loaded: %s", qPrintable(loader.errorString()));
        return found;
    }();
    return factory;
}
