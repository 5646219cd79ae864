#include "unsavedwork.h"

#include "textid.h"

#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/balloontipinroom.h>

#include <QCryptographicHash>
#include <QDateTime>
#include <QMap>
#include <QPointer>
#include <QStandardPaths>

namespace {

constexpr int MostFiles = 400;
constexpr int MostDays = 180;
constexpr int NoticeMs = 8000;
constexpr int NoticeWidth = 416;
constexpr int NoticeTop = 104; // below the client's own, which tells who has closed the window

QString startOfFiles(const QString &name)
{
    const quint64 user = KvoEngine::CoreEngine::instance()->userId();
    return UnsavedWork::hash(QString::number(user) + QLatin1Char('\n') + name) + QLatin1Char('-');
}

QString fileOf(const QString &name, const QByteArray &content)
{
    return UnsavedWork::folder().filePath(startOfFiles(name) + UnsavedWork::hash(QString::fromUtf8(content)));
}

QWidget *show(QWidget *client, const QString &text)
{
    auto *notice = new BalloonTipInRoom(client, NoticeMs);
    notice->setMaximumWidth(NoticeWidth);
    notice->setText(text, Qt::PlainText);
    notice->setTopmost();
    notice->setPositionFunction(
        [notice, client] { notice->move((client->width() - notice->width()) / 2, NoticeTop); });
    notice->show();
    return notice;
}

QMap<QString, QPointer<QWidget>> &keptNotices() // by the name of the work
{
    static QMap<QString, QPointer<QWidget>> notices;
    return notices;
}

} // namespace

bool UnsavedWork::keep(const QString &name, const QByteArray &content)
{
    const bool isKept = WholeFile::write(fileOf(name, content), content);
    tidyUp();
    return isKept;
}

QByteArray UnsavedWork::read(const QString &name)
{
    const QDir kept = folder();
    const QStringList files
        = kept.entryList({startOfFiles(name) + QLatin1Char('*')}, QDir::Files, QDir::Time);
    return files.isEmpty() ? QByteArray() : WholeFile::read(kept.filePath(files.first()));
}

bool UnsavedWork::has(const QString &name, const QByteArray &content)
{
    return QFile::exists(fileOf(name, content));
}

void UnsavedWork::drop(const QString &name, const QByteArray &content)
{
    QFile::remove(fileOf(name, content));
}

void UnsavedWork::tell(QWidget *client, const QString &text)
{
    show(client, text);
}

void UnsavedWork::tellWhetherKept(QWidget *client, const QString &fileName, bool isKept, const QString &name)
{
    QWidget *notice
        = show(client, trId(isKept ? "ID_UnsavedWork_Kept" : "ID_UnsavedWork_Lost").arg(fileName));
    if (isKept)
        keptNotices().insert(name, notice);
}

void UnsavedWork::endNotice(const QString &name)
{
    if (const QPointer<QWidget> notice = keptNotices().take(name))
        notice->deleteLater();
}

QDir UnsavedWork::folder()
{
    const QString path
        = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + QStringLiteral("/unsaved");
    QDir().mkpath(path);
    return QDir(path);
}

QString UnsavedWork::hash(const QString &text)
{
    const QByteArray bytes = QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256);
    return QString::fromLatin1(bytes.toHex().left(32));
}

void UnsavedWork::tidyUp()
{
    const QDateTime oldest = QDateTime::currentDateTime().addDays(-MostDays);
    const QFileInfoList files = folder().entryInfoList(QDir::Files, QDir::Time); // the newest first
    for (int i = 0; i < files.size(); ++i) {
        if (i >= MostFiles || files.at(i).lastModified() < oldest)
            QFile::remove(files.at(i).filePath());
    }
}
