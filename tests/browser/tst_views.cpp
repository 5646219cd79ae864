/*
 * Serves small pages from two local test servers, loads them in a KvoWebView and checks what the
 * view does beyond showing them. Most test functions add a page, show it, act on the widget with
 * Qt events or page calls, and read the outcome back from the page by script, from a signal or
 * from an emitted picture. The engine answers asynchronously, so a result that is to come is
 * polled with QTRY macros, while one that must not come is given a fixed time, often 300 ms, in
 * which to show up. The functions share just the two servers; each makes its own view.
 */
#include "browsertest.h"

#include <KvoBasicWidgets/framelessmanager.h>
#include <KvoUtils/commoneventfilter.h>

#include <QAction>
#include <QDropEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QSignalSpy>

// What a view offers besides its page.
class TestViews : public QObject
{
    Q_OBJECT

private slots:
    void emitsPicturesOfWhatChanges();
    void staysWhenItMovesToAnotherWindow();
    void leavesWhatLiesOverItSeeThrough();
    // Qt Test runs the function ending in _data first and then its namesake once for each row it
    // has made.
    void paintsAndOperatesListsThatDropDown_data();
    void paintsAndOperatesListsThatDropDown();
    void searchesThePage();
    void goesBackAndForward();
    void opensLinksWhereItMay_data();
    void opensLinksWhereItMay();
    void refusesDownloads();
    void givesTheTokenToItsSiteOnly();
    void servesWebChannels();
    void keepsTheFocusWhenTheSiteChanges();
    void passesTouchesOn();
    void zooms();
    void zoomsEachPageAlone();
    void showsItselfBeforeTheEngineStarts();
    void takesDrops();
    void playsSoundWithoutAClick();
    void offersToCopyAndPaste();

private:
    TestPages m_pages;
    // A second server, for the tests that need a page to leave the first site.
    TestPages m_otherSite{TestPages::Stranger};
};

// Looks at every fourth pixel in both directions and wants an exact match, so a patch of at least
// 4 by 4 pixels can't be missed, but a thinner line can. A null image has no width and gives
// false, which lets callers poll before the first picture has come.
static bool hasColor(const QImage &image, const QColor &color)
{
    for (int x = 0; x < image.width(); x += 4) {
        for (int y = 0; y < image.height(); y += 4) {
            if (image.pixelColor(x, y) == color)
                return true;
        }
    }
    return false;
}

