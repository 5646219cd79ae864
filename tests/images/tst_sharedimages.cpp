#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>

namespace {

constexpr double Near = 0.012; // of the picture: a pixel or two

QImage picture(const QSize &size, const QColor &color)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(color);
    QPainter painter(&image);
    painter.fillRect(0, 0, size.width() / 5, size.height() / 5, Qt::darkGreen);
    return image;
}

CloudAnswer fileOf(const QImage &image)
{
    CloudAnswer answer;
    QBuffer buffer(&answer.body);
    image.save(&buffer, "PNG");
    return answer;
}

bool isNear(const QJsonValue &one, const QJsonValue &other)
{
    const QJsonArray a = one.toArray(), b = other.toArray();
    if (a.isEmpty() || a.size() != b.size())
        return false;
    for (int i = 0; i < a.size(); ++i) {
        if (qAbs(a.at(i).toDouble() - b.at(i).toDouble()) > Near)
            return false;
    }
    return true;
}

// A picture window in the hands of one member.
class Viewer
{
public:
    Viewer(int seat, const CloudServer &cloud, const QString &window, const QSize &desktop = QSize())
        : member(seat, cloud)
        , m_window(window)
    {
        if (desktop.isValid())
            member.ask("resize", {{"width", desktop.width()}, {"height", desktop.height()}});
    }

    QJsonObject view()
    {
        return member.window(m_window).isEmpty() ? QJsonObject()
                                                 : member.ask("imageView", {{"window", m_window}}).toObject();
    }
    bool isReady() { return view().value("ready").toBool(); }
    bool seesInkAs(Viewer &other) { return isNear(view().value("ink"), other.view().value("ink")); }
    // All that the other one sees, and more only where the window has another shape.
    bool seesAs(Viewer &other)
    {
        const QJsonObject mine = view(), its = other.view();
        const auto rest = [&](int side) {
            return its.value("size")[side].toDouble() - mine.value("size")[side].toDouble();
        };
        return mine.value("angle") == its.value("angle") && isNear(mine.value("center"), its.value("center"))
            && qMin(rest(0), rest(1)) > -Near && qMin(rest(0), rest(1)) < Near;
    }
    bool hasInk() { return view().contains("ink"); }

    void click(const char *button) { member.ask("click", {{"window", m_window}, {"widget", button}}); }
    void tellClick(const char *button) { member.tell("click", {{"window", m_window}, {"widget", button}}); }
    bool mayClick(const char *button)
    {
        return member.ask("read", {{"window", m_window}, {"widget", button}, {"property", "enabled"}})
            .toBool();
    }
    void draw()
    {
        member.ask("drawOnImage",
            {{"window", m_window}, {"path", QJsonArray{QJsonArray{280, 100}, QJsonArray{330, 130}}}});
    }

    TestMember member;

private:
    const QString m_window;
};

} // namespace

// Pictures that a class sees together, and those that a teacher goes through in an editor.
class TestSharedImages : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void classSeesOnePicture();
    void classFollowsTheEditor();
    void nothingIsLostWhenItCannotBeSaved();
    void othersMayTurnThePage();
    void damagedBoardIsLeftAlone();
    void bigScreenHasTheControlsInItsFrame();

private:
    QJsonArray pictures(int count) const;

    CloudServer m_cloud;
    QTemporaryDir m_folder;
};

void TestSharedImages::initTestCase()
{
    m_cloud.setHandler([](const CloudRequest &request) {
        return request.path == "photo.png" ? fileOf(picture({800, 500}, Qt::lightGray))
                                           : CloudAnswer::notFound();
    });
}

QJsonArray TestSharedImages::pictures(int count) const
{
    QJsonArray list;
    for (int number = 0; number < count; ++number) {
        const QString path = m_folder.filePath(QString("%1-%2.png").arg(TestMember::room()).arg(number));
        picture(number % 2 ? QSize(500, 800) : QSize(900, 600), number % 2 ? Qt::lightGray : Qt::white)
            .save(path);
        list.append(
            QJsonObject{{"path", path}, {"whiteBoardMole", QString("WhiteBoard-Test-%1").arg(number)}});
    }
    return list;
}

