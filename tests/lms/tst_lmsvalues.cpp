/*
 * Checks four pieces of LMS code: which view a member gets in each status, how an activity's
 * status becomes text and bytes, which address and school a link stands for, and how a bar passes
 * on its page's scale. The first and third are driven by tables whose rows come from the slot with
 * the same name and _data. The cloud only lends its address, while the bar needs a window on the
 * screen.
 */
#include <common/statusbytes.h>
#include <LMS/activitystatus.h>
#include <LMS/lmspages.h>
#include <LMS/lmssubtitlebar.h>
#include <LMS/studyactivitysharewidget/studyactivitysharewidget.h>
#include <support/testcloud.h>

#include <KvoWidgets/kvoimagesliderwidget.h>

#include <QBoxLayout>
#include <QSlider>
#include <QTest>

// What can be decided without a class.
class TestLmsValues : public QObject
{
    Q_OBJECT

private slots:
    void showsWhosePage_data();
    void showsWhosePage();
    void tellsPagesOfActivity();
    void leadsToPages_data();
    void leadsToPages();
    void barSetsScale();

private:
    TestCloud m_cloud;
};

void TestLmsValues::showsWhosePage_data()
{
    // By status: overview, answering, testing, ended, explaining, reviewing.
    QTest::addColumn<QString>(
        "views"); // P: a picture, o: his own page, S: his own, which the others may watch
    QTest::addColumn<quint64>("uid");
    QTest::addColumn<int>("client");
    QTest::addColumn<bool>("teaches");
    QTest::newRow("who explains") << "SSSSSS" << quint64(7) << 2 << false;
    // The page is shared by user 7 at client 2, and both numbers must match: the same user at
    // client 0 has a page of his own in statuses 1 to 3 only, as has user 8 at client 2.
    QTest::newRow("his other device") << "PoooPP" << quint64(7) << 0 << false;
    QTest::newRow("another member on such a device") << "PoooPP" << quint64(8) << 2 << false;
    QTest::newRow("assistant") << "PoooPo" << quint64(9) << 0 << true;
}

void TestLmsValues::showsWhosePage()
{
    QFETCH(quint64, uid);
    QFETCH(int, client);
    QFETCH(bool, teaches);
    QString views;
    for (int status = 0; status <= 5; ++status) {
        const ActivityView view
            = StudyActivityShareWidget::viewIn(status, {7, 2}, {uid, uchar(client)}, teaches);
        // One letter for each status from 0 on, so the place of a wrong letter in the string is
        // the status that went wrong.
        views += view == ActivityView::SharedPage ? 'S' : view == ActivityView::OwnPage ? 'o' : 'P';
    }
    QTEST(views, "views");
}

void TestLmsValues::tellsPagesOfActivity()
{
    // The upper half of the id is set: the text for the page keeps just the lower 32 bits, which
    // are 5, while the bytes must give back an equal activity and leave nothing unread.
    const ActivityStatus activity{0xFFFFFFFF00000005, 3, 2, "next", 12};
    QCOMPARE(activity.toJson(),
        QString("{'activitiesStatus':[{'activityId':5,'activityType':3,'passThrough':'next','status':2}]}")
            .replace('\'', '"'));
    StatusWriter writer;
    activity.write(writer);
    StatusReader reader(writer.data());
    QVERIFY(ActivityStatus::read(reader) == activity && reader.atEnd());
}

void TestLmsValues::leadsToPages_data()
{
    QTest::addColumn<QString>("url");
    QTest::addColumn<QString>("address"); // "~": the service
    QTest::addColumn<QString>("school");
    QTest::newRow("course") << ""
                            << "~/client/lmsbleach/lms-room/"
                            << "";
    QTest::newRow("path") << "lms/a?schoolId=5"
                          << "~/lms/a?schoolId=5"
                          << "5";
    // With both names in the address, sid comes before schoolId, and they count even behind the #.
    QTest::newRow("page elsewhere") << "https://a.example/#/b?sid=7&schoolId=5"
                                    << "https://a.example/#/b?sid=7&schoolId=5"
                                    << "7";
    // Schemes other than those of web pages don't count as addresses: the whole text becomes a
    // path at the service.
    QTest::newRow("file") << "file:///etc/passwd"
                          << "~/file:///etc/passwd"
                          << "";
    QTest::newRow("no page") << "httpx://a.example/"
                             << "~/httpx://a.example/"
                             << "";
}

void TestLmsValues::leadsToPages()
{
    QFETCH(QString, url);
    QFETCH(QString, address);
    QCOMPARE(LmsPages::address(url), address.replace('~', m_cloud.address()));
    QTEST(LmsPages::schoolId(url), "school");
}

// The slider of a page's scale.
void TestLmsValues::barSetsScale()
{
    class Bar final : public LMSSubTitleBar
    {
    public:
        using LMSSubTitleBar::LMSSubTitleBar;
        using LMSSubTitleBar::scaleButton;
        int scale = 0;

    private:
        // Keeps the percentage it is given, so the test can see what has arrived.
        int setScaleFactor(QSharedPointer<OpaqueCommonPod> pod) override
        {
            return scale = pod->first().toInt();
        }
    };
    QWidget window;
    QWidget titleBar(&window);
    QWidget button;
    auto *row = new QHBoxLayout(&titleBar);
    row->addWidget(&button);
    auto bar = std::make_unique<Bar>(&titleBar, &button, &window);
    titleBar.resize(500, 24);
    window.resize(600, 400);
    window.show();
    QVERIFY(QTest::qWaitForWindowExposed(&window));
    QCOMPARE(bar->scaleButton()->text(), QString("100%"));

    auto *popup = titleBar.findChild<KvoImageSliderWidget *>();
    bar->scaleButton()->click();
    QVERIFY(popup->isVisible());
    window.move(window.pos() + QPoint(20, 20));
    QTRY_VERIFY(!popup->isVisible());

    emit popup->signalScaleChanged(1.5);
    // Times 100 this is 234.6, which is rounded to 235. It follows 1.5 at once, and the last one
    // counts.
    emit popup->signalScaleChanged(2.346);
    QTRY_COMPARE(bar->scale, 235);
    QCOMPARE(bar->scaleButton()->text(), QString("235%"));
    emit popup->signalScaleChanged(3);
    bar.reset(); // before it has followed
    // Time for whatever is still due, which must not reach the bar that is gone.
    QTest::qWait(250);
}

QTEST_MAIN(TestLmsValues)
#include "tst_lmsvalues.moc"
