/*
 * Builds the real casting guide widgets, drives them with clicks, signals and timers, and reads
 * back their labels, emitted signals and scanned codes. Child widgets are reached through their
 * object names, so renaming one in a page breaks its test. The tests share global state: the
 * signed-in user, the joined class, the display flag and the settings. cleanup() resets part of
 * this after a test, but the user and the mirroring choices carry over, so remembersTheSettings()
 * has to run before anything else stores a choice or signs somebody in.
 */
#include "mirror/guides/appleguidepage.h"
#include "mirror/guides/castingnames.h"
#include "mirror/guides/downloadappcodepage.h"
#include "mirror/guides/hotspotoffer.h"
#include "mirror/guides/kvomirrorhelpwidget.h"
#include "mirror/guides/kvomirrorsettingwidget.h"
#include "mirror/guides/mirrorcodepage.h"
#include "mirror/guides/neterrorwidget.h"
#include "mirror/guides/newguidepage.h"
#include "mirror/guides/pcmirrorguidepage.h"
#include "mirror/guides/pcmirrorsubpage.h"

#include <support/phonecamera.h>
#include <support/pictures.h>

#include <hostresources.h>

#include <KvoBase/aisignals.h>
#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoWidgets/comboboxinroom.h>
#include <KvoWidgets/kvomirrorcontrol.h>
#include <LinkEngine/model.h>

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QDir>
#include <QLabel>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QSysInfo>
#include <QTemporaryDir>
#include <QTest>
#include <QThreadPool>
#include <QTimer>

namespace {

// Already has a query, so the tests expect a code to follow as "&code=" and not after a second
// question mark.
const QString Address = QStringLiteral("http://127.0.0.1/client/zembrascreen/index.html?key=0123456789");
const QString Code = QStringLiteral("12ab34cd");

template <class Widget>
Widget *part(const QWidget &page, const char *name)
{
    // Gives null when no child has both this name and this type. Callers use the result at once,
    // so the name must exist in the page.
    return page.findChild<Widget *>(QString::fromLatin1(name));
}

QString textOf(const QWidget &page, const char *label)
{
    return part<QLabel>(page, label)->text();
}

void join(const QString &phone)
{
    // The session below has to carry the same id, 7, as the user signed in here. The sign-in
    // outlasts the test; the class is left again in cleanup().
    KvoEngine::CoreEngine::instance()->signIn({7, QStringLiteral("Ann"), phone});
    ClassroomSession session;
    session.userId = 7;
    session.role = ClassroomSession::Teacher;
    session.isLocal = true;
    Model::join(session);
}

// A window of the class with the page in it, as the pages expect it.
struct Frame
{
    explicit Frame(QSize size)
    {
        window.resize(size);
        area.resize(size);
        // The selector matches by object name, so the dark background applies to the outer window
        // and not to the area or the page in it.
        window.setStyleSheet(QStringLiteral("QWidget#window{background:#212121;}"));
        window.setObjectName(QStringLiteral("window"));
    }

    QWidget window;
    // Declared after its parent and therefore destroyed first, which takes it off the window's
    // list of children before the window deletes those.
    QWidget area{&window};
};

// Labels that have less room than they need, or that something cuts off.
QStringList cutLabels(const QWidget &page)
{
    QStringList cut;
    const auto labels = page.findChildren<QLabel *>();
    for (const QLabel *label : labels) {
        if (!label->isVisible())
            continue;
        // A wrapped label can trade width for height, so just the height at its present width
        // counts; the width of 0 always passes.
        const QSize needed
            = label->wordWrap() ? QSize(0, label->heightForWidth(label->width())) : label->sizeHint();
        // True when either dimension falls short: a need of 120x20 in a label of 100x30 is bounded
        // to 100x20, which differs. Labels without text skip this test but not the next one.
        const bool isSmall = !label->text().isEmpty() && needed.boundedTo(label->size()) != needed;
        // The visible region shrinks when a parent's edge clips the label, even if the label
        // itself is large enough.
        if (isSmall || label->visibleRegion().boundingRect() != label->rect())
            cut.append(label->objectName() + QLatin1Char(' ') + label->text());
    }
    return cut;
}

} // namespace

