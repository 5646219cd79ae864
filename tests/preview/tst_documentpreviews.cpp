/*
 * Opens sample documents and slide decks in the client's preview window, works them with simulated
 * keys, clicks and swipes, and checks what the forms and the pages inside them report. Each deck
 * is wrapped in a Deck, which finds the form in the window and deletes the window at its end. The
 * test functions share one PreviewClient, so answers set in its cloud, like settings of the
 * process, can reach beyond the function that sets them. Loading goes on in the event loop;
 * therefore most states are awaited with the QTRY macros and compared directly only where they
 * must hold at once.
 */
#include "pdf/documents.h"
#include "previewclient.h"

#include <common/playerkind.h>
#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <documentEditor/documenteditorform.h>
#include <pdf/pdfform.h>
#include <pdf/pdfsidepanel.h>
#include <ppt/deckaddress.h>
#include <ppt/pptform.h>
#include <ppt/pptwebview/pptwebview.h>
#include <support/widgetaudit.h>

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoWidgets/documentwebview.h>
#include <shell/client.h>

#include <QApplication>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QSignalSpy>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <QTest>
#include <QToolButton>

#include <algorithm>

namespace {

constexpr quint64 User = PreviewClient::User;

// The preview window of a deck, and what its user sees and does.
class Deck final
{
public:
    // Takes over the window, which the destructor deletes. In the initialisers "window" is the
    // parameter, not the member. A window without a PPTForm leaves form null, which deckIsPaged()
    // checks before it goes on.
    explicit Deck(CoursewarePreviewWidget *window)
        : window(window)
        , form(window->findChild<PPTForm *>())
    { }
    // A test may delete the window earlier to see what its closing does. The QPointer is null from
    // then on, and this delete does nothing.
    ~Deck() { delete window; }

    // Both are needed: what the form has noted about the deck, and that the web page itself has
    // finished loading.
    bool isReady() const { return form->isPptReady() && form->webview()->page()->isLoadFinished(); }
    QString counter() const { return text("label_page") + '/' + text("label_total"); }
    // The name must be that of a QPushButton below the form, since the result of the search is
    // used unchecked.
    void click(const char *button) const
    {
        QTest::mouseClick(form->findChild<QPushButton *>(button), Qt::LeftButton);
    }
    // Goes to whatever has the keyboard at that moment, so it also tests that the focus is where a
    // user would expect it.
    void press(Qt::Key key) const { QTest::keyClick(QApplication::focusWidget(), key); }
    // Emits the signal of the gesture recognizer itself, without touch events. A negative distance
    // leads forward in the deck.
    void swipe(int distance) const
    {
        emit KvoGesture::instance()->swipeStart(form->webview(), Qt::Horizontal, distance, distance);
    }
    // Slide and step, both from 0.
    QVariantList position() const
    {
        // Asks the player in the page, not the labels of the form. The second slide before its
        // first step is {1, 0}, while counter() says "2/10" there.
        return PreviewClient::valueInPage(form->webview(), "slidePlayer.position()").toList();
    }

