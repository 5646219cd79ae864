/*
 * Builds a menu whose entries open courseware, mostly through the manager given to the
 * constructor. addTool() ties an entry to a call, and addPage() puts a question for an address
 * before it. Questions go through ask(), which blocks in an event loop of its own, so callers must
 * expect that the window has gone by the time it returns. Samples are either pages below the cloud
 * address or made up here as the cloud disk would describe them.
 */
#include "toolsmenu.h"

#include <ExtensionHost/extension.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/iclouddiskmgr.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoUtils/ipptmgr.h>
#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QLineEdit>
#include <QPointer>
#include <QProcess>
#include <QStandardPaths>

#include <algorithm>
#include <optional>

namespace {

// Used when the user types no port, or none that can be read.
constexpr ushort VncPort = 5900;

// As the cloud disk hands it over.
QString sampleResource(const char *title, const char *type)
{
    // The type also names the page: "question" leads to tasks/question.html. The title is an id
    // for translation, not the text itself.
    const QJsonObject resource{{QStringLiteral("type"), QLatin1String(type)},
        {QStringLiteral("title"), qtTrId(title)},
        {QStringLiteral("link"), QStringLiteral("/client/lmsbleach/tasks/%1.html").arg(QLatin1String(type))}};
    return QString::fromUtf8(QJsonDocument(resource).toJson(QJsonDocument::Compact));
}

// Not on a disk of the user's own.
bool hasSamplePicture(const QJsonArray &files)
{
    return std::any_of(files.begin(), files.end(), [](const QJsonValue &file) {
        return file[QStringLiteral("fileName")] == QLatin1String("Landscape.png");
    });
}

// As the cloud disk does with a picture that is to be discussed.
void showSamplePicture()
{
    emit Extension::instance()->getObject<ICloudDiskMgr>()->imageShowRequested(QStringLiteral(
        R"({"fileId": "landscape", "fileName": "Landscape.png", "viewSrc": "courseware/Landscape.png"})"));
}

void openNewBoard()
{
    constexpr int OwnDisk = 1;
    // Without a courseware manager the entry does nothing.
    if (auto *files = Extension::instance()->getObject<ICoursewareMgr>())
        files->openEdbEditor(false, 0, 0, OwnDisk, 0, 0);
}

// The entry of a menu as the title of what it opens.
QString titleOf(const char *entry)
{
    return qtTrId(entry).remove(QChar(0x2026)); // the three dots
}

void openLocalBoard(QWidget *window)
{
    // Remembered from one dialog to the next while the program runs. Should the folder have
    // vanished since, the dialog starts in the home directory.
    static QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    auto *dialog = new QFileDialog(window, titleOf("ID_Desktop_Tool_LocalBoard"),
        QFileInfo::exists(folder) ? folder : QDir::homePath(),
        qtTrId("ID_Desktop_BoardFiles") + QStringLiteral(" (*.edb)"));
    // open() returns at once, so the dialog outlives this function and has to delete itself.
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(QFileDialog::ExistingFile);
    QObject::connect(
        dialog, &QFileDialog::fileSelected, [](const QString &path) { folder = QFileInfo(path).path(); });
    // Queued, so that the file is opened from the event loop and not in the midst of the dialog's
    // own signal.
    QObject::connect(dialog, &QFileDialog::fileSelected, ImSignalObject::instance(),
        &ImSignalObject::menuOpenLocalFile, Qt::QueuedConnection);
    dialog->open();
}

// None: the user has changed his mind, or the window is gone.
std::optional<QString> ask(QWidget *window, const QString &title, const QString &question,
    const QString &proposal, QLineEdit::EchoMode mode = QLineEdit::Normal)
{
    constexpr int Width = 480; // for a whole address
    // While exec() runs, the window may die and take the dialog with it. The guarded pointers turn
    // null then, where plain ones would dangle.
    const QPointer<QLineEdit> field = new QLineEdit(proposal);
    field->setEchoMode(mode);
    field->setMinimumWidth(Width);
    field->selectAll();
    const auto content = QSharedPointer<CustomMessageBoxPod>::create();
    content->widget = field;

    const QPointer<KvoMessageBox> dialog = new KvoMessageBox(window, KvoMessageBox::Classroom, title,
        question, QMessageBox::Ok | QMessageBox::Cancel, QMessageBox::Ok, content);
    dialog->setObjectName(ToolsMenu::OfferName);
    field->setFocus();
    const bool isAccepted = dialog->exec() == QMessageBox::Ok;
    // Has to be tested before the field is read. Cancelling and a lost window both give no value,
    // whereas an empty text that was accepted is an answer.
    if (!dialog)
        return std::nullopt;
    // Copied while the dialog still exists.
    const QString answer = field->text();
    delete dialog;
    return isAccepted ? std::optional(answer) : std::nullopt;
}

} // namespace

const QString ToolsMenu::OfferName = QStringLiteral("offer");