class TestCastingGuides : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void cleanup();

    void showsTheCode_data();
    void showsTheCode();
    void waitsForTheCode();
    void offersTheHotspot_data();
    void offersTheHotspot();
    void remembersTheSettings();
    void obeysTheVoice();
    void namesTheReceiver_data();
    void namesTheReceiver();
    void switchesGuides();
    void listsWhatCanBeChosen();
    void letsNothingBeCut_data();
    void letsNothingBeCut();

private:
    // Deleted with the test object, so the settings file lasts for the whole run and none is left
    // for the next one.
    QTemporaryDir m_folder;
};

void TestCastingGuides::initTestCase()
{
    installHostTexts();
    qputenv("QUARNEL_SETTINGS", m_folder.filePath(QStringLiteral("settings.ini")).toLocal8Bit());
}

// Qt Test runs this after each data row, failed ones included, so a row can't pass its class,
// display flag or hotspot switch on to the next.
void TestCastingGuides::cleanup()
{
    Model::leave();
    KvoTouch::instance()->setKvoDisplay(false);
    KvoSettings::instance()->setSetting("DisableHotspot", false, false);
}

void TestCastingGuides::showsTheCode_data()
{
    QTest::addColumn<QString>("code");
    QTest::addColumn<float>("ratio");
    QTest::addColumn<QString>("scanned");
    QTest::addColumn<QString>("shown");
    QTest::newRow("valid") << Code << 1.0F << Code << "12ab 34cd";
    QTest::newRow("small") << Code << 0.75F << Code << "12ab 34cd";
    QTest::newRow("odd") << Code << 1.37F << Code << "12ab 34cd";
    // Anything but a full code of eight characters is replaced: the picture carries eight times
    // "A" and the label shows dots.
    QTest::newRow("short") << "123456" << 1.0F << "AAAAAAAA"
                           << "...";
    QTest::newRow("none") << "" << 1.0F << "AAAAAAAA"
                          << "...";
}

void TestCastingGuides::showsTheCode()
{
    QFETCH(QString, code);
    QFETCH(float, ratio);
    QFETCH(QString, scanned);

    MirrorCodePage page(nullptr, true);
    // The products are cut to whole pixels: at 1.37 the page becomes 500x589.
    page.resize(365 * ratio, 430 * ratio);
    page.setRatio(ratio);
    page.setMirrorCode(Address, code);
    QCOMPARE(scan(page), Address + "&code=" + scanned);
    // QTEST fetches the "shown" column itself, which is why it has no QFETCH above.
    QTEST(textOf(page, "mirrorCodeLabel"), "shown");

    DownloadAppCodePage card(nullptr);
    card.setRatio(ratio);
    card.setDownloadCode(Address, code);
    QCOMPARE(scan(card), Address + "&code=" + scanned);
}

void TestCastingGuides::waitsForTheCode()
{
    MirrorCodePage page(nullptr, false);
    page.setRatio(1);
    page.show();
    // Restricted to direct children so that a timer inside a nested widget isn't taken for the
    // page's own.
    auto *patience = page.findChild<QTimer *>(QString(), Qt::FindDirectChildrenOnly);
    QVERIFY(patience->isActive());
    QVERIFY(!page.findChild<NetErrorWidget *>());

    // Restarts the running timer with no delay, so the timeout arrives in the next pass of the
    // event loop instead of after the real waiting time.
    patience->start(0);
    QTRY_VERIFY(page.findChild<NetErrorWidget *>());
    auto *notice = page.findChild<NetErrorWidget *>();
    QVERIFY(notice->isVisible());
    page.setRatio(1.5);
    // The notice follows the ratio even when it already exists: 120 units at 1.5 make 180.
    QCOMPARE(notice->size(), QSize(180, 180));

    page.setMirrorCode(Address, Code);
    QVERIFY(!notice->isVisible());
    QVERIFY(!patience->isActive());
}

