// How quickly a new online document can be written in, against the bare way: the same requests, and the same
// page in a plain view. Run it in a release build: scripts/with-display
// build/release/bin/bench_onlinedocuments

#include <common/onlinedoctoken.h>
#include <documentEditor/documenteditorwidget/documenteditorwidget.h>
#include <sharingwidgetmgr/classroom.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <cloud/localsecrets.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoWidgets/documentwebview.h>
#include <shell/client.h>

#include <QApplication>
#include <QTemporaryDir>

namespace {

constexpr int Rounds = 30;

// Call it before the page can be ready: a signal sent before the connection is missed, and the
// wait has no time limit.
void waitForPage(const DocumentWebview *view)
{
    QEventLoop waiting;
    QObject::connect(view, &DocumentWebview::signalReady, &waiting, &QEventLoop::quit);
    waiting.exec();
}

// Three steps, each in need of the one before: creating the document gives its key and path, the
// key gets the permission, and the path and the permission give the address and the token of the
// page. The callbacks write to locals by reference, which holds because the function stays until
// they have run.
void openBare(DocumentWebview &view)
{
    QString key, path;
    QJsonObject document;
    QEventLoop answer;
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), 7}, {QStringLiteral("docName"), QStringLiteral("a")}},
        [&](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::parseOnlineDocCreate(response,
                [&](quint64, quint64, const QString &fileKey, const QString &filePath, int, int,
                    const QString &) {
                    key = fileKey;
                    path = filePath;
                });
            // Stands outside the parser's callback, so the wait ends when the answer arrives,
            // whether or not the parser found a document in it.
            answer.quit();
        },
        QLatin1String(CloudApi::OnlineDocCreate), {}, {});
    answer.exec();
    askOnlineDocPermission(&answer, key, [&](const QJsonObject &info, int) {
        document = info;
        answer.quit();
    });
    answer.exec();

    view.resize(DocumentEditorWidget::ToolSize);
    view.show();
    const QUrl page = onlineDocAddress(path);
    view.load(page, onlineDocToken(document, 1, page));
    waitForPage(&view);
}

// Expects that no editor of an earlier round is left, as findChild() could return that one and the
// wait would be for a page that is ready already.
DocumentEditorWidget *openInClass(SharingWidgetMgr *manager)
{
    manager->openEmptyDocumentEditor();
    auto *window = manager->findChild<DocumentEditorWidget *>();
    if (!window)
        window = qobject_cast<DocumentEditorWidget *>(manager->getSharingWidget(QString()));
    waitForPage(window->findChild<DocumentWebview *>());
    return window;
}

} // namespace

int main(int argc, char *argv[])
{
    const QTemporaryDir disk;
    // Client data goes to a temporary folder instead of the user's own. It is set before the
    // application exists, so that nothing has looked up the old place yet.
    qputenv("XDG_DATA_HOME", disk.path().toLocal8Bit());
    Client::prepareApplication();
    const QApplication application(argc, argv);
    hideLog();

    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    useCloud(cloud.address());
    LocalSecrets::giveToClient();
    // The process id keeps two runs at the same time out of each other's room.
    const QString room = QStringLiteral("bench documents %1").arg(QCoreApplication::applicationPid());
    Classroom classroom(QSize(1280, 900), memberOf(room, true));
    DocumentWebview first;
    openBare(first); // starts the browser

    std::vector<double> bare, inClass;
    for (int round = 0; round < Rounds; ++round) {
        DocumentWebview view;
        bare.push_back(milliseconds([&] { openBare(view); }));
        // The bare view lives until the round ends, so taking it down falls into neither of the
        // two times. Hidden, it isn't on the screen while the class is timed.
        view.hide();
        DocumentEditorWidget *window = nullptr;
        inClass.push_back(milliseconds([&] { window = openInClass(classroom.manager); }));
        window->onCloseTriggered();
        // main() runs no event loop of its own that would delete what was given to deleteLater().
        // This does it now, before openInClass() searches for an editor again.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    return compare("a new document can be written in", median(inClass), median(bare)) ? 0 : 1;
}
