#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

namespace {

constexpr int Patience = 30000; // ms; on a loaded machine a browser starts slowly

// A code file in the hands of one member.
class Code final : public FirstWindow
{
public:
    using FirstWindow::FirstWindow;

    void open(const QString &name) { m_member.ask("open", {{"file", name}}); }
    QJsonValue editor(const QString &expression)
    {
        return script("(editor => " + expression + ")(document.querySelector('.CodeMirror').CodeMirror)");
    }
    QString text() { return id().isEmpty() ? QString() : editor("editor.getValue()").toString(); }
    QString line(int number) { return editor(QString("editor.getLine(%1)").arg(number)).toString(); }
    bool isReady() { return !text().isEmpty(); }
    void goTo(int line, int letter)
    {
        const QJsonArray place = editor(QString("(({left, top}) => [Math.ceil(left), Math.ceil(top) + 5])"
                                                "(editor.charCoords({line: %1, ch: %2}, 'window'))")
                                            .arg(line)
                                            .arg(letter))
                                     .toArray();
        ask("click", {{"widget", "page"}, {"at", place}});
    }
    bool type(const QString &text) { return ask("typeInPage", {{"text", text}}).toBool(); }
};

} // namespace

class TestCodeFiles : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void classWritesTogether();

private:
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestCodeFiles::initTestCase()
{
    m_cloud.setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
}

void TestCodeFiles::classWritesTogether()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    teacher.open("Prime numbers.py");
    QTRY_VERIFY_WITH_TIMEOUT(teacher.isReady() && student.isReady(), Patience);
    QCOMPARE(student.text(), teacher.text());
    QVERIFY(!student.type("x"));

    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.read("", "enabled").toBool());
    teacher.goTo(4, 4);
    student.goTo(4, 4);
    QVERIFY(teacher.type("abc") && student.type("xyz"));
    QTRY_COMPARE(student.text(), teacher.text());
    qInfo() << teacher.line(4);
    QTest::qWait(2500);
    teacherMember.takePicture("code teacher");
    studentMember.takePicture("code student");
    qInfo() << teacherMember.ask("audit");
}

QTEST_MAIN(TestCodeFiles)

#include "tst_codefiles.moc"