void TestCastingGuides::offersTheHotspot_data()
{
    QTest::addColumn<bool>("isDisabled");
    QTest::addColumn<bool>("hasDisplay");
    QTest::addColumn<bool>("isOffered");
    QTest::newRow("with a display") << false << true << true;
    QTest::newRow("without") << false << false << false;
    // The setting wins over the display.
    QTest::newRow("switched off") << true << true << false;
}

void TestCastingGuides::offersTheHotspot()
{
    QFETCH(bool, isDisabled);
    QFETCH(bool, hasDisplay);
    QFETCH(bool, isOffered);
    // Both switches are set before the pages are constructed.
    KvoSettings::instance()->setSetting("DisableHotspot", isDisabled, false);
    KvoTouch::instance()->setKvoDisplay(hasDisplay);

    const MirrorCodePage popup(nullptr, true);
    // The page is never shown, so isVisible() would be false in any case; isVisibleTo() tells
    // whether the part would appear along with the page.
    QCOMPARE(part<QWidget>(popup, "widget_8")->isVisibleTo(&popup), isOffered);
    QCOMPARE(part<QWidget>(popup, "widget_5")->isVisibleTo(&popup), !isOffered);

    PcMirrorSubPage guide(nullptr);
    QCOMPARE(part<QWidget>(guide, "widget_7")->isVisibleTo(&guide), isOffered);
    QCOMPARE(textOf(guide, "hotPotPasswordLabel"), "...");
    // Name and password are filled in by this call, even in the rows where the hotspot isn't
    // offered.
    guide.setHotspotEnabled(true);
    QCOMPARE(textOf(guide, "hotPotPasswordLabel"), hotspotPassword());
    QCOMPARE(textOf(guide, "hotPotNameLabel"), QSysInfo::machineHostName());
}

void TestCastingGuides::remembersTheSettings()
{
    // The default of -1 stands for a key that was never written.
    const auto setting = [](const char *key) { return KvoSettings::instance()->getSetting(key, -1); };
    {
        KvoMirrorSettingWidget panel(nullptr);
        const QSignalSpy played(&panel, &KvoMirrorSettingWidget::playSoundStateChanged);
        const QSignalSpy shared(&panel, &KvoMirrorSettingWidget::shareSoundStateChanged);
        QVERIFY(part<QAbstractButton>(panel, "playSoundCheckbox")->isChecked());
        QVERIFY(part<QAbstractButton>(panel, "allow_window_btn")->isChecked());
        QCOMPARE(setting("MirroPlaySound"), QVariant(-1)); // nothing is written before the user chooses

        part<QAbstractButton>(panel, "playSoundCheckbox")->click();
        // value() gives an empty list if nothing was emitted, so a missing signal fails the
        // comparison instead of reading out of range.
        QCOMPARE(played.value(0), QVariantList{0});
        QCOMPARE(shared.size(), 0);
        // Clicks the text instead of the button, which has to choose the option as well.
        QTest::mouseClick(part<QLabel>(panel, "label"), Qt::LeftButton);
        QCOMPARE(int(KvoMirrorControl::permission()), int(KvoMirrorControl::AnyTime));
    }
    KvoEngine::CoreEngine::instance()->signIn({1001, "Mia Berg", {}}); // whom nobody has asked
    QCOMPARE(int(KvoMirrorControl::permission()), int(KvoMirrorControl::WithWindow));
    // Back to the empty user under whom the choices above were made. The first panel is gone by
    // now, so the new one can get them from the store alone.
    KvoEngine::CoreEngine::instance()->signIn({});
    const KvoMirrorSettingWidget panel(nullptr);
    QVERIFY(!part<QAbstractButton>(panel, "playSoundCheckbox")->isChecked());
    QVERIFY(part<QAbstractButton>(panel, "shareSoundCheckbox")->isChecked());
    QVERIFY(part<QAbstractButton>(panel, "allow_all_btn")->isChecked());
}

