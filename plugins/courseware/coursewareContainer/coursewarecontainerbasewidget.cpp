/*
 * Fills the list of open windows and waiting files, and carries out what the user chooses there.
 * updateItems() splits the windows into minimised and shown, reads the waiting files from their
 * status bytes and hands all rows to the model, which the derived class must have made by then.
 * The lists it leaves in the members are what the click and the extend and shrink actions work on
 * later, so these see the state of the last update. Every choice sets m_itemClicked before hiding,
 * except for a waiting file that is clicked.
 */
#include "coursewarecontainerbasewidget.h"

#include "common/classtrack.h"
#include "common/filetypes.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "coursewarelistitem.h"
#include "coursewarelistmodel.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <QEvent>
#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>

namespace {

constexpr int MostFilesAtOnce = 10;

// A status with another version or state gives an invalid row, which updateLaterItems() leaves
// out.
enum { WaitingFileVersion = 1, WaitingFileState = 2 };

// The row of a waiting file, or an invalid one when the status says something else of the file.
coursewareItemInfo readLaterItem(const QString &fileId, const QByteArray &status)
{
    // The reads must follow the layout of the bytes: file id, version, state, JSON text. Leaving
    // out the unused id would make the version come from the wrong place.
    StatusReader reader(status);
    reader.text(); // the file id once more
    const int version = reader.uint8();
    const int state = reader.uint8();
    if (!reader.ok() || version != WaitingFileVersion || state != WaitingFileState)
        return {};

    const QString json = reader.text();
    QJsonParseError error;
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8(), &error);
    if (error.error != QJsonParseError::NoError) {
        qInfo() << "Parse json " << json << " error: " << error.error;
        return {};
    }

    const QJsonObject file = document.object();
    coursewareItemInfo item;
    item.fileId = fileId;
    // Going through QVariant accepts the id as a JSON number or as a string of digits; a missing
    // one becomes 0.
    item.userFileId = file.value(QStringLiteral("userFileId")).toVariant().toULongLong();
    item.openUid = file.value(QStringLiteral("openUid")).toVariant().toULongLong();
    item.fileType = file.value(QStringLiteral("fileType")).toInt();
    item.fileName = file.value(QStringLiteral("fileName")).toString();
    item.valid = !fileId.isEmpty();
    return item;
}

// Of these a class shows one at a time, and the next takes the place of the one before.
enum class Place { None, Browser, Board };

// The browser is asked about first, so a name that fits both tests counts as Browser.
Place sharedPlaceOf(const QString &fileName)
{
    if (FileTypes::opensInBrowser(fileName))
        return Place::Browser;
    return FileTypes::isPicture(fileName) ? Place::Board : Place::None;
}

} // namespace

CoursewareContainerBaseWidget::CoursewareContainerBaseWidget(SharingWidgetMgr *manager, QWidget *parent)
    : QWidget(parent)
    , m_manager(manager)
{ }

void CoursewareContainerBaseWidget::updateItems(QList<SharingWidget *> windows, PendingStatuses *pending)
{
    m_minimisedWindows.clear();
    m_shownWindows.clear();

    bool anyHidden = false;
    bool anyShown = false;
    QList<coursewareItemInfo> minimisedRows;
    QList<coursewareItemInfo> shownRows;
    const bool fullScreen = m_manager->getFullScreen();
    for (SharingWidget *window : qAsConst(windows)) {
        coursewareItemInfo row;
        row.fileName = window->filename();
        row.fileType = window->getWidgetType();
        row.fileId = window->fileId();

        // Windows come bottom-most first and prepending turns them round: z-orders 1, 2, 3 end up
        // as 3, 2, 1. raiseAbove() and the highlight below rely on the top-most being first.
        const bool minimised = window->getMinimum();
        (minimised ? minimisedRows : shownRows).prepend(row);
        (minimised ? m_minimisedWindows : m_shownWindows).prepend(window);

        // In full screen only the minimised state counts; otherwise a window that is invisible for
        // another reason also enables "extend all".
        const bool hidden = fullScreen ? minimised : !window->isVisible();
        (hidden ? anyHidden : anyShown) = true;

        // Each update passes here again with the same windows. Without the unique connection the
        // slot would run once per past update for a single signal.
        connect(window, &SharingWidget::minimize, this, &CoursewareContainerBaseWidget::updataCheckState,
            Qt::UniqueConnection);
    }

    updateLaterItems(pending);
    QList<coursewareItemInfo> rows = minimisedRows + m_laterItems + shownRows;
    if (isVisible()) // new ones above: the others stay under the mouse
        keepOrder(rows);
    m_model->setItems(rows);
    fitRows(m_model->rowCount());
    enableControls(anyHidden || !m_laterItems.isEmpty(), anyShown);

    // Check marks and highlight are set by file id, so they must follow setItems(), which brings
    // in the rows they belong to.
    for (const SharingWidget *window : qAsConst(windows))
        m_model->setChecked(window->fileId(), !window->getMinimum());
    if (!shownRows.isEmpty())
        m_model->setHighLightShow(shownRows.first().fileId, true);
    repaintRows();
}

