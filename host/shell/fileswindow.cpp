/*
 * Lets the user browse the places on the left and open their files on the right, with buttons for
 * a new board and for sharing an online document. setFiles() brings the whole list; showPlace()
 * and showFolder() cut it down to m_shown, whose indices are the rows of the file list. m_folder
 * tells what those rows are: -1 while they are folders, otherwise the folder that was entered, or
 * 0 in a place without any. Boards that changed after being handed in wait in m_changed until the
 * window is active.
 */
#include "fileswindow.h"

#include "filelist.h"
#include "shellstyle.h"

#include <ExtensionHost/extension.h>
#include <KvoBase/cloudapi.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QScreen>

namespace {

bool isOnlineDocument(const QJsonValue &file)
{
    return file[QStringLiteral("fileName")].toString().endsWith(QLatin1String(".edoc"));
}

} // namespace

FilesWindow::FilesWindow(quint64 courseId, bool isTeacher, bool isOwnFolder)
    : m_courseId(courseId)
    , m_places(FilePlace::all(isTeacher, isOwnFolder))
    , m_manager(Extension::instance()->getObject<ICoursewareMgr>())
    , m_placeList(new QListWidget)
    , m_about(new QLabel)
    , m_fileList(new FileList)
    , m_share(new QPushButton(qtTrId("ID_Desktop_ShareDocument")))
{
    setObjectName(QStringLiteral("files"));
    setWindowTitle(QStringLiteral("%1 – %2").arg(
        qtTrId("ID_Desktop_Files"), KvoEngine::CoreEngine::instance()->nickname()));
    ShellStyle::apply(this);
    resize(QSize(860, 600).boundedTo(screen()->availableSize() * 0.9));

    m_placeList->setObjectName(QStringLiteral("places"));
    m_placeList->setFixedWidth(220);
    // One row for each place, in the same order, so the current row serves as index into m_places.
    for (const FilePlace &place : m_places)
        (new QListWidgetItem(place.name, m_placeList))->setSizeHint(QSize(0, 40));

    m_share->setObjectName(QStringLiteral("share"));
    m_share->hide();
    auto *board = new QPushButton(qtTrId("ID_Desktop_NewBoard"));
    for (QPushButton *button : {m_share, board}) {
        button->setAutoDefault(true); // Return presses the one that has the focus
        button->setFocusPolicy(Qt::TabFocus); // who has pressed it goes on in the list
    }
    auto *placeColumn = new QVBoxLayout;
    placeColumn->setSpacing(12);
    placeColumn->addWidget(m_placeList, 1);
    placeColumn->addWidget(m_share);
    placeColumn->addWidget(board);

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(16, 16, 16, 16);
    layout->setSpacing(16);
    m_about->setObjectName(QStringLiteral("aboutPlace"));
    m_about->setTextFormat(Qt::PlainText);
    m_about->setWordWrap(true);
    auto *fileColumn = new QVBoxLayout;
    fileColumn->setSpacing(12);
    fileColumn->addWidget(m_about);
    fileColumn->addWidget(m_fileList, 1);
    layout->addLayout(placeColumn);
    layout->addLayout(fileColumn, 1);

    connect(m_placeList, &QListWidget::currentRowChanged, this, &FilesWindow::showPlace);
    // A click on the place that is already current changes no row, but it must lead back from the
    // files to the folders.
    connect(m_placeList, &QListWidget::itemClicked, this, [this] { showPlace(m_placeList->currentRow()); });
    connect(m_fileList, &FileList::itemActivated, this,
        [this](QListWidgetItem *item) { open(m_fileList->row(item)); });
    connect(board, &QPushButton::clicked, this, [this, isTeacher] {
        // Only a teacher who is looking at the homework makes the new board in the homework
        // folder.
        const bool isTask = isTeacher && m_places.at(m_placeList->currentRow()).id == FilePlace::Homework;
        if (m_manager)
            m_manager->openEdbEditor(false, 0, isTask ? CloudApi::HomeworkFolder : 0, 1, 0, 0);
    });
    // Clearing the list reports row -1, for which at() gives an undefined value, and the button is
    // hidden. While folders are shown, their rows mean nothing in m_shown.
    connect(m_fileList, &FileList::currentRowChanged, this,
        [this](int row) { m_share->setVisible(m_folder >= 0 && isOnlineDocument(m_shown.at(row))); });
    connect(m_share, &QPushButton::clicked, this, [this] {
        if (m_manager)
            FilePlace::share(*m_manager, m_shown.at(m_fileList->currentRow()).toObject());
    });

    // It would cover what the user wants a picture of.
    connect(ImSignalObject::instance(), &ImSignalObject::hideImOnScreenshot, this,
        [this, wasVisible = false](bool hides) mutable {
            // Remembered from hiding to showing again, so that a window the user had closed
            // doesn't appear after the screenshot.
            if (hides)
                wasVisible = isVisible();
            if (wasVisible)
                setVisible(!hides);
        });
    connect(ImSignalObject::instance(), &ImSignalObject::signalShowUpgrade, this, [](QWidget *preview) {
        constexpr int ReadMs = 5000;
        SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Desktop_DiskIsFull"), ReadMs, preview);
    });

    // Must come after the connections: the change of row is what fills the right side for the
    // first time.
    m_placeList->setCurrentRow(0);
    m_fileList->setFocus();
}