    const QPointer<CoursewarePreviewWidget> window;
    // Belongs to the window and goes with it: not to be used once the window is deleted.
    PPTForm *const form;

private:
    // A copy would delete the window at its end while the other Deck still works with its form.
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
    PreviewClient m_client;
};

void TestDocumentPreviews::initTestCase()
{
    // When this fails, Qt Test runs none of the test functions.
    QVERIFY(m_client.start());
}

void TestDocumentPreviews::documentIsRead()
{
    std::unique_ptr<CoursewarePreviewWidget> window(m_client.open("Worksheet.docx"));
    auto *form = window->findChild<PdfForm *>();
    QVERIFY(form);
    // The document comes in through the event loop, which QTRY_VERIFY keeps running until the
    // condition holds or its time is up.
    QTRY_VERIFY(form->isScrollRangeReady());
    QCOMPARE(form->totalPage(), 2);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_PageDown);
    // Counted from 0: this is the second of the two pages.
    QCOMPARE(form->currentPdfStatus().first, 1);
    window->findChild<QWidget *>("btn_download")->setFocus(Qt::MouseFocusReason); // as its click does
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_PageUp);
    QCOMPARE(form->currentPdfStatus().first, 0);
    const auto *scrollBar = form->findChild<QScrollArea *>("scrollArea")->verticalScrollBar();
    // Down scrolls within the page, and PageUp then has to lead back to the very top of the first
    // one.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Down);
    QVERIFY(scrollBar->value() > 0);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_PageUp);
    QCOMPARE(scrollBar->value(), 0);
    QTest::mouseDClick(form->findChild<QSpinBox *>(), Qt::LeftButton);
    QVERIFY(!window->isMaximized()); // as by one beside the page number
    PreviewClient::takePicture("Word file");
    QCOMPARE(WidgetAudit::faults(window.get()), QStringList());

    // The cloud has made an online document of it, while he looks at the list of its pages.
    const auto *pages = form->findChild<PdfSidePanel *>();
    QTest::mouseClick(form->findChild<QToolButton *>("btn_thumbnail"), Qt::LeftButton);
    QVERIFY(pages->isVisible());
    // The key is part of an address, so the space in the name is written as %20.
    form->setEdocFileUrl(
        m_client.cloud.address() + "/client/document/?key=Field%20trip.edoc", "Field trip.edoc");
    // Checked before the event loop runs again. If the form still counted as loaded here, the next
    // line would be content with the pages of the former document.
    QVERIFY(!form->isLoaded());
    QTRY_VERIFY(form->isLoaded() && form->totalPage() > 0);
    QVERIFY(form->url().isEmpty());
    // The list of pages was open when the document changed; it has to leave the area of the form.
    QTRY_VERIFY(!form->rect().intersects(pages->geometry()));
    PreviewClient::takePicture("Word file online");

    // What can't be read can't be printed, until it can.
    QVERIFY(window->findChild<QWidget *>("btn_print")->isVisible());
    window.reset();
    CloudAnswer answer;
    answer.body = TestDocument{QVector<QSize>(3, {600, 800})}.toPdf();
    // Used up in turn: the first request fails and brings up the error page, the second, after the
    // click on its button, gets the three pages.
    m_client.cloud->setAnswers("a.pdf", {CloudAnswer::notFound(), answer});
    window.reset(m_client.open("a.pdf", R"({"kvoFileType":"kvo-pdf","output":{"NOOP":{"path":"a.pdf"}}})"));
    const auto *print = window->findChild<QWidget *>("btn_print");
    auto *error = window->findChild<QWidget *>("page_error");
    QTRY_VERIFY(error->isVisible());
    QVERIFY(!print->isVisible());
    PreviewClient::takePicture("missing document");
    QTest::mouseClick(error->findChild<QPushButton *>(), Qt::LeftButton);
    QTRY_VERIFY(print->isVisible());
    QCOMPARE(window->findChild<PdfForm *>()->totalPage(), 3);
}

void TestDocumentPreviews::documentOfThisComputer()
{
    QTemporaryFile file;
    QVERIFY(file.open());
    file.write(TestDocument{QVector<QSize>(3, {600, 800})}.toPdf());
    // The client reads the file by its name, so the bytes must have left the buffer of this
    // object. The file is removed when the object goes, hence it stays in scope until the pages
    // have been counted.
    file.flush();
    const QJsonObject request{{"fileName", "My own.pdf"}, {"filePath", file.fileName()}, {"fileId", 5}};
    for (int time = 0; time < 2; ++time) // the second only raises it
        m_client.manager->openLocalPdfFile(QJsonDocument(request).toJson(), &m_client.desktop);
    const std::unique_ptr<CoursewarePreviewWidget> window(PreviewClient::openWindow());
    // The title is the name given in the request, not that of the temporary file.
    QCOMPARE(window->windowTitle(), QString("My own.pdf"));
    QTRY_COMPARE(window->findChild<PdfForm *>()->totalPage(), 3);
}

