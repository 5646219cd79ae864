#include "pdf/documents.h"

#include <common/playerkind.h>
#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <documentEditor/documenteditorform.h>
#include <pdf/pdfform.h>
#include <ppt/deckaddress.h>
#include <ppt/pptform.h>
#include <ppt/pptwebview/pptwebview.h>
#include <quarnelplugin.h>
#include <support/testcloud.h>
#include <support/widgetaudit.h>

#include <cloud/coursewarefolder.h>
#include <cloud/localsecrets.h>
#include <ExtensionHost/extension.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoWidgets/documentwebview.h>
#include <shell/client.h>
#include <shell/shellstyle.h>

#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <QTest>

namespace {

constexpr quint64 User = 7;
constexpr int Patience = 30000; // ms; on a loaded machine a browser starts slowly

// Of the screen, into the folder that QUARNEL_PICTURES names, if it does.
void takePicture(const QString &name)
{
    const QString folder = qEnvironmentVariable("QUARNEL_PICTURES");
    if (folder.isEmpty())
        return;
    QTest::qWait(600); // pages paint themselves in their own time
    QGuiApplication::primaryScreen()->grabWindow(0).save(folder + "/preview " + name + ".png");
}

CoursewarePreviewWidget *openWindow() // that has opened last
{
    const auto active = [] { return qobject_cast<CoursewarePreviewWidget *>(QApplication::activeWindow()); };
    [&] { QTRY_VERIFY(active()); }();
    return active();
}

// The preview window of a deck, and what its user sees and does.
class Deck final
{
public:
    explicit Deck(CoursewarePreviewWidget *window)
        : window(window)
        , form(window->findChild<PPTForm *>())
    { }
    ~Deck() { delete window; }

    bool isReady() const { return form->isPptReady() && form->webview()->page()->isLoadFinished(); }
    QString counter() const { return text("label_page") + '/' + text("label_total"); }
    void click(const char *button) const
    {
        QTest::mouseClick(form->findChild<QPushButton *>(button), Qt::LeftButton);
    }
    void press(Qt::Key key) const { QTest::keyClick(QApplication::focusWidget(), key); }
    void swipe(int distance) const
    {
        emit KvoGesture::instance()->swipeStart(form->webview(), Qt::Horizontal, distance, distance);
    }
    // Slide and step, both from 0.
    QVariantList position() const
    {
        QVariant answer;
        form->webview()->page()->runJavaScript(
            QStringLiteral("slidePlayer.position()"), [&](const QVariant &value) { answer = value; });
        [&] { QTRY_VERIFY(answer.isValid()); }();
        return answer.toList();
    }

    const QPointer<CoursewarePreviewWidget> window;
    PPTForm *const form;

private:
    Q_DISABLE_COPY(Deck)

    QString text(const char *label) const { return form->findChild<QLabel *>(label)->text(); }
};

} // namespace

// Documents and slide decks outside a class, in the window that the client opens for them.
class TestDocumentPreviews : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void documentIsRead();
    void documentOfThisComputer();
    void onlineDocumentIsWritten();
    void deckIsPaged_data();
    void deckIsPaged();
    void deckBecomesOnlineDocument();
    void deckCannotBeShown();
    void whoEdits_data();
    void whoEdits();

private:
    CoursewarePreviewWidget *open(const QString &file);

    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QuarnelPlugin m_plugin;
    QWidget m_desktop;
    ICoursewareMgr *m_manager = nullptr;
};

void TestDocumentPreviews::initTestCase()
{
    installHostTexts();
    LocalSecrets::giveToClient();
    ShellStyle::apply(*qApp);
    m_cloud->setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", {}});
    QVERIFY(m_plugin.load());
    m_desktop.resize(1200, 800);
    m_manager = Extension::instance()->getObject<ICoursewareMgr>();
    m_manager->setParentWidget(&m_desktop);
}

CoursewarePreviewWidget *TestDocumentPreviews::open(const QString &file)
{
    for (const QJsonValue &entry : m_folder.listing(User)) {
        if (entry["fileName"] == file)
            m_manager->previewFile(entry["userFileId"].toVariant().toULongLong(), User, file, false, 0, 1,
                FileKey::OwnDisk, &m_desktop, 0, 0, entry["fileId"].toVariant().toULongLong(), 0, {}, {}, {},
                0, 0, 0, 0, 0, 0, {}, 0, 0, 0);
    }
    return openWindow();
}

