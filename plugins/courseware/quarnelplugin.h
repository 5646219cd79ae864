#pragma once

#include <ExtensionHost/iplugin.h>

class CoursewarePreviewMgr;
class SharingWidgetMgr;

// What the client loads: publishes the plugin's services in the object pool. They live as long as the
// process.
class QuarnelPlugin : public IPlugin
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID IPlugin_iid FILE "quarnelplugin.json")

public:
    QuarnelPlugin() = default;

    bool load() override;

private:
    SharingWidgetMgr *m_sharingWidgetMgr = nullptr;
    CoursewarePreviewMgr *m_previewMgr = nullptr;
};
