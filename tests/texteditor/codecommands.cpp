#include <support/member/membercommand.h>

#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoUtils/ipptmgr.h>

namespace {

const MemberCommand newCodeFile("newCodeFile", [](const QJsonObject &) {
    Member::client().window().manager()->openEmptyCodeEditor();
    return QJsonValue();
});

} // namespace
