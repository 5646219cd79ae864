/*
 * Loads pages into real views and checks both directions between page and program: calls and
 * signals of a registered bridge, posted messages, mouse, keys and focus. Most tests add a page to
 * the local server, register a Bridge as "client" before the load, show the page and then compare
 * what the bridge was told with what a script finds in the page. A second server plays a site that
 * isn't the service's, to see what such a page or frame is refused. Since browser and program work
 * side by side, many checks are repeated until they hold or time runs out.
 */
#include "browsertest.h"

#include <KvoBase/kvosettings.h>
#include <KvoUtils/skizzepentracker.h>
#include <KvoWidgets/globalwebbridge.h>
#include <KvoWidgets/kvobrowserfactory.h>

#include <QComboBox>
#include <QJsonObject>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QTimer>
#include <QVBoxLayout>

// What a page may call.
class Bridge : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

    Q_INVOKABLE QString echo(const QString &text) { return text; }
    Q_INVOKABLE int add(int a, int b = 10) { return a + b; }
    Q_INVOKABLE QJsonObject pass(const QJsonObject &object) { return object; }

public slots:
    // Keeps the texts in the order of their arrival, which several tests compare.
    void tell(const QString &text) { told.append(text); }

signals:
    void said(const QString &text, int number);

public:
    QStringList told;
};

class TestPagesInViews : public QObject
{
    Q_OBJECT

private slots:
    void tellsOfItsLoad();
    void callsTheClientBeforeItsOwnScriptsRun();
    void hearsTheClient();
    void answersBeforeItGoesOn();
    void passesLongTexts();
    void answersNoOthers();
    void answersNoFramesOfOthers();
    void knowsItsCourseAndGetsMessages();
    void getsInput();
    void asksForText();
    void writesOnElsewhere();
    void writesOnWhereHeWas();
    void leavesEscapeToItsWindow();

private:
    TestPages m_pages;
    // As a Stranger it leaves the "Server/Web" setting alone, which goes on naming the server of
    // m_pages.
    TestPages m_otherSite{TestPages::Stranger};
};

void TestPagesInViews::tellsOfItsLoad()
{
    m_pages.add("a", "<title>First</title><p id=x>A</p>");
    KvoWebView view;
    QWidget *renderPage = view.renderPage();
    QSignalSpy urls(&view, &KvoWebView::urlChanged);
    QSignalSpy titles(&view, &KvoWebView::titleChanged);
    view.load(m_pages.url("a"));
    // load() itself must not report the new address yet, but the view counts as loading from this
    // moment on.
    QCOMPARE(urls.size(), 0);
    QVERIFY(!view.isLoadFinish());
    QVERIFY(show(view, m_pages.url("a")));

    QVERIFY(view.isLoadFinish());
    QCOMPARE(urls.last().first().toUrl(), m_pages.url("a"));
    QCOMPARE(titles.last().first().toString(), QString("First"));
    QCOMPARE(view.renderPage(), renderPage);

    urls.clear();
    valueOf(view, "location.hash = 'room/5'");
    QTRY_COMPARE(urls.size(), 1);
    QCOMPARE(view.url().fragment(), QString("room/5"));

    // A load that stays in the document is one, too.
    QUrl room = m_pages.url("a");
    room.setFragment("room/6");
    view.load(room);
    // Only the fragment differs from the address before, so no document is fetched; still the view
    // has to go through "loading" and "finished".
    QVERIFY(!view.isLoadFinish());
    QTRY_VERIFY(view.isLoadFinish());
    QTRY_COMPARE(urls.last().first().toUrl(), room);
}

void TestPagesInViews::callsTheClientBeforeItsOwnScriptsRun()
{
    // The text holds what would end or break a quoted script string if it were passed on
    // unescaped: both quotes, a backslash, a newline and U+2028.
    m_pages.add("bridge",
        "<script>client.tell(client.echo('a\\'\"\\\\\\n\\u2028b')); window.sum = client.add(1, 2) + "
        "client.add(1);"
        "window.same = JSON.stringify(client.pass({a: [1, null, 'x']}))</script>");
    KvoWebView view;
    Bridge bridge(&view, &view);
    view.registerObject(&bridge, "client");
    QVERIFY(show(view, m_pages.url("bridge")));
    // Nothing is waited for here: the page's own script made the calls during the load, so they
    // are done once show() returns.
    QCOMPARE(bridge.told, QStringList("a'\"\\\n\u2028b"));
    // add(1, 2) is 3 and add(1) takes the default 10 for b, which makes 11; together 14.
    QCOMPARE(valueOf(view, "sum").toInt(), 14);
    QCOMPARE(valueOf(view, "same").toString(), QString("{\"a\":[1,null,\"x\"]}"));
}

