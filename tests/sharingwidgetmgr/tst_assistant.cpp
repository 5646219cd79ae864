/*
 * Runs one test function over a table in which each row opens one window, and checks what two
 * members may do there by command. A row's traits decide which answers are expected. The student
 * goes first and must leave the window unchanged, then the teacher gives the commands, and their
 * effect is read from the student's side. Each row closes its window at the end, because the
 * members are started on the first row and shared by the later ones.
 */
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

#include <memory>

// Spoken commands and the presenter pen do what the member could do himself, in windows of every kind.
class AssistantTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { m_cloud.setHandler(CoursewareFolder::sample()); }
    void doesWhatTheMemberMay_data();
    void doesWhatTheMemberMay();
    void cleanupTestCase();

private:
    // Bits that a row combines. Paged and Numbered are apart because a spreadsheet can turn to the
    // next page but has no page 2 to go to.
    enum Trait {
        Other = 0,
        Courseware = 0x1, // as the assistant means it
        Media = 0x2,
        Paged = 0x4,
        Numbered = 0x8, // pages
        Asks = 0x10, // before it closes
    };

    CloudServer m_cloud;
    std::unique_ptr<TestMember> m_teacher; // both see all windows, one after the other
    std::unique_ptr<TestMember> m_student;
};

void AssistantTest::doesWhatTheMemberMay_data()
{
    QTest::addColumn<QString>("command");
    QTest::addColumn<QJsonObject>("arguments");
    QTest::addColumn<int>("traits");

    // The row's name is also the name of the file to open.
    const auto file = [](const char *name, int traits) {
        QTest::newRow(name) << "open" << QJsonObject{{"file", name}} << traits;
    };
    file("The water cycle.pdf", Courseware | Paged | Numbered);
    file("Volcanoes.pptx", Courseware | Paged | Numbered);
    file("School fair.xlsx", Courseware | Paged);
    file("Drawing together.eda", Courseware);
    file("The planets.edu", Courseware | Asks);
    file("Counting.mp4", Courseware | Media);
    file("Beeps.mp3", Courseware | Media);
    // Paged without Courseware: the pen turns its pages, while the spoken "next page" is answered
    // with "No such file is open."
    file("Prime numbers.py", Paged);
    file("Field trip.edoc", Other);
    file("Light the squares.egame", Other);

    const QJsonObject page{{"url", m_cloud.address()}};
    // The cast is needed because a value must have exactly the type of its column, here int and
    // not Trait.
    QTest::newRow("web page") << "openPage" << page << int(Other);
    QTest::newRow("practice page") << "openPage"
                                   << QJsonObject{{"url", m_cloud.address()}, {"practice", true}}
                                   << int(Other);
    QTest::newRow("picture") << "showImage" << QJsonObject{{"window", "photo"}, {"src", "homework/page1.png"}}
                             << int(Other);
    QTest::newRow("remote desktop") << "openRemoteDesktop" << QJsonObject{{"port", 9}} << int(Other);
    QTest::newRow("casting") << "openCasting" << QJsonObject() << int(Other);
    QTest::newRow("phone") << "openPhone" << QJsonObject() << int(Other);
    QTest::newRow("homework") << "openHomework" << page << int(Other);
    QTest::newRow("study activity") << "openActivity" << page << int(Other);
    QTest::newRow("exam") << "openExam" << QJsonObject() << int(Other);
    QTest::newRow("test paper") << "openResource" << QJsonObject{{"type", "paper"}, {"title", "Test"}}
                                << int(Other);
}

