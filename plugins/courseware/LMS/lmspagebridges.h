#pragma once

#include <KvoHomework/lmsbridge.h>

// "myHomework" of the pages of the learning management system.
class TempLMSBridgeForHomeworkTempaleFromCloudBridge final : public LMSBridge
{
    Q_OBJECT

public:
    using LMSBridge::LMSBridge;

public slots:
    void reloadMainWidget(); // all pages of this member
    void closeWidget() { closeWindow(); }
    bool postMessageImpl(const QString &, const QString &, const QString &) override { return true; }
};

// "myExam" there.
class TempLMSBridgeForExamTempaleFromCloudBridge final : public LMSBridge
{
    Q_OBJECT

public:
    using LMSBridge::LMSBridge;

public slots:
    bool postMessageImpl(const QString &, const QString &, const QString &) override { return true; }
};
