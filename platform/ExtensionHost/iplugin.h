#pragma once

#include <QObject>

// What the client's plugin host instantiates from a plugin library and asks, once, to load.
class IPlugin : public QObject
{
    Q_OBJECT

public:
    virtual bool load() = 0;
};

Q_DECLARE_INTERFACE(IPlugin, "com.kvo.zembra.plugin")
