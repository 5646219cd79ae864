#include "edbeditorpreview.h"

#include "common/textid.h"
#include "coursewaredownloader/coursewaredownloader.h"

#include <LinkEngine/model.h>

#include <QDateTime>
#include <QDebug>
#include <QPushButton>

EdbEditorPreview::EdbEditorPreview(FileKey key, QString fileName, bool allowOperate, QWidget *parent)
    : QWidget(parent)
    , m_fileKey(std::move(key))
    , m_fileKind(m_fileKey.kind)
    , m_isNewBoard(false)
    , m_canShare(mayShareBoard(m_fileKey, allowOperate))
    , m_fileName(std::move(fileName))
    , m_downloader(new CoursewareDownloader(m_fileKey, this))
{
    initUi();
}

EdbEditorPreview::EdbEditorPreview(FileKey key, QWidget *parent)
    : QWidget(parent)
    , m_fileKey(std::move(key))
    , m_fileKind(m_fileKey.kind)
    , m_isNewBoard(true)
    , m_canShare(true)
    , m_fileName(trId("ID_EdbEditorPreview_New") + QLatin1String("Zembra")
          + trId("ID_Blackboard_WritingOnnlackboard")
          + QDateTime::currentDateTime().toString(QStringLiteral("'_'yyyyMMdd'_'hhmmss'.edb'")))
    , m_hasEditPermission(true)
    , m_downloader(new CoursewareDownloader(m_fileKey, this))
{
    initUi();
}

EdbEditorPreview::~EdbEditorPreview()
{
    qInfo("~EdbEditorPreview");
}

void EdbEditorPreview::initUi()
{
    initSaving();
}

void EdbEditorPreview::openEdb(QString url, quint64 ownerUid, quint64 fileId)
{
    m_downloader->setFileUrl(url);
    m_fileId = fileId;
    m_edbUrl = std::move(url);
    m_ownerUid = ownerUid;
}

void EdbEditorPreview::openLocalEdb(QString path)
{
    m_localFilePath = std::move(path);
}

void EdbEditorPreview::setMinBtnVisible(bool visible)
{
    m_minBtn->setVisible(visible);
}
