/*
 * Brings a web view into trouble and checks that the program goes on: failed loads, boxes and log
 * output without end, windows deleted in the middle of a call, killed, stopped or hanging page
 * processes, and addresses that must not start a program or read a file. Most tests load a page
 * that causes the trouble and then ask the same view, or another one, for something ordinary.
 * Timers act while a box or a call runs its own event loop, since the test function itself is
 * blocked then. The tests on processes read /proc and so need Linux.
 */
#include "browsertest.h"

#include <KvoBasicWidgets/kvomessagebox.h>

#include <QDesktopServices>
#include <QDir>
#include <QPushButton>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTimer>

#include <signal.h>
#include <unistd.h>

// Calls of a page that last, and end its window.
class Bridge : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

    std::function<void()> action;

public slots:
    // After run() no member may be touched: the action can delete the view and this object with
    // it. The answer is built from a literal for that reason.
    QString act()
    {
        const auto run = action; // the bridge goes with its view
        run();
        return "done";
    }
};

class ProgramStarts : public QObject
{
    Q_OBJECT

public:
    int count = 0;

public slots:
    // Invoked by name through QDesktopServices, so it has to be a slot that takes a single QUrl.
    void start(const QUrl &) { ++count; }
};

class TestTroubles : public QObject
{
    Q_OBJECT

private slots:
    // Has to stay the first: Qt Test runs the slots in this order, and after another test the
    // browser's library would be loaded already.
    void startsNoBrowserWithoutAPage();
    void tellsHowADocumentFailed_data();
    void tellsHowADocumentFailed();
    void refusesWhatIsNoAddress();
    void tellsOfFailedResources();
    void servesScriptsWhileAPageStillLoads();
    void showsAnErrorPageAndLoadsAgain();
    void survivesAWindowThatClosesInACall_data();
    void survivesAWindowThatClosesInACall();
    void survivesAWindowThatGoesWithTheKeys();
    void otherPagesGoOnWhileABoxIsOpen();
    void endsBoxesWithoutEnd();
    void opensNoBoxesWithoutAWindow();
    void endsTalkWithoutEnd();
    void startsNoProgram();
    void logsNoTokens();
    void readsNoOtherFile();
    void comesBackAfterACrash();
    void leavesAPageThatHangs();
    void leavesAPageThatKeepsMoving();

private:
    TestPages m_pages;
};

static int parentOf(int process)
{
    QFile status(QString("/proc/%1/stat").arg(process));
    if (!status.open(QIODevice::ReadOnly))
        return 0;
    const QByteArray text = status.readAll();
    // The name in parentheses may contain spaces and parentheses itself, so counting starts behind
    // the last one. From "42 (a b) S 7 42" remains "S 7 42", and field 1 is the parent, 7. A
    // process that has gone gives 0.
    return text.mid(text.lastIndexOf(')') + 2).split(' ').value(1).toInt();
}

// The processes that draw this program's pages.
static QVector<int> pageProcesses()
{
    QVector<int> found;
    for (const QString &name : QDir("/proc").entryList({"[0-9]*"}, QDir::Dirs)) {
        QFile commandLine("/proc/" + name + "/cmdline");
        if (!commandLine.open(QIODevice::ReadOnly) || !commandLine.readAll().contains("--type=renderer"))
            continue;
        int process = name.toInt();
        // A page process needn't be a direct child, so this climbs from parent to parent until it
        // meets this program, or ends at 1 or 0 for processes of others.
        while (process > 1 && process != getpid())
            process = parentOf(process);
        if (process == getpid())
            found.append(name.toInt());
    }
    return found;
}

// Presses the default button of each box that opens.
class BoxPresser final : public QTimer
{
public:
    BoxPresser()
    {
        callOnTimeout([this] {
            // The cast gives null for other modal windows, which are left alone.
            auto *box = qobject_cast<KvoMessageBox *>(QApplication::activeModalWidget());
            if (box) {
                ++pressed;
                box->button(QMessageBox::Ok)->click();
            }
        });
        start(10);
    }

    int pressed = 0;
};

