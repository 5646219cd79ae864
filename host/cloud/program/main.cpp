#include "clouddoor.h"

#include <cloud/clouddata.h>
#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <cloud/keptversions.h>
#include <cloud/localsecrets.h>
#include <cloud/uploads.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/programlock.h>
#include <KvoBase/wholefile.h>

#include <QCoreApplication>
#include <QDir>
#include <QJsonObject>

#include <csignal>
#include <cstdio>

#include <unistd.h>

namespace {

constexpr quint64 Teacher = 1000; // see Options::userId()

// Members who are there when a cloud dies find the next one at the same port.
std::unique_ptr<CloudServer> listen()
{
    const QString portFile = CloudData::path(QStringLiteral("port"));
    auto server = std::make_unique<CloudServer>(WholeFile::read(portFile).toUShort());
    if (!server->isListening())
        server = std::make_unique<CloudServer>();
    if (server->isListening())
        WholeFile::write(portFile, QByteArray::number(server->port()));
    return server;
}

} // namespace

// The cloud of one class. The first member who finds none starts it, with the path of the socket at which all
// members ask for its address.
int main(int argc, char *argv[])
{
    close_range(STDERR_FILENO + 1, ~0U, 0); // whoever started the member may wait for the ends of its pipes
    signal(SIGPIPE, SIG_IGN); // the member may end before the cloud, and its stderr with it

    const QCoreApplication application(argc, argv);
    qSetMessagePattern(QStringLiteral("%{time hh:mm:ss.zzz} [cloud] %{message}"));
    const QStringList arguments = QCoreApplication::arguments();
    if (arguments.size() < 3 || arguments.size() > 4) {
        fprintf(stderr, "usage: quarnel-cloud SOCKET DATA [DISK/CLASS]\n");
        return 2;
    }
    const QString &data = arguments.at(2);
    // Among the user's own files, which are there in place of the sample lesson.
    const QString classFolder = arguments.value(3);

    QDir().mkpath(data);
    const ProgramLock lock(data + QStringLiteral("/lock"));
    if (lock.isTaken())
        return 0; // there is one already
    CloudData::setFolder(data);
    removeReplacedUploads();
    KeptVersions::tidyUp();

    const std::unique_ptr<CloudServer> server = listen();
    if (!server->isListening())
        return 1;
    server->forgetRequests();
    const bool isSample = classFolder.isEmpty();
    const CoursewareFolder::Place saved{isSample ? CloudData::path(QStringLiteral("files")) : classFolder,
        CloudData::path(QStringLiteral("records"))};
    const QString address = server->address();
    const QByteArray secret = LocalSecrets::value("OnlineDoc/TokenSecret");
    CloudDoor door(arguments.at(1),
        {{QStringLiteral("Server/Web"), address}, {QStringLiteral("Server/Api"), address},
            {QStringLiteral("OnlineDoc/TokenSecret"), QString::fromLatin1(secret)}});
    CoursewareFolder folder = isSample
        ? CoursewareFolder::sample(saved)
        : CoursewareFolder::sampleWithFiles(QFileInfo(classFolder).path(), saved);
    folder.setTeacher(Teacher);
    server->setHandler([folder, &door](const CloudRequest &request) {
        CloudAnswer answer = folder(request);
        static const QStringList forOthers{CloudApi::ShareToChats, CloudApi::UploadFile, CloudApi::EditFile,
            QStringLiteral("desktop/homework"), QStringLiteral("desktop/finishedHomework")};
        if (!forOthers.contains(request.path))
            return answer;
        const auto tellOthers = [&door] { // the server has a thread of its own
            QMetaObject::invokeMethod(
                qApp, [&door] { door.greetAgain(); }, Qt::QueuedConnection);
        };
        if (!answer.later)
            tellOthers();
        else
            answer.later = [later = answer.later, tellOthers] {
                const std::optional<CloudAnswer> ready = later();
                if (ready)
                    tellOthers();
                return ready;
            };
        return answer;
    });
    return door.isOpen() ? QCoreApplication::exec() : 1;
}