void TestDocumentPreviews::documentIsRead()
{
    std::unique_ptr<CoursewarePreviewWidget> window(open("Worksheet.docx"));
    auto *form = window->findChild<PdfForm *>();
    QVERIFY(form);
    QTRY_COMPARE(form->totalPage(), 2);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_PageDown);
    QCOMPARE(form->currentPdfStatus().first, 1);
    takePicture("Word file");
    QCOMPARE(WidgetAudit::faults(window.get()), QStringList());

    // The cloud has made an online document of it.
    form->setEdocFileUrl(m_cloud.address() + "/client/document/?key=Field%20trip.edoc", "Field trip.edoc");
    QVERIFY(!form->isLoaded());
    QTRY_VERIFY_WITH_TIMEOUT(form->isLoaded() && form->totalPage() > 0, Patience);
    QVERIFY(form->url().isEmpty());
    takePicture("Word file online");

    // What can't be read can't be printed, until it can.
    QVERIFY(window->findChild<QWidget *>("btn_print")->isVisible());
    window.reset();
    CloudAnswer answer;
    answer.body = TestDocument{QVector<QSize>(3, {600, 800})}.toPdf();
    m_cloud->setAnswers("a.pdf", {CloudAnswer::notFound(), answer});
    m_manager->openHomeworkFile(2, User, "a.pdf", "",
        R"({"kvoFileType":"kvo-pdf","output":{"NOOP":{"path":"a.pdf"}}})", {}, true, &m_desktop, false, {});
    window.reset(openWindow());
    const auto *print = window->findChild<QWidget *>("btn_print");
    auto *error = window->findChild<QWidget *>("page_error");
    QTRY_VERIFY(error->isVisible());
    QVERIFY(!print->isVisible());
    takePicture("missing document");
    QTest::mouseClick(error->findChild<QPushButton *>(), Qt::LeftButton);
    QTRY_VERIFY(print->isVisible());
    QCOMPARE(window->findChild<PdfForm *>()->totalPage(), 3);
}

void TestDocumentPreviews::documentOfThisComputer()
{
    QTemporaryFile file;
    QVERIFY(file.open());
    file.write(TestDocument{QVector<QSize>(3, {600, 800})}.toPdf());
    file.flush();
    const QJsonObject request{{"fileName", "My own.pdf"}, {"filePath", file.fileName()}, {"fileId", 5}};
    for (int time = 0; time < 2; ++time) // the second only raises it
        m_manager->openLocalPdfFile(QJsonDocument(request).toJson(), &m_desktop);
    const std::unique_ptr<CoursewarePreviewWidget> window(openWindow());
    QCOMPARE(window->windowTitle(), QString("My own.pdf"));
    QTRY_COMPARE(window->findChild<PdfForm *>()->totalPage(), 3);
}

void TestDocumentPreviews::onlineDocumentIsWritten()
{
    const QTemporaryDir disk;
    qputenv("XDG_DATA_HOME", disk.path().toLocal8Bit());
    const std::unique_ptr<CoursewarePreviewWidget> window(open("Field trip.edoc"));
    const auto *form = window->findChild<DocumentEditorForm *>();
    const auto *view = form->findChild<DocumentWebview *>();
    const auto inPage = [view](const QString &script) {
        QVariant answer;
        view->page()->runJavaScript(script, [&](const QVariant &value) { answer = value; });
        [&] { QTRY_VERIFY(answer.isValid()); }();
        return answer.toString();
    };
    QTRY_VERIFY_WITH_TIMEOUT(form->isHtmlReady() && form->totalPage() == 1, Patience);
    QCOMPARE(window->windowTitle(), "Field trip.edoc");
    QCOMPARE(inPage("document.querySelector('#user').textContent"), "Clara Weiss");
    QTest::keyClicks(view->renderPage(), "New ");
    QTRY_VERIFY(inPage("document.querySelector('#text').value").startsWith("New Field trip"));
    takePicture("online document");
    QCOMPARE(WidgetAudit::faults(window.get()), QStringList());
}

void TestDocumentPreviews::deckIsPaged_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<QString>("counter"); // on the second slide
    QTest::addColumn<int>("back"); // where the Left key leads from the second step of the second slide

    QTest::newRow("first player") << "Volcanoes 2003.ppt"
                                  << "2/10" << 0;
    QTest::newRow("version 10") << "Volcanoes 2010.pptx"
                                << "2/10" << 0;
    QTest::newRow("iPPT") << "Volcanoes.pptx"
                          << "2/10" << 1;
    QTest::newRow("ePPT") << "Volcanoes.eppt"
                          << "2/10" << 1;
}

