/*
 * Lets a test member act like a random user of the shared windows and report where that has led.
 * The command "act" builds a user from a seed, who looks up the open windows anew before each step
 * and then opens, restores, drags or otherwise uses one of them. The command "common" puts the
 * same windows, their stacking and the tabs into JSON, so that the answers of several members can
 * be compared as they are. Both get the windows from the manager that the extension holds, and
 * both need the list in a fixed order.
 */
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <support/member/membercommand.h>
#include <support/testsharewidget.h>

#include <ExtensionHost/extension.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/skizzepentracker.h>

#include <QApplication>
#include <QCryptographicHash>
#include <QJsonArray>
#include <QRandomGenerator>
#include <QTabBar>
#include <QTest>

#include <algorithm>

namespace {

SharingWidgetMgr *manager()
{
    return Extension::instance()->getObject<SharingWidgetMgr>();
}

// Of the class, in the order of their ids.
QList<SharingWidget *> openWindows()
{
    QList<SharingWidget *> windows;
    for (QWidget *widget : QApplication::allWidgets()) {
        auto *window = qobject_cast<SharingWidget *>(widget);
        // A widget counts only if the manager knows this very object under its id; one that merely
        // still exists is left out.
        if (window && manager()->getSharingWidget(window->fileId()) == window)
            windows.append(window);
    }
    // Qt promises no order for allWidgets(), but a random index must hit the same window, and
    // "common" must list alike, in all members.
    std::sort(windows.begin(), windows.end(),
        [](const SharingWidget *a, const SharingWidget *b) { return a->fileId() < b->fileId(); });
    return windows;
}

// Somebody who may operate the class, and does what comes to his mind with what he sees.
class User
{
public:
    // The same seed gives the same draws, but what they lead to depends on the windows that are
    // open at the time.
    explicit User(quint32 seed)
        : m_random(seed)
    { }

    void act()
    {
        const int chance = m_random.bounded(100);
        const QList<SharingWidget *> windows = openWindows();
        // An empty list has to end here, as windows.at() below needs an element.
        if (chance < 15 || windows.isEmpty()) {
            // With only the ids a to f, an id soon comes up again, and open() then restores its
            // window.
            open(QString(QChar('a' + m_random.bounded(6))));
            return;
        }
        SharingWidget *window = windows.at(m_random.bounded(windows.size()));
        // The limits add up: 15 to 22 restores, 23 to 25 and 26 to 27 go to the pen tracker. With
        // 30 a tab is chosen while the bar is visible; else use() gets the 30 and turns a page.
        if (chance < 23)
            restore(window);
        else if (chance < 26)
            SkizzePenTracker::instance()->minRestoreToggled();
        else if (chance < 28)
            SkizzePenTracker::instance()->nextCoursewareRequest();
        else if (chance < 36 && manager()->tabBar()->isVisible())
            chooseTab();
        else if (window->isVisible())
            use(window, chance);
    }

private:
    void open(const QString &id)
    {
        if (SharingWidget *window = manager()->getSharingWidget(id)) {
            restore(window);
            return;
        }
        const QRect area(m_random.bounded(700), 200 + m_random.bounded(200), 400, 300);
        TestShareWidget::open(manager(), id, id + ".pdf", area);
    }

    static void restore(SharingWidget *window) { manager()->clickCoursewareBtn(window->fileId()); }

    void chooseTab()
    {
        QTabBar *bar = manager()->tabBar();
        QTest::mouseClick(bar, Qt::LeftButton, {}, bar->tabRect(m_random.bounded(bar->count())).center());
    }

    // Takes the draw that act() has made, so its limits go on from there: up to 51 a page is
    // turned, and 97 to 99 does no more than activate the window.
    void use(SharingWidget *window, int chance)
    {
        window->onActivateWidget(); // by the press
        if (chance < 52)
            window->onTurnToPage(m_random.bounded(5));
        else if (chance < 62)
            window->onMinimizeTriggered();
        else if (chance < 70)
            window->onFullScreenTriggered();
        else if (chance < 80)
            drag(window);
        else if (chance < 90)
            MemberCommand::run(
                "scribble", {{"window", window->fileId()}, {"seed", m_random.bounded(1000)}, {"times", 1}});
        else if (chance < 92)
            manager()->clearBoard(window->fileId());
        else if (chance < 97)
            MemberCommand::run("close", {{"window", window->fileId()}});
    }

