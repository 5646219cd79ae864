// How quickly a letter is in another member's editor, against the bare way: a key press in a plain editor, a
// trip through the relay, and a script that inserts the letter in the other one. Run it in a release build:
// scripts/with-display build/release/bin/bench_code

#include <codeEditor/codeeditorwidget/codeeditorwidget.h>
#include <sharingwidgetmgr/classroom.h>
#include <support/plaineditor.h>
#include <support/plainpage.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <KvoWidgets/textwebview.h>

#include <QApplication>
#include <QKeyEvent>

namespace {

constexpr int Rounds = 8;
constexpr int Keys = 40; // each
constexpr int Lines = 5000;
constexpr QSize WindowSize(1280, 900);
const QString FileId = QStringLiteral("1-7");

// Sends what is written in it, and says when a letter has come.
constexpr char PlainEditor[] = R"(
    const editor = CodeMirror(document.body, {lineNumbers: true, value: text});
    let isApplying = false;
    editor.on('change', (_, change) => client.report(isApplying ? '' : change.text[0]));
    const apply = letter => {
        isApplying = true;
        editor.replaceRange(letter, editor.getCursor());
        isApplying = false;
    };
    editor.focus();
    client.ready();
)";

QByteArray longText()
{
    QByteArray text;
    for (int line = 0; line < Lines; ++line)
        text += "print('this is line " + QByteArray::number(line) + "')\n";
    return text;
}

// The keyboard's, and its page's.
void giveFocus(QCefWebView &view)
{
    view.window()->activateWindow();
    view.renderPage()->setFocus();
    while (!view.isActiveWindow())
        wait(50);
    wait(300);
}

void pressKey(QCefWebView &view)
{
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent key(type, Qt::Key_A, Qt::NoModifier, QStringLiteral("a"));
        QCoreApplication::sendEvent(view.renderPage(), &key);
    }
}

// The member who watches: answers as soon as a letter is in that editor.
int follow(const QString &room, const QString &cloud)
{
    useCloud(cloud);
    Classroom classroom(WindowSize, memberOf(room, false));
    const PlainPage plain(cloud + QStringLiteral("/bare"), CodeEditorWidget::OpeningSize, WindowSize);
    const auto bare = applyBare(plain);
    followWindow<CodeEditorWidget>(classroom.manager, [](const CodeEditorWidget *window) {
        TextWebView *view = window->webView();
        replyToReports(view);
        QObject::connect(view, &TextWebView::signalReady, view, [view] {
            view->page()->runJavaScript(QStringLiteral( // the text may be there already
                "(editor => { editor.on('change', () => client.report(''));"
                "if (editor.getValue()) client.report(''); "
                "})(document.querySelector('.CodeMirror').CodeMirror)"));
        });
    });
    reply();
    return QApplication::exec();
}

int lead(const QString &room)
{
    CloudServer cloud;
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = plainEditorPage(longText(), PlainEditor);
    cloud.setAnswers(QStringLiteral("bare"), {page});
    page.contentType = "text/plain";
    page.body = longText();
    cloud.setAnswers(QStringLiteral("long.py"), {page});
    useCloud(cloud.address());
    Classroom classroom(WindowSize, memberOf(room, true));

    Follower follower({room, cloud.address()});
    follower.waitForReply(); // its plain page is there
    PlainPage plain(cloud.address() + QStringLiteral("/bare"), CodeEditorWidget::OpeningSize, WindowSize);
    QObject::connect(
        plain.bridge, &PlainBridge::reported, qApp, [](const QString &letter) { sendBare(letter.toUtf8()); });
    classroom.manager->createCodeEditorWidget(
        FileKey(), FileId, QStringLiteral("long.py"), QStringLiteral("/long.py"));
    auto *window = qobject_cast<CodeEditorWidget *>(classroom.manager->getSharingWidget(FileId));
    follower.waitForReply(); // the other member has the text
    wait(2000); // and nothing more is on its way

    std::vector<double> bare, followed;
    const auto measure = [&follower](QCefWebView &view, std::vector<double> &times) {
        giveFocus(view);
        for (int key = 0; key < Keys; ++key) {
            times.push_back(milliseconds([&] {
                pressKey(view);
                follower.waitForReply();
            }));
        }
    };
    for (int round = 0; round < Rounds; ++round) {
        measure(plain.view, bare);
        measure(*window->webView(), followed);
    }
    window->closeForClass(SharingWidget::Decided);
    return compare("a letter is in another member's editor", median(followed), median(bare)) ? 0 : 1;
}

} // namespace

int main(int argc, char *argv[])
{
    return runTwoMembers(argc, argv, follow, lead);
}
