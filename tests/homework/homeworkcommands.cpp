#include "picturerequester.h"

#include <common/timedspinner.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>
#include <support/member/membercommand.h>

#include <ExtensionHost/extension.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoHomework/examimageeditorpod.h>

#include <QJsonDocument>

namespace {

QPointer<PictureRequester> page;

PictureRequester *requester(const QString &fileId)
{
    if (page)
        return page;
    auto *manager = Extension::instance()->getObject<SharingWidgetMgr>();
    page = new PictureRequester(manager);
    QObject::connect(page, &PictureRequester::askForHomework, manager,
        &SharingWidgetMgr::createHomeworkImageEditorWidgetAsTool);
    QObject::connect(
        page, &PictureRequester::askForExam, manager, &SharingWidgetMgr::onOpenExamImageEditorOld);
    QObject::connect(
        page, &PictureRequester::askForExamByPod, manager, &SharingWidgetMgr::onOpenExamImageEditor);
    manager->setNewWidgetBasicInfo(page);
    page->setFileId(fileId);
    page->setArea({900, 90, 200, 100});
    manager->showWidgetOnCreate(page);
    return page;
}

// A page asks to have the pictures of "list" edited, the one at "index" first. "byClient": the client does.
const MemberCommand editHomework("editHomework", [](const QJsonObject &arguments) {
    if (arguments.value("byClient").toBool()) {
        Extension::instance()->getObject<SharingWidgetMgr>()->createHomeworkImageEditorWidgetAsToolOld(
            arguments.value("list").toArray(), arguments.value("index").toInt(), true);
        return QJsonValue();
    }
    emit requester(QStringLiteral("Homework"))
        ->askForHomework(arguments.value("list").toArray(), arguments.value("index").toInt(),
            arguments.value("edit").toBool(true), false,
            arguments.value("private").toBool() ? QSharedPointer<OpaqueCommonPod>::create(QJsonObject(), true)
                                                : QSharedPointer<OpaqueCommonPod>());
    PictureRequester::isMasked = true;
    return QJsonValue();
});

// The same for an "exam"; the page asks in one of two ways, or with "byClient" true the client itself.
const MemberCommand editExam("editExam", [](const QJsonObject &arguments) {
    const QByteArray exam = QJsonDocument(arguments.value("exam").toObject()).toJson();
    if (arguments.value("byClient").toBool()) {
        Extension::instance()->getObject<IPptMgr>()->openExamImageEditor(
            QString::fromUtf8(exam), true, &Member::client().window());
        return QJsonValue();
    }
    if (arguments.value("asPod").toBool()) {
        const auto pod = QSharedPointer<ExamImageEditorPod>::create();
        pod->examJson = QString::fromUtf8(exam);
        pod->isEdit = true;
        emit requester(QStringLiteral("Exam"))->askForExamByPod(pod);
        return QJsonValue();
    }
    emit requester(QStringLiteral("ExamResource"))
        ->askForExam(QString::fromUtf8(exam), arguments.value("edit").toBool(true));
    return QJsonValue();
});

// A page that has asked for nothing yet.
const MemberCommand openRequester("openRequester", [](const QJsonObject &arguments) {
    requester(arguments.value("window").toString());
    return QJsonValue();
});

// What the page got back, and whether it still waits.
const MemberCommand editedPictures("editedPictures", [](const QJsonObject &) {
    return QJsonObject{{"homework", PictureRequester::homework}, {"exam", PictureRequester::exam},
        {"masked", PictureRequester::isMasked}};
});

// Whether a window takes no input because it loads or saves.
const MemberCommand isBusy("isBusy", [](const QJsonObject &arguments) {
    const auto spinners = Member::sharedWindow(arguments)->findChildren<LoadingSpinnerWidget *>();
    return std::any_of(spinners.begin(), spinners.end(), std::mem_fn(&QWidget::isVisible));
});

// As if the window had been busy for longer than its user has to wait.
const MemberCommand endWaiting("endWaiting", [](const QJsonObject &arguments) {
    for (TimedSpinner *spinner : Member::sharedWindow(arguments)->findChildren<TimedSpinner *>()) {
        spinner->stop();
        emit spinner->timedOut();
    }
    return QJsonValue();
});

} // namespace
