#include <support/member/membercommand.h>

#include <livescreen/websharereceiverwidgetbase.h>
#include <sharingwidget/sharingwidget.h>

#include <ExtensionHost/extension.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/kvowebview.h>

#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>

namespace {

IPptMgr *manager()
{
    return Extension::instance()->getObject<IPptMgr>();
}

const MemberCommand openActivity("openActivity", [](const QJsonObject &arguments) {
    manager()->openStudyActivityShare(arguments.value(QStringLiteral("url")).toString(), {});
    return QJsonValue();
});

const MemberCommand openExam("openExam", [](const QJsonObject &) {
    manager()->openExamShare(OpenExam, QString());
    return QJsonValue();
});

// "noBoard": nobody is to draw on it.
const MemberCommand openHomework("openHomework", [](const QJsonObject &arguments) {
    const auto context
        = QSharedPointer<OpaqueCommonPod>::create(arguments.value(QStringLiteral("noBoard")).toBool());
    manager()->openHomeworkShare(arguments.value(QStringLiteral("url")).toString(), false, context);
    return QJsonValue();
});

// A file "name" that a page of the courses hands the client, with what the service's "record" says of it.
const MemberCommand openPageFile("openPageFile", [](const QJsonObject &arguments) {
    const auto params = QSharedPointer<FilePreviewParamPod>::create();
    params->lmsPage = true;
    manager()->openHomeworkFile(1, 7, arguments.value(QStringLiteral("name")).toString(), 10,
        QStringLiteral("/courseware/"), arguments.value(QStringLiteral("record")).toString(), params);
    return QJsonValue();
});

// "type" is "question" or "paper"; with "title" and "link".
const MemberCommand openResource("openResource", [](const QJsonObject &arguments) {
    const bool isPaper = arguments.value(QStringLiteral("type")) == QLatin1String("paper");
    manager()->openTestResourceShare(isPaper ? TestPaper : ExamResource,
        QString::fromUtf8(QJsonDocument(arguments).toJson(QJsonDocument::Compact)));
    return QJsonValue();
});

// The colour in the upper left corner of the page that the member watches. Null while he has one of his own.
const MemberCommand watchedPage("watchedPage", [](const QJsonObject &arguments) -> QJsonValue {
    const SharingWidget *window = Member::sharedWindow(arguments);
    const auto *receiver = window->findChild<WebShareReceiverWidgetBase *>();
    if (window->findChild<KvoWebView *>() || !receiver->playerWidget())
        return QJsonValue();
    const QRect picture = receiver->pictureRect();
    const QRect place(picture.topLeft() + QPoint(4, 4), QSize(1, 1));
    return receiver->playerWidget()->grab(place).toImage().pixelColor(0, 0).name();
});

// These lose what is see-through in them, unless they fill their background.
const MemberCommand hasNativeWidgets("hasNativeWidgets", [](const QJsonObject &) {
    const QWidgetList widgets = QApplication::allWidgets();
    return std::any_of(widgets.begin(), widgets.end(), [](const QWidget *widget) {
        return !widget->isWindow() && widget->testAttribute(Qt::WA_NativeWindow)
            && !widget->autoFillBackground();
    });
});

} // namespace
