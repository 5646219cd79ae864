#include "homeworkboards.h"

#include <KvoUtils/icoursewaremgr.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QEventLoopLocker>
#include <QFile>
#include <QFileInfo>

#include <memory>

HomeworkBoards::HomeworkBoards(const ICoursewareMgr &files)
{
    connect(&files, &ICoursewareMgr::signalSaveHomeworkEdb, this, &HomeworkBoards::handIn);
}

void HomeworkBoards::handIn(const QString &fileId, const QString &path, const QString &copy)
{
    const auto onAnswer
        = [=, self = QPointer<HomeworkBoards>(this), stay = std::make_shared<QEventLoopLocker>()](
              const QString &, int networkError, int errorNo, const QString &) {
              const bool isSaved = networkError == 0 && errorNo == 1;
              if (isSaved || path != copy)
                  QFile::remove(path);
              if (isSaved)
                  QFile::remove(copy);
              if (self)
                  emit self->notice(qtTrId(isSaved ? "ID_Desktop_HandedIn" : "ID_Desktop_NotHandedIn")
                                        .arg(QFileInfo(path).fileName()));
          };
    QString taskId;
    FileUploadManager::instance()->requestEditFileOnline(
        taskId, fileId.toULongLong(), 0, path, 0, 0, 0, onAnswer);
}
