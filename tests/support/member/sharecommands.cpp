#include "membercommand.h"

#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <support/testsharewidget.h>

#include <ExtensionHost/extension.h>

#include <QJsonArray>

namespace {

TestShareWidget *plainWindow(const QJsonObject &arguments)
{
    auto *window = qobject_cast<TestShareWidget *>(Member::sharedWindow(arguments));
    if (!window)
        throw MemberError(QStringLiteral("that is no plain window"));
    return window;
}

// Opens a plain window of a few pages for the class, under the file id "window". "area": [x, y, w, h] in
// reference units, else the first free place.
const MemberCommand share("share", [](const QJsonObject &arguments) {
    const QString fileId = arguments.value(QStringLiteral("window")).toString();
    const QJsonArray area = arguments.value(QStringLiteral("area")).toArray();
    TestShareWidget::open(Extension::instance()->getObject<SharingWidgetMgr>(), fileId,
        arguments.value(QStringLiteral("name")).toString(fileId),
        QRect(area.at(0).toInt(), area.at(1).toInt(), area.at(2).toInt(), area.at(3).toInt()));
    return QJsonValue();
});

const MemberCommand page("page", [](const QJsonObject &arguments) { return plainWindow(arguments)->page(); });

const MemberCommand turnTo("turnTo", [](const QJsonObject &arguments) {
    plainWindow(arguments)->turnTo(arguments.value(QStringLiteral("page")).toInt());
    return QJsonValue();
});

} // namespace
