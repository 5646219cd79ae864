#pragma once

#include <QObject>

// Stands in the metadata of every plugin of the client.
#define IPlugin_iid "com.kvo.zembra.plugin"

// What the client's plugin host instantiates from a plugin library and asks, once, to load.
class IPlugin : public QObject
{
    Q_OBJECT

public:
    virtual bool load() = 0;
};
