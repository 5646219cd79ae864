#include "fileviewtrack.h"

#include "common/filetypes.h"

#include <KvoBase/kvotrack.h>
#include <LinkEngine/model.h>

#include <QDateTime>
#include <QHash>

namespace {

QString fileTypeName(const FileKey &key, const QString &fileType)
{
    static const QHash<QString, QString> names = {
        {"kvo-image", "图片"},
        {"kvo-edb", "Zembra板书"},
        {"kvo-ppt", "ppt"},
        {"kvo-pdf", "pdf"},
        {"kvo-doc", "word"},
        {"kvo-egame", "egame"},
        {"kvo-edoc", "协作文档"},
        {"kvo-audio", "音频"},
        {"kvo-video", "视频"},
        {"kvo-xls", "excel"},
        {"kvo-ppt-i10", "ppt"},
        {"kvo-epub", "epub"},
        {"kvo-ppt-ippt", "ippt"},
        {"kvo-emp4", "微课"},
        {"kvo-eppt", "eppt"},
        {"kvo-edu", "edu"},
        {"kvo-eda", "eda"},
        {"kvo-edv", "edv"},
        {"kvo-edt", "edt"},
        {"kvo-sgf", "围棋"},
        {"kvo-fen", "国际象棋/中国象棋"},
        {"kvo-pgn", "国际象棋/中国象棋"},
        {"kvo-edlink", "edlink"},
        {"kvo-homework", "作业"},
        {"kvo-exam", "测验"},
    };

    if (key.kind == FileKey::LocalBoard)
        return QStringLiteral("本地Zembra板书");
    if (fileType == QLatin1String("kvo-text"))
        return FileTypes::isHtml(key.fileName) ? QStringLiteral("html") : QStringLiteral("文本文档");
    return names.value(fileType, QStringLiteral("其他"));
}

QString channelSource(const FileKey &key)
{
    static const QHash<int, QString> byKind = {
        {FileKey::SharedFile, "IM"},
        {FileKey::HomeworkFile, "作业"},
        {FileKey::JsonVideo, "PPT"},
        {FileKey::AppendixFile, "班级通知"},
    };
    static const QHash<int, QString> bySource = {
        {1, "我的云盘"},
        {2, "授权资源"},
        {3, "资源中心"},
        {4, "备课包"},
        {5, "MavoDesk"},
        {6, "首页"},
        {7, "弹框"},
        {8, "组织云盘"},
    };

    if (key.kind != FileKey::CloudFile)
        return byKind.value(key.kind);
    return key.isClassFile ? QStringLiteral("班级文件") : bySource.value(key.sourceKind);
}

} // namespace

void trackFileViewOperation(
    FileKey key, QString fileType, int operation, bool isFromClassroom, int pageCount, int fileLength)
{
    QMap<QString, QVariant> event = {
        {"operation_type", operation == 0 ? "打开" : "关闭"},
        {"file_type", fileTypeName(key, fileType)},
        {"file_name", key.fileName},
        {"file_size", key.fileSize},
        {"operation_time", QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd hh:mm:ss"))},
        {"is_from_classroom", isFromClassroom},
        {"channel_source", channelSource(key)},
    };
    if (key.sourceId != 0)
        event.insert(QStringLiteral("file_id"), key.sourceId);
    if (key.userFileId != 0)
        event.insert(QStringLiteral("user_file_id"), QString::number(key.userFileId));

    if (isFromClassroom) {
        if (pageCount != 0)
            event.insert(QStringLiteral("page_count"), pageCount);
        if (fileLength != 0)
            event.insert(QStringLiteral("file_length"), fileLength);
        if (const auto model = Model::getInstance())
            model->getCommonTrackParams(event);
    }
    KvoTrack::instance()->track(QStringLiteral("FileViewOperation"), event);
}
