#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

namespace {

constexpr int Playing = 1, Paused = 2;
constexpr int FrameMs = 40;
const QString Clip = QStringLiteral("Counting.mp4");

// The first window with a player, as one member has it.
class Screen
{
public:
    explicit Screen(TestMember &member)
        : m_member(member)
    { }

    void open(const QString &file) { m_member.ask("open", {{"file", file}}); }
    QString id() { return m_member.ask("windows").toArray().first().toObject().value("id").toString(); }
    QJsonObject player() { return ask("player").toObject(); }
    bool isLoaded() { return !id().isEmpty() && player().value("loaded").toBool(); }
    int state() { return player().value("state").toInt(); }
    int position() { return player().value("position").toInt(); }
    int frame() { return player().value("frame").toInt(); }

    void click(const char *widget) { ask("click", {{"widget", widget}}); }
    // Presses the slider where that time is.
    void seek(int ms)
    {
        constexpr int Margin = 12, ClipMs = 30000;
        const int width = ask("read", {{"widget", "positionSlider"}, {"property", "width"}}).toInt();
        const int x = Margin + ms * (width - 2 * Margin) / ClipMs;
        ask("click", {{"widget", "positionSlider"}, {"at", QJsonArray{x, 6}}});
    }
    QJsonValue ask(const char *command, QJsonObject arguments = {})
    {
        arguments.insert("window", id());
        return m_member.ask(command, arguments);
    }

    // How many ms this one is ahead, with the time between the two questions taken out.
    int aheadOf(Screen &other)
    {
        const QJsonObject mine = player(), its = other.player();
        return int(mine.value("position").toDouble() - its.value("position").toDouble()
            + its.value("time").toDouble() - mine.value("time").toDouble());
    }

private:
    TestMember &m_member;
};

} // namespace

class TestMedia : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void classWatchesTogether_data();
    void classWatchesTogether();

private:
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestMedia::initTestCase()
{
    m_cloud.setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
}

void TestMedia::init() { }

void TestMedia::classWatchesTogether_data()
{
    QTest::addColumn<QString>("file");
    QTest::newRow("video") << Clip;
    QTest::newRow("encrypted stream") << "Counting-encrypted.mp4";
    QTest::newRow("sound") << "Beeps.mp3";
}

void TestMedia::classWatchesTogether()
{
    QFETCH(QString, file);
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(file);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());

    teacher.click("playButton");
    QTRY_COMPARE(student.state(), Playing);
    QTRY_VERIFY(student.position() > 300);
    QVERIFY2(qAbs(student.aheadOf(teacher)) < 300, qPrintable(QString::number(student.aheadOf(teacher))));

    teacher.seek(20000);
    QTRY_VERIFY(qAbs(student.position() - 20000) < 1000);
    teacher.click("playButton");
    QTRY_COMPARE(student.state(), Paused);

    TestMember lateMember(2, m_cloud);
    Screen late(lateMember);
    QTRY_VERIFY(late.isLoaded());
    for (Screen *screen : {&student, &late}) {
        QTRY_COMPARE(screen->state(), Paused);
        QTRY_VERIFY(qAbs(screen->position() - teacher.position()) <= 2 * FrameMs);
        QTRY_VERIFY(qAbs(screen->frame() - teacher.frame()) <= 2);
    }
}

QTEST_MAIN(TestMedia)
#include "tst_media.moc"
