#include "unsavedwork.h"

#include "textid.h"

#include <ExtensionHost/extension.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/balloontipinroom.h>

#include <QMap>
#include <QPointer>

namespace {

constexpr int NoticeMs = 8000;

// In a class below the place of the client's own notices, which tell who has closed the window.
int noticeTop(const QWidget *client)
{
    constexpr int HeightOfClients = 48;
    const auto *room = Extension::instance()->getObject<IPptMgr>();
    const auto *clients = client->findChild<QWidget *>(QStringLiteral("toast"), Qt::FindDirectChildrenOnly);
    const bool isInClass = room && client->isAncestorOf(room);
    return HeightOfClients + (isInClass && clients ? clients->y() : 8);
}

QWidget *show(QWidget *client, const QString &text)
{
    auto *notice = new BalloonTipInRoom(client, NoticeMs);
    notice->setText(text, Qt::PlainText);
    notice->setTopmost();
    notice->setPositionFunction(
        [notice, client] { notice->move((client->width() - notice->width()) / 2, noticeTop(client)); });
    notice->show();
    return notice;
}

using Notices = QMap<QString, QPointer<QWidget>>; // by the name of the file

QMap<QString, Notices> &keptNotices() // by the name of the work, which all new texts share
{
    static QMap<QString, Notices> notices;
    return notices;
}

void end(const QPointer<QWidget> &notice)
{
    if (!notice)
        return;
    notice->hide(); // the next one takes its place
    notice->deleteLater();
}

} // namespace

OwnFiles UnsavedWork::files()
{
    return OwnFiles(QStringLiteral("unsaved"));
}

void UnsavedWork::tell(QWidget *client, const QString &text)
{
    show(client, text);
}

void UnsavedWork::tellWhetherKept(
    QWidget *client, const QString &fileName, bool isKept, const QString &name, const char *whereKept)
{
    end(keptNotices()[name].take(fileName));
    QWidget *notice = show(client, trId(isKept ? whereKept : "ID_UnsavedWork_Lost").arg(fileName));
    if (isKept)
        keptNotices()[name].insert(fileName, notice);
}

void UnsavedWork::endNotice(const QString &name)
{
    for (const QPointer<QWidget> &notice : keptNotices().take(name))
        end(notice);
}