void TestTroubles::startsNoBrowserWithoutAPage()
{
    KvoWebView view;
    Bridge bridge(&view, &view);
    view.registerObject(&bridge, "client");
    view.page()->setJavaScriptOutputEnabled(true);
    view.page()->runJavaScript("1");
    view.resize(300, 200);
    view.show();
    QVERIFY(QTest::qWaitForWindowExposed(&view));
    // Lists the files mapped into this process. A view with a bridge, a waiting script and a shown
    // window must not have pulled in the browser yet.
    QFile libraries("/proc/self/maps");
    QVERIFY(libraries.open(QIODevice::ReadOnly));
    QVERIFY(!libraries.readAll().contains("WebEngine"));
}

void TestTroubles::tellsHowADocumentFailed_data()
{
    QTest::addColumn<int>("status"); // of the answer
    QTest::addColumn<int>("cutAfter");
    QTest::addColumn<int>("told");
    QTest::newRow("missing") << 404 << -1 << 404;
    QTest::newRow("broken server") << 503 << -1 << 503;
    // The load fails although the status is fine: the answer breaks off, and 200 is told all the
    // same.
    QTest::newRow("half") << 200 << 20 << 200;
    // Status 0 stands for no server at all: the test then takes an address on port 1 instead of
    // the page.
    QTest::newRow("no answer") << 0 << 0 << 0;
}

void TestTroubles::tellsHowADocumentFailed()
{
    QFETCH(int, status);
    QFETCH(int, cutAfter);
    QFETCH(int, told);

    CloudAnswer answer;
    answer.status = status;
    answer.contentType = "text/html";
    answer.body = "<p>Something</p>" + QByteArray(5000, ' ');
    answer.cutAfter = cutAfter;
    m_pages->setAnswers("failing", {answer});
    const QUrl url = status ? m_pages.url("failing") : QUrl("http://127.0.0.1:1/");

    KvoWebView view;
    QSignalSpy documents(view.page(), &QCefWebPage::loadHtmlResourceComplete);
    QVERIFY(!show(view, url));
    // One notice for the document, not one for each stage of the failure; it carries the address
    // first and the status third.
    QTRY_COMPARE(documents.size(), 1);
    QCOMPARE(documents.first().at(0).toString(), view.url().toString());
    QCOMPARE(documents.first().at(2).toInt(), told);
}

