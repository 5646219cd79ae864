#pragma once

#include "cloudchoicepanel.h"

#include <KvoContactsEngine/clusterid.h>

// The user's choice among his chats, of one or several.
class ChatSelectWidget final : public CloudChoicePanel
{
    Q_OBJECT

public:
    explicit ChatSelectWidget(QWidget *parent);

    QList<KvoEngine::ClusterID> chats() const;
    void clearChoice();

protected:
    void fill(const QJsonArray &chats) override;
};
