#include "client.h"

#include "classroomwindow.h"
#include "fileswindow.h"
#include "homeworkboards.h"
#include "pluginhost.h"
#include "shellstyle.h"
#include "webapplist.h"

#include <cloud/cloudserver.h>
#include <cloud/localsecrets.h>
#include <ExtensionHost/extension.h>
#include <hostresources.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvosettings.h>
#include <KvoContactsEngine/contactsengine.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/icoursewaremgr.h>
#include <LessonRoom/decoration.h>
#include <LinkEngine/classroomlink.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QApplication>
#include <QCryptographicHash>
#include <QFileInfo>
#include <QScreen>
#include <QtEndian>
#include <QTimer>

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
    const int aside = (seat - 1) / 2 * 40;
    return QRect(QPoint(room.right() - size.width() + 1 - aside,
                     room.top() + TitleBar + row * (size.height() + TitleBar) + aside),
        size);
}

// One and the same for a class: when its teacher's program has died and runs again, whoever stayed finds his
// cloud where it was.
quint16 usualPort(const QString &room)
{
    constexpr uint First = 20000;
    constexpr uint Count = 12000; // below those that the system hands out
    const QByteArray hash = QCryptographicHash::hash(room.toUtf8(), QCryptographicHash::Sha256);
    return quint16(First + qFromLittleEndian<quint32>(hash.constData()) % Count);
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
}

Client::Client(QApplication &application, const Options &options)
    : m_options(options)
    , m_disk(options.diskPath.isEmpty() ? CoursewareFolder::sample()
                                        : CoursewareFolder::sampleWithFiles(options.diskPath))
{
    nameLogLines(options.session, options.seat);
    if (options.printsRecords)
        ClassroomLink::hearRelay();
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
    KvoEngine::CoreEngine::instance()->signIn({session.userId, session.userName, QString()});

    if (session.role == ClassroomSession::Teacher)
        KvoEngine::ContactsEngine::instance()->addCluster(
            KvoEngine::ClusterID(session.courseId), {session.userId}); // he may replace the class's files

    QString problem = openCloud();
    if (problem.isEmpty())
        problem = PluginHost::load(m_options.pluginPath);
    if (!problem.isEmpty())
        return problem;

    Decoration::setElectronicMode(m_options.isElectronic);
    m_window = std::make_unique<ClassroomWindow>(session);
    if (IPptMgr *manager = m_window->manager())
        manager->setIsElectronicMode(m_options.isElectronic);
    if (auto *files = Extension::instance()->getObject<ICoursewareMgr>()) {
        files->setParentWidget(m_window.get());
        m_homeworkBoards = std::make_unique<HomeworkBoards>(*files);
        QObject::connect(
            m_homeworkBoards.get(), &HomeworkBoards::notice, m_window.get(), &ClassroomWindow::showNotice);
    }
    m_window->setFiles(m_disk.listing(session.userId));
    m_window->setGeometry(
        placeFor(m_options.seat, m_window->screen()->availableGeometry(), m_window->minimumSize()));
    QObject::connect(
        m_window.get(), &ClassroomWindow::filesRequested, m_window.get(), [this] { showFiles(); });
    m_window->show();
    saveFilesToDisk();
    m_window->joinClass();
    if (KvoSettings::instance()->isDamaged())
        m_window->showNotice(qtTrId("ID_Desktop_SettingsDamaged"));
    return QString();
}

void Client::showFiles()
{
    if (!m_filesWindow) {
        m_filesWindow = std::make_unique<FilesWindow>(m_options.session.userId);
        // What the user has saved is there as well.
        const auto refresh
            = [this] { m_filesWindow->setFiles(m_disk.homework(m_options.session.userId, m_cloudAddress)); };
        constexpr int SettledMs = 300; // each picture that the user leafs past changes the disk
        auto *settled = new QTimer(m_filesWindow.get());
        settled->setSingleShot(true);
        settled->setInterval(SettledMs);
        QObject::connect(ImSignalObject::instance(), &ImSignalObject::signalRefreshCloudDisk, settled,
            qOverload<>(&QTimer::start));
        QObject::connect(settled, &QTimer::timeout, m_filesWindow.get(), refresh);
        refresh();
    }
    m_filesWindow->show();
    m_filesWindow->raise();
    m_filesWindow->activateWindow();
}

// Those that a window hands over.
void Client::saveFilesToDisk()
{
    ClassroomWindow *window = m_window.get();
    const auto save = [window](const QString &path, quint64 folderId) {
        const QString name = QFileInfo(path).fileName();
        const auto onAnswer = [window = QPointer<ClassroomWindow>(window), name](
                                  const QString &, int networkError, int errorNo, quint64, const QString &) {
            const bool isSaved = networkError == 0 && errorNo == 1;
            if (window)
                window->showNotice(
                    qtTrId(isSaved ? "ID_Desktop_SavedToCloudDisk" : "ID_Desktop_NotSavedToCloudDisk")
                        .arg(name));
        };
        QString taskId;
        FileUploadManager::instance()->requestUploadFile(taskId, path, name, folderId, 0, {}, onAnswer);
    };
    QObject::connect(
        KvoEngine::CoreEngine::instance(), &KvoEngine::CoreEngine::signalSaveToCloudDisk, window, save);
}

QString Client::openCloud()
{
    m_cloudAddress = m_options.cloudAddress;
    if (m_cloudAddress.isEmpty()) {
        const bool isAnyPortFine = m_options.cloudPort == 0;
        m_cloud = std::make_unique<CloudServer>(
            isAnyPortFine ? usualPort(m_options.session.room) : m_options.cloudPort);
        if (!m_cloud->isListening() && isAnyPortFine)
            m_cloud = std::make_unique<CloudServer>();
        if (!m_cloud->isListening())
            return qtTrId("ID_Desktop_PortInUse").arg(m_options.cloudPort);
        m_cloud->setHandler(m_disk);
        m_cloudAddress = m_cloud->address();
    }
    // For this run only: the next one may find the cloud elsewhere.
    KvoSettings *settings = KvoSettings::instance();
    settings->setSetting(QStringLiteral("Server/Web"), m_cloudAddress, false);
    settings->setSetting(QStringLiteral("Server/Api"), m_cloudAddress, false);
    LocalSecrets::giveToClient();
    WebAppList::bringUpToDate();
    KvoHttpManager::refreshBackgroundConfig();
    return QString();
}
