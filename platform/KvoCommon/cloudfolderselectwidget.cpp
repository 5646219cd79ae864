/*
 * Turns the cloud's array of disks into a tree of folders and tells which one the user has chosen.
 * fill() gets the answer, leaves out the disks that isOffered() refuses and has itemOf() build the
 * others with all their folders. Each item carries its description as JSON text under InfoRole, so
 * folderInfo() only reads it back, while folderPath() is put together from the names in the tree.
 * choose() wraps the widget in a dialog and hands the result to a handler.
 */
#include "cloudfolderselectwidget.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoWidgets/kvocustomnormaldialog.h>

#include <QJsonArray>
#include <QJsonObject>
#include <QTreeWidget>

namespace {

constexpr int InfoRole = Qt::UserRole;

QString textOf(const QJsonObject &entry, const char *key)
{
    // Through QVariant, since the value may be a text or a number. A missing one becomes "0", so a
    // disk without orgDiskId counts as the user's own.
    const QString text = entry.value(QLatin1String(key)).toVariant().toString();
    return text.isEmpty() ? QStringLiteral("0") : text;
}

// The folder with all below it. Disk and school are those of the disk.
QTreeWidgetItem *itemOf(const QJsonObject &entry, const QJsonObject &disk, const QIcon &icon)
{
    auto *item = new QTreeWidgetItem({entry.value(QStringLiteral("name")).toString()});
    item->setIcon(0, icon);
    // For the top item entry and disk are the same object. Below it only entry changes, so a
    // folder gets its own id but the disk's orgDiskId and sid.
    item->setData(0, InfoRole,
        KvoBaseUtils::jsonObjectToString({
            {QStringLiteral("folderId"), textOf(entry, "folderId")},
            {QStringLiteral("orgDiskId"), textOf(disk, "orgDiskId")},
            {QStringLiteral("sid"), textOf(disk, "sid")},
        }));
    const QIcon folderIcon(QStringLiteral(":/widgets/images/folder.svg"));
    for (const QJsonValue &folder : entry.value(QStringLiteral("folders")).toArray())
        item->addChild(itemOf(folder.toObject(), disk, folderIcon));
    return item;
}

} // namespace

QString CloudFolderSelectBaseWidget::folderInfo() const
{
    const QTreeWidgetItem *item = list()->currentItem();
    return item ? item->data(0, InfoRole).toString() : QStringLiteral("{}");
}

QString CloudFolderSelectBaseWidget::folderPath() const
{
    QStringList names;
    // From the chosen item up to the disk: with C chosen in B on disk A, the names become C, then
    // B, C, then A, B, C, which gives "A/B/C". Without a choice the path is empty.
    for (const QTreeWidgetItem *item = list()->currentItem(); item; item = item->parent())
        names.prepend(item->text(0));
    return names.join(QLatin1Char('/'));
}

CloudFolderSelectWidget::CloudFolderSelectWidget(
    int, QWidget *parent, quint64, quint64 schoolId, int diskMode)
    : CloudFolderSelectBaseWidget(qtTrId("ID_CloudFolder_Save"), parent)
    , m_schoolId(schoolId)
    , m_diskMode(diskMode)
{
    // Connected before loading, so that the first choice, which fill() makes itself, already
    // enables the button.
    connect(list(), &QTreeWidget::currentItemChanged, this,
        [this](const QTreeWidgetItem *item) { setChosen(item != nullptr); });
    load(CloudApi::Folders);
}

void CloudFolderSelectWidget::choose(QWidget *dialog, quint64 schoolId, int diskMode, const Handler &onChosen)
{
    auto *window = new KvoCustomNormalDialog(1, dialog);
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->setTitleText(qtTrId("ID_SaveBoard_Folder"));
    auto *picker = new CloudFolderSelectWidget(AnyFolder, window, 0, schoolId, diskMode);
    window->setCenterWidget(picker);
    connect(picker, &CloudFolderSelectWidget::signalCancel, window, &QDialog::reject);
    // With dialog as the context, onChosen isn't called once that dialog is gone. The lambda holds
    // its own copy of the handler, because choose() returns long before the click.
    connect(picker, &CloudFolderSelectWidget::signalOk, dialog, [=] {
        const QJsonObject folder = KvoBaseUtils::stringToJsonObject(picker->folderInfo());
        onChosen(folder.value(QLatin1String("folderId")).toVariant().toULongLong(), picker->folderPath());
        window->accept();
    });
    // Unlike exec(), this returns at once.
    window->open();
}

void CloudFolderSelectWidget::fill(const QJsonArray &disks)
{
    const QIcon icon(QStringLiteral(":/widgets/images/disk.svg"));
    for (const QJsonValue &value : disks) {
        const QJsonObject disk = value.toObject();
        if (isOffered(textOf(disk, "orgDiskId").toULongLong(), textOf(disk, "sid").toULongLong()))
            list()->addTopLevelItem(itemOf(disk, disk, icon));
    }
    list()->expandAll();
    // With no disk offered, topLevelItem(0) is null: nothing becomes current and the button stays
    // disabled.
    list()->setCurrentItem(list()->topLevelItem(0));
}

bool CloudFolderSelectWidget::isOffered(quint64 organisationDisk, quint64 school) const
{
    // Disk 0 is the user's own, for which the school doesn't matter. With AllDisks and school 7,
    // it is offered along with the organisation disks of school 7, but not those of school 8.
    if (organisationDisk == 0)
        return m_diskMode & OwnDisk;
    return (m_diskMode & OrganisationDisks) && (m_schoolId == 0 || m_schoolId == school);
}