void TestViews::emitsPicturesOfWhatChanges()
{
    m_pages.add("colors", "<body style='background:#00ff00'>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("colors")));
    QSignalSpy pictures(view.page(), &QCefWebPage::imgUpdated);
    view.page()->setAllowEmitImg(true);
    // Gives a null image while the spy is empty, so it can be polled right from the start and
    // after a clear().
    const auto last = [&] { return pictures.isEmpty() ? QImage() : pictures.last().first().value<QImage>(); };
    QTRY_VERIFY(hasColor(last(), "#00ff00"));
    QCOMPARE(last().size(), view.renderPage()->size());

    valueOf(view, "document.body.style.background = '#0000ff'");
    QTRY_VERIFY(hasColor(last(), "#0000ff"));

    // A page at rest sends no more of them, but the last again on demand.
    QTRY_VERIFY(!pictures.wait(300));
    // The wait above is repeated until 300 ms pass without a signal. Only then is the spy cleared,
    // so that late pictures of the colour change aren't counted as the one asked for here.
    pictures.clear();
    view.page()->updateEmitImage();
    QTRY_COMPARE(pictures.size(), 1);
    // The comparison above passes as soon as one picture is there; this catches a second that
    // comes later.
    QVERIFY(!pictures.wait(300));

    // While one of its boxes is open, whoever watches sees that.
    constexpr char Button[] = "#2d7ff0";
    bool hasBox = false;
    const QDeadlineTimer limit(Patience);
    QTimer look;
    // Runs while the box is open and closes it once a picture with its button colour has been
    // seen, or when the time is up, so that a failure doesn't leave the box open for good. hasBox
    // stays true once set, because later pictures no longer show the box.
    look.callOnTimeout([&] {
        QWidget *box = QApplication::activeModalWidget();
        hasBox = hasBox || (box && hasColor(last(), Button));
        if (box && (hasBox || limit.hasExpired()))
            box->close();
    });
    look.start(50);
    // The timeout lets this script end before the alert opens, as an alert holds up the script
    // that calls it.
    view.page()->runJavaScript("setTimeout(() => alert('Look'), 0)");
    QTRY_VERIFY(hasBox);
    QTRY_VERIFY(!hasColor(last(), Button));

    // Nor does the program's user have to see the page.
    view.showMinimized();
    QTRY_VERIFY(view.isMinimized());
    // Lets the view stay minimized for a while, so that the change to yellow really happens out of
    // sight.
    QTest::qWait(300);
    valueOf(view, "document.body.style.background = '#ffff00'");
    QTRY_VERIFY(hasColor(last(), "#ffff00"));

    view.page()->setAllowEmitImg(false);
    // Cleared after emitting is switched off, so that earlier pictures don't count against the
    // silence expected now.
    pictures.clear();
    valueOf(view, "document.body.style.background = '#ff0000'");
    QVERIFY(!pictures.wait(300));
}

void TestViews::staysWhenItMovesToAnotherWindow()
{
    m_pages.add("moving", "<body style='background:#00ff00'>");
    QWidget windows[2];
    // Declared after the windows, so it is destroyed before them. Otherwise the window that is its
    // parent at the end would delete an object on the stack.
    KvoWebView view(&windows[0]);
    view.resize(300, 200);
    for (QWidget &window : windows) {
        window.resize(600, 400);
        window.show();
    }
    QVERIFY(show(view, m_pages.url("moving")));
    // A mark in the running document. A reload would lose it, so finding it after each move shows
    // that the page is still the same one.
    valueOf(view, "window.kept = 1; 0");
    for (QWidget *window : {&windows[1], &windows[0]}) {
        view.setParent(window);
        // setParent() leaves a widget hidden, even if it was visible before.
        view.show();
        QTRY_VERIFY(hasColor(window->grab().toImage(), "#00ff00")); // as thumbnails are made
        QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, QPoint(30, 30));
        QCOMPARE(valueOf(view, "kept").toInt(), 1);
    }
}

// A widget over a page that becomes a native window has black corners.
void TestViews::leavesWhatLiesOverItSeeThrough()
{
    QWidget window;
    KvoWebView view(&window);
    QWidget palette(&window);
    window.show();
    QWidget panel(&window, Qt::Tool);
    // The panel hasn't been shown, so it has no window handle until this call makes one.
    FramelessManager::createWindowHandle(&panel);
    QVERIFY(panel.windowHandle());
    // internalWinId() only reads the id. winId() would itself create the native window whose
    // absence is checked here.
    QVERIFY(!palette.internalWinId());
}

void TestViews::paintsAndOperatesListsThatDropDown_data()
{
    QTest::addColumn<bool>("isLow");
    QTest::newRow("within the page") << false;
    QTest::newRow("beyond the page, by another member") << true;
}

void TestViews::paintsAndOperatesListsThatDropDown()
{
    QFETCH(bool, isLow);
    // Only the second option is magenta, so that colour in a picture means that the list is open
    // and painted, and tells where to click.
    m_pages.add("list",
        QByteArray("<body style='margin:0'><select id=list "
                   "style='position:absolute;left:10px;width:200px;height:30px;")
            + (isLow ? "bottom" : "top")
            + ":10px'>"
              "<option>first<option style='background:#ff00ff'>second<option>third</select>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("list")));
    view.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&view)); // a list closes when its window's turn comes or goes
    QSignalSpy pictures(view.page(), &QCefWebPage::imgUpdated);
    view.page()->setAllowEmitImg(true);
    // Aims at the middle of the closed list, which is 30 pixels high and 10 from the edge: at the
    // top it covers 10 to 40, so 25 is its middle, and at the bottom the same holds counted from
    // below.
    QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, QPoint(100, isLow ? view.height() - 25 : 25));
    QTRY_VERIFY(!pictures.isEmpty() && hasColor(pictures.last().first().value<QImage>(), "#ff00ff"));

    const QImage picture = pictures.last().first().value<QImage>();
    QPoint second;
    // Walks down column 100 to the first magenta row and goes 4 pixels further, off the option's
    // edge: a first hit at y = 60 gives (100, 64). The loop ends there because a point with x =
    // 100 is no longer null.
    for (int y = 0; y < picture.height() && second.isNull(); ++y) {
        if (picture.pixelColor(100, y) == "#ff00ff")
            second = QPoint(100, y + 4);
    }
    if (isLow) {
        // Sends the events straight to the widget that renders the page. The last state passed is
        // that of the buttons after the event, so left is held during the press and no longer at
        // the release.
        for (const QEvent::Type type :
            {QEvent::MouseMove, QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const auto button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
            QMouseEvent event(type, second, view.renderPage()->mapToGlobal(second), button,
                type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
            QCoreApplication::sendEvent(view.renderPage(), &event);
        }
    } else {
        QTest::mouseMove(view.renderPage(), second);
        QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, second);
    }
    // An option without a value attribute has its text as value.
    QTRY_COMPARE(valueOf(view, "list.value").toString(), QString("second"));
}