void TestDocumentPreviews::onlineDocumentIsWritten()
{
    const QTemporaryDir disk;
    // QStandardPaths takes the folder for application data from this variable, so it is set before
    // the window opens.
    qputenv("XDG_DATA_HOME", disk.path().toLocal8Bit());
    std::unique_ptr<CoursewarePreviewWidget> window(m_client.open("Field trip.edoc"));
    const auto *form = window->findChild<DocumentEditorForm *>();
    const auto *view = form->findChild<DocumentWebview *>();
    // Gives a string whatever the script yields, which is why isReadOnly() below turns its truth
    // value into "true" or "false" within the page.
    const auto inPage
        = [view](const QString &script) { return PreviewClient::valueInPage(view, script).toString(); };
    QTRY_VERIFY(form->isHtmlReady() && form->totalPage() == 1);
    QCOMPARE(window->windowTitle(), "Field trip.edoc");
    QCOMPARE(inPage("document.querySelector('#user').textContent"), "Clara Weiss");
    // The keys go to the widget from renderPage(), not to the view around it.
    QTest::keyClicks(view->renderPage(), "New ");
    QTRY_VERIFY(inPage("document.querySelector('#text').value").startsWith("New Field trip"));
    PreviewClient::takePicture("online document");
    QCOMPARE(WidgetAudit::faults(window.get()), QStringList());

    // The class has it open, too, and lets him only watch.
    const auto isReadOnly
        = [&] { return inPage("String(document.querySelector('#text').readOnly)") == "true"; };
    {
        // A second view of the same document. Loading it takes nothing from the first one;
        // setAuthority("0") does. The end of the block destroys it, and the first view has to
        // become writable again by that alone.
        DocumentWebview inClass;
        inClass.setIsRoom(true);
        inClass.load(QUrl(m_client.cloud.address() + "/client/document/?key=Field%20trip.edoc"), QString());
        QVERIFY(!isReadOnly());
        inClass.setAuthority("0");
        QTRY_VERIFY(isReadOnly());
    }
    QTRY_VERIFY(!isReadOnly());

    // The tilde is typed last, so a request that contains it carries the whole text up to the last
    // key.
    QTest::keyClicks(view->renderPage(), "last words~");
    // Closed rather than deleted, directly after the last key: what has been typed but not yet
    // sent must still go out. The unique_ptr lets go of the window, or it would delete it at the
    // end of the function.
    window.release()->close();
    const auto isSent = [this] {
        const auto requests = m_client.cloud->requests("client/document/service");
        // The text may be spread over several requests, so all of them are searched.
        return std::any_of(requests.begin(), requests.end(),
            [](const CloudRequest &request) { return request.body.contains('~'); });
    };
    QTRY_VERIFY(isSent());
}

void TestDocumentPreviews::deckIsPaged_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<QString>("counter"); // on the second slide
    QTest::addColumn<int>("back"); // where the Left key leads from the second step of the second slide

    // With 0, Left goes from {1, 1} to {0, 0}, the slide before; with 1 it takes back one step, to
    // {1, 0}.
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

    Deck deck(m_client.open(file));
    QVERIFY(deck.form);
    QTRY_VERIFY(deck.isReady());
    QTRY_VERIFY(deck.form->controlBar()->isVisible());
    QTRY_VERIFY(deck.form->findChild<QPushButton *>("btn_next")->isEnabled());

    // Sent to the native window, from where Qt passes it on to the widget with the focus. The form
    // must have taken the focus by itself.
    QTest::keyClick(deck.window->windowHandle(), Qt::Key_PageDown); // without a click into it before
    QTRY_COMPARE(deck.counter(), counter);
    QTest::keyClick(deck.window->windowHandle(), Qt::Key_PageUp);
    QTRY_COMPARE(deck.counter(), QString("1/10"));
    deck.click("btn_next");
    QTRY_COMPARE(deck.counter(), counter);
    QCOMPARE(deck.position(), (QVariantList{1, 0}));
    deck.press(Qt::Key_Right);
    QTRY_COMPARE(deck.position(), (QVariantList{1, 1}));
    deck.press(Qt::Key_Left);
    QTRY_COMPARE(deck.position(), (QVariantList{back, 0}));
    deck.swipe(-40);
    // With back 0 the swipe starts on the first slide and ends at {1, 0}. With back 1 it starts at
    // {1, 0} and brings in the remaining steps of that slide, up to {1, 3}, instead of changing
    // the slide.
    QTRY_COMPARE(deck.position(), (QVariantList{1, back * 3})); // first all that hasn't come in yet
    deck.press(Qt::Key_PageUp);
    QTRY_COMPARE(deck.position(), (QVariantList{0, 0}));
    QTRY_VERIFY(!deck.form->findChild<QWidget *>("btn_play")->property("running").toBool()); // else it pauses
    deck.click("btn_play");
    // It doesn't matter how far the show has got, as long as it has left the start.
    QTRY_VERIFY(deck.position() != (QVariantList{0, 0}));

    if (file != "Volcanoes 2003.ppt") {
        deck.click("pushButtonPreview");
        deck.click("pushButtonNote");
    }
    // Named after the row, so the four decks don't overwrite each other's picture.
    PreviewClient::takePicture(QTest::currentDataTag());
    QCOMPARE(WidgetAudit::faults(deck.window), QStringList());
}

