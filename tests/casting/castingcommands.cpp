/*
 * Lets a test look into the shared window "KvoScreenMirror" of a member and work it as a user, a
 * voice or the mirror control would. Each command ties a name to a function that takes a JSON
 * object of arguments and gives back a JSON value. Most of them look up the window's widgets
 * afresh through window() or renderer(), so the window has to be open before they are asked. Only
 * the count of heard and the clock of castingTimes last from one call to the next.
 */
#include <support/member/colourclock.h>
#include <support/member/membercommand.h>

#include <livescreen/qtdesktopshareplayer.h>
#include <mirror/casting/castplayerarea.h>
#include <mirror/casting/castsenderbar.h>
#include <mirror/casting/castsenderitems.h>
#include <sharingwidget/sharingwidget.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoBase/aisignals.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/kvomirrorcontrol.h>
#include <LinkEngine/classsound.h>

#include <QCheckBox>
#include <QJsonArray>
#include <QLabel>
#include <QRegularExpression>
#include <QTest>
#include <QToolButton>

namespace {

SharingWidget *window()
{
    return Member::sharedWindow({{"window", "KvoScreenMirror"}});
}

QtDesktopSharePlayer *renderer()
{
    return window()->findChild<QtDesktopSharePlayer *>();
}

// The code, as it is written there.
const MemberCommand castingCode("castingCode", [](const QJsonObject &) -> QJsonValue {
    // Two groups of four with one blank between: "ABCD 1234" matches, "ABCD1234" doesn't. The
    // anchors keep out labels that only contain such a text.
    static const QRegularExpression code(QStringLiteral("^[A-Z0-9]{4} [A-Z0-9]{4}$"));
    for (const QLabel *label : window()->findChildren<QLabel *>()) {
        if (code.match(label->text()).hasMatch())
            return label->text();
    }
    // Null when no label fits, which a test reads as an empty string.
    return QJsonValue();
});

// Answers with the address for devices.
const MemberCommand openCasting("openCasting", [](const QJsonObject &arguments) {
    QString address;
    // The address comes by signal alone, so this has to be connected before the window opens. The
    // lambda holds a reference to a local variable, hence the disconnection before returning. If
    // nothing is signalled during the call, the answer is an empty string.
    const auto connection = QObject::connect(KvoMirrorControl::instance(), &KvoMirrorControl::setInfos,
        [&address](const QString &url) { address = url; });
    Member::client().window().manager()->openKvoMirrorWidget(arguments.value("mode").toInt());
    QObject::disconnect(connection);
    return address;
});

// Who this member is to the window, which devices it lists, and what it shows at a place ("x", "y" in
// percent).
const MemberCommand casting("casting", [](const QJsonObject &arguments) {
    QtDesktopSharePlayer *picture = renderer();
    // Percent to pixels: on a picture 1280 wide, 25 gives 320. A missing value means 50, the
    // middle. 100 would be the width itself, one pixel beyond the last.
    const QPoint place(arguments.value("x").toInt(50) * picture->width() / 100,
        arguments.value("y").toInt(50) * picture->height() / 100);
    const bool isOnWholeScreen = KvoMirrorControl::instance()->isShowFullScreen();
    // An empty "colour" says that the picture is hidden. Otherwise it has the form "#rrggbb", so
    // that black and nothing can be told apart.
    QJsonObject state{{"isOnWholeScreen", isOnWholeScreen},
        {"casts", window()->findChild<CastPlayerArea *>() != nullptr},
        {"colour", picture->isVisible() ? picture->grab().toImage().pixelColor(place).name() : QString()}};
    // Without a sender bar these four keys are left out, and who reads them gets an empty array,
    // an empty string or false.
    if (const auto *bar = window()->findChild<CastSenderBar *>()) {
        const auto *list = bar->findChild<ElidedComboBox *>();
        QJsonArray devices, tabs;
        for (int i = 0; i < list->count(); ++i)
            devices.append(list->itemText(i));
        // Only visible tabs count, and a star marks the checked one: "A*", "B", "C".
        for (const TabButton *tab : bar->findChildren<TabButton *>()) {
            if (tab->isVisible())
                tabs.append(tab->text() + (tab->isChecked() ? "*" : ""));
        }
        state.insert("devices", devices);
        state.insert("tabs", tabs);
        state.insert("shown", list->currentText());
        state.insert("hasList", list->isVisible());
    }
    return state;
});

// Goes by the text in the list. A name that isn't there gives the index -1, which leaves no device
// chosen.
const MemberCommand showDevice("showDevice", [](const QJsonObject &arguments) {
    auto *list = window()->findChild<ElidedComboBox *>();
    list->setCurrentIndex(list->findText(arguments.value("name").toString()));
    return QJsonValue();
});

// As with a mouse, at a place of the picture.
const MemberCommand clickCast("clickCast", [](const QJsonObject &arguments) {
    // The click goes to the native window and not straight to the picture, so that Qt itself finds
    // the widget on top at that place. Therefore the place is mapped to the top window. Missing
    // values mean 0 here, the upper left corner, unlike in "casting".
    QWidget *top = renderer()->window();
    const QPoint place(arguments.value("x").toInt() * renderer()->width() / 100,
        arguments.value("y").toInt() * renderer()->height() / 100);
    QTest::mouseClick(top->windowHandle(), Qt::LeftButton, Qt::NoModifier, renderer()->mapTo(top, place));
    return QJsonValue();
});

// Whether the class shall hear the device: the choice in the settings.
const MemberCommand shareCastSound("shareCastSound", [](const QJsonObject &arguments) {
    // Passing through the check box rather than the stored setting also runs what is connected to
    // it.
    window()->findChild<QCheckBox *>("shareSoundCheckbox")->setChecked(arguments.value("on").toBool());
    return QJsonValue();
});

// Bytes of the sound that member "user" has shared since this was first asked.
const MemberCommand heard("heard", [](const QJsonObject &arguments) {
    // All three are made at the first call and stay. So that call fixes whose sound is counted, a
    // later "user" changes nothing, and the packets are connected once instead of being counted
    // twice after a second call.
    static int bytes = 0;
    static StreamWatch watch(quint64(arguments.value("user").toInt()), ClassSound::Stream);
    static const bool connected = QObject::connect(
        &watch, &StreamWatch::sound, [](const QByteArray &packet) { bytes += packet.size(); });
    Q_UNUSED(connected)
    return bytes;
});

// "button" over the picture: "code", "settings" or "fullScreen".
const MemberCommand pressCasting("pressCasting", [](const QJsonObject &arguments) {
    // Any name but "code" and "settings" presses the full screen button, also a misspelt one.
    const QString name = arguments.value("button").toString();
    const auto *bar = window()->findChild<CastSenderBar *>();
    QToolButton *button = name == "code" ? bar->codeButton()
        : name == "settings"             ? bar->settingButton()
                                         : bar->fullScreenButton();
    button->click();
    return QJsonValue();
});

// As by the window manager's key.
const MemberCommand closeWholeScreen("closeWholeScreen", [](const QJsonObject &) {
    // The window is found by the name of its class among all top level widgets, as it needn't be a
    // child of the shared window.
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (window->inherits("CastFullScreen"))
            window->close();
    }
    return QJsonValue();
});