void TestViews::searchesThePage()
{
    m_pages.add("text", "<p>one two one</p>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("text")));
    view.page()->triggerFind();
    QVERIFY(!view.findChild<QLineEdit *>()); // not allowed yet

    // The function returns where the bar goes; the position is compared below.
    view.page()->setAllowFind(true, [](const QSize &) { return QPoint(30, 40); });
    view.page()->triggerFind();
    auto *text = view.findChild<QLineEdit *>();
    QVERIFY(text && text->isVisible());
    QWidget *bar = text->parentWidget();
    QCOMPARE(bar->pos(), QPoint(30, 40));
    // The keys are sent only once the field has the focus.
    QTRY_VERIFY(text->hasFocus());
    QTest::keyClicks(text, "one");
    const auto *matches = bar->findChild<QLabel *>("matches");
    // "one" stands twice in "one two one".
    QTRY_COMPARE(matches->text(), QString("2"));
    QTest::keyClick(text, Qt::Key_Escape);
    QVERIFY(!bar->isVisible());
}

void TestViews::goesBackAndForward()
{
    m_pages.add("one", "one");
    m_pages.add("two", "two");
    KvoWebView view;
    // Both actions are taken before the first load, so the same objects have to follow the history
    // from then on.
    QAction *back = view.pageAction(QCefWebPage::Back);
    QAction *forward = view.pageAction(QCefWebPage::Forward);
    QVERIFY(show(view, m_pages.url("one")));
    QVERIFY(!back->isEnabled());
    QVERIFY(show(view, m_pages.url("two")));
    QTRY_VERIFY(back->isEnabled());
    QVERIFY(!forward->isEnabled());
    back->trigger();
    QTRY_COMPARE(view.url(), m_pages.url("one"));
    // Back on the first page, the second lies ahead and nothing lies behind.
    QTRY_VERIFY(forward->isEnabled() && !back->isEnabled());
}

void TestViews::opensLinksWhereItMay_data()
{
    QTest::addColumn<int>("policy");
    // The page on which the view must end: still "links" if the link opens nowhere, "target" if it
    // opens in place.
    QTest::addColumn<QString>("path");
    QTest::newRow("nowhere") << int(QCefWebPage::OpenNowhere) << "links";
    QTest::newRow("in the same view") << int(QCefWebPage::OpenInSameView) << "target";
}

void TestViews::opensLinksWhereItMay()
{
    QFETCH(int, policy);
    QFETCH(QString, path);
    m_pages.add("links",
        "<a href=target target=_blank style='position:absolute;left:0;top:0;font-size:60px'>link</a>");
    m_pages.add("target", "target");
    KvoWebView view;
    view.i_setOpenLinkPolicy(policy);
    QVERIFY(show(view, m_pages.url("links")));
    QTest::mouseClick(view.renderPage(), Qt::LeftButton, {}, QPoint(40, 40));
    // The view is already at "links", so the comparison below would pass at once even if the link
    // were about to open. Half a second without a change of address rules that out.
    if (policy == QCefWebPage::OpenNowhere)
        QVERIFY(!QSignalSpy(&view, &KvoWebView::urlChanged).wait(500));
    QTRY_COMPARE(view.url(), m_pages.url(path));
    // Only a link followed in this view leaves an entry to go back to.
    QCOMPARE(view.pageAction(QCefWebPage::Back)->isEnabled(), policy == QCefWebPage::OpenInSameView);
}

void TestViews::refusesDownloads()
{
    m_pages.add("page", "page");
    CloudAnswer file;
    // A type that the engine doesn't display, so going to the file becomes a download.
    file.contentType = "application/zip";
    file.body = "PK";
    m_pages->setAnswers("file.zip", {file});
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("page")));
    QSignalSpy downloads(view.page(), &QCefWebPage::downloadRequested);
    valueOf(view, "location.href = 'file.zip'");
    QTRY_COMPARE(downloads.size(), 1);
    QCOMPARE(downloads.first().first().value<QNetworkRequest>().url(), m_pages.url("file.zip"));
    // The refused download must not take the view off the page it started from.
    QCOMPARE(view.url(), m_pages.url("page"));
}

