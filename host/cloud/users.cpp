#include "users.h"

#include "clouddata.h"
#include "cloudmessages.h"

static const QString List = QStringLiteral("students"); // once only students who had handed something in

QJsonObject Users::names()
{
    return CloudData::list(List);
}

bool Users::meet(const CloudRequest &request)
{
    const QString name = request.fields.value(QStringLiteral("userName"));
    if (name.isEmpty())
        return true;
    QJsonObject all = names();
    all.insert(request.fields.value(QStringLiteral("UID")), name);
    return CloudData::keep(List, all);
}
