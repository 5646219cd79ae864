#include <mole/molename.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <support/member/membercommand.h>
#include <support/testsharewidget.h>

#include <ExtensionHost/extension.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QTabBar>
#include <QTest>
#include <QTimer>
#include <QWindow>

#include <algorithm>

namespace {

SharingWidgetMgr *manager()
{
    return Extension::instance()->getObject<SharingWidgetMgr>();
}

QString text(const QJsonObject &arguments, const char *key)
{
    return arguments.value(QLatin1String(key)).toString();
}

QByteArray bytes(const QJsonObject &arguments, const char *key)
{
    return QByteArray::fromBase64(text(arguments, key).toLatin1());
}

const MemberCommand minimise("minimise", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->onMinimizeTriggered();
    return QJsonValue();
});

const MemberCommand restore("restore", [](const QJsonObject &arguments) {
    manager()->clickCoursewareBtn(text(arguments, "window"));
    return QJsonValue();
});

// For all, from this window.
const MemberCommand switchFullScreen("switchFullScreen", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->onFullScreenTriggered();
    return QJsonValue();
});

// With the mouse, in full screen.
const MemberCommand pressTab("pressTab", [](const QJsonObject &arguments) {
    const QTabBar *bar = manager()->tabBar();
    const QPoint place = bar->tabRect(manager()->indexOf(Member::sharedWindow(arguments))).center();
    QTest::mouseClick(bar->window()->windowHandle(), Qt::LeftButton, {}, bar->mapTo(bar->window(), place));
    return QJsonValue();
});

// Its user lets go of what is drawn on it.
const MemberCommand closeWindow("close", [](const QJsonObject &arguments) {
    QTimer answers;
    QObject::connect(&answers, &QTimer::timeout, [] {
        const QJsonArray texts = MemberCommand::run("dialog", {})["texts"].toArray();
        if (std::any_of(texts.begin(), texts.end(),
                [](const QJsonValue &text) { return text.toString().startsWith("What is written on"); }))
            MemberCommand::run("press", {{"button", "Yes"}});
    });
    answers.start(10);
    Member::sharedWindow(arguments)->onCloseTriggered();
    return QJsonValue();
});

const MemberCommand closeAtOnce("closeAtOnce", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->closeForClass(SharingWidget::Decided);
    return QJsonValue();
});

const MemberCommand isKeptForEach("isKeptForEach",
    [](const QJsonObject &arguments) { return Member::sharedWindow(arguments)->isKeptForEach(); });

// Something is lost when it closes, as this member knows.
const MemberCommand losesWork("losesWork", [](const QJsonObject &arguments) {
    const SharingWidget *window = Member::sharedWindow(arguments);
    return window->losesEntries() || !window->closingQuestion().isEmpty();
});

// In which this member has entered what nothing keeps.
const MemberCommand ownEntries(
    "ownEntries", [](const QJsonObject &) { return QJsonArray::fromStringList(manager()->ownEntries()); });

// As when its user has nothing to lose there.
const MemberCommand closeInOutage("closeInOutage", [](const QJsonObject &arguments) {
    SharingWidget *window = Member::sharedWindow(arguments);
    QObject::connect(Model::getInstance(), &Model::connectionChanged, window, [window](bool isConnected) {
        if (!isConnected)
            window->closeForClass(SharingWidget::Decided);
    });
    return QJsonValue();
});

// From now on the member draws where he presses; with "on" false no longer.
const MemberCommand pen("pen", [](const QJsonObject &arguments) {
    BoardTools::instance()->setCurrentTool(arguments.value("on").toBool(true)
            ? BoardToolPen(BoardToolType::FreeHand, 4, Qt::red, BoardToolType::Solid)
            : BoardToolBase());
    return QJsonValue();
});

const MemberCommand hasPen(
    "hasPen", [](const QJsonObject &) { return BoardTools::instance()->currentTool().mode == Board::Pen; });

const MemberCommand hasInk("hasInk", [](const QJsonObject &arguments) {
    const KvoPainterBase::KvoPainter *board = Member::sharedWindow(arguments)->getWhiteBoard();
    return board && !board->isBoardEmpty(); // some have none while they load
});

// Everything that is open, as the client stores it with a lesson.
const MemberCommand package("package", [](const QJsonObject &) {
    QJsonArray items;
    for (const PkgItemInfo &item : manager()->getAllPkgInfo())
        items.append(QJsonObject{{"kind", item.kind}, {"window", item.fileId},
            {"data", QString::fromLatin1(item.data.toBase64())}});
    return items;
});

using TakeItem = void (SharingWidgetMgr::*)(QString fileId, QByteArray data);

QJsonValue handOver(const QJsonObject &arguments, TakeItem takeStatus, TakeItem takeExtension)
{
    for (const QJsonValue &value : arguments.value("items").toArray()) {
        const QJsonObject item = value.toObject();
        if (item.value("kind") == 2)
            (manager()->*takeStatus)(text(item, "window"), bytes(item, "data"));
        else if (item.value("kind") == 4)
            (manager()->*takeExtension)(text(item, "window"), bytes(item, "data"));
    }
    return QJsonValue();
}

const MemberCommand openPackage("openPackage", [](const QJsonObject &arguments) {
    return handOver(
        arguments, &SharingWidgetMgr::openPkgFileByMole, &SharingWidgetMgr::restorePkgExternalData);
});

// For the files that the client opens next.
const MemberCommand keepPackage("keepPackage", [](const QJsonObject &arguments) {
    return handOver(arguments, &SharingWidgetMgr::addPkgMoleData, &SharingWidgetMgr::addPkgExternalData);
});

// Any window status, as a member of another version or a faulty one may send it.
const MemberCommand sendStatus("sendStatus", [](const QJsonObject &arguments) {
    const QString name = SharingWidgetMgr::getMoleName(MOLE::Palette, text(arguments, "window"));
    return Model::getInstance()->requestMolePalette(name, bytes(arguments, "data"), 0, false, 0, true);
});

// The class is told of a file "name" that somebody opens later. "file" is its number, "window" its window's
// id.
const MemberCommand announce("announce", [](const QJsonObject &arguments) {
    const int number = arguments.value("file").toInt(1);
    const QByteArray json = QJsonDocument(
        QJsonObject{{"userFileId", number}, {"fileName", arguments.value("name")},
            {"openUid", 7}}).toJson(QJsonDocument::Compact);
    const QString id = arguments.value("window").toString(QStringLiteral("%1-7").arg(number));
    const QByteArray status = id.toUtf8() + QByteArray("\0\1\2", 3) + json + '\0';
    return Model::getInstance()->requestMolePalette(MOLE::extensionName(id), status, 0, true, 0, true);
});

// Tells a window from the one that takes its place later.
const MemberCommand mark("mark", [](const QJsonObject &arguments) {
    return Member::sharedWindow(arguments)->setProperty("marked", true);
});

const MemberCommand isMarked("isMarked", [](const QJsonObject &arguments) {
    const QWidgetList widgets = QApplication::allWidgets(); // those on the extended screen, too
    return std::any_of(widgets.begin(), widgets.end(), [&](const QWidget *widget) {
        const auto *window = qobject_cast<const SharingWidget *>(widget);
        return window && !window->hasClosed() && window->fileId() == text(arguments, "window")
            && window->property("marked").toBool();
    });
});

} // namespace
