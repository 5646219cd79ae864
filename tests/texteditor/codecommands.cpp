#include <support/member/membercommand.h>

#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoBase/kvosettings.h>
#include <KvoUtils/ipptmgr.h>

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

} // namespace