// A spoken command, "turn" to another device or any other "order": what it is answered.
const MemberCommand sayToCasting("sayToCasting", [](const QJsonObject &arguments) {
    // Whoever is connected fills in both variables while the signal is emitted. If nobody does,
    // the answer is false with an empty reply.
    AISignals &voice = AISignals::instance();
    bool handled = false;
    QString reply;
    if (arguments.contains("turn"))
        emit voice.controlTurnToMirror(MirrorOP(arguments.value("turn").toInt()), handled, reply);
    else
        emit voice.controlMirror(MirrorOP(arguments.value("order").toInt()), handled, reply);
    return QJsonArray{handled, reply};
});

// As the mirror control does: its signal "name".
const MemberCommand castingSignal("castingSignal", [](const QJsonObject &arguments) {
    // Only the bare name, without brackets or arguments. As the call is queued, the answer tells
    // whether there is such a method, not that it has run: a test has to wait for the effect.
    const QByteArray name = arguments.value("name").toString().toLatin1();
    return QMetaObject::invokeMethod(KvoMirrorControl::instance(), name.constData(), Qt::QueuedConnection);
});

// See ColourClock.
const MemberCommand castingTimes("castingTimes", [](const QJsonObject &) {
    // The pointer becomes null when the clock is deleted, so the next call makes a new one for the
    // renderer that is there by then.
    static QPointer<ColourClock> clock;
    if (!clock)
        clock = new ColourClock(renderer());
    return clock->times;
});

} // namespace