void TestViews::givesTheTokenToItsSiteOnly()
{
    m_pages.add("own", "own");
    m_otherSite.add("other", "other");
    // Loaded from the first site with the token, this page moves on to the other site by itself,
    // so the view isn't told of the change through load().
    m_pages.add("away", "<script>location.href = '" + m_otherSite.url("other").toEncoded() + "'</script>");
    KvoWebView view;
    view.resize(300, 200);
    view.show();
    view.load(m_pages.url("own"), "secret");
    QTRY_COMPARE(valueOf(view, "window.pageToken").toString(), QString("secret"));

    view.load(m_pages.url("away"), "secret");
    QTRY_COMPARE(view.url(), m_otherSite.url("other"));
    // The address may change before the new document is there. Waiting for its text makes sure
    // that the next line asks the other site's page and not the one being left.
    QTRY_COMPARE(valueOf(view, "document.body.innerText").toString(), QString("other"));
    QVERIFY(!valueOf(view, "window.pageToken").isValid());
}

// Pages may also bind Qt's web channel, with the script that lies beside the program.
void TestViews::servesWebChannels()
{
    QFile script(QCoreApplication::applicationDirPath() + "/html/js/qwebchannel.js");
    QVERIFY(script.open(QIODevice::ReadOnly));
    m_pages.add("channel", "<p>a</p>");
    KvoWebView view;
    QObject object;
    object.setObjectName("a name");
    // "thing" is the name under which the page finds the object in channel.objects; the object's
    // own name is just the property that is read back.
    view.registerObject("thing", &object);
    QVERIFY(show(view, m_pages.url("channel")));
    // Defines QWebChannel in the page, so it has to run before the script below that uses it.
    view.page()->runJavaScript(QString::fromUtf8(script.readAll()));
    view.page()->runJavaScript("new QWebChannel(qt.webChannelTransport, channel => { window.found = "
                               "channel.objects.thing.objectName })");
    // The channel calls back only after it has exchanged messages with the program, hence the
    // polling.
    QTRY_COMPARE(valueOf(view, "window.found").toString(), QString("a name"));
}

void TestViews::keepsTheFocusWhenTheSiteChanges()
{
    const QByteArray page = "<input id=field autofocus>";
    m_pages.add("focus", page);
    m_otherSite.add("focus", page);
    QWidget window;
    KvoWebView view(&window);
    // window.setFocus() below thus hands the focus to the page's view.
    window.setFocusProxy(view.page()->view());
    window.resize(600, 400);
    window.show();
    window.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&window));
    window.setFocus();
    QUrl otherHost = m_otherSite.url("focus");
    // Browsers tell sites apart by scheme and host, not by port, so the host is what has to
    // differ.
    otherHost.setHost("localhost");
    for (const QUrl &url : {m_pages.url("focus"), otherHost, m_pages.url("focus")}) {
        QVERIFY(show(view, url));
        // It doesn't matter which widget inside the view has the focus, as the keys below go to
        // whichever it is.
        QTRY_VERIFY(QApplication::focusWidget() && view.isAncestorOf(QApplication::focusWidget()));
        QTRY_VERIFY(valueOf(view, "document.hasFocus()").toBool());
        // Puts the caret in the field by script, so that the typing doesn't depend on autofocus.
        valueOf(view, "field.focus()");
        QTest::keyClicks(QApplication::focusWidget(), "a");
        QTRY_COMPARE(valueOf(view, "field.value").toString(), QString("a"));
    }
}