void TestPagesInViews::hearsTheClient()
{
    m_pages.add(
        "signals", "<script>client.said.connect((text, number) => client.tell(text + number))</script>");
    KvoWebView view;
    Bridge bridge(&view, &view);
    view.registerObject(&bridge, "client");
    for (int i = 0; i < 2; ++i) { // also after a reload
        QVERIFY(show(view, m_pages.url("signals")));
        bridge.told.clear();
        emit bridge.said("a'\"\\\r\n\u2029b", 7);
        QTRY_COMPARE(bridge.told, QStringList("a'\"\\\r\n\u2029b7"));

        // Has no parent and goes at the end of the round, while the view stays. The second round
        // registers a new one under the same name.
        Bridge late(&view, nullptr); // comes to a page that is there
        view.registerObject(&late, "late");
        QCOMPARE(valueOf(view, "late.add(2, 3)").toInt(), 5);
        bridge.told.clear();
        emit bridge.said("still", 8);
        QTRY_COMPARE(bridge.told, QStringList("still8"));
    }
}

// Else what a page does once it has heard of something counts as done before.
void TestPagesInViews::answersBeforeItGoesOn()
{
    m_pages.add("busy", R"(<script>client.said.connect(() => {
        requestAnimationFrame(() => client.tell('next'));
        for (const end = performance.now() + 50; performance.now() < end;) {}
    })</script>)");
    KvoWebView view;
    Bridge bridge(&view, &view);
    view.registerObject(&bridge, "client");
    QVERIFY(show(view, m_pages.url("busy")));
    for (int i = 0; i < 5; ++i) {
        bridge.told.clear();
        // The page asks for a frame and then blocks for 50 ms, so that frame is due as soon as its
        // handler ends. The callback still has to come first: "heard" before "next".
        view.page()->runAsOne(
            [&] { emit bridge.said("x", i); }, [&](const QVariant &) { bridge.tell("heard"); });
        QTRY_COMPARE(bridge.told, QStringList({"heard", "next"}));
    }
}

void TestPagesInViews::passesLongTexts()
{
    m_pages.add("long", "<script>client.said.connect(text => window.heard = text.length)</script>");
    KvoWebView view;
    Bridge bridge(&view, &view);
    view.registerObject(&bridge, "client");
    QVERIFY(show(view, m_pages.url("long")));
    // The script below has the same number in its text; both have to change together.
    constexpr int Size = 3000000;
    QCOMPARE(valueOf(view, "client.echo('x'.repeat(3000000)).length").toInt(), Size);
    emit bridge.said(QString(Size, 'x'), 0);
    // Asked once, without a retry: the signal with its three million characters has to reach the
    // page before a script that is sent after it.
    QCOMPARE(valueOf(view, "heard").toInt(), Size);
}