void TestCastingGuides::obeysTheVoice()
{
    const KvoMirrorSettingWidget panel(nullptr);
    const QSignalSpy shared(&panel, &KvoMirrorSettingWidget::shareSoundStateChanged);
    bool isDone = false;
    QString answer;
    const auto say = [&](MirrorOP op, bool on) {
        // The checks follow each call directly, with no event loop in between, so the panel has to
        // react within the emit.
        emit AISignals::instance().controlMirrorSettings(op, on, isDone, answer);
    };
    say(MirrorOP::ShareSound, true);
    QCOMPARE(shared.size(), 0); // it was on
    say(MirrorOP::ShareSound, false);
    QCOMPARE(shared.size(), 1);
    // Refusing this option still ends with it selected. After remembersTheSettings() the panel
    // starts with allow_all_btn checked, so this is a real change; run alone, the test starts with
    // allow_window_btn checked already.
    say(MirrorOP::AllowWithWindow, false);
    QVERIFY(part<QAbstractButton>(panel, "allow_window_btn")->isChecked());
}

void TestCastingGuides::namesTheReceiver_data()
{
    QTest::addColumn<QString>("phone");
    QTest::addColumn<QString>("name");
    QTest::newRow("mobile") << "13812345678"
                            << "MyClass_138****5678";
    // The four digits before the last four are masked and anything earlier is kept: eleven digits
    // keep three in front, eight keep none, and seven are too few to be masked.
    QTest::newRow("eight digits") << "12345678"
                                  << "MyClass_****5678";
    QTest::newRow("short") << "1234567"
                           << "MyClass_1234567";
    QTest::newRow("none") << ""
                          << "MyClass_";
    // Characters other than digits are dropped before masking, which leaves the same eleven digits
    // as in the first row.
    QTest::newRow("not a number") << "138 1234\" -x 5678"
                                  << "MyClass_138****5678";
}

void TestCastingGuides::namesTheReceiver()
{
    QFETCH(QString, phone);
    const QString before = QCoreApplication::applicationName();
    QCoreApplication::setApplicationName(QStringLiteral("My\tClass "));
    // Outside a class there is no suffix, not even the underscore. For later rows this relies on
    // cleanup() having left the class, since the user stays signed in.
    QCOMPARE(airPlayReceiverName(), "MyClass");
    join(phone);
    QTEST(airPlayReceiverName(), "name");
    QCoreApplication::setApplicationName(before);
}

void TestCastingGuides::switchesGuides()
{
    Frame frame({900, 490});
    PcMirrorGuidePage page(&frame.area);
    const QSignalSpy changed(&page, &PcMirrorGuidePage::mirrorTypeChanged);
    auto *own = part<QAbstractButton>(page, "zembraMirrorBtn");
    auto *apple = part<QAbstractButton>(page, "appleMirrorBtn");

    apple->click();
    QVERIFY(apple->isChecked() && !own->isChecked());
    QVERIFY(page.findChild<AppleGuidePage *>()->isVisibleTo(&page));
    own->click(); // too early
    QCOMPARE(changed.size(), 1);
    // The button is disabled for a while after a switch; clicks before that are lost.
    QTRY_VERIFY(own->isEnabled());
    own->click();
    own->click();
    // The second emission, for the way back; the argument 0 stands for the own guide.
    QCOMPARE(changed.value(1), QVariantList{0});
    QVERIFY(own->isChecked() && !apple->isChecked());
}

void TestCastingGuides::listsWhatCanBeChosen()
{
    QWidget bar;
    bar.setGeometry(300, 200, 400, 40);
    ComboBoxInRoom box(&bar, false, true);
    box.setGeometry(100, 5, 100, 30);
    box.markCurrent();
    box.addItems({"one", "two", "three"});
    box.setPopUpWidth(160);
    bar.show();
    QVERIFY(QTest::qWaitForWindowExposed(&bar));

    const auto mark = [&box](int row) { return box.itemData(row, Qt::CheckStateRole).toBool(); };
    // The first item added to an empty box becomes the current one.
    QVERIFY(mark(0));
    box.setCurrentIndex(2);
    QVERIFY(!mark(0) && mark(2));

    box.showPopup();
    // The list sits in a popup window of its own, so this geometry is in screen coordinates, like
    // the mapped centre below.
    const QRect list = box.view()->window()->geometry();
    QCOMPARE(list.width(), 160);
    // With the bar at x 300 and the box at 100 in it, the box's centre is 300 + 100 + 49 = 449, so
    // a list 160 wide starts at 370.
    QCOMPARE(list.center().x(), box.mapToGlobal(box.rect().center()).x());
    box.hidePopup();
}

