#include "client.h"

#include "classroomwindow.h"
#include "cloudlink.h"
#include "diskuploads.h"
#include "extendedscreen.h"
#include "fileswindow.h"
#include "homeworkboards.h"
#include "pluginhost.h"
#include "shellstyle.h"
#include "webapplist.h"

#include <cloud/localsecrets.h>
#include <ExtensionHost/extension.h>
#include <hostresources.h>
#include <KvoBase/helperprogram.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvosettings.h>
#include <KvoBase/responsepod.h>
#include <KvoContactsEngine/contactsengine.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LessonRoom/decoration.h>

#include <QApplication>
#include <QDateTime>
#include <QDir>
#include <QFileSystemWatcher>
#include <QJsonObject>
#include <QScreen>
#include <QStandardPaths>

namespace {

// The teacher takes the larger part on the left; the students share the right, one below the other.
QRect placeFor(int seat, const QRect &room, const QSize &smallest)
{
    constexpr int Gap = 8;
    constexpr int TitleBar = 32;
    const int studentWidth = qMax(smallest.width(), room.width() * 2 / 5 - Gap);
    if (seat == 0) {
        const QSize most(qMin(room.width() - studentWidth - Gap, 1280), room.height() - TitleBar);
        return QRect(
            room.topLeft() + QPoint(0, TitleBar), ClassroomWindow::sizeWithin(most).expandedTo(smallest));
    }

    const QSize most(studentWidth, room.height() / 2 - TitleBar);
    const QSize size = ClassroomWindow::sizeWithin(most).expandedTo(smallest);
    const int row = (seat - 1) % 2;
    int aside = (seat - 1) / 2 * 40;
    const int highest = room.top() + TitleBar;
    const int lowest = qMax(highest, room.bottom() + 1 - size.height());
    int top = qMin(lowest, highest + row * (size.height() + TitleBar) + aside);
    if (room.width() < smallest.width() + studentWidth) { // over the teacher's window, but not over its bar
        top = qMax(highest, lowest - (1 - row) * TitleBar);
        aside += (1 - row) * 40;
    }
    return QRect(QPoint(room.right() - size.width() + 1 - aside, top), size);
}

// Other users of this computer mustn't read these folders, even where they may enter the home folder. The
// cloud has its files there, too.
void keepFoldersPrivate()
{
    for (const auto place :
        {QStandardPaths::AppDataLocation, QStandardPaths::AppConfigLocation, QStandardPaths::CacheLocation}) {
        const QString folder = QStandardPaths::writableLocation(place);
        QDir().mkpath(folder);
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
}

// For the cloud, which knows assistants as teachers, too.
QMap<QString, QVariant> asUser(const ClassroomSession &session)
{
    QMap<QString, QVariant> fields{{QStringLiteral("UID"), session.userId}};
    if (session.role != ClassroomSession::Student)
        fields.insert(QStringLiteral("isTeacher"), 1);
    return fields;
}

// A class has several members who write to one terminal.
void nameLogLines(const ClassroomSession &session, int seat)
{
    QString name = session.userName;
    name.remove(QLatin1Char('%')); // begins a placeholder
    qSetMessagePattern(QStringLiteral("%{time hh:mm:ss.zzz} [") + QString::number(seat) + QLatin1Char(' ')
        + name + QStringLiteral("] %{if-category}%{category}: %{endif}%{function}: %{message}"));
}

} // namespace

void Client::prepareApplication()
{
    QCoreApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
    QCoreApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // for plugins with an embedded browser
    QCoreApplication::setApplicationName(QStringLiteral("classroom"));
    keepFoldersPrivate();
}

Client::Client(QApplication &application, const Options &options)
    : m_options(options)
    , m_cloud(options.cloudAddress.isEmpty()
              ? std::make_unique<CloudLink>(options.session.room, options.classFolder)
              : nullptr)
    , m_heardUntil(QDateTime::currentMSecsSinceEpoch())
{
    nameLogLines(options.session, options.seat);
    if (options.printsRecords)
        HelperProgram::hearErrors();
    QApplication::setQuitOnLastWindowClosed(false); // plugins open and close windows of their own
    installHostTexts();
    ShellStyle::apply(application);
    Extension::instance()->addObject(&m_cloudDisk); // plugins look for it while they load
}

Client::~Client()
{
    m_filesWindow.reset();
    m_window.reset();
    // The courseware that has closed with the class: its threads end before the process does.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    Extension::instance()->removeObject(&m_cloudDisk);
}

QString Client::start()
{
    const ClassroomSession &session = m_options.session;
    KvoEngine::CoreEngine::instance()->signIn(
        {session.userId, session.userName, QString(), session.room}); // each class has a disk of its own

    if (session.role == ClassroomSession::Teacher) // who may replace the class's files
        KvoEngine::ContactsEngine::instance()->addCluster(
            KvoEngine::ClusterID(session.courseId), {session.userId});

    const QString problem = PluginHost::load(m_options.pluginPath); // while the cloud starts
    if (!problem.isEmpty())
        return problem;
    if (!findCloud())
        return qtTrId("ID_Desktop_NoCloud");

    Decoration::setElectronicMode(m_options.isElectronic);
    m_window = std::make_unique<ClassroomWindow>(session);
    if (IPptMgr *manager = m_window->manager())
        manager->setIsElectronicMode(m_options.isElectronic);
    if (auto *files = Extension::instance()->getObject<ICoursewareMgr>()) {
        files->setParentWidget(m_window.get());
        m_homeworkBoards = std::make_unique<HomeworkBoards>(*files);
        QObject::connect(
            m_homeworkBoards.get(), &HomeworkBoards::notice, m_window.get(), [this](const QString &text) {
                showNotice(text);
                showListed();
            });
    }
    followDisk();
    m_window->setGeometry(
        placeFor(m_options.seat, m_window->screen()->availableGeometry(), m_window->minimumSize()));
    QObject::connect(
        m_window.get(), &ClassroomWindow::filesRequested, m_window.get(), [this] { showFiles(); });
    m_window->show();
    m_diskUploads = std::make_unique<DiskUploads>();
    QObject::connect(m_diskUploads.get(), &DiskUploads::notice, m_window.get(), &ClassroomWindow::showNotice);
    QObject::connect(m_window.get(), &ClassroomWindow::boardSaved, m_diskUploads.get(),
        [this](const QString &path, const FileOrigin &origin) { m_diskUploads->add(path, 0, origin); });
    m_window->joinClass();
    if (KvoSettings::instance()->isDamaged())
        m_window->showNotice(qtTrId("ID_Desktop_SettingsDamaged"));
    return QString();
}

void Client::showFiles()
{
    if (!m_filesWindow) {
        m_filesWindow = std::make_unique<FilesWindow>(m_options.session.courseId,
            m_options.session.role != ClassroomSession::Student, !m_options.diskPath.isEmpty());
        if (!m_files.isEmpty()) // else the cloud may not have answered yet
            m_filesWindow->setFiles(HomeworkBoards::withWaiting(m_files));
    }
    listFiles();
    // With what is open of them: a press into the class has put all of it behind the class's window.
    const QWidgetList ofClass{m_window.get(), m_window->extendedScreen()};
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (window->windowType() == Qt::Window && window->isVisible() && !ofClass.contains(window))
            window->raise();
    }
    m_filesWindow->setWindowState(m_filesWindow->windowState() & ~Qt::WindowMinimized);
    m_filesWindow->show();
    m_filesWindow->raise();
    m_filesWindow->activateWindow();
}