void CoursewareContainerBaseWidget::keepOrder(QList<coursewareItemInfo> &rows) const
{
    QHash<QString, int> places;
    for (int row = 0; row < m_model->rowCount(); ++row)
        places.insert(m_model->item(row)->fileId(), row);
    // A file not yet listed gets -1 and goes to the top; the stable sort keeps several new ones in
    // their given order. With A, B listed and C, B, A coming in, the places are -1, 1, 0 and the
    // result is C, A, B.
    std::stable_sort(rows.begin(), rows.end(), [&places](const auto &left, const auto &right) {
        return places.value(left.fileId, -1) < places.value(right.fileId, -1);
    });
}

void CoursewareContainerBaseWidget::updateLaterItems(PendingStatuses *pending)
{
    // Cleared before the null check, so a missing map means no waiting files rather than those of
    // the last update.
    m_laterItems.clear();
    if (!pending)
        return;

    for (auto status = pending->cbegin(); status != pending->cend(); ++status) {
        const coursewareItemInfo item = readLaterItem(status.key(), status.value());
        if (item.valid)
            m_laterItems.append(item);
    }
    std::sort(m_laterItems.begin(), m_laterItems.end(), [](const auto &left, const auto &right) {
        return QString::localeAwareCompare(left.fileName, right.fileName) < 0;
    });
}

bool CoursewareContainerBaseWidget::openLaterItem(const coursewareItemInfo &item)
{
    // A file that is already opening counts as success and isn't requested a second time.
    return m_manager->isOpening(item.fileId)
        || m_manager->openWaitingFile(item.fileId, item.userFileId, item.fileName, item.openUid);
}

void CoursewareContainerBaseWidget::clickedItem(const QModelIndex &index)
{
    const coursewareListItem *row = m_model->item(index.row());
    if (!row) {
        qInfo() << "item is nullptr" << index.row() << m_model->rowCount();
        return;
    }

    // A copy, because the row belongs to the model and an update can replace it while the file
    // opens.
    const coursewareItemInfo item = row->info();
    SharingWidget *window = m_manager->getSharingWidget(item.fileId);
    if (window) {
        track(window->getMinimum() ? QStringLiteral("点击课件(已收缩)") : QStringLiteral("点击课件(已展开)"));
        // Must be set before hide(), or eventFilter() would report the list as closed without a
        // choice.
        m_itemClicked = true;
        qInfo() << "clickedItem" << window->filename() << window->zIndex() << m_manager->getMaxZIndex()
                << window->isVisible();
        m_manager->bringForward(window);
        m_manager->updateRestoreBtn();
        hide();
        return;
    }

    qInfo() << "sharingWidget is nullptr" << item.fileId;
    if (!item.valid)
        return;
    hide();
    openLaterItem(item);
}

void CoursewareContainerBaseWidget::showAllSharingWidgts()
{
    enableControls(false, true);
    emit extendAll();
    track(QStringLiteral("全部展开"));
    m_itemClicked = true;
    hide();

    // The loop runs over a copy, since an update on the way refills the member. A window that
    // closes meanwhile leaves a null pointer, hence the check in the loop.
    const Windows minimised = m_minimisedWindows;
    raiseAbove(minimised, m_shownWindows);
    for (const auto &window : minimised) {
        if (!window)
            continue;
        window->setMinimum(false);
        window->sendSharingExtensionInfo(false);
    }

    if (m_laterItems.isEmpty())
        return;
    openLaterItems();
    hide();
    emit needUpdate();
    // needUpdate() has refilled m_laterItems by now, so what is left here are files that were
    // skipped or exceeded the limit.
    if (!m_laterItems.isEmpty())
        enableControls(true, true); // the next ones open with the next click
}

