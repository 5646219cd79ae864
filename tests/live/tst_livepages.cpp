/*
 * Checks that a student sees the whole of a web page that the teacher opens, and goes on seeing it
 * as it changes. Both members are driven by named commands through TestMember::ask, and a small
 * cloud server hands out the page. Colours are looked up at places given as fractions of the
 * picture, so the same checks hold whatever its size. The student's picture follows with a delay,
 * hence the QTRY macros. The steps build on each other: the window stays resized and the page
 * recoloured.
 */
#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QColor>
#include <QTest>

namespace {

constexpr char Window[] = "browser";

// A field in each corner, text, and a list whose entries have a colour that the page has nowhere else.
constexpr char Page[] = R"(<!doctype html><title>page</title>
<style>
    body { margin: 0; padding: 60px; overflow: hidden; font: 15px sans-serif; color: #c03020; background: #e8eeff }
    div { position: fixed; width: 40px; height: 40px }
    select { position: fixed; left: 60px; top: 20px; width: 120px; height: 24px }
    option { background: #00a040; color: #00a040 }
</style>
<div style="left: 0; top: 0; background: #ff0000"></div>
<div style="right: 0; top: 0; background: #0000ff"></div>
<div style="left: 0; bottom: 0; background: #000000"></div>
<div style="right: 0; bottom: 0; background: #ff00ff"></div>
<select><option>One<option>Two<option>Three<option>Four<option>Five<option>Six</select>
<p>Sharp red letters on a light ground, <b style="color: #0050c0">and blue ones</b>, <small>and small ones.</small></p>
)";

// Less than 16 of 255 apart in each channel, which leaves room for what coding changes. A null
// value, as from a window that hasn't come yet, makes no valid colour and so is like nothing.
bool isLike(const QJsonValue &shown, const QColor &expected)
{
    const QColor colour(shown.toString());
    return colour.isValid() && qAbs(colour.red() - expected.red()) < 16
        && qAbs(colour.green() - expected.green()) < 16 && qAbs(colour.blue() - expected.blue()) < 16;
}

} // namespace

class TestLivePages : public QObject
{
    Q_OBJECT

private slots:
    void classSeesAllOfThePage_data();
    void classSeesAllOfThePage();

private:
    static QJsonValue colour(TestMember &student, double x, double y)
    {
        if (student.window(Window).isEmpty())
            return QJsonValue();
        return student.ask("watchedColour", {{"window", Window}, {"at", QJsonArray{x, y}}});
    }
    // All of it, and nothing else.
    static bool seesCorners(TestMember &student)
    {
        // On a page 300 wide, 0.01 is 3 pixels from the edge, well within a field of 40. A border
        // of more than a few pixels would be hit instead of the field, and so would the ground if
        // a whole field were cut off.
        return isLike(colour(student, 0.01, 0.015), Qt::red) && isLike(colour(student, 0.99, 0.015), Qt::blue)
            && isLike(colour(student, 0.01, 0.985), Qt::black)
            && isLike(colour(student, 0.99, 0.985), Qt::magenta);
    }
    static double proportion(const QJsonValue &size)
    {
        return size.toArray()[0].toDouble() / size.toArray()[1].toDouble();
    }
    static void picture(TestMember &member, const QString &name)
    {
        member.takePicture(QStringLiteral("live ") + name);
    }
};

void TestLivePages::classSeesAllOfThePage_data()
{
    QTest::addColumn<bool>("stream");
    QTest::addColumn<QByteArray>("scale"); // of the teacher's screen
    QTest::newRow("stream") << true << QByteArray("1");
    QTest::newRow("cells") << false << QByteArray("1");
    QTest::newRow("stream, 200 %") << true << QByteArray("2");
    QTest::newRow("cells, 200 %") << false << QByteArray("2");
}

void TestLivePages::classSeesAllOfThePage()
{
    QFETCH(bool, stream);
    QFETCH(QByteArray, scale);
    CloudServer cloud;
    CloudAnswer answer;
    answer.contentType = "text/html";
    answer.body = Page;
    cloud.setAnswers(QStringLiteral("page"), {answer});

    // Set only while the teacher is made, so that the student and the rows that follow don't
    // inherit it.
    qputenv("QT_SCALE_FACTOR", scale);
    TestMember teacher(0, cloud);
    qunsetenv("QT_SCALE_FACTOR");
    TestMember student(1, cloud);
    for (TestMember *member : {&teacher, &student})
        member->ask("setting", {{"key", "UseStreamWebShare"}, {"value", stream}});
    const auto inPage = [&](const char *script) {
        return teacher.ask("pageScript", {{"window", Window}, {"script", script}});
    };
    const char size[] = "[innerWidth, innerHeight]";
    const auto isInProportion = [&] {
        // The page counts in its own pixels and the student's picture may have more or fewer, so
        // only the proportions are compared, to 1 %.
        const double there = proportion(inPage(size));
        return qAbs(proportion(student.ask("watchedPicture", {{"window", Window}})) - there) < 0.01 * there;
    };

    teacher.ask("openPage", {{"url", cloud.address() + "/page"}});
    QTRY_VERIFY(seesCorners(student));
    QTRY_VERIFY(isInProportion());
    const QString name = QString::fromLatin1(QTest::currentDataTag());
    picture(teacher, name + " teacher");
    picture(student, name + " student");

    // A list that drops down, and would close if another window came to the front.
    QTRY_VERIFY(teacher.ask("activate").toBool());
    // The list field reaches from 20 to 44 below the top: (140, 32) is in it, and (140, 90) is
    // below it, where the options' colour can come only from the open list. The fractions are
    // worked out with the size taken here, so they hold only until the window is resized.
    const QJsonArray page = inPage(size).toArray();
    const auto listColour
        = [&] { return colour(student, 140 / page[0].toDouble(), 90 / page[1].toDouble()); };
    QVERIFY(!isLike(listColour(), "#00a040"));
    teacher.ask("clickInPage", {{"window", Window}, {"at", QJsonArray{140, 32}}});
    QTRY_VERIFY(isLike(listColour(), "#00a040"));
    picture(teacher, name + " list teacher");
    picture(student, name + " list student");
    // Bare page, beside the list: the click closes it.
    teacher.ask("clickInPage", {{"window", Window}, {"at", QJsonArray{250, 150}}});
    QTRY_VERIFY(!isLike(listColour(), "#00a040"));

    // The window changes its size.
    for (int i = 1; i <= 10; ++i)
        teacher.ask("resizeWindow", {{"window", Window}, {"width", 420 - 12 * i}, {"height", 230 + 5 * i}});
    // The last of the ten sizes is 420 - 120 = 300 by 230 + 50 = 280. Nothing waits between them,
    // so what counts is that the student ends up with the last one.
    QTRY_VERIFY(seesCorners(student) && isInProportion());

    // Also after nobody has seen it for a while.
    teacher.ask("minimise", {{"window", Window}});
    QTRY_VERIFY(student.window(Window)["minimized"].toBool());
    // Only after the student has heard of the minimising, so that the change falls in the time
    // when the window is hidden.
    inPage("document.body.style.background = '#c0c000'");
    teacher.ask("restore", {{"window", Window}});
    // Between the two lower fields, where there is nothing but the ground.
    QTRY_VERIFY(isLike(colour(student, 0.5, 0.95), "#c0c000"));

    // Who comes later sees the page, and what changes in it.
    student.ask("leave");
    student.ask("join");
    QTRY_VERIFY(seesCorners(student));
    inPage("document.body.style.background = '#00a040'");
    QTRY_VERIFY(isLike(colour(student, 0.5, 0.95), "#00a040"));
    picture(teacher, name + " narrow teacher");
    picture(student, name + " narrow student");
}

QTEST_MAIN(TestLivePages)
#include "tst_livepages.moc"
