#include <MultWebShare/practiceview.h>
#include <WebShare/sharedaddress.h>

#include <QTest>

Q_DECLARE_METATYPE(PracticeView::Member)

class TestWebValues : public QObject
{
    Q_OBJECT

private slots:
    void addressCarriesShowTypeOnce_data();
    void addressCarriesShowTypeOnce();
    void onlyWebPagesComeFromOutside_data();
    void onlyWebPagesComeFromOutside();
    void practiceGivesEachHisPage_data();
    void practiceGivesEachHisPage();
};

void TestWebValues::addressCarriesShowTypeOnce_data()
{
    QTest::addColumn<QString>("address");
    QTest::addColumn<QString>("sent");

    QTest::newRow("no query") << "https://a.org/x"
                              << "https://a.org/x?webshare_showtype=2";
    QTest::newRow("query") << "https://a.org/x?b=1"
                           << "https://a.org/x?b=1&webshare_showtype=2";
    QTest::newRow("fragment") << "https://a.org/#/room/5"
                              << "https://a.org/?webshare_showtype=2#/room/5";
    QTest::newRow("both") << "https://a.org/?b=1#c=2&d"
                          << "https://a.org/?b=1&webshare_showtype=2#c=2&d";
    QTest::newRow("no host") << "file:///home/a.html"
                             << "file:///home/a.html";
    QTest::newRow("nothing") << ""
                             << "";
}

void TestWebValues::addressCarriesShowTypeOnce()
{
    QFETCH(QString, address);
    QFETCH(QString, sent);
    const QString once = SharedAddress::withShowType(address, 2);
    QCOMPARE(once, sent);
    QCOMPARE(SharedAddress::withShowType(once, 2), sent);
    QCOMPARE(SharedAddress::showType(once, 0), address.startsWith("https") ? 2 : 0);
    QCOMPARE(SharedAddress::withoutShowType(once), address);
}

void TestWebValues::onlyWebPagesComeFromOutside_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("address");

    QTest::newRow("typed loosely") << " example.org/a "
                                   << "http://example.org/a";
    QTest::newRow("whole") << "https://example.org/?q=a b"
                           << "https://example.org/?q=a b";
    QTest::newRow("file") << "file:///etc/passwd"
                          << "";
    QTest::newRow("path") << "/etc/passwd"
                          << "";
    QTest::newRow("script") << "javascript:alert(1)"
                            << "";
    QTest::newRow("data") << "data:text/html,<b>"
                          << "";
    QTest::newRow("no host") << "http:///x"
                             << "";
}

void TestWebValues::onlyWebPagesComeFromOutside()
{
    QFETCH(QString, text);
    QFETCH(QString, address);
    QCOMPARE(SharedAddress::fromOutside(text), address);
}

void TestWebValues::practiceGivesEachHisPage_data()
{
    using View = PracticeView;
    using Member = PracticeView::Member;
    const Member student{false, false, false, true, false};
    const Member shown{true, false, false, true, false};
    const Member assistant{false, false, false, false, true};
    const Member otherTeacher{false, false, true, false, false};
    const Member openerElsewhere{true, true, true, false, false};

    QTest::addColumn<Member>("member");
    QTest::addColumn<int>("state");
    QTest::addColumn<int>("before");
    QTest::addColumn<int>("page");
    QTest::addColumn<int>("tip");

    QTest::newRow("none") << student << 0 << 0 << int(View::Watched) << int(View::WatchingTeacher);
    QTest::newRow("begins") << student << 1 << 0 << int(View::Own) << int(View::MayOperate);
    QTest::newRow("goes on") << student << 1 << 1 << int(View::Own) << int(View::NoTip);
    QTest::newRow("picked") << shown << 1 << 1 << int(View::OwnForClass) << int(View::NoTip);
    QTest::newRow("again") << shown << 3 << 2 << int(View::OwnForClass) << int(View::MayOperate);
    QTest::newRow("ends") << student << 2 << 3 << int(View::Watched) << int(View::PracticeEnded);
    QTest::newRow("shown in a pause") << shown << 2 << 2 << int(View::OwnForClass) << int(View::NoTip);
    QTest::newRow("watches him") << student << 2 << 2 << int(View::Watched) << int(View::WatchingOther);
    QTest::newRow("assistant") << assistant << 1 << 0 << int(View::Watched) << int(View::NoTip);
    QTest::newRow("other teacher") << otherTeacher << 3 << 2 << int(View::Watched) << int(View::NoTip);
    QTest::newRow("opener elsewhere") << openerElsewhere << 1 << 0 << int(View::Watched) << int(View::NoTip);
}

void TestWebValues::practiceGivesEachHisPage()
{
    QFETCH(PracticeView::Member, member);
    QFETCH(int, state);
    QFETCH(int, before);
    const PracticeView view = PracticeView::of(member, state, before);
    QTEST(int(view.page), "page");
    QTEST(int(view.tip), "tip");
}

QTEST_APPLESS_MAIN(TestWebValues)
#include "tst_webvalues.moc"
