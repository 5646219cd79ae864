#include "webapplist.h"

#include <QCoreApplication>
#include <QDebug>
#include <QDir>
#include <QSaveFile>
#include <QStandardPaths>

namespace {

QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

void WebAppList::bringUpToDate()
{
    const QDir source(
        QCoreApplication::applicationDirPath() + QStringLiteral("/../samples/webapps/cloudfileconfig"));
    const QDir target(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation)
        + QStringLiteral("/cloudfileconfig"));
    target.mkpath(QStringLiteral("."));
    for (const QString &name : source.entryList(QDir::Files)) {
        const QByteArray content = contentOf(source.filePath(name));
        if (content == contentOf(target.filePath(name)))
            continue;
        QSaveFile file(target.filePath(name)); // other members may be reading it
        if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size() || !file.commit())
            qWarning() << "The list of web applications can't be kept:" << file.errorString();
    }
}
