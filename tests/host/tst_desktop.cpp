#include <support/testmember.h>
#include <support/widgetaudit.h>

#include <hostresources.h>
#include <shell/classroomwindow.h>

#include <cloud/cloudserver.h>

#include <QLabel>
#include <QTcpServer>
#include <QTest>
#include <QToolButton>

class TestDesktop : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { installHostTexts(); }
    void auditFindsFaults();
    void windowHasAllTextsAndPictures();
    void saysWhatStandsInTheWay_data();
    void saysWhatStandsInTheWay();
    void memberLeavesAndComesBack();
};

// The audit serves all windows, so it has to see what it is there for.
void TestDesktop::auditFindsFaults()
{
    QWidget window;
    window.setFixedSize(200, 100);
    QLabel untranslated(QStringLiteral("ID_Nowhere"), &window);
    QLabel cutOff(QStringLiteral("A text that is much longer than the label"), &window);
    cutOff.setGeometry(0, 20, 80, 20);
    QToolButton blank(&window);
    blank.setStyleSheet(QStringLiteral("border: 1px solid red; border-radius: 4px; background: blue;"));
    blank.setGeometry(0, 50, 24, 24);
    QToolButton drawn(&window);
    drawn.setStyleSheet(QStringLiteral("border: none; image: url(:/desktop/images/close.svg);"));
    drawn.setGeometry(40, 50, 24, 24);
    window.show();

    const QStringList faults = WidgetAudit::faults(&window);
    QCOMPARE(faults.size(), 3);
    QVERIFY(faults.at(0).contains(QLatin1String("ID_Nowhere")));
    QVERIFY(faults.at(1).contains(QLatin1String("too small")));
    QVERIFY(faults.at(2).contains(QLatin1String("neither picture nor text")));
}

void TestDesktop::windowHasAllTextsAndPictures()
{
    ClassroomSession session;
    session.room = session.classroomName = QStringLiteral("Biology 7b");
    session.role = ClassroomSession::Teacher;
    session.userId = 1000;
    session.userName = QStringLiteral("Clara Weiss");
    session.isLocal = true;
    ClassroomWindow window(session);
    window.resize(window.minimumSize());
    window.show();
    window.joinClass();
    QVERIFY(QTest::qWaitForWindowExposed(&window));
    QCOMPARE(WidgetAudit::faults(&window), QStringList());

    window.leaveClass();
    QCOMPARE(WidgetAudit::faults(&window), QStringList());
}

void TestDesktop::saysWhatStandsInTheWay_data()
{
    QTest::addColumn<QStringList>("arguments");
    QTest::addColumn<QString>("message");

    QTest::newRow("no plugin") << QStringList{QStringLiteral("--plugin=/nowhere/lib.so")}
                               << QStringLiteral("/nowhere/lib.so");
    QTest::newRow("another library") << QStringList{QStringLiteral("--plugin=" CLASSROOM_PROGRAM)}
                                     << QStringLiteral("no plugin of this client");
    QTest::newRow("port in use") << QStringList{QStringLiteral("--cloud-port=PORT")}
                                 << QStringLiteral("uses port PORT already");
    QTest::newRow("no port") << QStringList{QStringLiteral("--cloud-port=70000")}
                             << QStringLiteral("from 0 to 65535");
    QTest::newRow("room without a name")
        << QStringList{QStringLiteral("--room= \t\n")} << QStringLiteral("needs a name");
}

void TestDesktop::saysWhatStandsInTheWay()
{
    QFETCH(QStringList, arguments);
    QFETCH(QString, message);

    QTcpServer other;
    QVERIFY(other.listen(QHostAddress::LocalHost));
    const QString port = QString::number(other.serverPort());
    arguments.replaceInStrings(QStringLiteral("PORT"), port);
    message.replace(QStringLiteral("PORT"), port);

    QProcess classroom;
    classroom.start(QStringLiteral(CLASSROOM_PROGRAM),
        arguments << QStringLiteral("--students=0") << QStringLiteral("--picture=/dev/null"));
    QVERIFY(classroom.waitForFinished());
    QCOMPARE(classroom.exitStatus(), QProcess::NormalExit);
    QVERIFY(classroom.exitCode() != 0);
    const QString output = QString::fromUtf8(classroom.readAllStandardError());
    QVERIFY2(output.contains(message), qPrintable(output));
}

void TestDesktop::memberLeavesAndComesBack()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    QVERIFY(teacher.state("authority").toBool());
    teacher.ask("leave");
    QVERIFY(!teacher.state("inClass").toBool());
    teacher.ask("join");
    QVERIFY(teacher.state("inClass").toBool());
    QVERIFY(teacher.state("authority").toBool());
}

QTEST_MAIN(TestDesktop)
#include "tst_desktop.moc"
