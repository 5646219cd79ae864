#include "membercommand.h"

#include <support/fulldisk.h>
#include <support/slowdisk.h>

#include <KvoBase/kvosettings.h>

#include <memory>

namespace {

const MemberCommand setting("setting", [](const QJsonObject &arguments) {
    KvoSettings::instance()->setSetting(arguments.value(QStringLiteral("key")).toString(),
        arguments.value(QStringLiteral("value")).toVariant(), false);
    return QJsonValue();
});

// "folder": what dialogs propose.
const MemberCommand saveFilesIn("saveFilesIn", [](const QJsonObject &arguments) {
    const QString folder = arguments.value(QStringLiteral("folder")).toString();
    KvoSettings::instance()->setSaveAsFilesPath(folder + QStringLiteral("/file"));
    return QJsonValue();
});

// No more room on this member's disk, or with "on" false again enough.
const MemberCommand fillDisk("fillDisk", [](const QJsonObject &arguments) {
    static std::unique_ptr<FullDisk> disk;
    disk.reset();
    if (arguments.value(QStringLiteral("on")).toBool())
        disk = std::make_unique<FullDisk>(10);
    return QJsonValue();
});

// This member's disk takes nothing until "on" is false.
const MemberCommand slowDisk("slowDisk", [](const QJsonObject &arguments) {
    static std::unique_ptr<SlowDisk> disk;
    disk.reset();
    if (arguments.value(QStringLiteral("on")).toBool())
        disk = std::make_unique<SlowDisk>();
    return QJsonValue();
});

} // namespace