void AssistantTest::doesWhatTheMemberMay()
{
    QFETCH(QString, command);
    QFETCH(QJsonObject, arguments);
    QFETCH(int, traits);
    if (!m_teacher) {
        m_teacher = std::make_unique<TestMember>(0, m_cloud);
        m_student = std::make_unique<TestMember>(1, m_cloud);
    }

    m_teacher->ask(command.toLatin1(), arguments);
    // The one window must have reached the student before its id is read; the same id then serves
    // for both members.
    QTRY_COMPARE(m_student->ask("windows").toArray().size(), 1);
    const QString id = m_student->ask("windows")[0]["id"].toString();
    const auto say = [&](TestMember &member, const char *words) {
        return member.ask("say", {{"window", id}, {"command", words}}).toObject();
    };

    const QString denied = "Only who may write and draw can do this.";
    const QString noPages = "This window has no pages to turn.";
    const bool isDocument = (traits & Courseware) && !(traits & Media);
    // For other windows the answer stays empty, as nothing takes the command up.
    const auto ifCourseware = [&](const QString &answer) { return traits & Courseware ? answer : QString(); };
    // A video gets "No such file is open.", a drawing file noPages, and a PDF the answer passed
    // in.
    const auto forPages = [&](bool canBeTurned, const QString &answer) {
        return !isDocument ? QString("No such file is open.") : canBeTurned ? answer : noPages;
    };
    const auto forPlayer = [&](const QString &answer) {
        return traits & Media ? answer : QString("No audio or video is open.");
    };

    const QVector<std::pair<const char *, QString>> refused = {
        {"next page", forPages(traits & Paged, denied)},
        {"page 2", forPages(traits & Numbered, denied)},
        {"pen", traits & Paged ? denied : noPages},
        {"pen button", {}},
        {"right key", {}},
        {"play", forPlayer(denied)},
        {"pause", forPlayer(denied)},
        {"full screen", ifCourseware(denied)},
        {"minimise", ifCourseware(denied)},
        {"close", ifCourseware(denied)},
    };
    for (const auto &[words, answer] : refused) {
        const QJsonObject result = say(*m_student, words);
        QCOMPARE(result["answer"].toString(), answer);
        // Only a denial, noPages and "No such file is open." make ok false. It stays true with "No
        // audio or video is open." and with an empty answer.
        QCOMPARE(
            result["ok"].toBool(), answer != denied && answer != noPages && !answer.startsWith("No such"));
        QVERIFY2(!result["changed"].toBool(), words);
    }

    // For the teacher an empty answer means that the command was carried out.
    const QVector<std::pair<const char *, QString>> done = {
        {"next page", forPages(traits & Paged, {})},
        {"pen", traits & Paged ? QString() : noPages},
        {"play", forPlayer({})},
        {"pause", forPlayer({})},
    };
    for (const auto &[words, answer] : done)
        QCOMPARE(say(*m_teacher, words)["answer"].toString(), answer);

    if (traits & Courseware) {
        // Read from the student's window, so the change has to travel there first; hence the QTRY
        // checks below.
        const auto sees = [&](const char *property) { return m_student->window(id)[property].toBool(); };
        say(*m_teacher, "full screen");
        QTRY_VERIFY(sees("maximized"));
        say(*m_teacher, "restore");
        QTRY_VERIFY(!sees("maximized"));
        say(*m_teacher, "minimise");
        QTRY_VERIFY(sees("minimized"));
        QCOMPARE(say(*m_student, "restore")["answer"].toString(), denied);
        // Checked at once, without waiting, since the refused restore must have left the window
        // minimised.
        QVERIFY(sees("minimized"));
        say(*m_teacher, "restore");
        QTRY_VERIFY(!sees("minimized"));
        // A window that Asks does not close until its question is answered, so the Yes has to be
        // pressed from here while the command is still under way.
        m_teacher->tell("say", {{"window", id}, {"command", "close"}});
        if (traits & Asks) { // what the others have typed there would be lost
            QTRY_VERIFY(!m_teacher->ask("dialog").isNull());
            m_teacher->ask("press", {{"button", "Yes"}});
        }
    } else {
        // This command itself says Yes if it is asked about what is written on the window.
        m_teacher->ask("close", {{"window", id}});
    }
    // Both lists must be empty, because the next row waits for exactly one window and takes the
    // first as its own.
    QTRY_VERIFY(
        m_student->ask("windows").toArray().isEmpty() && m_teacher->ask("windows").toArray().isEmpty());
}

void AssistantTest::cleanupTestCase()
{
    // Both members were given m_cloud, so they end while it still exists.
    m_student.reset();
    m_teacher.reset();
}

// A QCoreApplication is enough, as the test reaches the windows only through the members' answers.
QTEST_GUILESS_MAIN(AssistantTest)
#include "tst_assistant.moc"