// Not even what the page before has asked for.
void TestPagesInViews::answersNoOthers()
{
    QFile script(QCoreApplication::applicationDirPath() + "/html/js/qwebchannel.js");
    QVERIFY(script.open(QIODevice::ReadOnly));
    m_pages.add("own", "<p>own</p>");
    m_otherSite.add(
        "other", "<script>var heard = 0; qt.webChannelTransport.onmessage = () => ++heard</script>");
    KvoWebView view;
    Bridge bridge(&view, &view);
    // The list names what pages of others may call, too: further down the other site gets 3 from
    // add(), but null from echo().
    view.registerObject(&bridge, "client", {"add"});
    QVERIFY(show(view, m_pages.url("own")));
    view.page()->runJavaScript(QString::fromUtf8(script.readAll()));
    view.page()->runJavaScript("new QWebChannel(qt.webChannelTransport, channel => {"
                               "channel.objects.client.said.connect(text => { window.heard = text }) })");
    // Emits anew at each try, because the channel connects in its own time and a signal sent
    // before that is lost to it.
    const auto hears = [&] {
        emit bridge.said("a", 1);
        return valueOf(view, "window.heard").toString() == "a";
    };
    QTRY_VERIFY(hears());

    // The same view goes on to the other site. The channel that the page before has opened must
    // not bring signals there.
    QVERIFY(show(view, m_otherSite.url("other")));
    QCOMPARE(valueOf(view, "JSON.stringify([client.add(1, 2), client.echo('a')])").toString(), "[3,null]");
    valueOf(view, "client.said.connect(() => ++heard)");
    // Tries the way round the client object: an answer to this raw message would raise "heard"
    // through onmessage.
    valueOf(view, R"(client.tell('a'); qt.webChannelTransport.send('{"type": 3, "id": 1}'))");
    emit bridge.said("a", 1);
    bridge.runJavaScript("heard = 'script'");
    QCoreApplication::processEvents();
    // Still the 0 it began with: no signal, no answer on the transport and no script of the bridge
    // has come through.
    QCOMPARE(valueOf(view, "heard").toString(), "0");
    QCOMPARE(bridge.told, QStringList());
    // Unless it is where the service has decks that its first server didn't deliver.
    const QString retry = "Server/EpptRetry";
    KvoSettings::instance()->setSetting(retry, m_otherSite.url("").toString(), false);
    const bool isAnswered = valueOf(view, "client.echo('a')").toString() == "a";
    // Put back before the check, since a failing QVERIFY leaves the function at once and later
    // tests would find the setting changed.
    KvoSettings::instance()->setSetting(retry, QString(), false);
    QVERIFY(isAnswered);
}

// Not even one that has learned how the page around it asks. Nor does it get what the client posts there.
void TestPagesInViews::answersNoFramesOfOthers()
{
    // Reports to the page around it: "heard" and the type for a plain message, or "got" and the
    // answer when it was handed a marker and a call to ask with.
    m_otherSite.add("frame", R"(<script>
        onmessage = event => {
            parent.postMessage(event.data.marker ? 'got ' + prompt(event.data.marker, event.data.call)
                                                 : 'heard ' + event.data.type, '*');
        };</script>)");
    m_pages.add("framed",
        "<iframe src='" + m_otherSite.url("frame").toEncoded()
            + "'></iframe><script>var heard = []; onmessage = event => heard.push(event.data.type || "
              "event.data)"
              "</script>");
    KvoWebView view;
    Bridge bridge(&view, &view);
    GlobalWebBridge messages(&view, nullptr);
    view.registerObject(&bridge, "client");
    QVERIFY(show(view, m_pages.url("framed")));
    // Had the frame received this as well, it would have sent back "heard message", and the list
    // would hold more than "message".
    messages.onMessageForPostMessage({{"type", "message"}});
    QTRY_COMPARE(valueOf(view, "heard.join()").toString(), "message");
    // The page looks up its own marker, a window property named by 32 hexadecimal digits, and asks
    // with it: that works and yields ["a"]. Then it hands marker and call to the frame, whose
    // prompt() has to return an empty text.
    valueOf(view, R"((() => {
        const marker = Object.getOwnPropertyNames(window).find(name => /^[0-9a-f]{32}$/.test(name));
        const call = JSON.stringify(['client', 'echo', ['a']]);
        heard.push(window[marker].ask(marker, call));
        frames[0].postMessage({marker, call}, '*');
    })())");
    QTRY_COMPARE(valueOf(view, "heard.join()").toString(), "message,[\"a\"],got ");
}

void TestPagesInViews::knowsItsCourseAndGetsMessages()
{
    m_pages.add("course",
        "<script>window.first = courseId; onmessage = event => window.got = event.data.type</script>");
    const std::unique_ptr<KvoWebViewInterface> made
        = KvoBrowserFactory::create(0, nullptr, false, true, false, false, 60);
    auto *view = dynamic_cast<KvoWebView *>(made.get());
    QVERIFY(view);
    // Declared after the owner of the view, so it is destroyed before the view it works on.
    GlobalWebBridge bridge(view, nullptr);
    // Set before the load, so the page's first script can read it already. The second value below
    // has to reach a page that is there.
    view->setCourseId("12");
    QVERIFY(show(*view, m_pages.url("course")));
    QCOMPARE(valueOf(*view, "first").toString(), QString("12"));
    view->setCourseId("13");
    QCOMPARE(valueOf(*view, "courseId").toString(), QString("13"));
    // The apostrophe would end a quoted string in a script if the message were put into one as it
    // is.
    bridge.onMessageForPostMessage({{"type", "it's"}});
    QTRY_COMPARE(valueOf(*view, "window.got").toString(), QString("it's"));
}