void TestViews::passesTouchesOn()
{
    m_pages.add("touch",
        "<body style='height:5000px'><script>window.touches = 0;"
        "addEventListener('touchstart', event => touches = event.touches.length)</script>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("touch")));
    QSignalSpy scrolled(&view, &KvoWebView::onGestureVScroll);
    // Two fingers side by side, at x = 100 and x = 180, both at height y. Their ids 0 and 1 stay
    // the same from call to call, which makes the calls one gesture.
    const auto push = [&](QEvent::Type type, Qt::TouchPointState state, int y) {
        QList<QTouchEvent::TouchPoint> points;
        for (int i = 0; i < 2; ++i) {
            QTouchEvent::TouchPoint point(i);
            point.setState(state);
            point.setPos(QPointF(100 + 80 * i, y));
            point.setScreenPos(view.renderPage()->mapToGlobal(QPoint(100 + 80 * i, y)));
            points.append(point);
        }
        view.page()->pushTouchEvent(type, points);
    };
    push(QEvent::TouchBegin, Qt::TouchPointPressed, 300);
    // The movement starts only when the page has seen both fingers.
    QTRY_COMPARE(valueOf(view, "touches").toInt(), 2);
    // From 290 down to 60 in steps of 10 this makes 24 moves, 240 pixels in all from the start at
    // 300. The checks below ask for much less, a scroll of over 100 and more than 10 signals,
    // since not every move need count in full.
    for (int y = 290; y > 50; y -= 10) {
        push(QEvent::TouchUpdate, Qt::TouchPointMoved, y);
        QTest::qWait(10); // as fast as a finger
    }
    push(QEvent::TouchEnd, Qt::TouchPointReleased, 60);
    QTRY_VERIFY(valueOf(view, "scrollY").toInt() > 100);
    QVERIFY(scrolled.size() > 10);
}

void TestViews::zooms()
{
    m_pages.add("zoom", "zoom");
    KvoWebView view;
    // Set before anything is loaded, and the first page must still get it: at factor 2 a view 600
    // pixels wide leaves the page 300.
    view.page()->setZoomFactor(2);
    QVERIFY(show(view, m_pages.url("zoom")));
    QTRY_COMPARE(valueOf(view, "innerWidth").toInt(), 300);

    // One notch of the wheel downwards with Ctrl held.
    const auto turn = [&] {
        const QPoint pos(10, 10);
        QWheelEvent event(pos, view.renderPage()->mapToGlobal(pos), {}, {0, -120}, Qt::NoButton,
            Qt::ControlModifier, Qt::NoScrollPhase, false);
        QApplication::sendEvent(view.renderPage(), &event);
    };
    turn();
    QCOMPARE(view.page()->zoomFactor(), 2.0);
    // The first turn changed nothing because zooming wasn't allowed yet; the same turn now goes
    // one step down, from 2 to 1.75.
    view.setAllowZoom(true);
    turn();
    QCOMPARE(view.page()->zoomFactor(), 1.75);
}

void TestViews::zoomsEachPageAlone()
{
    m_pages.add("zoom", "zoom");
    // Both views show the same address, where an engine that keeps the zoom by host would give
    // them one factor. Both widths are read after both pages are loaded: 600 / 0.5 = 1200 and 600
    // / 2 = 300.
    KvoWebView small, large;
    small.page()->setZoomFactor(0.5);
    large.page()->setZoomFactor(2);
    QVERIFY(show(small, m_pages.url("zoom")) && show(large, m_pages.url("zoom")));
    QTRY_COMPARE(valueOf(small, "innerWidth").toInt(), 1200);
    QTRY_COMPARE(valueOf(large, "innerWidth").toInt(), 300);
}

// Its start holds up the window, on a slow computer for seconds.
void TestViews::showsItselfBeforeTheEngineStarts()
{
    m_pages.add("plain", "plain");
    QWidget window;
    window.resize(600, 400);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));

    KvoWebView view(&window);
    view.resize(window.size());
    bool isPainted = false;
    CommonEventFilter painted(nullptr, QEvent::Paint, [](QEvent *) { return true; });
    connect(&painted, &CommonEventFilter::eventTriggred, this, [&] { isPainted = true; });
    // A child added to the rendering widget is taken as the sign that the engine has started.
    CommonEventFilter started(nullptr, QEvent::ChildAdded, [](QEvent *) { return true; });
    bool isStarted = false, wasPainted = false;
    // Notes whether the widget had been painted at that very moment. Reading isPainted at the end
    // wouldn't do, as a paint after the start would set it too.
    connect(&started, &CommonEventFilter::eventTriggred, this, [&] {
        wasPainted = isPainted;
        isStarted = true;
    });
    // Both filters must be in place before load() and show(), or the first events could be missed.
    view.renderPage()->installEventFilter(&painted);
    view.renderPage()->installEventFilter(&started);
    view.load(m_pages.url("plain"));
    view.show();
    QTRY_VERIFY(isStarted);
    QVERIFY(wasPainted);
}

