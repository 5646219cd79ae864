#include <support/member/membercommand.h>
#include <support/member/pagecommands.h>

#include <sharingwidget/sharingwidget.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <BrowserControl/qcefwebview.h>
#include <ExtensionHost/extension.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

namespace {

const MemberCommand webAddress(
    "webAddress", [](const QJsonObject &arguments) { return Member::webView(arguments)->url().toString(); });

// "content": of the edu file.
const MemberCommand openEduPage("openEduPage", [](const QJsonObject &arguments) {
    Extension::instance()->getObject<SharingWidgetMgr>()->createEdurlWidget(FileKey(),
        arguments.value(QStringLiteral("window")).toString(), QStringLiteral("Page.edu"),
        arguments.value(QStringLiteral("content")).toString());
    return QJsonValue();
});

// Whatever "data" holds, as steps of the "window".
const MemberCommand sendSteps("sendSteps", [](const QJsonObject &arguments) {
    Model::getInstance()->sendFootpath(
        MOLE::coursewareName(arguments.value(QStringLiteral("window")).toString()),
        QByteArray::fromBase64(arguments.value(QStringLiteral("data")).toString().toLatin1()));
    return QJsonValue();
});

const MemberCommand openStudyRoom("openStudyRoom", [](const QJsonObject &) {
    Member::client().window().manager()->openStudyRoomWidget();
    return QJsonValue();
});

} // namespace