void TestTroubles::refusesWhatIsNoAddress()
{
    m_pages.add("page", "<p>a</p>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("page")));
    // An invalid address, one without a host, and a script that would empty the page if it ran.
    // None may count as loaded, and the view has to load a proper page afterwards.
    for (const char *address : {"nonsense", "http://", "javascript:document.body.remove()"})
        QVERIFY2(!show(view, QUrl(address)), address);
    QVERIFY(show(view, m_pages.url("page")));
}

void TestTroubles::tellsOfFailedResources()
{
    m_pages.add("resources", "<img src=missing.png><script src=broken.js></script><img src='data:,'>");
    m_pages.add("missing.png", "", 404);
    m_pages.add("broken.js", "", 500);
    KvoWebView view;
    QSignalSpy failures(view.page(), &QCefWebPage::loadResourceError);
    QVERIFY(show(view, m_pages.url("resources")));
    QMap<QString, int> told;
    // At least two, since the empty data image may be reported as well. Sorting by path makes the
    // order of the failures irrelevant.
    QTRY_VERIFY(failures.size() >= 2);
    for (const QList<QVariant> &failure : failures)
        told.insert(QUrl(failure.at(1).toString()).path(), failure.at(2).toInt());
    QCOMPARE(told.value("/missing.png"), 404);
    QCOMPARE(told.value("/broken.js"), 500);
}

void TestTroubles::servesScriptsWhileAPageStillLoads()
{
    m_pages.add("slow", "<p id=text>x</p><img src=never.png>");
    CloudAnswer never;
    // Ten minutes, far longer than the test: the image keeps the load from finishing while scripts
    // have to be answered.
    never.delayMs = 600000;
    m_pages->setAnswers("never.png", {never});
    KvoWebView view;
    view.resize(300, 200);
    view.show();
    view.load(m_pages.url("slow"));
    QCOMPARE(valueOf(view, "1 + 1").toInt(), 2);
    QTRY_COMPARE(valueOf(view, "document.body.innerText").toString().trimmed(), QString("x"));
    QVERIFY(!view.isLoadFinish());
}

void TestTroubles::showsAnErrorPageAndLoadsAgain()
{
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = "<p>Back</p>";
    CloudAnswer cut = page;
    cut.status = 500;
    cut.body.clear();
    // Given out in turn: the first request gets the empty 500, the one after the button gets the
    // page.
    m_pages->setAnswers("flaky", {cut, page});

    KvoWebView view;
    view.page()->setUrlVisibleInErrorPage(true);
    QVERIFY(!show(view, m_pages.url("flaky")));
    // Takes the first push button below the view for the one that loads again.
    auto *reload = view.findChild<QPushButton *>();
    QVERIFY(reload && reload->isVisible());
    QTest::mouseClick(reload, Qt::LeftButton);
    QTRY_VERIFY(!reload->isVisible());
    QTRY_COMPARE(valueOf(view, "document.body.innerText").toString().trimmed(), QString("Back"));
}

void TestTroubles::survivesAWindowThatClosesInACall_data()
{
    QTest::addColumn<QByteArray>("page");
    QTest::addColumn<bool>("nested"); // while an event loop runs in the call
    QTest::newRow("call") << QByteArray("client.act()") << false;
    QTest::newRow("call that waits") << QByteArray("client.act()") << true;
    QTest::newRow("box") << QByteArray("alert('a')") << true;
    QTest::newRow("question") << QByteArray("confirm('a')") << true;
    QTest::newRow("url") << QByteArray("location.hash = 'x'") << true;
    // A script may open the file dialog only after a user's click, which the timer in the test
    // supplies.
    QTest::newRow("files") << QByteArray("onclick = () => document.querySelector('input').click()") << true;

    QFile channel(QCoreApplication::applicationDirPath() + "/html/js/qwebchannel.js");
    QVERIFY(channel.open(QIODevice::ReadOnly));
    // The library's source goes into the page in front of the call, so the page sets up the
    // channel itself.
    QTest::newRow("call through a channel") << channel.readAll()
            + "new QWebChannel(qt.webChannelTransport, channel => channel.objects.client.act())"
                                            << true;
}

void TestTroubles::survivesAWindowThatClosesInACall()
{
    QFETCH(QByteArray, page);
    QFETCH(bool, nested);
    m_pages.add("closing", "<input type=file><script>setTimeout(() => {" + page + "}, 0)</script>");

    // Becomes null as soon as the view is deleted, by whichever way comes first; a second delete
    // then does nothing.
    QPointer<KvoWebView> view = new KvoWebView;
    auto *bridge = new Bridge(view, view);
    bridge->action = [&view, nested] {
        if (!nested) {
            delete view;
            return;
        }
        // The view goes at once, but this loop runs on for 50 ms, so the call returns into a
        // bridge and view that have been gone for a while.
        QEventLoop loop;
        QTimer::singleShot(0, &loop, [&view] { delete view; });
        QTimer::singleShot(50, &loop, &QEventLoop::quit);
        loop.exec();
    };
    // Matters for the "url" row: the new fragment reports an address, and the view is deleted
    // inside its own signal.
    connect(view, &KvoWebView::urlChanged, bridge, [bridge](const QUrl &url) {
        if (url.hasFragment())
            bridge->act();
    });
    QTimer boxes;
    // Ends the view from within the event loop of a box or dialog. As long as none is open it
    // clicks into the page instead.
    boxes.callOnTimeout([&view] {
        if (QApplication::activeModalWidget())
            delete view;
        else if (view) // some wait for their user
            QTest::mouseClick(view->renderPage(), Qt::LeftButton);
    });
    boxes.start(100);
    view->registerObject(bridge, "client");
    view->show();
    view->load(m_pages.url("closing"));
    QTRY_VERIFY(!view);

    // The browser goes on for others.
    KvoWebView other;
    m_pages.add("after", "<p>a</p>");
    QVERIFY(show(other, m_pages.url("after")));
}

// Its user only watches the page, and the browser comes after the keys.
void TestTroubles::survivesAWindowThatGoesWithTheKeys()
{
    m_pages.add("watched", "text");
    auto window = std::make_unique<QWidget>();
    // A child of the window, so resetting the window deletes it, too.
    auto *view = new QCefWebView(window.get());
    view->setEnabled(false);
    window->setFocusProxy(view);
    window->show();
    window->hide();
    QApplication::setActiveWindow(window.get());
    window->setFocus();
    view->load(m_pages.url("watched"));
    // The proxy appears once the browser's own widget is there. The focus was given before that,
    // so it still rests on the outer widget.
    QTRY_VERIFY(view->renderPage()->focusProxy());
    QCOMPARE(QApplication::focusWidget(), view->renderPage());
    window.reset();
    // The application must not keep pointing at a widget that was deleted together with its
    // window.
    QVERIFY(!QApplication::focusWidget());
}

void TestTroubles::otherPagesGoOnWhileABoxIsOpen()
{
    m_pages.add("box", "<script>setTimeout(() => alert('a'), 0)</script>");
    m_pages.add("other", "<p>a</p>");
    KvoWebView view;
    KvoWebView other;
    QVERIFY(show(other, m_pages.url("other")));

    QTimer boxes;
    // Runs in the event loop of the open box. It stops itself first, so the other page is reloaded
    // just once.
    boxes.callOnTimeout([&] {
        if (QApplication::activeModalWidget()) {
            boxes.stop();
            other.reload();
        }
    });
    boxes.start(10);
    bool loaded = false; // while the box waits
    connect(other.page(), &QCefWebPage::loadFinished, &view, [&loaded] {
        // True only if the box is still open when the other page has loaded. Closing it afterwards
        // lets the first page go on.
        loaded = QApplication::activeModalWidget();
        if (loaded)
            QApplication::activeModalWidget()->close();
    });
    view.show();
    view.load(m_pages.url("box"));
    QTRY_VERIFY(loaded);
}

void TestTroubles::endsBoxesWithoutEnd()
{
    m_pages.add("boxes",
        "<script>setTimeout(() => { for (let i = 0; i < 200; ++i) alert(i); window.ended = true }, "
        "0)</script>");
    BoxPresser presser;
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("boxes")));
    QTRY_VERIFY(valueOf(view, "window.ended").toBool());
    // Of 200 boxes five open; the others are passed over, and the script reaches its end.
    QCOMPARE(presser.pressed, 5);

    // But whoever goes on in the page hears from it again.
    valueOf(view, "onkeydown = () => alert('a')");
    // A key pressed by the user starts the count anew, so the sixth box opens.
    QTest::keyClick(view.renderPage(), Qt::Key_A);
    QTRY_COMPARE(presser.pressed, 6);
}