void TestSharedImages::classSeesOnePicture()
{
    Viewer teacher(0, m_cloud, "photo"), student(1, m_cloud, "photo", {700, 560});
    teacher.member.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw();
    QVERIFY(teacher.hasInk());
    QTRY_VERIFY(student.seesInkAs(teacher));

    teacher.click("scalingRatioBtn1");
    for (int i = 0; i < 3; ++i)
        teacher.member.ask("click", {{"widget", "imageScaleIn"}});
    QTRY_VERIFY(student.seesAs(teacher) && student.seesInkAs(teacher));
    QVERIFY(teacher.view().value("size")[0].toDouble() > 1);

    Viewer late(2, m_cloud, "photo", {1000, 620});
    QTRY_VERIFY(late.isReady() && late.seesAs(teacher) && late.seesInkAs(teacher));

    teacher.click("rotateBtn"); // and the board is empty
    QTRY_VERIFY(student.seesAs(teacher) && !student.hasInk());
    QCOMPARE(student.view().value("angle").toInt(), 90);
    teacher.draw();
    QTRY_VERIFY(student.seesInkAs(teacher) && late.seesInkAs(teacher));

    if (qEnvironmentVariableIsSet("QUARNEL_PICTURES"))
        teacher.member.ask("picture", {{"file", qEnvironmentVariable("QUARNEL_PICTURES") + "/image.png"}});
    QCOMPARE(teacher.member.ask("audit"), QJsonArray());
    teacher.member.ask("close", {{"window", "photo"}});
    QTRY_VERIFY(student.view().isEmpty() && late.view().isEmpty());
}

