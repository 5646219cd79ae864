/*
 * Finds address, window size and name of a web application in two JSON files, which are kept in
 * maps after reading, and asks the cloud whether an application may be opened. The lookups read
 * the files themselves when a map they need is empty, so nothing has to be called before them.
 */
#include "webappcatalogue.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QStandardPaths>

namespace {

const QString PagePrefix = QStringLiteral("client/eda/");

} // namespace

WebAppCatalogue::Page WebAppCatalogue::page(const QString &edaId, const QString &edaIdV2)
{
    // One empty map is enough to read both files again. Entries with the same key are replaced, so
    // this makes no duplicates.
    if (m_edaConfigs.isEmpty() || m_edaConfigsV2.isEmpty())
        initEdaConfig();

    // The paths of the second file are used as they stand, those of the first get the prefix.
    if (edaId == QLatin1String("v2")) {
        const edaConfig app = m_edaConfigsV2.value(edaIdV2);
        return {app.path, app.windowsize, app.name};
    }
    // An unknown id gives an empty entry, so the address is then the prefix alone. pageForType
    // returns an empty address in that case.
    const edaConfig app = m_edaConfigs.value(edaId);
    return {PagePrefix + app.path, app.windowsize, app.name};
}

WebAppCatalogue::Page WebAppCatalogue::pageForType(const QString &confType, const QString &type)
{
    if (m_edaConfigs.isEmpty())
        initEdaConfig();

    const auto app = m_edaConfigs.constFind(confType);
    if (app == m_edaConfigs.constEnd())
        return {};
    // The type becomes the whole query: path "viewer/index.html" and type "pdf" give
    // "client/eda/viewer/index.html?pdf".
    return {PagePrefix + app->path + QLatin1Char('?') + type, app->windowsize, app->name};
}

void WebAppCatalogue::initEdaConfig()
{
    loadEdaConfigFile(QStringLiteral("/cloudfileconfig/eda-config.json"), m_edaConfigs);
    loadEdaConfigFile(QStringLiteral("/cloudfileconfig/eda-config-v2.json"), m_edaConfigsV2);
}

void WebAppCatalogue::loadEdaConfigFile(const QString &relativePath, Apps &apps)
{
    const QString path = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + relativePath;
    QFile file(path);
    // A file that can't be opened or parsed leaves its map as it was. If that is empty, the next
    // lookup that needs it tries again.
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text)) {
        qWarning() << "Failed to open eda config file:" << path;
        return;
    }
    const QJsonDocument document = QJsonDocument::fromJson(file.readAll());
    if (!document.isObject()) {
        qWarning() << "Invalid JSON format in:" << path;
        return;
    }

    const QJsonObject entries = document.object();
    for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
        // A value that is no object gives an entry with three empty texts, which still counts as
        // an entry of the map.
        const QJsonObject app = entry.value().toObject();
        apps.insert(entry.key(),
            {app.value(QStringLiteral("name")).toString(), app.value(QStringLiteral("path")).toString(),
                app.value(QStringLiteral("windowsize")).toString()});
    }
    qInfo() << "Loaded" << apps.size() << "EDA configs from:" << path;
}

void checkWebAppIsLegal(QObject *guard, quint64 ownerUid, const QString &edaId, const QString &checkSum,
    std::function<void(bool legal)> answer)
{
    const QMap<QString, QVariant> params{
        {QStringLiteral("UID"), QString::number(ownerUid)},
        {QStringLiteral("edaId"), edaId},
        {QStringLiteral("checkSum"), checkSum},
    };
    // The reply comes later, so the function is moved into the handler and lives as long as that
    // does.
    const auto onReply = [answer = std::move(answer)](QSharedPointer<ResponsePod> response) {
        const QJsonObject info = response->getJsonObject().value(QStringLiteral("error_info")).toObject();
        // Only errno 1 without a network error means yes. A reply that lacks error_info or errno
        // gives 0 and so means no.
        answer(response->networkError() == 0 && info.value(QStringLiteral("errno")).toInt() == 1);
    };
    KvoHttpManager::noSetHeaderCommonPost(params, onReply, QLatin1String(CloudApi::WebAppCheck),
        QSharedPointer<CommonPostParamPod>::create(0, guard), nullptr);
}
