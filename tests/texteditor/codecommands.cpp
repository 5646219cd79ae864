/*
 * Adds two commands to the member program as static objects: one opens an empty code editor, the
 * other leaves the class and closes the window, which ends the program.
 */
#include <support/member/membercommand.h>

#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoUtils/ipptmgr.h>

#include <QApplication>

namespace {

const MemberCommand newCodeFile("newCodeFile", [](const QJsonObject &) {
    Member::client().window().manager()->openEmptyCodeEditor();
    return QJsonValue();
});

// Ends his program as its user does.
const MemberCommand quit("quit", [](const QJsonObject &) {
    QApplication::setQuitOnLastWindowClosed(true);
    Member::client().window().leaveClass();
    Member::client().window().close();
    return QJsonValue();
});

} // namespace