void TestSharedImages::classFollowsTheEditor()
{
    Viewer teacher(0, m_cloud, "editor"), student(1, m_cloud, "editor", {700, 560});
    teacher.member.ask("editImages", {{"pictures", pictures(3)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QVERIFY(!teacher.mayClick("saveBtn") && !teacher.mayClick("leftSwitchBtn"));

    teacher.draw();
    QTRY_VERIFY(teacher.mayClick("saveBtn"));
    QTRY_VERIFY(student.seesInkAs(teacher));

    teacher.click("rightSwitchBtn"); // saves first
    QTRY_VERIFY(!teacher.hasInk() && !student.hasInk() && student.seesAs(teacher));
    QTRY_VERIFY(teacher.mayClick("rotateBtn"));
    teacher.click("rotateBtn");
    teacher.draw();
    QTRY_VERIFY(student.seesInkAs(teacher) && student.seesAs(teacher));
    const QJsonObject turned = teacher.view();
    QCOMPARE(turned.value("angle").toInt(), 90);

    QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(teacher.hasInk() && teacher.view().value("angle").toInt() == 0);
    QTRY_VERIFY(student.seesInkAs(teacher) && student.seesAs(teacher));
    QVERIFY(!teacher.member.ask("editedImages").toObject().value("changed").toBool());

    Viewer late(2, m_cloud, "editor", {1000, 620});
    QTRY_VERIFY(late.isReady() && late.seesAs(teacher) && late.seesInkAs(teacher));

    QTRY_VERIFY(teacher.mayClick("rightSwitchBtn"));
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(isNear(teacher.view().value("ink"), turned.value("ink")));
    QCOMPARE(teacher.view().value("angle").toInt(), 90);
    QTRY_VERIFY(student.seesInkAs(teacher) && late.seesInkAs(teacher) && late.seesAs(teacher));
    const QJsonObject record
        = teacher.member.ask("editedImages").toObject().value("pictures").toArray().at(1).toObject();
    QCOMPARE(QImage(record.value("export").toString()).size(), QSize(800, 500));

    if (qEnvironmentVariableIsSet("QUARNEL_PICTURES"))
        teacher.member.ask("picture", {{"file", qEnvironmentVariable("QUARNEL_PICTURES") + "/editor.png"}});
    QCOMPARE(teacher.member.ask("audit"), QJsonArray());
    teacher.member.ask("close", {{"window", "editor"}}); // all is saved: nobody asks
    QTRY_VERIFY(student.view().isEmpty() && late.view().isEmpty());
}

void TestSharedImages::nothingIsLostWhenItCannotBeSaved()
{
    Viewer teacher(0, m_cloud, "editor"), student(1, m_cloud, "editor");
    teacher.member.ask("editImages", {{"pictures", pictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw();
    teacher.member.ask("refuseToSave", {{"on", true}});

    const auto isToldWhy = [&] {
        return teacher.member.ask("dialog").toObject().value("texts").toArray().contains("The disk is full");
    };
    teacher.tellClick("rightSwitchBtn");
    QTRY_VERIFY(isToldWhy());
    teacher.member.ask("press", {{"button", "OK"}});
    QVERIFY(teacher.hasInk() && teacher.mayClick("saveBtn"));
    QCOMPARE(teacher.member.ask("editedImages").toObject().value("current").toInt(), 0);

    teacher.member.tell("close", {{"window", "editor"}});
    QTRY_VERIFY(teacher.member.ask("dialog").isObject());
    teacher.member.ask("press", {{"button", "Save"}});
    QTRY_VERIFY(isToldWhy());
    teacher.member.ask("press", {{"button", "OK"}});
    QVERIFY(teacher.hasInk());
    QTRY_VERIFY(student.seesInkAs(teacher));

    teacher.member.ask("refuseToSave", {{"on", false}});
    teacher.member.tell("close", {{"window", "editor"}});
    QTRY_VERIFY(teacher.member.ask("dialog").isObject());
    teacher.member.ask("press", {{"button", "Save"}});
    QTRY_VERIFY(teacher.view().isEmpty() && student.view().isEmpty());
}

void TestSharedImages::othersMayTurnThePage()
{
    Viewer teacher(0, m_cloud, "editor"), student(1, m_cloud, "editor");
    teacher.member.ask("editImages", {{"pictures", pictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.mayClick("rightSwitchBtn"));
    const auto current
        = [&teacher] { return teacher.member.ask("editedImages").toObject().value("current").toInt(); };

    teacher.click("rotateBtn");
    teacher.draw();
    const QJsonObject first = teacher.view();
    student.click("rightSwitchBtn");
    QTRY_VERIFY(current() == 1 && !teacher.hasInk() && !student.hasInk() && student.seesAs(teacher));
    teacher.draw();
    QTRY_VERIFY(student.seesInkAs(teacher) && student.mayClick("leftSwitchBtn"));

    // What can't be saved comes back.
    teacher.member.ask("refuseToSave", {{"on", true}});
    const QJsonObject second = teacher.view();
    student.click("leftSwitchBtn");
    QTRY_VERIFY(teacher.member.ask("dialog").isObject());
    teacher.member.ask("press", {{"button", "OK"}});
    QTRY_VERIFY(current() == 1 && teacher.view().value("ink") == second.value("ink"));
    QTRY_VERIFY(student.seesAs(teacher) && student.seesInkAs(teacher) && teacher.mayClick("saveBtn"));

    teacher.member.ask("refuseToSave", {{"on", false}});
    QTRY_VERIFY(student.mayClick("leftSwitchBtn"));
    student.click("leftSwitchBtn");
    QTRY_VERIFY(current() == 0 && teacher.view().value("ink") == first.value("ink"));
    QTRY_VERIFY(student.seesAs(teacher) && student.seesInkAs(teacher));
}

void TestSharedImages::damagedBoardIsLeftAlone()
{
    QJsonArray list = pictures(1);
    const QString board = m_folder.filePath("damaged.edb");
    QFile file(board);
    QVERIFY(file.open(QIODevice::WriteOnly) && file.write("corrections of a later version") > 0);
    file.close();
    QJsonObject record = list.at(0).toObject();
    record.insert("board", board);
    list.replace(0, record);

    Viewer teacher(0, m_cloud, "editor");
    teacher.member.ask("editImages", {{"pictures", list}});
    QTRY_VERIFY(teacher.isReady());
    teacher.draw();
    QVERIFY(!teacher.hasInk() && !teacher.mayClick("saveBtn"));
    teacher.click("rotateBtn");
    QVERIFY(!teacher.mayClick("saveBtn"));
    teacher.member.ask("close", {{"window", "editor"}});
    QTRY_VERIFY(teacher.view().isEmpty());
}

void TestSharedImages::bigScreenHasTheControlsInItsFrame()
{
    Viewer editor(0, m_cloud, "editor");
    editor.member.ask("electronic");
    editor.member.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(!editor.member.window("photo").isEmpty());
    editor.member.ask("editImages", {{"pictures", pictures(2)}});
    QTRY_VERIFY(editor.isReady());

    editor.click("restoreBtn");
    QTRY_COMPARE(editor.view().value("scale").toDouble(), 1.0);
    editor.click("switchBtn");
    editor.click("scalingRatioBtn");
    editor.member.ask("click", {{"widget", "imageScaleOut"}});
    QVERIFY(editor.view().value("scale").toDouble() < 1);
    if (qEnvironmentVariableIsSet("QUARNEL_PICTURES"))
        editor.member.ask(
            "picture", {{"file", qEnvironmentVariable("QUARNEL_PICTURES") + "/electronic.png"}});
    QCOMPARE(editor.member.ask("audit"), QJsonArray());
}

QTEST_MAIN(TestSharedImages)
#include "tst_sharedimages.moc"
