#include "homeworkboards.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/icoursewaremgr.h>

#include <QDateTime>
#include <QEventLoopLocker>
#include <QFile>
#include <QFileInfo>
#include <QJsonObject>
#include <QRegularExpression>

#include <memory>

namespace {

const QString ToHandIn = QStringLiteral("homework");

// A note for each board that the cloud didn't take: the file's id there, and where it lies here.
OwnFiles notes()
{
    return OwnFiles(QStringLiteral("to-hand-in"));
}

void keep(const QString &fileId, const QString &path, const QString &copy)
{
    const bool isCopied = QFile::exists(copy) || QFile::rename(path, copy);
    if (isCopied && path != copy)
        QFile::remove(path);
    const QString board = isCopied ? copy : path;
    WholeFile::writeUnsynced(
        notes().path(ToHandIn, OwnFiles::hash(board)), (fileId + QLatin1Char('\n') + board).toUtf8());
}

// As its user knows it: copies have longer names.
QString nameOf(const QString &path)
{
    static const QRegularExpression startOfCopy(QStringLiteral("^\\d+-\\d+-(v[0-9a-f]{16}-)?"));
    return QFileInfo(path).fileName().remove(startOfCopy);
}

// Of a board that the cloud has taken.
QString whatBecame(const QString &name, const QJsonObject &answer)
{
    const QString beside = answer.value(QStringLiteral("savedBeside")).toString();
    const QString student = answer.value(QStringLiteral("correctedFor")).toString();
    if (!beside.isEmpty())
        return qtTrId("ID_SavedBesideOthers").arg(name, beside);
    return student.isEmpty() ? qtTrId("ID_Desktop_HandedIn").arg(name)
                             : qtTrId("ID_Desktop_Corrected").arg(student, name);
}

} // namespace

HomeworkBoards::HomeworkBoards(const ICoursewareMgr &files)
{
    connect(&files, &ICoursewareMgr::signalSaveHomeworkEdb, this, &HomeworkBoards::handIn);
    for (const QString &note : notes().find(ToHandIn)) {
        const QString text = QString::fromUtf8(WholeFile::read(note));
        const QString board = text.section(QLatin1Char('\n'), 1);
        const bool isOurs = QFile::remove(note); // else another program of his hands it in
        if (isOurs && QFile::exists(board)) // else he has done so himself, or let it go
            handIn(text.section(QLatin1Char('\n'), 0, 0), board, board);
    }
}

void HomeworkBoards::handIn(const QString &fileId, const QString &path, const QString &copy)
{
    const QString name = path == copy ? nameOf(copy) : QFileInfo(path).fileName();
    const QDateTime copied = QFileInfo(copy).lastModified();
    const auto onAnswer
        = [=, self = QPointer<HomeworkBoards>(this), stay = std::make_shared<QEventLoopLocker>()](
              const QSharedPointer<ResponsePod> &answer) {
              const bool isSaved = answer->isOk() && answer->pareseErrorNo() == 1;
              if (isSaved) {
                  if (path != copy)
                      QFile::remove(path);
                  if (QFileInfo(copy).lastModified() == copied) // else he has saved the board again since
                      QFile::remove(copy);
                  emit ImSignalObject::instance()->signalRefreshCloudDisk();
              } else {
                  keep(fileId, path, copy);
              }
              if (self)
                  emit self->notice(isSaved ? whatBecame(name, answer->getDataJsonObject())
                                            : qtTrId("ID_Desktop_NotHandedIn").arg(name));
          };
    KvoHttpManager::uploadFile(path,
        {{QStringLiteral("userFileId"), fileId}, {QStringLiteral("fileName"), name},
            {QStringLiteral("userName"), KvoEngine::CoreEngine::instance()->nickname()}},
        QStringLiteral("desktop/homework"), onAnswer, nullptr, {}, {}, baseIn(copy));
}
