// Web applications, edu pages and the study room.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"
#include "common/thememessagebox.h"

#include <KvoBase/webproxyerror.h>
#include <KvoUtils/kvoutils.h>

#include <QJsonDocument>

void SharingWidgetMgr::createCoursewareWidget(FileKey fileKey, QString, QString, QString, QString, QString)
{
    notBuilt("createCoursewareWidget", fileKey);
}

void SharingWidgetMgr::createEdurlWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createEdurlWidget", fileKey);
}

void SharingWidgetMgr::openStudyRoomWidget()
{
    notBuilt("openStudyRoomWidget");
}

void SharingWidgetMgr::openEdaByWebShare(const QString &content)
{
    QJsonParseError error;
    const QJsonDocument document = QJsonDocument::fromJson(content.toUtf8(), &error);
    if (error.error != QJsonParseError::NoError) {
        qWarning() << "Failed to parse EDA content:" << error.errorString();
        return;
    }
    if (!document.isObject()) {
        qWarning() << "EDA content is not a valid JSON object";
        return;
    }

    constexpr quint64 WebAppsOwner = 1000001;
    const QJsonObject app = document.object();
    openEda(FileKey(FileKey::CloudFile, 0, WebAppsOwner), app.value(QStringLiteral("edaid")).toString(),
        app.value(QStringLiteral("checksum")).toString(), app.value(QStringLiteral("edaid_v2")).toString());
}

void SharingWidgetMgr::openEda(
    const FileKey &key, const QString &edaId, const QString &checkSum, const QString &edaIdV2)
{
    const QString id = QStringLiteral("edav2");
    openWebApp(key, edaId, checkSum, edaIdV2, id, id);
}

void SharingWidgetMgr::openWebApp(const FileKey &key, const QString &edaId, const QString &checkSum,
    const QString &edaIdV2, const QString &fileId, const QString &fileName)
{
    checkWebAppIsLegal(m_classScope.get(), key.ownerUid, edaId, checkSum, [=](bool legal) {
        if (legal) {
            const WebApps::Page page = m_webApps.page(edaId, edaIdV2);
            createCoursewareWidget(key, fileId, fileName, page.url, QString(), page.windowsize);
        } else {
            constexpr int NotAllowed = 105;
            ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
                WebProxyError::convertGeneralError(0, NotAllowed));
        }
        restoreFromPackage(key, fileId);
    });
}