    void drag(SharingWidget *window)
    {
        const QJsonArray start{40, 10};
        const QJsonArray end{m_random.bounded(-200, 300), m_random.bounded(-100, 100)};
        MemberCommand::run("drag",
            {{"window", window->fileId()}, {"widget", "SharingWidgetTitleBar"},
                {"path", QJsonArray{start, QJsonArray{60, 20}, end}}});
    }

    QRandomGenerator m_random;
};

// Does "times" things, which "seed" chooses. What the others do meanwhile comes in between, if it is "open".
const MemberCommand act("act", [](const QJsonObject &arguments) {
    // Without a "seed" it is 0, so such calls repeat the same draws; without "times" there is one
    // action.
    User user(quint32(arguments.value("seed").toInt()));
    for (int left = arguments.value("times").toInt(1); left > 0; --left) {
        user.act();
        QCoreApplication::processEvents();
    }
    return QJsonValue();
});

// The number of items and the start of a digest over their ids, colours, points, offsets and
// erased spans. A stroke that differs in one point shows up without the whole drawing being sent.
QString inkOn(const SharingWidget *window)
{
    const BoardSnapshot board = window->getWhiteBoard()->snapshot();
    QByteArray ink;
    QDataStream stream(&ink, QIODevice::WriteOnly);
    for (const auto &[id, item] : board.items) {
        stream << id.clock << id.author << item.color << item.points << item.offset;
        for (const InkSpan &span : item.erased)
            stream << span.from << span.to;
    }
    return QStringLiteral("%1 %2")
        .arg(board.items.size())
        .arg(QString::fromLatin1(QCryptographicHash::hash(ink, QCryptographicHash::Md5).toHex().left(8)));
}

// Where its area says, but for what is rounded; or kept in view.
bool isInPlace(const SharingWidget *window)
{
    // The area leaves out frame and shadow, while pos() is the corner outside of them, so both are
    // added before comparing.
    const QMargins frame = window->windowMargin() + window->shadowMargin();
    const QPoint corner = window->pos() + QPoint(frame.left(), frame.top());
    const QPoint distance = corner - manager()->toReal(window->area().topLeft());
    const bool isFarOut = !window->validArea().contains(manager()->toReal(window->area().center()));
    // One pixel off in both directions makes a length of 2 and passes; 2 and 1 make 3 and fail.
    return isFarOut || distance.manhattanLength() <= 2;
}

// Everything that all members have in common.
const MemberCommand common("common", [](const QJsonObject &) {
    QJsonArray windows;
    for (SharingWidget *window : openWindows()) {
        const auto *plain = qobject_cast<TestShareWidget *>(window);
        const QRect area = window->area();
        // A minimised window may read "a a.pdf z3 at 10,200 400x300 minimised page 0 ink ...".
        // That it is also maximised is left out while it is minimised.
        windows.append(QStringLiteral("%1 %2 z%3 at %4,%5 %6x%7%8%9 ")
                           .arg(window->fileId(), window->filename())
                           .arg(window->zIndex())
                           .arg(area.x())
                           .arg(area.y())
                           .arg(area.width())
                           .arg(area.height())
                           .arg(window->getMinimum() ? " minimised" : "",
                               window->isMaximum() && !window->getMinimum() ? " max" : "")
            + (plain ? QStringLiteral("page %1 ink %2").arg(plain->page()).arg(inkOn(window)) : QString()));
    }
    QStringList shown; // the lowest first
    // Qt keeps child widgets in their stacking order, and raise() moves one to the end, so this
    // tells what really covers what, whatever zIndex() says.
    for (const QObject *child : manager()->parent()->children()) {
        const auto *window = qobject_cast<const SharingWidget *>(child);
        if (window && window->isVisible())
            shown.append(window->fileId() + (isInPlace(window) ? "" : " out of place"));
    }
    const auto *tab = qobject_cast<SharingWidget *>(manager()->currentWidget());
    // Outside full screen the tab is empty and the count 0, whatever the tab widget still holds,
    // so that leftovers make no difference between members.
    return QJsonObject{{"windows", windows}, {"full screen", manager()->getFullScreen()},
        {"tab", manager()->getFullScreen() && tab ? tab->fileId() : QString()},
        {"tabs", manager()->getFullScreen() ? manager()->count() : 0}, {"shows tabs", manager()->isVisible()},
        {"shown", shown.join(", ")}};
});

} // namespace
