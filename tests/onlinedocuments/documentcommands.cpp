#include <support/member/membercommand.h>

#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoUtils/ipptmgr.h>

namespace {

const MemberCommand newDocument("newDocument", [](const QJsonObject &) {
    Member::client().window().manager()->openEmptyDocumentEditor();
    return QJsonValue();
});

} // namespace