void TestTroubles::opensNoBoxesWithoutAWindow()
{
    m_pages.add(
        "boxes", "<script>setTimeout(() => { alert('a'); alert('b'); window.ended = true }, 0)</script>");
    KvoWebView view;
    QTimer closing;
    // Waits for the first box, then takes the window away under it. The second alert has to return
    // without a box, or the script would never set "ended".
    closing.callOnTimeout([&] {
        if (!QApplication::activeModalWidget())
            return;
        closing.stop();
        view.hide();
        view.page()->outliveWindow(); // while the first one is open
    });
    closing.start(10);
    view.show();
    view.load(m_pages.url("boxes"));
    QTRY_VERIFY(!closing.isActive());
    QTRY_VERIFY(valueOf(view, "window.ended").toBool());
    QVERIFY(!QApplication::activeModalWidget());
}

void TestTroubles::endsTalkWithoutEnd()
{
    m_pages.add("talks", "<script>onload = () => { for (;;) console.log('x'.repeat(5000)); }</script>");
    m_pages.add("next", "<title>Next</title>");
    KvoWebView view;
    // The handler never returns, and its output goes on without a pause. The load must not count
    // as good, and the same view has to get away from it.
    QVERIFY(!show(view, m_pages.url("talks")));
    QVERIFY(show(view, m_pages.url("next")));
}