void TestViews::takesDrops()
{
    // A page takes a drop only if it cancels dragover; without that its ondrop handler wouldn't
    // run.
    m_pages.add("drop",
        "<body style='height:300px' ondragover='event.preventDefault()'"
        " ondrop='event.preventDefault(); window.dropped = event.dataTransfer.getData(\"text\")'>");
    KvoWebView view;
    view.setAcceptDrops(true);
    QVERIFY(show(view, m_pages.url("drop")));
    QMimeData data;
    data.setText("dropped");
    const QPoint pos(100, 100);
    // Plays a whole drag from entering to dropping and returns what the page has received. The
    // polling below calls it afresh each time, so a drag that comes too early for the page is
    // simply repeated.
    const auto drop = [&] {
        QDragEnterEvent enter(pos, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(view.renderPage(), &enter);
        QDragMoveEvent move(pos, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(view.renderPage(), &move);
        QTest::qWait(50); // the page says whether it wants it
        QDropEvent drop(pos, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        QApplication::sendEvent(view.renderPage(), &drop);
        return valueOf(view, "window.dropped").toString();
    };
    QTRY_COMPARE(drop(), QString("dropped"));
}

void TestViews::playsSoundWithoutAClick()
{
    m_pages.add("sound", "sound");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("sound")));
    // Without a click, browsers usually leave a new audio context suspended. The closing 0 makes
    // the script's result a plain number instead of the context object.
    valueOf(view, "window.audio = new AudioContext(); 0");
    QTRY_COMPARE(valueOf(view, "audio.state").toString(), QString("running"));
}

void TestViews::offersToCopyAndPaste()
{
    m_pages.add(
        "field", "<body style='margin:0'><input id=field value=text style='width:200px;height:30px'>");
    KvoWebView view;
    QVERIFY(show(view, m_pages.url("field")));
    // Inside the field, which covers 200 by 30 pixels from the corner, but to the right of its
    // short text.
    QTest::mouseClick(view.renderPage(), Qt::RightButton, {}, QPoint(150, 15));
    QTRY_VERIFY(QApplication::activePopupWidget());
    QStringList texts;
    for (const QAction *action : QApplication::activePopupWidget()->actions())
        texts.append(action->text());
    // On failure the message lists the entries that the menu did have.
    QVERIFY2(texts.contains("Select all"), qPrintable(texts.join(", ")));
    QApplication::activePopupWidget()->close();

    // Nothing of the engine's own menu.
    QTest::mouseClick(view.renderPage(), Qt::RightButton, {}, QPoint(300, 300));
    // A round trip to the page gives a menu time to open before its absence is checked. The click
    // was at (300, 300), well outside the field.
    valueOf(view, "0");
    QVERIFY(!QApplication::activePopupWidget());
}

int main(int argc, char *argv[])
{
    return runBrowserTests<TestViews>(argc, argv);
}

#include "tst_views.moc"