void TestPagesInViews::getsInput()
{
    m_pages.add("input",
        "<body style='margin:0;height:3000px'><input id=field "
        "style='position:absolute;left:20px;top:20px;width:200px;height:30px'>"
        "<button style='position:absolute;left:20px;top:100px;width:100px;height:40px' "
        "onclick='window.clicks = (window.clicks || 0) + 1'>b</button>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("input")));
    // The button covers 20 to 120 across and 100 to 140 down, so this point is inside. The field
    // starts at 20, 20 and is 200 by 30, which holds the other two points.
    QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, QPoint(60, 120));
    QTRY_COMPARE(valueOf(view, "window.clicks").toInt(), 1);
    QTest::mouseMove(view.renderPage(), QPoint(100, 30));
    QTRY_COMPARE(view.renderPage()->cursor().shape(), Qt::IBeamCursor);

    QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, QPoint(60, 35));
    QTest::keyClicks(view.renderPage(), "typed");
    QTRY_COMPARE(valueOf(view, "field.value").toString(), QString("typed"));

    view.page()->fakePageDown();
    // show() makes the view 400 high, so a page down has to move by most of that height; the body
    // is 3000 high and leaves room for it.
    QTRY_VERIFY(valueOf(view, "scrollY").toInt() > 300);
    view.page()->fakePageUp();
    QTRY_COMPARE(valueOf(view, "scrollY").toInt(), 0);
}

// After a button that is disabled once it is pressed, and after a list: both have had the keys.
void TestPagesInViews::writesOnWhereHeWas()
{
    // Declared before the widgets it becomes the parent of: they are destroyed first and take
    // themselves out of it. The other way round it would delete objects that live on the stack.
    QWidget desk;
    KvoWebView view;
    QPushButton button;
    QComboBox list;
    list.setFocusPolicy(Qt::NoFocus);
    list.addItem("a");
    QVBoxLayout layout(&desk);
    for (QWidget *widget : std::initializer_list<QWidget *>{&button, &view, &list})
        layout.addWidget(widget);
    desk.resize(600, 400);
    desk.show();
    QVERIFY(QTest::qWaitForWindowActive(&desk));
    m_pages.add("form", "<a href='#'>a</a><input id=field>");
    QVERIFY(show(view, m_pages.url("form")));
    // True only if the page as a whole has the keys and its field is the active element; either
    // alone isn't enough to write on.
    const auto writes = [&view] {
        return valueOf(view, "document.hasFocus() && document.activeElement === field").toBool();
    };
    view.renderPage()->setFocus();
    valueOf(view, "field.focus()");
    QTRY_VERIFY(writes());

    button.setFocus();
    QTRY_VERIFY(!writes());
    // Qt moves the focus away from a widget that gets disabled. It has to end up in the page, in
    // the field that had it before.
    button.setEnabled(false);
    QTRY_VERIFY(writes());

    // The list itself takes no focus, but its popup takes the keys until Escape closes it.
    QTest::mouseClick(&list, Qt::LeftButton);
    QTRY_VERIFY(!writes());
    QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Escape);
    QTRY_VERIFY(writes());
}

// Who is asked writes at once, and in place of what the page proposes.
void TestPagesInViews::asksForText()
{
    // The timeout lets the load go on first, since prompt() stops the script until it is answered.
    m_pages.add("question", "<script>setTimeout(() => window.answer = prompt('Name?', 'a'), 0)</script>");
    QTimer boxes;
    // The timer also fires in the box's own event loop, while the test waits. Without a focus
    // widget in the box it tries again 50 ms later.
    boxes.callOnTimeout([] {
        const QWidget *box = QApplication::activeModalWidget();
        if (!box || !box->focusWidget())
            return;
        QTest::keyClick(box->focusWidget(), Qt::Key_B);
        QTest::keyClick(box->focusWidget(), Qt::Key_Return);
    });
    boxes.start(50);
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("question")));
    QTRY_COMPARE(valueOf(view, "window.answer").toString(), QString("b"));
}

