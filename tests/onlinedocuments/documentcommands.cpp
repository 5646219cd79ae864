#include <support/member/membercommand.h>
#include <support/member/pagecommands.h>

#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <BrowserControl/qcefwebview.h>
#include <KvoUtils/ipptmgr.h>

#include <QCoreApplication>
#include <QInputMethodEvent>

namespace {

const MemberCommand newDocument("newDocument", [](const QJsonObject &) {
    Member::client().window().manager()->openEmptyDocumentEditor();
    return QJsonValue();
});

// An input method writes "text" over what it has written since it "isDone" with the last one.
const MemberCommand compose("compose", [](const QJsonObject &arguments) {
    const QString text = arguments.value(QStringLiteral("text")).toString();
    const bool isDone = arguments.value(QStringLiteral("isDone")).toBool();
    QInputMethodEvent event(isDone ? QString() : text, {});
    event.setCommitString(isDone ? text : QString());
    QCoreApplication::sendEvent(Member::webView(arguments)->renderPage(), &event);
    return QJsonValue();
});

} // namespace