void TestDocumentPreviews::deckBecomesOnlineDocument()
{
    Deck deck(m_client.open("Volcanoes 2003.ppt"));
    QTRY_VERIFY(deck.isReady());
    deck.click("btn_next");
    QTRY_COMPARE(deck.counter(), QString("2/10"));

    deck.form->setPptType(EpptDeck);
    deck.form->setFileData(
        m_client.cloud.address() + "/client/eppt/?deck=Volcanoes.pptx/edit", 0, "volcanoes");
    // Read before the event loop runs: the new deck hasn't told its number of slides yet, so the
    // total is 0.
    QCOMPARE(deck.counter(), QString("1/0"));
    QTRY_COMPARE(deck.counter(), QString("2/10")); // the user stays where he was
    // Works only if the keyboard has stayed with the form through the change.
    deck.press(Qt::Key_PageUp);
    QTRY_COMPARE(deck.counter(), QString("1/10"));
    deck.click("btn_next");
    QTRY_COMPARE(deck.counter(), QString("2/10"));

    // Both spies must exist before the window is deleted, as the signals come during the deletion.
    // For the same reason nothing has to be awaited after it.
    QSignalSpy events(KvoTrack::instance(), &KvoTrack::tracked);
    QSignalSpy listedAnew(ImSignalObject::instance(), &ImSignalObject::signalRefreshCloudDisk);
    delete deck.window;
    // Other events may be tracked as well. The first argument is the name of the event, the last
    // one a map of its details.
    const auto closed = std::find_if(events.cbegin(), events.cend(),
        [](const QVariantList &event) { return event.first() == QStringLiteral("PptOperation"); });
    QVERIFY(closed != events.cend());
    QCOMPARE(closed->last().toMap().value("operation"), QVariant(3));
    // The kind that setPptType() has set, not the one the deck was opened with.
    QCOMPARE(closed->last().toMap().value("player"), QVariant(int(EpptDeck)));
    QCOMPARE(listedAnew.count(), 1);
}

void TestDocumentPreviews::deckCannotBeShown()
{
    // The user may not open it.
    m_client.cloud->setAnswers(CloudApi::OnlineDocPermission, {CloudAnswer::failure(5)});
    Deck refused(m_client.open("Volcanoes.eppt"));
    // Empty while the label is hidden, so that a text left over in it doesn't count as an error on
    // show.
    const auto shownError = [](const Deck &deck) {
        const auto *label = deck.window->findChild<QLabel *>("errorCode");
        return label->isVisible() ? label->text() : QString();
    };
    QTRY_COMPARE(shownError(refused), QString("403"));
    PreviewClient::takePicture("refused deck");
    delete refused.window;

    // One that never gets ready, until it does.
    KvoSettings::instance()->setSetting("Slides/LoadTimeoutMs", 400, false);
    // This page loads its script but doesn't report that the slides are ready, so the limit of 400
    // ms runs out and the window shows 100.
    CloudAnswer silent;
    silent.contentType = "text/html";
    silent.body = "<script src='/client/webchannel/qwebchannel.js'></script>";
    m_client.cloud->setAnswers("client/ippt/1.0/", {silent});
    Deck hanging(m_client.open("Volcanoes.pptx"));
    QTRY_COMPARE(shownError(hanging), QString("100"));
    // Called by hand in place of the page's late report. The form has to come back and the error
    // has to go, although the time was up.
    hanging.form->webview()->edpSlideFinish();
    QVERIFY(hanging.form->isVisible() && shownError(hanging).isEmpty());
    // The settings belong to the process, so later decks would otherwise get only 400 ms, too.
    KvoSettings::instance()->setSetting("Slides/LoadTimeoutMs", 15000, false);

    // The window closes before the cloud has answered.
    CloudAnswer late = CloudAnswer::failure(5);
    late.delayMs = 200;
    m_client.cloud->setAnswers(CloudApi::OnlineDocPermission, {late});
    delete hanging.window;
    // Deleted at once, while the answer takes 200 ms. The wait of 400 ms lets it arrive; the test
    // passes if it then touches nothing that has gone.
    delete m_client.open("Volcanoes.eppt");
    QTest::qWait(400);
}

void TestDocumentPreviews::whoEdits_data()
{
    QTest::addColumn<int>("source");
    QTest::addColumn<int>("reference");
    QTest::addColumn<quint64>("owner");
    QTest::addColumn<int>("isNew");
    QTest::addColumn<bool>("edits");

    // User is 7 and 9 is somebody else. For source 6 the kind of the original decides: 6 with 1 is
    // judged like 1, and 6 with 8 like 8. Ownership alone isn't enough, as the last row shows, and
    // a new deck is open to a user who doesn't own it.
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
    // The pointer is null until then, and the next line writes through it.
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceSourceKind = reference;
    QTEST(mayEditDeck(key, User), "edits");
}

int main(int argc, char **argv)
{
    // Has to come before the QApplication, an order for which QTEST_MAIN has no place. The result
    // of qExec() is 0 when no test has failed.
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestDocumentPreviews test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_documentpreviews.moc"
