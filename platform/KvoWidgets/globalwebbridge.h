#pragma once

#include "kvowebbridge.h"

class QJsonObject;

// A bridge to pages that also listen to messages of their window.
class GlobalWebBridge : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

    void onMessageForPostMessage(const QJsonObject &message); // the page's "message" event, with it as data
};
