#include <support/member/membercommand.h>
#include <support/member/pagecommands.h>

#include <sharingwidget/sharingwidget.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <ExtensionHost/extension.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

namespace {

KvoWebView *view(const QJsonObject &arguments)
{
    return Member::partOfWindow<KvoWebView>(arguments);
}

// The value of the "script" in the window's page; null before there is one.
const MemberCommand webPage("webPage", [](const QJsonObject &arguments) {
    KvoWebView *page = view(arguments);
    if (!page->isLoadFinish())
        return QJsonValue();
    return QJsonValue::fromVariant(
        Member::valueInPage(page, arguments.value(QStringLiteral("script")).toString()));
});

const MemberCommand webAddress(
    "webAddress", [](const QJsonObject &arguments) { return view(arguments)->url().toString(); });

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