// In sight also while the user works outside the class.
void Client::showNotice(const QString &text)
{
    constexpr int ReadMs = 5000;
    if (QApplication::activeWindow() && !m_window->isActiveWindow())
        SimpleMessagePopup::popupSimpleMessage(text, ReadMs, nullptr);
    else
        m_window->showNotice(text);
}

// Others save there, too.
void Client::followDisk()
{
    constexpr int SettledMs = 300; // each picture that the user leafs past changes the disk
    m_diskSettles.setSingleShot(true);
    m_diskSettles.setInterval(SettledMs);
    QObject::connect(ImSignalObject::instance(), &ImSignalObject::signalRefreshCloudDisk, &m_diskSettles,
        qOverload<>(&QTimer::start));
    if (!m_options.diskPath.isEmpty()) { // other programs put files there
        auto *folders = new QFileSystemWatcher({m_options.diskPath, m_options.classFolder}, m_window.get());
        QObject::connect(folders, &QFileSystemWatcher::directoryChanged, &m_diskSettles, [this, folders] {
            folders->addPath(m_options.classFolder); // the first file that is saved makes it
            m_diskSettles.start();
        });
    }
    QObject::connect(&m_diskSettles, &QTimer::timeout, m_window.get(), [this] { listFiles(); });
    constexpr int AgainMs = 4000;
    m_looksAgain.setSingleShot(true);
    m_looksAgain.setInterval(AgainMs);
    QObject::connect(&m_looksAgain, &QTimer::timeout, m_window.get(), [this] {
        listFiles();
        tellWhatHasArrived();
    });
    QObject::connect(
        m_window.get(), &ClassroomWindow::cloudDiskOpened, m_window.get(), [this] { listFiles(); });
    if (m_cloud) // it has ended, and with it perhaps what it was asked
        QObject::connect(m_cloud.get(), &CloudLink::connected, m_window.get(), [this] {
            listFiles();
            tellWhatHasArrived();
        });
    listFiles();
    tellWhatHasArrived();
}

