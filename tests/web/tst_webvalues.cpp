/*
 * Checks plain values that web sharing rests on, without a window, a server or a running
 * application. One group covers addresses: how the show type gets into them and out again, and
 * which texts from outside are accepted. The other covers which page and which tip a member gets
 * in a practice. Each test reads its cases from the data function beside it, where a row holds the
 * input and the expected result.
 */
#include <MultWebShare/practiceview.h>
#include <WebShare/sharedaddress.h>

#include <QTest>

// Without this the struct couldn't travel in a QVariant, and the test table keeps its cells in
// those.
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
    // The parameter has to stand before the number sign. Behind it, it would belong to the
    // fragment and no longer to the query.
    QTest::newRow("fragment") << "https://a.org/#/room/5"
                              << "https://a.org/?webshare_showtype=2#/room/5";
    QTest::newRow("both") << "https://a.org/?b=1#c=2&d"
                          << "https://a.org/?b=1&webshare_showtype=2#c=2&d";
    // An address without a host comes back unchanged, and so does an empty one.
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
    // Adding the type a second time must not append a second parameter.
    QCOMPARE(SharedAddress::withShowType(once, 2), sent);
    // The second argument is what comes back when the address carries no type. The https rows give
    // 2, the file and the empty row this 0.
    QCOMPARE(SharedAddress::showType(once, 0), address.startsWith("https") ? 2 : 0);
    QCOMPARE(SharedAddress::withoutShowType(once), address);
}

void TestWebValues::onlyWebPagesComeFromOutside_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("address");

    // Blanks at the ends go and a missing scheme becomes http.
    QTest::newRow("typed loosely") << " example.org/a "
                                   << "http://example.org/a";
    // A blank inside the query stays as it is; nothing is percent-encoded here.
    QTest::newRow("whole") << "https://example.org/?q=a b"
                           << "https://example.org/?q=a b";
    // An empty result means that the text was turned down. This holds for other schemes, bare
    // paths and http without a host.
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
    // The flags are set by position, so a new order in the struct would silently change these
    // cases. The second flag sets openerHimself apart from opener and shown from student; the
    // third is common to opener and otherTeacher; only assistant has the fourth.
    const Member opener{true, false, true, false};
    const Member openerHimself{true, true, true, false};
    const Member student{false, false, false, false};
    const Member shown{false, true, false, false};
    const Member assistant{false, false, false, true};
    const Member otherTeacher{false, false, true, false}; // or the opener on another device

    QTest::addColumn<Member>("member");
    QTest::addColumn<int>("state");
    QTest::addColumn<int>("before");
    QTest::addColumn<int>("page");
    QTest::addColumn<int>("tip");

    // Writes the cells in the order in which the columns were added. The enums go in as int, so
    // they need no meta type of their own.
    const auto row
        = [](const char *name, const Member &member, int state, int before, View::Page page, View::Tip tip) {
              QTest::newRow(name) << member << state << before << int(page) << int(tip);
          };
    row("opener", openerHimself, 0, 0, View::OwnForClass, View::NoTip);
    row("opener practises", openerHimself, 1, 0, View::OwnForClass, View::NoTip);
    row("opener watches", opener, 1, 1, View::Watched, View::NoTip);
    row("opener watches in a pause", opener, 2, 2, View::Watched, View::NoTip);

    // Whoever has just come has no earlier state. He gets the tip for what he finds, even where it
    // is the state that others have been in for long.
    row("comes", student, 0, View::Unknown, View::Watched, View::WatchingTeacher);
    row("comes to a practice", student, 1, View::Unknown, View::Own, View::MayOperate);
    row("comes and is shown", shown, 3, View::Unknown, View::OwnForClass, View::MayOperate);
    row("comes in a pause", student, 2, View::Unknown, View::Watched, View::WatchingTeacher);

    row("none", student, 0, 0, View::Watched, View::WatchingTeacher);
    // The tip belongs to the change: from 0 to 1 the student is told that he may operate, while
    // staying at 1 in the next row says nothing.
    row("begins", student, 1, 0, View::Own, View::MayOperate);
    row("goes on", student, 1, 1, View::Own, View::NoTip);
    row("picked", shown, 1, 1, View::OwnForClass, View::NoTip);
    // A new practice, from 2 to 3, tells him again, although his page is of the same kind as
    // before.
    row("again", shown, 3, 2, View::OwnForClass, View::MayOperate);
    row("ends", student, 2, 3, View::Watched, View::PracticeEnded);
    row("shown in a pause", shown, 2, 2, View::OwnForClass, View::NoTip);
    // In an unchanged pause the student who isn't shown watches another one, and the tip says so.
    row("watches him", student, 2, 2, View::Watched, View::WatchingOther);

    // An assistant watches through practice and pause and gets no tip, not even at the change from
    // 1 to 2.
    row("assistant", assistant, 1, 0, View::Watched, View::NoTip);
    row("assistant in a pause", assistant, 2, 1, View::Watched, View::NoTip);
    row("other teacher", otherTeacher, 3, 2, View::Watched, View::NoTip);
    // Unlike the assistant, another teacher is told when the practice ends.
    row("other teacher in a pause", otherTeacher, 2, 3, View::Watched, View::PracticeEnded);
}

void TestWebValues::practiceGivesEachHisPage()
{
    QFETCH(PracticeView::Member, member);
    QFETCH(int, state);
    QFETCH(int, before);
    // The result depends on these three values alone, so the rows need no order among them.
    const PracticeView view = PracticeView::of(member, state, before);
    QTEST(int(view.page), "page");
    QTEST(int(view.tip), "tip");
}

// No application object is made, so nothing tested here may need an event loop or a window.
QTEST_APPLESS_MAIN(TestWebValues)
#include "tst_webvalues.moc"
