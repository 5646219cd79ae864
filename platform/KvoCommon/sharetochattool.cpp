/*
 * Posts a request to the cloud that hands a file on to chats. The public calls differ in the
 * operation they name and the fields they fill in; all of them go through share(), which sends
 * straight away when chats are given and otherwise lets the user choose them in a dialog first.
 * send() adds the user, the operation and the chats, and shows the outcome in a popup when the
 * answer comes.
 */
#include "sharetochattool.h"

#include "chatselectwidget.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/kvocustomnormaldialog.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QDebug>
#include <QPointer>

namespace {

// The ids are written as strings and the types as numbers, such as
// [{"id":"12","type":1},{"id":"15","type":2}]. No chats give [].
QString toJson(const ShareToChatTool::Chats &chats)
{
    QStringList entries;
    for (const KvoEngine::ClusterID &chat : chats)
        entries.append(QStringLiteral(R"({"id":"%1","type":%2})").arg(chat.id()).arg(chat.type()));
    return QLatin1Char('[') + entries.join(QLatin1Char(',')) + QLatin1Char(']');
}

} // namespace

ShareToChatTool *ShareToChatTool::instance()
{
    // Made at the first call. It holds no data, so calls don't affect each other through it.
    static ShareToChatTool tool;
    return &tool;
}

void ShareToChatTool::shareCloudFile(quint64 userFileId, QWidget *parent, bool isClassFile, quint64 courseId,
    bool isEdoc, const Chats &chats, bool shareFlag, int publicType)
{
    // Flags travel as 0 or 1 instead of as booleans, here and in the other calls.
    share("shareCloudFile",
        {{QStringLiteral("fileId"), userFileId}, {QStringLiteral("isClassFile"), int(isClassFile)},
            {QStringLiteral("courseId"), courseId}, {QStringLiteral("isEdoc"), int(isEdoc)},
            {QStringLiteral("shareFlag"), int(shareFlag)}, {QStringLiteral("publicType"), publicType}},
        chats, parent);
}

void ShareToChatTool::shareCloudFile(qint64 sid, quint64 organizationDiskId, const QString &fileId,
    const Chats &chats, bool isEdoc, QWidget *parent)
{
    // The operation has another name than the method, which tells the cloud this overload from the
    // one above. Here the file's id is a text, not a number.
    share("shareOrganisationFile",
        {{QStringLiteral("fileId"), fileId}, {QStringLiteral("sid"), sid},
            {QStringLiteral("organizationDiskId"), organizationDiskId},
            {QStringLiteral("isEdoc"), int(isEdoc)}},
        chats, parent);
}

void ShareToChatTool::shareSharedCloudFile(int messageType, const QString &text1, const QString &text2,
    QWidget *parent, bool isEdoc, const Chats &chats, quint64 userFileId, int publicType)
{
    // Whatever the parameter is called, the id goes under "fileId" in each call, and send() logs
    // it from there.
    share("shareSharedCloudFile",
        {{QStringLiteral("fileId"), userFileId}, {QStringLiteral("messageType"), messageType},
            {QStringLiteral("text1"), text1}, {QStringLiteral("text2"), text2},
            {QStringLiteral("isEdoc"), int(isEdoc)}, {QStringLiteral("publicType"), publicType}},
        chats, parent);
}

void ShareToChatTool::shareImCloudFile(
    quint64 sourceId, QWidget *parent, bool isEdoc, const Chats &chats, bool shareFlag, int publicType)
{
    share("shareImCloudFile",
        {{QStringLiteral("fileId"), sourceId}, {QStringLiteral("isEdoc"), int(isEdoc)},
            {QStringLiteral("shareFlag"), int(shareFlag)}, {QStringLiteral("publicType"), publicType}},
        chats, parent);
}

void ShareToChatTool::shareClusterNoticAttachFile(quint64 sourceId, QWidget *parent, bool isEdoc,
    const Chats &chats, bool shareFlag, int publicType, const QString &fileName)
{
    share("shareClusterNoticAttachFile",
        {{QStringLiteral("fileId"), sourceId}, {QStringLiteral("fileName"), fileName},
            {QStringLiteral("isEdoc"), int(isEdoc)}, {QStringLiteral("shareFlag"), int(shareFlag)},
            {QStringLiteral("publicType"), publicType}},
        chats, parent);
}

void ShareToChatTool::shareHomeworkCloudFile(
    quint64 userFileId, const QString &text, QWidget *parent, bool isEdoc)
{
    // Without chats share() always opens the list, so this call never sends before the user has
    // confirmed.
    share("shareHomeworkCloudFile",
        {{QStringLiteral("fileId"), userFileId}, {QStringLiteral("text1"), text},
            {QStringLiteral("isEdoc"), int(isEdoc)}},
        {}, parent);
}

// The operation is kept as a bare pointer until the user presses OK, long after this call has
// returned. It has to be a string literal, as it is in all the calls above, or something else that
// lasts as long.
void ShareToChatTool::share(const char *operation, const File &file, const Chats &chats, QWidget *parent)
{
    if (!chats.isEmpty()) {
        send(operation, file, chats, parent);
        return;
    }

    auto *dialog = new KvoCustomNormalDialog(1, parent);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setTitleText(qtTrId("ID_ChatSelect_Title"));
    auto *list = new ChatSelectWidget(dialog);
    dialog->setCenterWidget(list);
    QObject::connect(list, &ChatSelectWidget::signalCancel, dialog, &QDialog::reject);
    // Copies the file's fields, since the caller's are gone by then, but reads the chats only now,
    // when the choice is made. The popup belongs to the window behind, not to the dialog, which
    // closes right after.
    QObject::connect(list, &ChatSelectWidget::signalOk, dialog, [=] {
        send(operation, file, list->chats(), dialog->parentWidget());
        dialog->accept();
    });
    // Returns at once; the rest happens in the handlers above.
    dialog->open();
}

// Takes the fields by value, because it adds its own to them. These four keys replace fields of
// the same name, so a call can't use them for anything else.
void ShareToChatTool::send(const char *operation, File file, const Chats &chats, QWidget *parent)
{
    const QString chosen = toJson(chats);
    qInfo() << operation << "hands" << file.value(QStringLiteral("fileId")) << "on to" << chosen;
    // Read at sending, not when the dialog was opened.
    file.insert(QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId());
    file.insert(QStringLiteral("userName"), KvoEngine::CoreEngine::instance()->nickname());
    file.insert(QStringLiteral("operation"), QLatin1String(operation));
    file.insert(QStringLiteral("chats"), chosen);

    // The window may close meanwhile: then it is said on the screen.
    const auto onAnswer = [over = QPointer<QWidget>(parent)](const QSharedPointer<ResponsePod> &response) {
        // Both must hold: the request went through and the cloud's number is exactly 1. With any
        // other number, 0 included, the popup shows the text for the error.
        const bool isSent = response->isOk() && response->pareseErrorNo() == 1;
        SimpleMessagePopup::popupSimpleMessage(isSent
                ? qtTrId("ID_ChatSelect_Sent")
                : WebProxyError::convertGeneralError(response->networkError(), response->pareseErrorNo()),
            over && over->isVisible() ? over.data() : nullptr);
    };
    KvoHttpManager::noSetHeaderCommonPost(
        file, onAnswer, QLatin1String(CloudApi::ShareToChats), nullptr, nullptr);
}
