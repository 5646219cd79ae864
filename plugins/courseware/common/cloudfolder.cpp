#include "cloudfolder.h"

#include "common/textid.h"
#include "filekey.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCommon/cloudfolderselectwidget.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/kvocustomnormaldialog.h>

#include <QPointer>

namespace {

// A file that others have handed on goes to any disk, the user's files and those of a school to his own.
int diskModeFor(const FileKey &key)
{
    switch (key.kind) {
    case FileKey::SharedFile:
    case FileKey::HomeworkFile:
    case FileKey::AppendixFile:
        return CloudFolderSelectWidget::AllDisks;
    case FileKey::CloudFile:
        if (key.sourceKind == FileKey::ResourceCentre
            || key.referenceSourceKind() == FileKey::SharedFileReference)
            return CloudFolderSelectWidget::AllDisks;
        break;
    default:
        break;
    }
    return CloudFolderSelectWidget::OwnDisk;
}

quint64 schoolOf(const FileKey &key)
{
    if (key.sourceKind == FileKey::ResourceCentre)
        return KvoEngine::CoreEngine::instance()->userId();
    return key.previewParams ? quint64(key.previewParams->sid) : 0;
}

} // namespace

std::optional<CloudFolder> pickCloudFolder(QWidget *window, const FileKey &fileKey)
{
    const QPointer<KvoCustomNormalDialog> dialog = new KvoCustomNormalDialog(1, window);
    auto *picker = new CloudFolderSelectWidget(
        CloudFolderSelectWidget::AnyFolder, dialog, 0, schoolOf(fileKey), diskModeFor(fileKey));
    dialog->setTitleText(trId("ID_CloudDisk_My"));
    dialog->setCenterWidget(picker, true);
    QObject::connect(picker, &CloudFolderSelectWidget::signalOk, dialog, &QDialog::accept);
    QObject::connect(picker, &CloudFolderSelectWidget::signalCancel, dialog, &QDialog::reject);
    const bool isChosen = dialog->exec() == QDialog::Accepted;
    if (!dialog)
        return std::nullopt;

    const QJsonObject info = KvoBaseUtils::stringToJsonObject(picker->folderInfo());
    delete dialog;
    if (!isChosen)
        return std::nullopt;
    const auto number
        = [&info](const char *name) { return info.value(QLatin1String(name)).toVariant().toULongLong(); };
    return CloudFolder{number("folderId"), number("orgDiskId"), number("sid")};
}
