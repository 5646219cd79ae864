/*
 * Lets the user choose several chats from a list, which the constructor asks for with load().
 * fill() makes an item of each chat and stores its ID in the item's user data; chats() reads the
 * IDs back from the selected items.
 */
#include "chatselectwidget.h"

#include <KvoBase/cloudapi.h>
#include <KvoCoreEngine/coreengine.h>

#include <QJsonArray>
#include <QJsonObject>
#include <QTreeWidget>

ChatSelectWidget::ChatSelectWidget(QWidget *parent)
    : CloudChoicePanel(qtTrId("ID_ChatSelect_Send"), parent)
{
    list()->setRootIsDecorated(false);
    list()->setSelectionMode(QAbstractItemView::MultiSelection);
    connect(list(), &QTreeWidget::itemSelectionChanged, this,
        [this] { setChosen(!list()->selectedItems().isEmpty()); });
    load(CloudApi::Chats);
}

QList<KvoEngine::ClusterID> ChatSelectWidget::chats() const
{
    QList<KvoEngine::ClusterID> chosen;
    for (const QTreeWidgetItem *item : list()->selectedItems())
        chosen.append(item->data(0, Qt::UserRole).value<KvoEngine::ClusterID>());
    return chosen;
}

void ChatSelectWidget::clearChoice()
{
    list()->clearSelection();
}

void ChatSelectWidget::fill(const QJsonArray &chats)
{
    const QIcon icon(QStringLiteral(":/widgets/images/chat.svg"));
    constexpr int Person = 1;
    const KvoEngine::ClusterID own(KvoEngine::CoreEngine::instance()->userId(), Person);
    for (const QJsonValue &value : chats) {
        const QJsonObject chat = value.toObject();
        // Through QVariant the ID may be a number or a string of digits; a missing one becomes 0.
        const KvoEngine::ClusterID id(chat.value(QStringLiteral("id")).toVariant().toULongLong(),
            chat.value(QStringLiteral("type")).toInt());
        // The user's own entry is left out, so it can't be chosen.
        if (id == own)
            continue;
        auto *item = new QTreeWidgetItem(list(), {chat.value(QStringLiteral("name")).toString()});
        item->setIcon(0, icon);
        item->setData(0, Qt::UserRole, QVariant::fromValue(id));
    }
}
