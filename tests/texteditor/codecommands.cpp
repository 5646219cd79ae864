#include <support/fulldisk.h>
#include <support/member/membercommand.h>

#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoBase/kvosettings.h>
#include <KvoUtils/ipptmgr.h>

#include <memory>

namespace {

const MemberCommand newCodeFile("newCodeFile", [](const QJsonObject &) {
    Member::client().window().manager()->openEmptyCodeEditor();
    return QJsonValue();
});

// "folder": what dialogs propose.
const MemberCommand saveFilesIn("saveFilesIn", [](const QJsonObject &arguments) {
    const QString folder = arguments.value(QStringLiteral("folder")).toString();
    KvoSettings::instance()->setSaveAsFilesPath(folder + QStringLiteral("/file"));
    return QJsonValue();
});

const MemberCommand fillDisk("fillDisk", [](const QJsonObject &arguments) {
    static std::unique_ptr<FullDisk> disk;
    disk.reset();
    if (arguments.value(QStringLiteral("on")).toBool())
        disk = std::make_unique<FullDisk>(10);
    return QJsonValue();
});

} // namespace
