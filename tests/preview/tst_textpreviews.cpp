/*
 * Opens files in preview windows and acts as their user: it reads pages by script, types, presses
 * buttons and answers message boxes. A test sets what the cloud will answer, opens a window, wraps
 * it in a TextPreview and polls until the page is ready. A file opened with a record() gets its
 * content from the path "f", which setContent() fills. The answer to a box has to be arranged
 * before the click that opens it. One client serves all tests, so what one of them saves can be
 * met by the next.
 */
#include "previewclient.h"

#include <codeEditor/codeeditorform.h>
#include <codeEditor/codefile.h>
#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <support/widgetaudit.h>

#include <KvoBase/cloudapi.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoWidgets/bubbletipswidget.h>
#include <KvoWidgets/textwebview.h>
#include <KvoWidgets/unsenttext.h>
#include <shell/client.h>

#include <QApplication>
#include <QComboBox>
#include <QJsonDocument>
#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QWindow>

namespace {

// Opened by name alone, without a record. gameIsSaved() leaves its moves in this file, so
// givenUpMovesStayAway(), which runs later, must not count on an untouched board.
const QString Game = QStringLiteral("Light the squares.egame");

// A preview of a text or of the page it stands for, and what its user sees and does.
class TextPreview final
{
public:
    // Takes over the window. The form and the view are looked up once and belong to the window.
    explicit TextPreview(CoursewarePreviewWidget *window)
        : window(window)
        , form(window->findChild<CodeEditorForm *>())
        , view(window->findChild<TextWebView *>())
    { }
    // Does nothing if the window has already closed and deleted itself, as the pointer is null by
    // then.
    ~TextPreview() { delete window; }

    QVariant run(const QString &script) const { return PreviewClient::valueInPage(view, script); }
    // Empty until the page has loaded, and also for a page without an h1. Waiting for a certain
    // heading therefore waits for the load as well.
    QString heading() const // of a page
    {
        return view->page()->isLoadFinished()
            ? run("(document.querySelector('h1') || {textContent: ''}).textContent").toString()
            : QString();
    }
    // The editor hands over its content as a JSON array whose first entry is the text. An empty
    // result can mean that the editor has not loaded yet, so a test that expects an empty text
    // would have to wait for loadFinished() first.
    QString text() const // in the editor
    {
        if (!view->loadFinished())
            return QString();
        return QJsonDocument::fromJson(run("textEditor.content()").toString().toUtf8())[0].toString();
    }
    QString language() const { return form->findChild<QComboBox *>()->currentText(); }
    bool saysError() const { return form->findChild<QWidget *>("errorMaskWidget")->isVisible(); }
    QPushButton *button(const char *name) const { return window->findChild<QPushButton *>(name); }
    QPushButton *save() const { return button("pushButton"); }
    BubbleTipsWidget *tip() const { return form->findChild<BubbleTipsWidget *>(); }

    // Becomes null when the window is deleted, which is how the tests notice that it has closed.
    // The form and the view below are plain pointers and must not be used after that.
    const QPointer<CoursewarePreviewWidget> window;
    CodeEditorForm *const form;
    TextWebView *const view;

private:
    // The end of a copy would delete the window that the other one still uses.
    Q_DISABLE_COPY(TextPreview)
};

// The next one: it stops whoever opens it.
void answerBox(QMessageBox::StandardButton answer)
{
    // A modal box runs its own event loop inside the click that opened it, so only a timer started
    // beforehand can answer it. It looks every 50 ms until a box is there. If none appears it goes
    // on waiting and answers a box of a later step, so arrange an answer only where a box is due.
    auto *timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, timer, [timer, answer] {
        if (auto *box = qobject_cast<KvoMessageBox *>(QApplication::activeModalWidget())) {
            timer->deleteLater();
            // Stopped before the click, because deleteLater() takes effect only later and the
            // timer could otherwise fire again and answer the next box too.
            timer->stop();
            box->button(answer)->click();
        }
    });
    timer->start(50);
}

// Describes a file whose content lies at the path "f". For "text" the result ends in
// "sourceType":"text"}}}. The type decides how the content is taken: as the text itself, as a link
// or as a game.
QByteArray record(const char *sourceType)
{
    return QByteArray(R"({"kvoFileType":"kvo-text","output":{"SIZELIMITED":{"path":"f","sourceType":")")
        + sourceType + R"("}}})";
}

} // namespace