ToolsMenu::ToolsMenu(IPptMgr *manager, const QString &cloudAddress, const QJsonArray &files, QWidget *parent)
    : QMenu(parent)
    , m_manager(manager)
    , m_cloudAddress(cloudAddress)
{
    addPage("ID_Desktop_Tool_WebPage", QStringLiteral("web/"),
        [manager](const QString &url) { manager->openWebShare(url, false, Web, false); });
    // Decided once, when the menu is built; without a model the entry is left out.
    const QPointer<Model> model = Model::getInstance();
    if (model && model->isTeacherLike(0)) // only they can start a practice there
        addPage("ID_Desktop_Tool_WebPages", QStringLiteral("web/"),
            [manager](const QString &url) { manager->openMultWebShare(url, false, MultWeb); });
    addSeparator();
    addTool("ID_ButtonMirror_MirrorTool", [manager] { manager->openKvoMirrorWidget(0); });
    addTool("ID_Desktop_Tool_Caster", [] {
        QProcess::startDetached(QCoreApplication::applicationDirPath() + QStringLiteral("/caster"), {});
    });
    addTool("ID_mirror_AppleMirror", [manager] { manager->openMirrorWidget(); });
    addTool("ID_Desktop_Tool_RemoteDesktop", [this] { openRemoteDesktop(); });
    addSeparator();
    addTool("ID_Desktop_Tool_CodeFile", [manager] { manager->openEmptyCodeEditor(); });
    addTool("ID_Desktop_Tool_OnlineDocument", [manager] { manager->openEmptyDocumentEditor(); });
    addTool("ID_Desktop_Tool_StudyRoom", [manager] { manager->openStudyRoomWidget(); });
    addSeparator();
    addTool("ID_Desktop_Tool_NewBoard", openNewBoard);
    // Takes the parent rather than the menu as the window of the dialog.
    addTool("ID_Desktop_Tool_LocalBoard", [parent] { openLocalBoard(parent); });
    if (hasSamplePicture(files))
        addTool("ID_Desktop_Tool_Picture", showSamplePicture);
    addSeparator();
    addTool("ID_Desktop_Tool_StudyActivity", [manager] { manager->openStudyActivityShare({}, {}); });
    // From here on addTool() fills the submenu, as m_group no longer points to the menu itself. An
    // entry that belongs on the top level must be added before this line.
    m_group = addMenu(qtTrId("ID_Desktop_Tool_Tasks"));
    addTool("ID_Desktop_Tool_Homework", [manager, cloudAddress] {
        manager->openHomeworkShare(
            cloudAddress + QStringLiteral("/client/lmsbleach/tasks/homework.html"), false, {});
    });
    addTool("ID_Desktop_Tool_Question", [manager] {
        manager->openTestResourceShare(ExamResource, sampleResource("ID_Desktop_SampleQuestion", "question"));
    });
    addTool("ID_Desktop_Tool_TestPaper", [manager] {
        manager->openTestResourceShare(TestPaper, sampleResource("ID_Desktop_SamplePaper", "paper"));
    });
    addTool("ID_Desktop_Tool_Exam", [manager] { manager->openExamShare(OpenExam, {}); });
}

// The manager is the context of the connection, so an entry does nothing once the manager has been
// destroyed.
void ToolsMenu::addTool(const char *text, std::function<void()> open)
{
    m_group->addAction(qtTrId(text), m_manager, std::move(open));
}

// The entry keeps the bare pointer to the text id and translates it again on use, so the id must
// outlive the menu, as a literal does.
void ToolsMenu::addPage(const char *text, const QString &path, std::function<void(const QString &url)> open)
{
    addTool(text, [this, text, path, open = std::move(open)] {
        const QPointer<QWidget> window = parentWidget();
        QString question = qtTrId("ID_Desktop_Tool_Address");
        // Proposes the sample, so that "web/" becomes the cloud address, a slash and "web/".
        auto url = std::optional(m_cloudAddress + QLatin1Char('/') + path);
        // Each further round shows the last input, trimmed, under a question that says it was no
        // address. Cancelling ends the loop with no value and opens nothing. An empty answer ends
        // it as well, but is handed to open() as an empty address.
        do { // what is no address stays there to be changed
            url = ask(window, titleOf(text), question, url->trimmed());
            question = qtTrId("ID_Desktop_Tool_NoAddress");
        } while (url && !url->trimmed().isEmpty() && !KvoBaseUtils::isWebAddress(url->trimmed()));
        if (url)
            open(url->trimmed());
    });
}

// Asks for the computer, then for the password; cancelling either one opens nothing. An empty
// password is an answer and is passed on.
void ToolsMenu::openRemoteDesktop()
{
    const QPointer<QWidget> window = parentWidget();
    const QString title = titleOf("ID_Desktop_Tool_RemoteDesktop");
    const auto address
        = ask(window, title, qtTrId("ID_Desktop_Tool_Computer"), QStringLiteral("127.0.0.1:5900"));
    if (!address)
        return;
    const auto password
        = ask(window, title, qtTrId("ID_Desktop_Tool_Password"), QString(), QLineEdit::Password);
    if (!password)
        return;
    bool ok = false;
    // Splits at the colon: "lab:5901" gives port 5901. "lab" alone has no second section, and
    // 70000 does not fit into a ushort, so both fall back to 5900.
    const ushort port = address->section(QLatin1Char(':'), 1).toUShort(&ok);
    m_manager->openVncWindow(address->section(QLatin1Char(':'), 0, 0), ok ? port : VncPort, *password);
}