void TestTroubles::startsNoProgram()
{
    ProgramStarts starts;
    // Counts what would otherwise go to the desktop as an address to open.
    QDesktopServices::setUrlHandler("anyscheme", &starts, "start");
    m_pages.add("links",
        "<body style='margin:0'>"
        "<a style='display:block;height:50px' href='anyscheme:--argument'>a</a>"
        "<a style='display:block;height:50px' target=_blank href='anyscheme:--argument'>b</a>"
        "<a style='display:block;height:50px' href='links?2'>c</a>"
        "<iframe src='anyscheme:--argument'></iframe>");
    KvoWebView view;
    view.page()->setOpenLinkPolicy(QCefWebPage::OpenInSameView);
    QVERIFY(show(view, m_pages.url("links")));
    // The links are 50 high each, so these heights hit the first, second and third.
    for (const int y : {20, 70, 120})
        QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, QPoint(5, y));
    // The last link leads to a page here. Once it has arrived, the clicks before it have been
    // dealt with and the count can be trusted.
    QTRY_COMPARE(view.url().query(), QString("2"));
    QCOMPARE(starts.count, 0);
    // The handler refers to an object on this stack and has to go before it.
    QDesktopServices::unsetUrlHandler("anyscheme");
}

void TestTroubles::logsNoTokens()
{
    m_pages.add("console", "<script>console.log('said')</script>");
    KvoWebView view;
    view.page()->setJavaScriptOutputEnabled(true);
    const QString place = m_pages.url("console").toString();
    // The whole text is compared: with the query in the address the line would differ, the
    // expected one would be missing and the test would fail.
    QTest::ignoreMessage(QtDebugMsg, qPrintable(place + ":1: said"));
    QVERIFY(show(view, m_pages.url("console?token=secret")));
}

// Somebody else may have written the page that is shown from here.
void TestTroubles::readsNoOtherFile()
{
    const QTemporaryDir folder;
    const auto write = [&folder](const QString &name, const QByteArray &content) {
        QFile file(folder.filePath(name));
        QVERIFY(file.open(QFile::WriteOnly) && file.write(content) == content.size());
    };
    write("secret.js", "window.read = 'script'");
    write("secret.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='7' height='7'/>");
    write("secret.html", "<script>parent.postMessage('frame', '*')</script>");
    // Tries a script, an image, a frame and fetch() on files next to it. Each leaves a trace of
    // its own if it succeeds: a value in window.read, or a width of 7 for the picture.
    write("page.html",
        "<script>onmessage = event => window.read = event.data</script><script src=secret.js></script>"
        "<img id=picture src=secret.svg><iframe src=secret.html></iframe><p id=own>own</p>"
        "<script>fetch('secret.js').then(() => window.read = 'fetch').catch(() => window.failed = true)"
        "</script><a id=link href=secret.html>x</a>");
    KvoWebView view;
    QVERIFY(show(view, QUrl::fromLocalFile(folder.filePath("page.html"))));
    QCOMPARE(valueOf(view, "own.textContent").toString(), QString("own"));
    QTRY_VERIFY(valueOf(view, "window.failed").toBool());
    // "undefined0" means that nothing has set window.read and that the picture has no width.
    QCOMPARE(valueOf(view, "String(window.read) + picture.naturalWidth").toString(), QString("undefined0"));
    // Following the link must not leave the page, so its own paragraph is still there on the next
    // line.
    valueOf(view, "link.click(); 0");
    QCOMPARE(valueOf(view, "own.textContent").toString(), QString("own"));
    QVERIFY(show(view, QUrl::fromLocalFile(folder.filePath("page.html")))); // again
}