// Texts, web pages, links and games outside a class.
class TestTextPreviews : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void textIsRead_data();
    void textIsRead();
    void showsWhatIsNotSavedYet();
    void htmlTurnsToItsSourceAndBack();
    void namesAPage_data();
    void namesAPage();
    void asksBeforeEntriesAreLost();
    void gameIsSaved();
    void gameIsPlayedByKeysAsItLoads();
    void givenUpMovesStayAway();
    void missingFileCloses();

private:
    void setContent(const QByteArray &content);

    PreviewClient m_client;
};

void TestTextPreviews::initTestCase()
{
    // If this fails, Qt Test runs none of the tests.
    QVERIFY(m_client.start());
}

// Has to come before the window is opened, as "f" is the path that record() names.
void TestTextPreviews::setContent(const QByteArray &content)
{
    CloudAnswer answer;
    answer.body = content;
    m_client.cloud->setAnswers("f", {answer});
}

void TestTextPreviews::textIsRead_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("language");
    QTest::addColumn<bool>("canChangeInClass");

    QTest::newRow("code") << "a.py" << QByteArray("print('Hi')\r\n") << "print('Hi')\r\n"
                          << "Python" << true;
    // The length of 3 is given because the text would otherwise end at the NUL, after "a".
    QTest::newRow("NUL") << "a.txt" << QByteArray("a\0b", 3) << QString::fromUtf8("a\0b", 3) << "Plain Text"
                         << true;
    // These bytes are not valid UTF-8: C4 starts a pair, but E3 cannot continue it. Read as GBK,
    // C4 E3 and BA C3 are the two characters expected.
    QTest::newRow("GBK") << "a.txt" << QByteArray("\xC4\xE3\xBA\xC3") << QString::fromUtf8("你好")
                         << "Plain Text" << false;
}

void TestTextPreviews::textIsRead()
{
    QFETCH(QString, name);
    QFETCH(QByteArray, content);
    QFETCH(QString, text);

    setContent(content);
    const TextPreview preview(m_client.open(name, record("text")));
    QTRY_VERIFY(preview.view->loadFinished());
    QTRY_COMPARE(preview.text(), text);
    QTRY_VERIFY(!preview.language().isEmpty());
    QTEST(preview.language(), "language");
    QVERIFY(!preview.button("btnEidt")->isVisible());
    QVERIFY(preview.view->isAncestorOf(QApplication::focusWidget())); // its reader scrolls and copies at once
    // The key goes to the widget that renders the page, so it takes the way of real typing. The
    // text is compared again afterwards.
    QTest::keyClicks(preview.view->renderPage(), "x");
    QCOMPARE(preview.text(), text); // it can only be read
    QCOMPARE(preview.run("getComputedStyle(document.querySelector('.CodeMirror-cursors')).display"), "none");
    // The label has a text just for the rows that expect true here, so not for the GBK one.
    QTEST(!preview.form->findChild<QLabel *>("label_whereToEdit")->text().isEmpty(), "canChangeInClass");
    PreviewClient::takePicture("text");
}

