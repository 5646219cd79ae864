// How quickly a long text can be read outside a class, against a page with a plain editor and the same text.
// Run it in a release build: scripts/with-display build/release/bin/bench_texts

#include <codeEditor/codeeditorform.h>
#include <support/plaineditor.h>
#include <support/plainpage.h>
#include <support/twomembers.h>

#include <cloud/cloudserver.h>
#include <KvoWidgets/textwebview.h>
#include <shell/client.h>

#include <QApplication>

namespace {

constexpr int Rounds = 8;
constexpr QSize PageSize(866, 570);

// Adds whole lines until the size is reached, so the text may be longer than asked for by less
// than one line. The number in each line keeps the lines different.
QByteArray textOf(int megabytes)
{
    QByteArray text;
    for (int line = 0; text.size() < megabytes * 1024 * 1024; ++line)
        text += "print('this is line " + QByteArray::number(line) + "')\n";
    return text;
}

// Returns once the view has reported that it is ready, with no limit of time. The form lives only
// for this call, so a caller who times it also measures building and destroying the form.
void openForm(const QString &address)
{
    CodeEditorForm form(CodeEditorForm::Text, FileKey(), nullptr);
    form.resize(PageSize);
    form.show();
    form.setFileSuffix(QStringLiteral("py"));
    QEventLoop waiting;
    // Connected before the download starts, so that the signal can't come too early to be heard.
    QObject::connect(form.findChild<TextWebView *>(), &TextWebView::signalReady, &waiting, &QEventLoop::quit);
    form.download(QUrl(address));
    waiting.exec();
}

} // namespace

int main(int argc, char *argv[])
{
    Client::prepareApplication();
    const QApplication application(argc, argv);
    hideLog();

    CloudServer cloud;
    useCloud(cloud.address());
    const auto serve = [&cloud](const char *path, const char *type, const QByteArray &body) {
        CloudAnswer answer;
        answer.contentType = type;
        answer.body = body;
        cloud.setAnswers(QLatin1String(path), {answer});
    };
    serve("bare", "text/html",
        plainEditorPage(textOf(1),
            "CodeMirror(document.body, {lineNumbers: true, value: text}).focus(); client.ready();"));
    serve("text.py", "text/plain", textOf(1));
    serve("huge.py", "text/plain", textOf(100));

    std::vector<double> bare, form;
    // The page is a temporary and gone at the end of the statement: its whole life is timed, as
    // that of the form is.
    const auto openBare
        = [&cloud] { PlainPage(cloud.address() + QStringLiteral("/bare"), PageSize, PageSize); };
    openBare(); // starts the browser
    // Both kinds take turns, so that a machine growing slower or faster affects both medians.
    for (int round = 0; round < Rounds; ++round) {
        bare.push_back(milliseconds(openBare));
        form.push_back(milliseconds([&] { openForm(cloud.address() + QStringLiteral("/text.py")); }));
    }
    // Only this comparison decides the exit code; the time for 100 MB is just printed.
    const bool isQuick = compare("a text of 1 MB can be read", median(form), median(bare));
    std::printf("one of 100 MB: %.0f ms\n",
        milliseconds([&] { openForm(cloud.address() + QStringLiteral("/huge.py")); }));
    return isQuick ? 0 : 1;
}
