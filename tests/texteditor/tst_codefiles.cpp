#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTemporaryDir>
#include <QTest>

namespace {

constexpr int Patience = 30000; // ms; on a loaded machine a browser starts slowly

// A code file in the hands of one member.
class Code final : public FirstWindow
{
public:
    using FirstWindow::FirstWindow;

    void open(const CoursewareFolder &disk, const QString &name)
    {
        for (const QJsonValue &file : disk.listing(m_member.userId())) {
            if (file["fileName"] == name)
                m_member.ask("open", {{"entry", file}});
        }
    }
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
    bool type(const QString &text)
    {
        return m_member.ask("activate").toBool() && ask("typeInPage", {{"text", text}}).toBool();
    }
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
    const QTemporaryDir m_disk;
    const CoursewareFolder m_folder = CoursewareFolder::sampleWithFiles(m_disk.path());
};

void TestCodeFiles::initTestCase()
{
    QFile file(m_disk.filePath("long.py"));
    QVERIFY(file.open(QIODevice::WriteOnly));
    for (int line = 0; line < 5000; ++line)
        file.write(QString("line %1\n").arg(line).toUtf8());
    file.close();
    m_cloud.setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
}

// A long file, bad luck with everything, and nothing that anybody has seen is lost.
void TestCodeFiles::classWritesTogether()
{
    TestMember teacherMember(0, m_cloud);
    auto studentMember = std::make_unique<TestMember>(1, m_cloud);
    Code teacher(teacherMember), student(*studentMember);
    teacher.open(m_folder, "long.py");
    QTRY_VERIFY_WITH_TIMEOUT(teacher.isReady() && student.isReady(), Patience);
    QVERIFY(!student.type("x"));
    teacherMember.ask("authorize", {{"user", double(studentMember->userId())}});
    QTRY_VERIFY(student.read("", "enabled").toBool());

    teacher.goTo(1, 0);
    student.goTo(1, 0);
    QVERIFY(teacher.type("abc") && student.type("xyz") && teacher.type("def"));
    QTRY_COMPARE(student.text(), teacher.text());
    QVERIFY(teacher.line(1) == "abcdefxyzline 1" || teacher.line(1) == "xyzabcdefline 1");

    TestMember thirdMember(2, m_cloud);
    Code third(thirdMember);
    QVERIFY(teacher.type("1"));
    QTRY_COMPARE_WITH_TIMEOUT(third.text(), teacher.text(), Patience);

    QVERIFY(teacher.type("2"));
    QTRY_VERIFY(teacher.line(1).contains("12"));
    teacherMember.ask("cut");
    QVERIFY(student.type("3"));
    QTRY_VERIFY(student.line(1).contains("xyz3"));
    QTRY_COMPARE_WITH_TIMEOUT(teacher.text(), student.text(), Patience);
    QTRY_COMPARE(third.text(), student.text());
    QVERIFY(teacher.line(1).contains("abcdef12"));
    QTRY_VERIFY(teacher.type("4"));

    QVERIFY(student.type("5"));
    QTRY_VERIFY(third.line(1).contains("xyz35"));
    studentMember->kill();
    TestMember fourthMember(3, m_cloud);
    Code fourth(fourthMember);
    QTRY_COMPARE_WITH_TIMEOUT(fourth.text(), teacher.text(), Patience);
    QCOMPARE(third.text(), teacher.text());
    QVERIFY(teacher.line(1).contains("xyz35") && teacher.line(1).contains("abcdef124"));
}

QTEST_MAIN(TestCodeFiles)

#include "tst_codefiles.moc"
