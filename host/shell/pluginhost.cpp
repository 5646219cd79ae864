#include "pluginhost.h"

#include <ExtensionHost/iplugin.h>

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QJsonObject>
#include <QPluginLoader>

QString PluginHost::defaultPath()
{
    return QDir::cleanPath(
        QCoreApplication::applicationDirPath() + QStringLiteral("/../lib/libQuarnelPlugin.so"));
}

QString PluginHost::load(const QString &path)
{
    if (!QFileInfo(path).isFile())
        return qtTrId("ID_Desktop_PluginMissing").arg(QDir::toNativeSeparators(path));

    QPluginLoader loader(path);
    const QJsonObject metaData = loader.metaData();
    if (metaData.value(QStringLiteral("IID")).toString() != QLatin1String(IPlugin_iid))
        return qtTrId("ID_Desktop_PluginForeign").arg(QDir::toNativeSeparators(path));

    auto *plugin = qobject_cast<IPlugin *>(loader.instance());
    if (!plugin)
        return qtTrId("ID_Desktop_PluginBroken").arg(QDir::toNativeSeparators(path), loader.errorString());
    if (!plugin->load())
        return qtTrId("ID_Desktop_PluginRefused").arg(QDir::toNativeSeparators(path));

    const QJsonObject about = metaData.value(QStringLiteral("MetaData")).toObject();
    qInfo("Plugin %s %s is loaded", qPrintable(about.value(QStringLiteral("name")).toString()),
        qPrintable(about.value(QStringLiteral("version")).toString()));
    return QString();
}