void FilesWindow::setFiles(const QJsonArray &files)
{
    // The first list must get through even if it is empty and so equals the initial m_files;
    // otherwise the user would never read that nothing is here.
    if (m_isListed && files == m_files)
        return; // a list that is made anew would miss a double click
    const auto withNote = [](const char *note, const QJsonArray &files) {
        QMap<qint64, QJsonObject> found;
        for (const QJsonValue &file : FilePlace::filesIn(QLatin1String(FilePlace::Homework), files)) {
            if (file[QStringLiteral("note")] == QLatin1String(note))
                found.insert(qint64(file[QStringLiteral("userFileId")].toDouble()), file.toObject());
        }
        return found;
    };
    // Compared before m_files is replaced: a board is queued only on the step from "handedIn" to
    // "changed". One that was "changed" in the last list already isn't asked about again, and the
    // first list has nothing to compare with.
    const QMap<qint64, QJsonObject> handedIn = withNote("handedIn", m_files);
    for (const QJsonObject &board : withNote("changed", files)) {
        if (handedIn.contains(qint64(board[QStringLiteral("userFileId")].toDouble())))
            m_changed.append(board);
    }
    m_files = files;
    m_isListed = true;
    askAboutChanged();
    // The names of folders don't depend on the files, so they are left alone.
    if (m_folder >= 0)
        showFolder();
}

bool FilesWindow::event(QEvent *event)
{
    // A spontaneous show comes from the window system, such as after minimising; the focus then
    // stays where it was.
    if (event->type() == QEvent::WindowActivate)
        askAboutChanged(); // the board's editor has closed
    else if (event->type() == QEvent::Show && !event->spontaneous())
        m_fileList->setFocus(); // it may have been closed with the keys on a button
    return QWidget::event(event);
}

void FilesWindow::askAboutChanged()
{
    if (m_changed.isEmpty() || !isActiveWindow())
        return;
    // Taken out before asking, so that each is asked about once. Any others wait for the next
    // activation or list.
    const QJsonObject board = m_changed.takeAt(0).toObject();
    FilePlace::offerToHandInAgain(board, this);
}

void FilesWindow::showPlace(int place)
{
    // FileList::setFiles() keeps the chosen file and the scroll position; emptied first, it finds
    // neither from the last place.
    m_fileList->clear();
    m_fileList->scrollToTop(); // where the last one was doesn't matter here
    const QStringList &folders = m_places.at(place).folders;
    m_about->setText(m_places.at(place).about);
    m_folder = folders.isEmpty() ? 0 : -1;
    if (folders.isEmpty())
        showFolder();
    else
        m_fileList->setFolders(folders);
}

void FilesWindow::showFolder()
{
    const FilePlace &place = m_places.at(m_placeList->currentRow());
    // Set before the list is filled, because its change of row looks into m_shown. The files are
    // the same in every folder of a place; the folder counts only when one is opened.
    m_shown = FilePlace::filesIn(place.id, m_files);
    m_fileList->setFiles(m_shown, FileList::OutsideClass);
    // Before the first list has come, nobody can say that the place is empty.
    const bool isEmpty = m_isListed && m_shown.isEmpty();
    m_about->setText(
        isEmpty ? place.about + QLatin1Char(' ') + qtTrId("ID_Desktop_NothingHere") : place.about);
}

// The first activation in a place with folders enters one, and the next opens a file with that
// folder's number.
void FilesWindow::open(int row)
{
    if (m_folder < 0) {
        m_folder = row;
        showFolder();
    } else if (m_manager) {
        m_places.at(m_placeList->currentRow()).open(*m_manager, {m_shown, row, m_folder, m_courseId, this});
    }
}