// In chats and homework, also while the user was away.
void Client::tellWhatHasArrived()
{
    const auto tell = [this](const QSharedPointer<ResponsePod> &answer) {
        constexpr int Most = 3; // the others are in the list, too
        QStringList texts;
        for (const QJsonValue &file : answer->getDataJsonArray()) {
            m_heardUntil = qMax(m_heardUntil, qint64(file[QStringLiteral("time")].toDouble()));
            texts += qtTrId(file[QStringLiteral("isHomework")].toBool() ? "ID_Desktop_HomeworkHasArrived"
                                                                        : "ID_Desktop_HasArrived")
                         .arg(file[QStringLiteral("userName")].toString(),
                             file[QStringLiteral("fileName")].toString());
        }
        if (answer->isOk() && !texts.isEmpty())
            showNotice(texts.mid(qMax(0, texts.size() - Most)).join(QLatin1Char('\n')));
    };
    QMap<QString, QVariant> fields = asUser(m_options.session);
    fields.insert(QStringLiteral("userName"), m_options.session.userName);
    fields.insert(QStringLiteral("heardUntil"), m_heardUntil);
    KvoHttpManager::noSetHeaderCommonPost(fields, tell, QStringLiteral("desktop/arrived"),
        KvoHttpManager::Guard::create(0, m_window.get()), nullptr);
}

void Client::listFiles()
{
    m_listing = std::make_unique<QObject>(); // an earlier answer would come too late
    const auto show = [this](const QSharedPointer<ResponsePod> &answer) {
        if (m_filesWindow && m_filesWindow->isVisible())
            m_looksAgain.start();
        if (!answer->isOk() || answer->pareseErrorNo() != 1)
            return; // what was listed may still be there
        const QJsonObject disk = answer->getDataJsonObject();
        m_files = disk.value(QStringLiteral("handedIn")).toArray();
        for (const QJsonValue &file : disk.value(QStringLiteral("files")).toArray())
            m_files.append(file);
        showListed();
    };
    KvoHttpManager::noSetHeaderCommonPost(asUser(m_options.session), show, QStringLiteral("desktop/files"),
        KvoHttpManager::Guard::create(0, m_listing.get()), nullptr);
}

void Client::showListed()
{
    const QJsonArray files = HomeworkBoards::withWaiting(m_files);
    m_window->setFiles(FilePlace::filesIn(QStringLiteral("classroom"), files));
    if (m_filesWindow && m_filesWindow->isVisible()) // else it is asked for again
        m_filesWindow->setFiles(files);
}

bool Client::findCloud()
{
    // For this run only: the next one may find the cloud elsewhere.
    const auto use = [](const QJsonObject &settings) {
        for (auto setting = settings.begin(); setting != settings.end(); ++setting)
            KvoSettings::instance()->setSetting(setting.key(), setting.value().toString(), false);
    };
    if (m_cloud) {
        QObject::connect(m_cloud.get(), &CloudLink::connected, m_cloud.get(), use);
        if (!m_cloud->wait())
            return false;
    } else {
        use({{QStringLiteral("Server/Web"), m_options.cloudAddress},
            {QStringLiteral("Server/Api"), m_options.cloudAddress}});
    }
    LocalSecrets::giveToClient();
    WebAppList::bringUpToDate();
    KvoHttpManager::refreshBackgroundConfig();
    return true;
}