// A class has closed it, and it stays on this computer.
void TestTextPreviews::showsWhatIsNotSavedYet()
{
    const QStringList names{"Prime numbers.py", "My island.html"};
    for (const CoursewareFolder::File &entry : m_client.folder.files()) {
        if (!names.contains(entry.name))
            continue;
        CodeFile inClass;
        // The kept text is found by the file's id and the user, joined by a hyphen. Both must
        // match what the preview looks for.
        inClass.windowId = QStringLiteral("%1-%2").arg(entry.id).arg(PreviewClient::User);
        QFile file(entry.path);
        QVERIFY(file.open(QIODevice::ReadOnly));
        inClass.savedText = QString::fromUtf8(file.readAll());
        const QString written = inClass.savedText + "written in class";
        // The text is kept along with the saved text it was based on. That one equals the file
        // here, so the preview shows what was written.
        QVERIFY(inClass.keep(*inClass.findKept(), written, {}));
        for (int i = 0; i < 2; ++i) { // it stays until it is saved
            const TextPreview preview(m_client.open(entry.name));
            QTRY_COMPARE(preview.text(), written);
            PreviewClient::takePicture("unsaved text");

            const QSignalSpy shared(preview.window, &CoursewarePreviewWidget::signalShareFile);
            for (const auto answer : {QMessageBox::No, QMessageBox::Yes}) { // the file goes out without it
                answerBox(answer);
                preview.button("btn_share")->click();
                // After No the count is still 0, after Yes it is 1. It can be compared at once, as
                // click() returns only when the box has been answered. The spy is new in each
                // round, so the count starts at 0 again.
                QCOMPARE(shared.size(), int(answer == QMessageBox::Yes));
            }
            answerBox(QMessageBox::No);
            preview.button("btn_download")->click();
            QVERIFY(m_client.cloud->requests(CloudApi::FileDownload).isEmpty());
        }

        // Now the kept text is based on a saved text that differs from the file, so the preview
        // has to show the file instead.
        inClass.savedText += "saved since";
        QVERIFY(inClass.keep(*inClass.findKept(), written, {}));
        const TextPreview preview(m_client.open(entry.name));
        // The web page opens as a page and must be turned to its source before text() can read it;
        // the Python file shows its text straight away.
        if (QPushButton *edit = preview.button("btnEidt"); edit->isVisible()) {
            QTRY_VERIFY(edit->isEnabled());
            edit->click();
        }
        QTRY_VERIFY(!preview.text().isEmpty());
        QVERIFY(!preview.text().contains("written in class"));
        inClass.findKept()->keep({});
    }
}

void TestTextPreviews::htmlTurnsToItsSourceAndBack()
{
    const TextPreview preview(m_client.open("My island.html"));
    QPushButton *edit = preview.button("btnEidt");
    // The button is there from the start but can be pressed only once the page has loaded.
    QVERIFY(edit->isVisible() && !edit->isEnabled());
    QTRY_VERIFY(edit->isEnabled());
    QTRY_VERIFY(!preview.heading().isEmpty());
    const QString heading = preview.heading();
    QVERIFY(!preview.form->controlBar()->isVisible());
    PreviewClient::takePicture("HTML page");
    QCOMPARE(WidgetAudit::faults(preview.window), QStringList());

    preview.view->setFocus();
    // Entries need a field, so one is added to the page. The focus is set twice: the view must
    // have it in the window and the field within the page, or the key would not arrive. The
    // closing 0 gives the script a plain result, as focus() returns none.
    preview.run(
        "document.body.append(document.createElement('input')); document.querySelector('input').focus(); 0");
    QTest::keyClick(preview.window->windowHandle(), Qt::Key_A);
    QTRY_VERIFY(preview.form->holdsEntries());
    // No keeps the page and what was typed; Yes gives it up and loads the source.
    answerBox(QMessageBox::No);
    edit->click();
    QVERIFY(!preview.form->showsSource());
    answerBox(QMessageBox::Yes);
    edit->click();
    QVERIFY(!edit->isEnabled());
    QTRY_VERIFY(preview.text().contains("<h1>" + heading));
    QTRY_COMPARE(preview.language(), "HTML");
    PreviewClient::takePicture("HTML source");
    QCOMPARE(WidgetAudit::faults(preview.window), QStringList());

    // No answer is arranged here, since nothing was typed in the source and no box is due.
    edit->click();
    QTRY_COMPARE(preview.heading(), heading);
    QVERIFY(!preview.form->controlBar()->isVisible());
}

