/*
 * Shows files or folders as rows with an icon, a name and, for files, a second line of details put
 * together from the cloud's JSON. Both ways of filling the list empty it and build the rows anew
 * through addEntry(), which appends, so a row's number is the index in the array or list that was
 * given. setFiles() also stores the file's id with its row, and by that id the next call finds the
 * chosen file again, even if it has moved. Icons are kept from one filling to the next.
 */
#include "filelist.h"

#include "shellstyle.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/plaintooltip.h>

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonObject>
#include <QLocale>
#include <QMimeDatabase>
#include <QScrollBar>

namespace {

constexpr int FileId = Qt::UserRole;

// The suffix is looked up first, in lower case; the MIME type is asked only for one that isn't in
// the table.
QString iconNameFor(const QString &fileName)
{
    static const QHash<QString, QString> names = {
        {QStringLiteral("edb"), QStringLiteral("file-board")},
        {QStringLiteral("pdf"), QStringLiteral("file-pdf")},
        {QStringLiteral("epub"), QStringLiteral("file-text")},
        {QStringLiteral("doc"), QStringLiteral("file-text")},
        {QStringLiteral("docx"), QStringLiteral("file-text")},
        {QStringLiteral("edoc"), QStringLiteral("file-text")},
        {QStringLiteral("ppt"), QStringLiteral("file-slides")},
        {QStringLiteral("pptx"), QStringLiteral("file-slides")},
        {QStringLiteral("eppt"), QStringLiteral("file-slides")},
        {QStringLiteral("xls"), QStringLiteral("file-sheet")},
        {QStringLiteral("xlsx"), QStringLiteral("file-sheet")},
        {QStringLiteral("eda"), QStringLiteral("file-game")},
        {QStringLiteral("egame"), QStringLiteral("file-game")},
        {QStringLiteral("fen"), QStringLiteral("file-game")},
        {QStringLiteral("sgf"), QStringLiteral("file-game")},
        {QStringLiteral("edlink"), QStringLiteral("file-web")},
        {QStringLiteral("edu"), QStringLiteral("file-web")},
        {QStringLiteral("edx"), QStringLiteral("file-web")},
        {QStringLiteral("htm"), QStringLiteral("file-web")},
        {QStringLiteral("html"), QStringLiteral("file-web")},
    };
    static const QHash<QString, QString> namesOfSorts = {
        {QStringLiteral("audio"), QStringLiteral("file-sound")},
        {QStringLiteral("image"), QStringLiteral("file-picture")},
        {QStringLiteral("text"), QStringLiteral("file-text")},
        {QStringLiteral("video"), QStringLiteral("file-media")},
    };
    const QString suffix = QFileInfo(fileName).suffix().toLower();
    if (names.contains(suffix))
        return names.value(suffix);
    // MatchExtension goes by the name alone, so the file need not exist on this computer.
    // "photo.PNG" gives image/png, and the part before the slash leads to file-picture;
    // application/zip has no entry and ends at file-other.
    const QMimeType type = QMimeDatabase().mimeTypeForFile(fileName, QMimeDatabase::MatchExtension);
    return namesOfSorts.value(type.name().section(QLatin1Char('/'), 0, 0), QStringLiteral("file-other"));
}

} // namespace

FileList::FileList(QWidget *parent)
    : QListWidget(parent)
{
    setIconSize(QSize(28, 28));
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setTextElideMode(Qt::ElideMiddle);
    KvoGesture::grabScroller(viewport(), true);
}