void TestDocumentPreviews::deckIsPaged()
{
    QFETCH(QString, file);
    QFETCH(QString, counter);
    QFETCH(int, back);

    Deck deck(open(file));
    QVERIFY(deck.form);
    QTRY_VERIFY_WITH_TIMEOUT(deck.isReady(), Patience);
    QTRY_VERIFY(deck.form->controlBar()->isVisible());
    QTRY_VERIFY(deck.form->findChild<QPushButton *>("btn_next")->isEnabled());

    deck.click("btn_next");
    QTRY_COMPARE(deck.counter(), counter);
    QCOMPARE(deck.position(), (QVariantList{1, 0}));
    deck.press(Qt::Key_Right);
    QTRY_COMPARE(deck.position(), (QVariantList{1, 1}));
    deck.press(Qt::Key_Left);
    QTRY_COMPARE(deck.position(), (QVariantList{back, 0}));
    deck.swipe(-40);
    QTRY_COMPARE(deck.position(), (QVariantList{back + 1, 0}));
    deck.press(Qt::Key_PageUp);
    QTRY_COMPARE(deck.position(), (QVariantList{back, 0}));
    QTRY_VERIFY(!deck.form->findChild<QWidget *>("btn_play")->property("running").toBool()); // else it pauses
    deck.click("btn_play");
    QTRY_VERIFY(deck.position() != (QVariantList{back, 0}));

    if (file != "Volcanoes 2003.ppt") {
        deck.click("pushButtonPreview");
        deck.click("pushButtonNote");
    }
    takePicture(QTest::currentDataTag());
    QCOMPARE(WidgetAudit::faults(deck.window), QStringList());
}

void TestDocumentPreviews::deckBecomesOnlineDocument()
{
    Deck deck(open("Volcanoes 2003.ppt"));
    QTRY_VERIFY_WITH_TIMEOUT(deck.isReady(), Patience);
    deck.click("btn_next");
    QTRY_COMPARE(deck.counter(), QString("2/10"));

    deck.form->setPptType(EpptDeck);
    deck.form->setFileData(m_cloud.address() + "/client/eppt/?deck=Volcanoes.pptx/edit", 0, "volcanoes");
    QCOMPARE(deck.counter(), QString("1/0"));
    QTRY_COMPARE_WITH_TIMEOUT(deck.counter(), QString("2/10"), Patience); // the user stays where he was
    deck.click("btn_next");
    QTRY_COMPARE(deck.counter(), QString("3/10"));
    deck.press(Qt::Key_PageUp);
    QTRY_COMPARE(deck.counter(), QString("2/10"));
}

void TestDocumentPreviews::deckCannotBeShown()
{
    // The user may not open it.
    m_cloud->setAnswers(CloudApi::OnlineDocPermission, {CloudAnswer::failure(5)});
    Deck refused(open("Volcanoes.eppt"));
    const auto shownError = [](const Deck &deck) {
        const auto *label = deck.window->findChild<QLabel *>("errorCode");
        return label->isVisible() ? label->text() : QString();
    };
    QTRY_COMPARE_WITH_TIMEOUT(shownError(refused), QString("403"), Patience);
    takePicture("refused deck");
    delete refused.window;

    // One that never gets ready, until it does.
    KvoSettings::instance()->setSetting("Slides/LoadTimeoutMs", 400, false);
    CloudAnswer silent;
    silent.contentType = "text/html";
    silent.body = "<script src='/client/player/qwebchannel.js'></script>";
    m_cloud->setAnswers("client/ippt/1.0/", {silent});
    Deck hanging(open("Volcanoes.pptx"));
    QTRY_COMPARE_WITH_TIMEOUT(shownError(hanging), QString("100"), Patience);
    hanging.form->webview()->edpSlideFinish();
    QVERIFY(hanging.form->isVisible() && shownError(hanging).isEmpty());
    KvoSettings::instance()->setSetting("Slides/LoadTimeoutMs", 15000, false);

    // The window closes before the cloud has answered.
    CloudAnswer late = CloudAnswer::failure(5);
    late.delayMs = 200;
    m_cloud->setAnswers(CloudApi::OnlineDocPermission, {late});
    delete hanging.window;
    delete open("Volcanoes.eppt");
    QTest::qWait(400);
}

void TestDocumentPreviews::whoEdits_data()
{
    QTest::addColumn<int>("source");
    QTest::addColumn<int>("reference");
    QTest::addColumn<quint64>("owner");
    QTest::addColumn<int>("isNew");
    QTest::addColumn<bool>("edits");

    QTest::newRow("own") << 1 << 0 << User << 0 << true;
    QTest::newRow("reference to an own one") << 6 << 1 << User << 0 << true;
    QTest::newRow("new") << 0 << 0 << quint64(9) << 1 << true;
    QTest::newRow("own of the school") << 8 << 0 << User << 0 << true;
    QTest::newRow("of the school") << 8 << 0 << quint64(9) << 0 << false;
    QTest::newRow("reference to one of the school") << 6 << 8 << quint64(9) << 0 << false;
    QTest::newRow("shared") << 6 << 6 << User << 0 << false;
    QTest::newRow("of a class") << 0 << 0 << User << 0 << false;
}

void TestDocumentPreviews::whoEdits()
{
    QFETCH(int, source);
    QFETCH(int, reference);
    QFETCH(quint64, owner);
    QFETCH(int, isNew);

    FileKey key;
    key.sourceKind = source;
    key.fileOwnerUid = owner;
    key.createEppt = isNew;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceType = reference;
    QTEST(mayEditDeck(key, User), "edits");
}

int main(int argc, char **argv)
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestDocumentPreviews test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_documentpreviews.moc"