void TestTroubles::comesBackAfterACrash()
{
    // Calls the bridge once per load, so the counter in the test tells how often the page has been
    // loaded.
    m_pages.add("crash", "<script>client.act()</script>");
    KvoWebView view;
    Bridge bridge(&view, &view);
    int calls = 0;
    bridge.action = [&calls] { ++calls; };
    view.registerObject(&bridge, "client");
    QVERIFY(show(view, m_pages.url("crash")));
    const auto signalPages = [](int signal) {
        // Looked up at each signal, since killed processes are replaced by new ones with other
        // numbers.
        const QVector<int> processes = pageProcesses();
        QVERIFY(!processes.isEmpty());
        for (const int process : processes)
            kill(process, signal);
    };
    // Until the page is whole again: the next load would end with this one.
    const auto endPages = [&view, signalPages] {
        // Has to listen before the kill. The last result counts, because a load that was cut short
        // may report a failure first.
        QSignalSpy finished(view.page(), &QCefWebPage::loadFinished);
        signalPages(SIGKILL);
        QTRY_VERIFY(!finished.isEmpty() && finished.last().first().toBool());
    };
    endPages();
    // One call from the first load and one from the load after the crash, which therefore found
    // its bridge again.
    QTRY_COMPARE(calls, 2);
    QCOMPARE(valueOf(view, "1 + 1").toInt(), 2);

    // While the next page is on its way: before its answer, and after it, which a stopped process doesn't
    // show.
    for (const int delay : {1000, 0}) {
        CloudAnswer next;
        next.contentType = "text/html";
        next.body = "<title>Next</title>";
        next.delayMs = delay;
        const QString name = QString("awaited%1").arg(delay);
        m_pages->setAnswers(name, {next});
        QVERIFY(show(view, m_pages.url("crash")));
        signalPages(SIGSTOP);
        view.load(m_pages.url(name));
        // The server has seen the request by then. After half a second more the answer with a
        // delay of 1000 ms is still due, while the one without is there.
        QTRY_VERIFY(!m_pages->requests(name).isEmpty());
        QTest::qWait(500);
        // A stopped process still ends by SIGKILL. The view must come back with the page it was on
        // its way to, not with the one that crashed.
        endPages();
        QTRY_COMPARE(view.page()->title(), QString("Next"));
        QCOMPARE(view.url(), m_pages.url(name));
    }
}

void TestTroubles::leavesAPageThatHangs()
{
    // The title tells the test that the script has come to its endless loop; from then on the page
    // answers nothing.
    m_pages.add("hangs",
        "<script>onload = () => setTimeout(() => { document.title = 'Hangs'; for (;;); }, 0)</script>");
    m_pages.add("next", "<title>Next</title>");
    KvoWebView view;
    view.show();
    view.load(m_pages.url("hangs"), QString());
    QTRY_COMPARE(view.page()->title(), QString("Hangs"));
    view.load(m_pages.url("next"), QString());
    QTRY_COMPARE(view.page()->title(), QString("Next"));
}

void TestTroubles::leavesAPageThatKeepsMoving()
{
    m_pages.add("restless", "<script>setInterval(() => { location.hash = Math.random(); }, 20)</script>");
    m_pages.add("next", "<title>Next</title>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("restless")));
    QSignalSpy moves(&view, &QCefWebView::urlChanged);
    view.load(m_pages.url("next"));
    constexpr auto WithoutTimers = QEventLoop::ProcessEventsFlag(0x08); // one starts the load
    const QDeadlineTimer limit(30000);
    // Waits for a move of the old page while the new load is asked for but not begun. The limit of
    // 30 seconds keeps the loop from running on if none comes.
    while (moves.isEmpty() && !limit.hasExpired())
        QCoreApplication::processEvents(WithoutTimers);
    QVERIFY(!moves.isEmpty());
    // A move of the old page must not pass for the end of the new load.
    QVERIFY(!view.page()->isLoadFinished());
    QTRY_COMPARE(view.page()->title(), QString("Next"));
}

int main(int argc, char *argv[])
{
    return runBrowserTests<TestTroubles>(argc, argv);
}

#include "tst_troubles.moc"