void FileList::setFiles(const QJsonArray &files, Place place)
{
    // The disk is listed anew whenever something has changed in it, also by opening a file.
    const QVariant chosen = currentItem() ? currentItem()->data(FileId) : QVariant();
    // This and the chosen id must be read before clear(), which drops the rows and with them the
    // scroll range.
    const int offset = verticalScrollBar()->value();
    // It stays 0 when the chosen file is gone, or when the rows before were folders, which carry
    // no id.
    int chosenRow = 0;
    clear();
    for (const QJsonValue &value : files) {
        const QJsonObject file = value.toObject();
        const QString name = file.value(QStringLiteral("fileName")).toString();
        // Kilobytes become bytes, as formattedDataSize() expects: 2048 gives 2097152, shown as 2
        // MB. The way through QVariant also accepts a number written as a string; a missing size
        // becomes 0 and isn't shown.
        const qint64 size = file.value(QStringLiteral("fileSize")).toVariant().toLongLong() * 1024;
        QStringList about;
        const bool isDocument = name.endsWith(QLatin1String(".edoc")); // its file has all former versions
        const QString note = file.value(QStringLiteral("note")).toString(); // see the cloud's placesOf()
        if (size > 0 && !isDocument) // else it is kept in another form
            about += QLocale().formattedDataSize(size, 0, QLocale::DataSizeTraditionalFormat);
        // A file that was sent names its sender, any other its owner and folder, as far as these
        // are filled in.
        const QStringList origins = note == QLatin1String("sent")
            ? QStringList{QStringLiteral("senderName")}
            : QStringList{QStringLiteral("ownerName"), QStringLiteral("folderName")};
        for (const QString &origin : origins) {
            if (!file.value(origin).toString().isEmpty())
                about += file.value(origin).toString();
        }
        const auto saved
            = QDateTime::fromString(file.value(QStringLiteral("savedOn")).toString(), Qt::ISODate);
        const bool isOfThisYear = saved.date().year() == QDate::currentDate().year();
        if (saved.isValid())
            about += QLocale().toString(
                saved, isOfThisYear ? QStringLiteral("d MMM, hh:mm") : QStringLiteral("d MMM yyyy, hh:mm"));
        if (note == QLatin1String("handedIn"))
            about += qtTrId("ID_Desktop_IsHandedIn");
        if (note == QLatin1String("given"))
            about += qtTrId("ID_Desktop_IsGiven");
        if (note == QLatin1String("notHandedIn"))
            about += qtTrId("ID_Desktop_IsNotHandedIn");
        if (note == QLatin1String("changed") || note == QLatin1String("waiting")) // see HomeworkBoards
            about += qtTrId("ID_Desktop_IsChanged");
        if (note == QLatin1String("corrected"))
            about += qtTrId("ID_Desktop_IsCorrected").arg(file.value(QStringLiteral("corrector")).toString());
        // In a class the mark for recent files gives way to the date; outside there is room for
        // both.
        const bool hasRoom = place != InClass || !saved.isValid();
        if (file.value(QStringLiteral("isRecent")).toBool() && hasRoom)
            about += qtTrId("ID_Desktop_OpenedRecently");
        const bool isTask = note == QLatin1String("task");
        if (isTask || note == QLatin1String("uncorrected")) // there is room for no more
            about = QStringList{
                qtTrId(isTask ? "ID_Desktop_IsTask" : "ID_Desktop_IsUncorrected")
                    .arg(qtTrId(place == InClass ? "ID_Desktop_Files" : "ID_Desktop_PlaceHomework"))};
        addEntry(iconNameFor(name), name, about.join(QStringLiteral(" · ")));

        const QVariant id = file.value(QStringLiteral("userFileId")).toVariant();
        // addEntry() has just appended the row, so it is the last one.
        item(count() - 1)->setData(FileId, id);
        if (id.isValid() && id == chosen)
            chosenRow = count() - 1;
    }
    setCurrentRow(chosenRow);
    // The view would lay out the new rows later, and until then the scroll bar would cut the
    // offset to a range that doesn't know them. The offset is set last because setCurrentRow() may
    // scroll too.
    doItemsLayout();
    verticalScrollBar()->setValue(offset);
}

// The rows keep the order of the names, since FilesWindow::open() takes the row as the folder's
// number.
void FileList::setFolders(const QStringList &names)
{
    clear();
    for (const QString &name : names)
        addEntry(QStringLiteral("folder"), name, QString());
    setCurrentRow(0);
}

void FileList::addEntry(const QString &iconName, const QString &name, const QString &about)
{
    QIcon &icon = m_icons[iconName]; // shared: it is drawn once, however many files there are
    if (icon.isNull())
        icon = ShellStyle::icon(iconName);
    // With the list as its parent the item is appended at once.
    auto *item = new QListWidgetItem(icon, about.isEmpty() ? name : name + QLatin1Char('\n') + about, this);
    item->setToolTip(plainToolTip(name));
    item->setSizeHint(QSize(0, 52));
}