void TestTextPreviews::namesAPage_data()
{
    QTest::addColumn<QByteArray>("type");
    QTest::addColumn<QByteArray>("content"); // @: the web server
    QTest::addColumn<QString>("heading"); // empty: the error is shown

    // A row without a heading expects the error.
    const auto row = [](const char *name, const char *type, const char *content, const char *heading = "") {
        QTest::newRow(name) << QByteArray(type) << QByteArray(content) << heading;
    };
    const char game[] = "Light the squares";
    row("link with blanks", "edlink", " \n @/web/game.html \r\n", game);
    row("link by its path", "edlink", "/web/game.html", game);
    row("game", "egame", R"({"fileUrl":"/web/game.html#1"})", game);
    // The address is the one that gives no page in the row "no server", yet the game is expected.
    // So only the path of a saved game's address counts, and the server is the present one.
    row("game saved in another class", "egame", R"({"fileUrl":"http://127.0.0.1:9/web/game.html#1"})", game);
    row("link to a program", "edlink", "file:///bin/sh");
    row("no link", "edlink", "Once upon a time");
    row("missing page", "edlink", "@/web/none.html");
    row("no server", "edlink", "http://127.0.0.1:9/");
    row("game as a list", "egame", R"(["/web/game.html"])");
    row("game as a script", "egame", R"({"fileUrl":"javascript:close"})");
    row("empty game", "egame", "");
}

void TestTextPreviews::namesAPage()
{
    QFETCH(QByteArray, type);
    QFETCH(QByteArray, content);
    QFETCH(QString, heading);

    // Rows without an @ stay as they are, which leaves paths and foreign addresses to the preview.
    setContent(content.replace("@", m_client.cloud.address().toUtf8()));
    const TextPreview preview(m_client.open("Page", record(type)));
    if (heading.isEmpty())
        QTRY_VERIFY(preview.saysError());
    else
        QTRY_COMPARE(preview.heading(), heading);
    // Nothing has been changed, so saving must be impossible, whether the button is hidden or
    // disabled.
    QVERIFY(!preview.save()->isVisible() || !preview.save()->isEnabled());
    if (qstrcmp(QTest::currentDataTag(), "no server") == 0)
        PreviewClient::takePicture("no page");
    QCOMPARE(WidgetAudit::faults(preview.window), QStringList());
}

void TestTextPreviews::asksBeforeEntriesAreLost()
{
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = "<h1>Plates</h1><input>";
    m_client.cloud->setAnswers("questions.html", {page});
    setContent("/questions.html");
    const TextPreview preview(m_client.open("Questions.edlink", record("edlink")));
    QTRY_COMPARE(preview.heading(), "Plates");
    preview.view->setFocus();
    preview.run("document.querySelector('input').focus(); 0");
    QTest::keyClick(preview.window->windowHandle(), Qt::Key_A);
    QTRY_VERIFY(preview.form->holdsEntries());
    // For entries in a page, No means that the window stays. For a game's moves it closes the
    // window without saving, as givenUpMovesStayAway() shows.
    answerBox(QMessageBox::No);
    preview.button("btn_close")->click();
    QVERIFY(preview.window);
    answerBox(QMessageBox::Yes);
    preview.button("btn_close")->click();
    QTRY_VERIFY(!preview.window);
}

void TestTextPreviews::gameIsSaved()
{
    const QString press = "document.querySelector('#board button:nth-child(%1)').click(); 0";
    const QString lit = "document.querySelectorAll('[aria-pressed=true]').length";
    // Carries the number of lit squares from the first window to the second, which must show the
    // same board.
    int count = 0;
    {
        const TextPreview preview(m_client.open(Game));
        QTRY_COMPARE(preview.heading(), "Light the squares");
        QVERIFY(!preview.save()->isEnabled() && !preview.tip());
        for (const char *name : {"btn_share", "btn_download", "btnSaveToCloud", "btn_print"})
            QVERIFY(!preview.button(name)->isVisible());

        preview.run(press.arg(1));
        QTRY_VERIFY(preview.save()->isEnabled() && preview.tip());
        PreviewClient::takePicture("game");
        QCOMPARE(WidgetAudit::faults(preview.window), QStringList());
        preview.save()->click();
        QVERIFY(!preview.save()->isEnabled());
        // The save under way does not include this move, so the button has to become enabled again
        // instead of staying disabled when the save ends.
        preview.run(press.arg(6)); // while the file is on its way
        QTRY_VERIFY(preview.save()->isEnabled());
        preview.tip()->findChild<QPushButton *>()->click();
        QTRY_VERIFY(!preview.tip());

        count = preview.run(lit).toInt();
        // Move 6 may not be saved yet; Yes saves it while closing, and the second window then
        // counts it.
        answerBox(QMessageBox::Yes);
        preview.button("btn_close")->click();
        QTRY_VERIFY(!preview.window);
    }

    const TextPreview preview(m_client.open(Game));
    QTRY_COMPARE(preview.heading(), "Light the squares");
    QCOMPARE(preview.run(lit).toInt(), count);
    preview.run(press.arg(1));
    QTRY_VERIFY(preview.save()->isEnabled());
    QVERIFY(!preview.tip()); // dismissed for good

    // What the cloud refuses stays open.
    const int saves = m_client.cloud->requests(CloudApi::EditFile).size();
    // The requests were counted beforehand, so that the wait below sees the new one and not the
    // earlier saves.
    m_client.cloud->setAnswers(CloudApi::EditFile, {CloudAnswer::failure(105)});
    answerBox(QMessageBox::Yes);
    preview.button("btn_close")->click();
    QTRY_VERIFY(m_client.cloud->requests(CloudApi::EditFile).size() > saves);
    // Ends the wait on either outcome, so that a window that closed wrongly is reported by the
    // check below. The pause after it leaves time for a late closing.
    QTRY_VERIFY(!preview.window || preview.save()->isEnabled());
    QTest::qWait(100);
    QVERIFY(preview.window);

    // Of a file that somebody has deleted it makes a new one.
    m_client.cloud->setAnswers(CloudApi::EditFile, {CloudAnswer::failure(100)});
    // The refused edit is followed by an upload, and the button is disabled again once the game is
    // saved that way.
    preview.save()->click();
    QTRY_COMPARE(m_client.cloud->requests(CloudApi::UploadFile).size(), 1);
    QTRY_VERIFY(!preview.save()->isEnabled());

    preview.run(press.arg(2));
    QTRY_VERIFY(preview.save()->isEnabled());
    answerBox(QMessageBox::No);
    preview.window->windowHandle()->close(); // as by Alt+F4
    QTRY_VERIFY(!preview.window);
}

void TestTextPreviews::givenUpMovesStayAway()
{
    {
        const TextPreview preview(m_client.open(Game));
        QTRY_COMPARE(preview.heading(), "Light the squares");
        preview.run("document.querySelector('#board button:nth-child(2)').click(); 0");
        QTRY_VERIFY(preview.save()->isEnabled());
        answerBox(QMessageBox::No);
        preview.button("btn_close")->click();
        QTRY_VERIFY(!preview.window);
    }
    const TextPreview preview(m_client.open(Game));
    QTRY_COMPARE(preview.heading(), "Light the squares");
    // Something that must not happen cannot be polled for, hence a fixed wait.
    QTest::qWait(300); // it would be told of them once it has loaded
    QVERIFY(!preview.save()->isEnabled());
}

void TestTextPreviews::gameIsPlayedByKeysAsItLoads()
{
    CloudAnswer late = CloudAnswer::notFound();
    // The image holds back the end of loading for 5 seconds. The steps up to the check of
    // isLoadFinished() have to fit into that time.
    late.delayMs = 5000;
    m_client.cloud->setAnswers("late.png", {late});
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = "<img src='late.png'><script>onkeydown = () => { location.hash = 'moved'; }</script>";
    m_client.cloud->setAnswers("slow.html", {page});
    setContent(R"({"fileUrl":"/slow.html"})");

    const TextPreview preview(m_client.open("Slow.egame", record("egame")));
    // heading() would stay empty here until the load ends, so the test waits for the key handler
    // instead.
    QTRY_VERIFY(preview.run("!!window.onkeydown").toBool());
    preview.view->setFocus(); // as Tab does
    QTest::keyClick(preview.window->windowHandle(), Qt::Key_Right);
    QTRY_COMPARE(preview.run("location.hash").toString(), "#moved");
    QVERIFY(!preview.view->page()->isLoadFinished());
    // The script changes nothing but the part of the address after #, so that alone counts as a
    // move to save, even before the page has loaded.
    QTRY_VERIFY(preview.save()->isEnabled());
}

void TestTextPreviews::missingFileCloses()
{
    CloudAnswer late = CloudAnswer::notFound();
    // Without the delay the box could open before answerBox() has been called.
    late.delayMs = 300; // the window is there before
    m_client.cloud->setAnswers("f", {late});
    const TextPreview preview(m_client.open("a.txt", record("text")));
    answerBox(QMessageBox::Ok);
    QTRY_VERIFY(!preview.window);
}

int main(int argc, char **argv)
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestTextPreviews test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_textpreviews.moc"
