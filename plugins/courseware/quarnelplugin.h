#pragma once

#include <ExtensionHost/iplugin.h>

// What the client loads: publishes the plugin's services in the object pool.
class QuarnelPlugin : public IPlugin
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID IPlugin_iid FILE "quarnelplugin.json")

public:
    QuarnelPlugin() = default;

    bool load() override;
};