void CoursewareContainerBaseWidget::openLaterItems()
{
    const QList<coursewareItemInfo> waiting = m_laterItems;
    if (waiting.size() > MostFilesAtOnce)
        emit showTips(trId("PreLessonPkg_TooManyFiles"));

    // Only files really requested count towards the limit. Of 12 waiting files without a shared
    // place, 10 open and 2 stay; of two pictures, the second stays even when there is room, as it
    // would take the place of the first.
    int opened = 0;
    QVector<Place> taken;
    for (const coursewareItemInfo &item : waiting) {
        if (opened == MostFilesAtOnce)
            break;
        const Place place = sharedPlaceOf(item.fileName);
        if (m_manager->getSharingWidget(item.fileId) || m_manager->isOpening(item.fileId)
            || (place != Place::None && taken.contains(place)))
            continue;
        // False means there is no room, so the remaining files aren't tried either.
        if (!openLaterItem(item))
            break;
        ++opened;
        taken.append(place);
    }
}

void CoursewareContainerBaseWidget::hideAllSharingWidgets()
{
    enableControls(true, false);
    emit shrinkAll();
    track(QStringLiteral("全部收缩"));
    m_itemClicked = true;
    hide();

    const Windows shown = m_shownWindows;
    raiseAbove(shown, m_minimisedWindows);
    for (const auto &window : shown) {
        // Windows that may not be minimised stay as they are, although "shrink all" was chosen.
        if (!window || !window->isMinimizeEnabled())
            continue;
        window->setMinimum(true);
        window->sendSharingExtensionInfo(false);
        m_manager->minmizeAnimation(window, false);
    }
}

// Lifts the lower windows over the upper ones in their own order, for all members.
void CoursewareContainerBaseWidget::raiseAbove(const Windows &lower, const Windows &upper)
{
    const auto zIndexOf = [](const QPointer<SharingWidget> &window) { return window ? window->zIndex() : 0; };
    // Both lists are top-most first, so this compares the bottom of the lower ones with the top of
    // the upper ones. With lower at 5, 2 and upper at 4, 3, 2 is below 4 and all the lower ones
    // are raised; with lower at 6, 5 nothing needs to move. A closed window counts as 0.
    if (lower.isEmpty() || upper.isEmpty() || zIndexOf(lower.last()) >= zIndexOf(upper.first()))
        return;

    // Runs from the bottom-most up: each window goes in front of the one before it, which keeps
    // their order among themselves.
    for (auto window = lower.crbegin(); window != lower.crend(); ++window) {
        if (!*window)
            continue;
        m_manager->changeZIndexOfWidget(*window, m_manager->frontZIndex(*window));
        (*window)->sendStatus();
    }
}

void CoursewareContainerBaseWidget::toggleAllSharingWidgets()
{
    // A shown window that can't be minimised doesn't count. Otherwise it would make each toggle
    // choose shrinking, and the others could never be extended this way.
    const auto canHide = [](const QPointer<SharingWidget> &window) {
        return window && !window->getMinimum() && window->isMinimizeEnabled();
    };
    const Windows all = m_minimisedWindows + m_shownWindows;
    if (std::any_of(all.begin(), all.end(), canHide))
        hideAllSharingWidgets();
    else
        showAllSharingWidgts();
}

void CoursewareContainerBaseWidget::updataCheckState(SharingWidget *w, bool bMin)
{
    m_model->setChecked(w->fileId(), !bMin);
    repaintRows();
}

void CoursewareContainerBaseWidget::track(const QString &nextStep)
{
    // The number covers open windows only; waiting files aren't in it.
    trackInClass(QStringLiteral("CoursewareSwitchBtnClick"),
        {{QStringLiteral("next_step"), nextStep},
            {QStringLiteral("win_num"), m_minimisedWindows.size() + m_shownWindows.size()}});
}

// Sees the list's own show and hide only if the derived class installs the object as an event
// filter on itself. Showing resets the flag, so a hide with the flag still unset means the user
// closed the list without choosing.
bool CoursewareContainerBaseWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == this && event->type() == QEvent::Show)
        m_itemClicked = false;
    else if (watched == this && event->type() == QEvent::Hide && !m_itemClicked)
        track(QStringLiteral("关闭课件切换窗口"));
    return QWidget::eventFilter(watched, event);
}
