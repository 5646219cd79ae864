#include <support/member/membercommand.h>

#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/windowshareevents.h>
#include <LinkEngine/model.h>
#include <livescreen/websharereceiverwidgetbase.h>
#include <mole/molename.h>
#include <sharingwidget/sharingwidget.h>

#include <QApplication>
#include <QClipboard>
#include <QJsonArray>
#include <QTest>

namespace {

// Tips go after some seconds: what they said stays here.
class TipReader final : public QObject
{
public:
    TipReader() { qApp->installEventFilter(this); }

    QJsonArray take() { return QJsonArray::fromStringList(std::exchange(m_texts, {})); }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (event->type() == QEvent::Show)
            if (const auto *tip = qobject_cast<BalloonTipInRoom *>(watched))
                m_texts.append(tip->text());
        return false;
    }

private:
    QStringList m_texts;
};

// The tips that came up since this was asked last, or first.
const MemberCommand tips("tips", [](const QJsonObject &) {
    static TipReader reader;
    return reader.take();
});

// Whether the class hears the member's own page, and whether he does himself.
const MemberCommand pageSound("pageSound", [](const QJsonObject &arguments) {
    auto *view = Member::sharedWindow(arguments)->findChild<KvoWebView *>();
    return int(view->webPage()->audioFlags());
});

// With the mouse, "at" [x, y] of the picture that the member watches, from 0 to 1. "to": where he lets go.
const MemberCommand clickWatched("clickWatched", [](const QJsonObject &arguments) {
    const auto *receiver = Member::partOfWindow<WebShareReceiverWidgetBase>(arguments);
    const QRect picture = receiver->pictureRect();
    const QWidget *window = receiver->window();
    const auto placeOf = [&](const QJsonArray &at) {
        const QPointF place(at[0].toDouble() * picture.width(), at[1].toDouble() * picture.height());
        return receiver->playerWidget()->mapTo(window, picture.topLeft() + place.toPoint());
    };
    const QJsonValue at = arguments.value(QStringLiteral("at"));
    const QJsonValue to = arguments.value(QStringLiteral("to"));
    QTest::mousePress(window->windowHandle(), Qt::LeftButton, Qt::NoModifier, placeOf(at.toArray()));
    QTest::mouseRelease(
        window->windowHandle(), Qt::LeftButton, Qt::NoModifier, placeOf((to.isArray() ? to : at).toArray()));
    return QJsonValue();
});

// "text" into the clipboard.
const MemberCommand copy("copy", [](const QJsonObject &arguments) {
    QGuiApplication::clipboard()->setText(arguments.value(QStringLiteral("text")).toString());
    return QJsonValue();
});

// Types into the page of another member, as who operates it does: "user", "text".
const MemberCommand operate("operate", [](const QJsonObject &arguments) {
    QWidget picture;
    WindowShareEventSender input(&picture, 0, 0);
    input.SetTargetUID(arguments.value(QStringLiteral("user")).toVariant().toULongLong());
    QObject::connect(&input, &WindowShareEventSender::eventReady, [&arguments](const QByteArray &event) {
        const QString window = arguments.value(QStringLiteral("window")).toString();
        Model::getInstance()->requestAntMove(MOLE::coursewareName(window), event);
    });
    QTest::keyClicks(&picture, arguments.value(QStringLiteral("text")).toString());
    return QJsonValue();
});

} // namespace
