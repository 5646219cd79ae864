#include <browser/browsertest.h>

#include <KvoWidgets/textwebview.h>

#include <QJsonDocument>
#include <QRandomGenerator>
#include <QSignalSpy>

#include <memory>
#include <random>

namespace {

constexpr int Patience = 20000; // ms

// A member's editor. What it tells the others waits until the test hands it on.
class Member final
{
public:
    explicit Member(quint64 uid, const QJsonValue &text = QJsonValue::Null)
        : uid(uid)
    {
        view.resize(500, 300);
        view.setIsClassroom(true);
        view.setAuthority(true);
        view.setWriter(uid);
        view.setFileSuffix("py");
        if (text.isString())
            view.setInitText(text.toString());
        QObject::connect(&view, &TextWebView::sendPalette, [this](const QString &state) { states += state; });
        QObject::connect(&view, &TextWebView::sendAntMove, [this](const QString &step) { steps += step; });
        view.show();
    }

    bool open()
    {
        QSignalSpy ready(&view, &TextWebView::signalReady);
        view.initHtml();
        return ready.wait(Patience);
    }

    QString text()
    {
        QString text = "no answer";
        QEventLoop loop;
        view.saveContent([&](const QString &content) {
            text = content;
            loop.quit();
        });
        QTimer::singleShot(Patience, &loop, &QEventLoop::quit);
        loop.exec();
        return text;
    }

    // In the editor as a key or a paste does it.
    QVariant run(const QString &script)
    {
        return valueOf(view,
            "(() => { const editor = document.querySelector('.CodeMirror').CodeMirror; " + script + " })()");
    }

    void replace(int from, int to, const QString &text)
    {
        const QString literal = QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact);
        run(QString("editor.replaceRange(%1[0], editor.posFromIndex(%2), editor.posFromIndex(%3), '+input')")
                .arg(literal)
                .arg(from)
                .arg(to));
    }

    void hear(Member &other)
    {
        for (const QString &step : qAsConst(other.steps))
            view.setAntMoveStatus(step, other.uid);
        for (const QString &state : qAsConst(other.states))
            view.setPaletteStatus(state);
    }

    const quint64 uid;
    TextWebView view;
    QStringList states;
    QStringList steps;
};

} // namespace

// The page in which a class writes code, without the class.
class TestTextEditor : public QObject
{
    Q_OBJECT

private slots:
    void fileComesBack_data();
    void fileComesBack();
    void membersWriteAtOnce();
};

void TestTextEditor::fileComesBack_data()
{
    QTest::addColumn<QString>("text");
    const auto row = [](const char *name, const QString &text) { QTest::newRow(name) << text; };
    row("empty", "");
    row("NUL", QString("a") + QChar(0) + "b\n");
    row("all letters",
        QString::fromUtf8("\xef\xbb\xbf中文 😀👩‍👩‍👧 \t\\\"'</script>") + QChar(0x2028)
            + "\n");
    row("CR LF", "a\r\n\r\nb\r\n");
    row("mixed line ends", "a\r\nb\nc\rd\r\r\n");
    row("CR only", "a\rb\r");
}

void TestTextEditor::fileComesBack()
{
    QFETCH(QString, text);
    Member member(1, text);
    QVERIFY(member.open());
    QCOMPARE(member.text(), text);
    Member other(2);
    QVERIFY(other.open());
    other.hear(member);
    QCOMPARE(other.text(), text);
}

void TestTextEditor::membersWriteAtOnce()
{
    Member teacher(1, "one\ntwo\nthree\n"), student(2);
    QVERIFY(teacher.open() && student.open());
    student.hear(teacher);
    teacher.replace(0, 0, "A");
    student.replace(0, 0, "B");
    teacher.hear(student);
    student.hear(teacher);
    QCOMPARE(teacher.text(), student.text());
}

int main(int argc, char *argv[])
{
    return runBrowserTests<TestTextEditor>(argc, argv);
}

#include "tst_texteditor.moc"