// Nobody has taken his text away: he has gone to another window himself.
void TestPagesInViews::writesOnElsewhere()
{
    SkizzePenTracker::instance();
    // Gets the keys that the view leaves over. On Tab it hides the view, which has the focus, and
    // then gives the focus to the line edit.
    struct Desk final : QWidget
    {
        void keyPressEvent(QKeyEvent *event) override
        {
            if (event->key() != Qt::Key_Tab)
                return;
            view.hide();
            other.setFocus();
        }
        KvoWebView view{this};
        QLineEdit other{this};
    } desk;
    desk.resize(600, 400);
    desk.show();
    desk.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&desk));
    // Sends keys to the window instead of a widget, so they take the way of real ones and reach
    // whoever has the focus by then.
    const auto press = [&desk](int key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(desk.windowHandle(), Qt::Key(key), modifiers);
    };

    m_pages.add("form", "<input id=field>");
    QVERIFY(show(desk.view, m_pages.url("form")));
    desk.view.renderPage()->setFocus();
    valueOf(desk.view, "field.focus()");
    // The focus widget accepts an input method once the page has reported that a text field is
    // active; keys sent earlier could miss it.
    QTRY_VERIFY(QApplication::focusWidget()->testAttribute(Qt::WA_InputMethodEnabled));
    press(Qt::Key_A);
    QTRY_COMPARE(valueOf(desk.view, "field.value").toString(), QString("a"));
    press(Qt::Key_Tab, Qt::ControlModifier);
    QTRY_VERIFY(desk.other.hasFocus());
    press(Qt::Key_B);
    QCOMPARE(desk.other.text(), QString("b"));

    // Now another member puts a text of the class in its place. What the writer types on doesn't end up there
    // until he wants it to.
    QLineEdit next(&desk);
    SkizzePenTracker::instance()->updateCoursewareWidget({&next});
    next.show();
    desk.other.hide();
    next.setFocus();
    // The key is swallowed although the line edit has the focus. Escape lifts that, and the next
    // key arrives: "d", not "cd".
    press(Qt::Key_C);
    QCOMPARE(next.text(), QString());
    press(Qt::Key_Escape);
    press(Qt::Key_D);
    QCOMPARE(next.text(), QString("d"));
    // Emptied before "next" goes out of scope, as the tracker is shared and stays after this test.
    SkizzePenTracker::instance()->updateCoursewareWidget({});
}

// As other keys that a page has no use for.
void TestPagesInViews::leavesEscapeToItsWindow()
{
    // Stands for the window: what arrives here has passed through the page unused.
    struct View final : KvoWebView
    {
        void keyPressEvent(QKeyEvent *event) override { leftOver.append(event->key()); }
        QVector<int> leftOver;
    } view;
    m_pages.add("keys", "<input id=field onkeydown='window.isUsed = true; event.preventDefault()'>");
    QVERIFY(show(view, m_pages.url("keys")));
    view.renderPage()->setFocus();
    QTRY_VERIFY(QApplication::focusWidget());
    valueOf(view, "field.focus()");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    QTRY_VERIFY(valueOf(view, "window.isUsed").toBool());
    valueOf(view, "field.blur()");
    // The field's handler called preventDefault(), so the first Escape is used up and must not
    // turn up here. After blur() the second one does.
    QVERIFY(view.leftOver.isEmpty());
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    QTRY_COMPARE(view.leftOver, QVector<int>{Qt::Key_Escape});
    QTest::keyClick(view.renderPage(), Qt::Key_Escape); // from what lies over the page
    QTRY_COMPARE(view.leftOver.size(), 2);

    // A player that fills the page gives it back first.
    m_pages.add("player", "<p id=film onclick='film.requestFullscreen()'>film</p>");
    QVERIFY(show(view, m_pages.url("player")));
    // With a browser's default margins the paragraph starts 16 down and spans the width, so this
    // point hits its first line. Fullscreen needs such a click, a script alone isn't granted it.
    QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, QPoint(20, 25));
    QTRY_VERIFY(valueOf(view, "!!document.fullscreenElement").toBool());
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    QTRY_VERIFY(!valueOf(view, "!!document.fullscreenElement").toBool());
    // Still the two from before: the Escape that ended fullscreen isn't passed on.
    QCOMPARE(view.leftOver.size(), 2);
}

int main(int argc, char *argv[])
{
    return runBrowserTests<TestPagesInViews>(argc, argv);
}

#include "tst_pages.moc"
