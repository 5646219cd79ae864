#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QColor>
#include <QTest>

namespace {

constexpr int Patience = 30000; // ms; on a loaded machine a browser starts slowly
const char Window[] = "StudyActivity";

// The sample page has a colour of its own for each status of the activity.
enum Status { Overview, Answering, Testing, Ended, Explaining, Reviewing };
const char *const Colours[] = {"#20242e", "#1e2a3a", "#33261e", "#2a2a2a", "#1f3328", "#2c2338"};

// The window with the activity, at one member.
class Activity final
{
public:
    explicit Activity(TestMember &member, const char *window = Window)
        : m_member(member)
        , m_window(window)
    { }

    QJsonValue ask(const char *command, QJsonObject arguments = {})
    {
        arguments.insert("window", m_window);
        return m_member.ask(command, arguments);
    }
    bool isOpen() { return !m_member.window(m_window).isEmpty(); }

    // On his own page.
    QJsonValue script(const QString &script)
    {
        return isOpen() ? ask("webScript", {{"script", script}}) : QJsonValue();
    }
    bool worksIn(Status status)
    {
        return script("document.body && document.body.dataset.status") == QString::number(status);
    }
    void press(const char *button, const char *beside = "")
    {
        script(QStringLiteral(
            "[...document.querySelectorAll('button')].find(button => button.textContent === '%1'"
            " && button.parentNode.textContent.includes('%2')).click()")
                   .arg(QLatin1String(button), QLatin1String(beside)));
    }
    void type(const char *answer)
    {
        script("document.getElementById('answer').focus()");
        ask("typeInPage", {{"text", answer}});
    }
    QString typed() { return script("document.getElementById('answer').value").toString(); }

    // On another member's.
    bool watches(Status status)
    {
        if (!isOpen())
            return false;
        const QColor shown(ask("watchedPage").toString()), expected(Colours[status]);
        return shown.isValid() && qAbs(shown.red() - expected.red()) < 5
            && qAbs(shown.green() - expected.green()) < 5 && qAbs(shown.blue() - expected.blue()) < 5;
    }

private:
    TestMember &m_member;
    const QString m_window;
};

} // namespace

#define WAIT_FOR(condition) QVERIFY(QTest::qWaitFor([&] { return condition; }, Patience))

class TestStudyActivities : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void explainingGoesRound();
    void testGoesOn();

private:
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestStudyActivities::initTestCase()
{
    m_cloud.setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
}

// The class works on an exercise; then the teacher explains it, an assistant, a student, and the teacher
// again.
void TestStudyActivities::explainingGoesRound()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant", "--user=Ines"}), mia(2, m_cloud);
    Activity teacher(clara), assistant(ines), student(mia);
    clara.ask("authorize", {{"user", double(mia.userId())}});
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    WAIT_FOR(assistant.watches(Overview) && student.watches(Overview));
    clara.takePicture("overview");

    teacher.press("Start", "Angles");
    WAIT_FOR(student.worksIn(Answering) && assistant.worksIn(Answering));
    student.type("70 degrees");
    student.press("Hand in");
    WAIT_FOR(
        teacher.script("document.getElementById('answers').textContent").toString().contains("70 degrees"));
    clara.takePicture("answering");

    teacher.press("Discuss");
    WAIT_FOR(assistant.watches(Explaining) && student.watches(Explaining));
    QVERIFY(teacher.worksIn(Explaining));

    teacher.press("Let explain", "Ines");
    WAIT_FOR(assistant.worksIn(Explaining));
    WAIT_FOR(teacher.watches(Explaining) && student.watches(Explaining));
    clara.takePicture("assistant explains");

    assistant.press("Let explain", "70 degrees");
    WAIT_FOR(student.worksIn(Explaining));
    WAIT_FOR(teacher.watches(Explaining) && assistant.watches(Explaining));
    clara.takePicture("student explains");

    student.press("Give back");
    WAIT_FOR(teacher.worksIn(Explaining));
    WAIT_FOR(assistant.watches(Explaining) && student.watches(Explaining));
    teacher.press("Back to the course");
    WAIT_FOR(assistant.watches(Overview) && student.watches(Overview));
}

// Nobody loses what he has typed, whatever happens to the others or to his line.
void TestStudyActivities::testGoesOn()
{
    auto clara = std::make_unique<TestMember>(0, m_cloud);
    TestMember mia(2, m_cloud), ben(3, m_cloud);
    Activity student(mia), other(ben);
    clara->ask("openActivity");
    WAIT_FOR(Activity(*clara).worksIn(Overview));
    Activity(*clara).press("Start", "Areas");
    WAIT_FOR(student.worksIn(Testing) && other.worksIn(Testing));
    student.type("130 m");
    other.type("1000 m2");

    TestMember ines(1, m_cloud, {"--assistant", "--user=Ines"});
    Activity assistant(ines);
    WAIT_FOR(assistant.worksIn(Testing));

    mia.ask("cut");
    WAIT_FOR(student.worksIn(Testing));
    QCOMPARE(student.typed(), QString("130 m"));

    clara->kill();
    clara = std::make_unique<TestMember>(0, m_cloud);
    WAIT_FOR(Activity(*clara).worksIn(Testing));
    for (Activity *activity : {&assistant, &student, &other})
        QVERIFY(activity->worksIn(Testing));
    QCOMPARE(student.typed(), QString("130 m"));
    QCOMPARE(other.typed(), QString("1000 m2"));
    student.press("Hand in");
    WAIT_FOR(student.script("document.getElementById('state').textContent") == "Handed in");
    ines.takePicture("test");
}

QTEST_GUILESS_MAIN(TestStudyActivities)
#include "tst_studyactivities.moc"