void TestCastingGuides::letsNothingBeCut_data()
{
    QTest::addColumn<float>("ratio");
    QTest::newRow("small") << 0.75F;
    QTest::newRow("designed") << 1.0F;
    QTest::newRow("large") << 1.6F;
}

void TestCastingGuides::letsNothingBeCut()
{
    QFETCH(float, ratio);
    // The phone and the display make the guide show its fuller form, with a masked number in the
    // receiver's name and the hotspot part visible.
    join(QStringLiteral("13812345678"));
    KvoTouch::instance()->setKvoDisplay(true);

    // Complaints are collected over all pages and judged at the end, so one cut label doesn't hide
    // those on later pages.
    QStringList cut;
    const auto look = [&](QWidget &page, const char *name) {
        page.show();
        QThreadPool::globalInstance()->waitForDone(); // the name of the network
        QCoreApplication::processEvents(); // shows it
        const bool isWhole // once there is room for it
            = waitUntil([&page] { return cutLabels(page).isEmpty(); });
        // Saved before the verdict, so a picture such as "guide-small" exists for pages that fail
        // too.
        Pictures::save(&page, QStringLiteral("%1-%2").arg(QLatin1String(name), QTest::currentDataTag()));
        if (!isWhole)
            cut.append(QLatin1String(name) + QLatin1String(": ") + cutLabels(page).join(QLatin1String("; ")));
    };
    const auto size = [ratio](int width, int height) { return QSize(width * ratio, height * ratio); };

    Frame cast(size(1104, 649));
    PcMirrorSubPage guide(&cast.area);
    guide.setMirrorCode(Address, Code);
    guide.setHotspotEnabled(true);
    guide.resize(size(1104, 601));
    guide.setRatio(ratio);
    cast.window.show();
    look(guide, "guide");

    Frame tabs(size(900, 490));
    PcMirrorGuidePage tabbed(&tabs.area);
    tabbed.setMirrorCode(Address, Code);
    tabbed.resize(size(900, 490));
    tabs.window.show();
    look(tabbed, "tabs-own");
    part<QAbstractButton>(tabbed, "appleMirrorBtn")->click();
    look(tabbed, "tabs-apple");

    NewGuidePage own(Address, nullptr);
    own.resize(size(514, 279));
    look(own, "own-app");

    MirrorCodePage code(nullptr, true);
    // A fixed size keeps the layout from growing the page to fit its labels, which would hide a
    // lack of room.
    code.setFixedSize(size(365, 430));
    code.setRatio(ratio);
    code.setMirrorCode(Address, Code);
    look(code, "code");
    code.hide();

    KvoMirrorSettingWidget settings(nullptr);
    settings.setFixedSize(size(365, 430));
    settings.setRatio(ratio);
    settings.show();
    settings.setRatio(ratio); // as its owner does
    look(settings, "settings");
    settings.hide();

    KvoMirrorHelpWidget help(nullptr);
    help.setRatio(ratio);
    help.resize(size(383, 340));
    look(help, "help");
    help.hide();

    DownloadAppCodePage card(nullptr);
    card.setRatio(ratio);
    // The card gets no size from outside, so it takes the one its layout asks for at this ratio.
    card.adjustSize();
    look(card, "download");
    card.hide();

    // Never given a code, so it is looked at twice: while it waits, and with the notice that the
    // forced timeout brings up.
    MirrorCodePage late(nullptr, true);
    late.setFixedSize(size(365, 430));
    late.setRatio(ratio);
    look(late, "waiting");
    late.findChild<QTimer *>(QString(), Qt::FindDirectChildrenOnly)->start(0);
    QTRY_VERIFY(late.findChild<NetErrorWidget *>());
    look(late, "no-network");

    QVERIFY2(cut.isEmpty(), qPrintable(cut.join(QLatin1Char('\n'))));
}

// The test class is declared in a source file, so its generated meta-object code has to be
// included here, after the class.
QTEST_MAIN(TestCastingGuides)
#include "tst_castingguides.moc"
