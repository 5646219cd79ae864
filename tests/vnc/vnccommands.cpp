#include <support/member/membercommand.h>

#include <sharingwidget/sharingwidget.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <KvoUtils/ipptmgr.h>
#include <KvoVnc/kvovncwidget.h>
#include <KvoWidgets/errorwidget.h>

#include <QLabel>
#include <QPushButton>
#include <QTest>
#include <QWindow>

namespace {

SharingWidget *desktop()
{
    return Member::sharedWindow({{"window", "VNC"}});
}

KvoVncWidget *view()
{
    return desktop()->findChild<KvoVncWidget *>();
}

// "x", "y": shares of the remote screen, in percent.
QPoint placeOf(const QJsonObject &arguments)
{
    const QRect image = view()->imageRect();
    return image.topLeft()
        + QPoint(arguments.value("x").toInt() * image.width() / 100,
            arguments.value("y").toInt() * image.height() / 100);
}

const MemberCommand openRemoteDesktop("openRemoteDesktop", [](const QJsonObject &arguments) {
    Member::client().window().manager()->openVncWindow(QStringLiteral("127.0.0.1"),
        ushort(arguments.value("port").toInt()), arguments.value("password").toString());
    return QJsonValue();
});

// What the window says in place of the picture, or the colour that it shows at a place.
const MemberCommand remoteDesktop("remoteDesktop", [](const QJsonObject &arguments) -> QJsonValue {
    const auto *error = desktop()->findChild<ErrorWidget *>();
    if (error->isVisible()) {
        for (const QLabel *label : error->findChildren<QLabel *>()) {
            if (!label->text().isEmpty())
                return label->text();
        }
    }
    return view()->grab().toImage().pixelColor(placeOf(arguments)).name();
});

// As with a mouse: the board gets it when it lies above and a tool is in the hand. Then types "text" there.
const MemberCommand clickRemote("clickRemote", [](const QJsonObject &arguments) {
    QWidget *top = view()->window();
    QTest::mouseClick(
        top->windowHandle(), Qt::LeftButton, Qt::NoModifier, view()->mapTo(top, placeOf(arguments)));
    for (const QChar character : arguments.value("text").toString())
        QTest::keyClick(top->windowHandle(), character.toLatin1());
    return QJsonValue();
});

const MemberCommand reloadRemote("reloadRemote", [](const QJsonObject &) {
    desktop()->findChild<ErrorWidget *>()->findChild<QPushButton *>()->click();
    return QJsonValue();
});

} // namespace
