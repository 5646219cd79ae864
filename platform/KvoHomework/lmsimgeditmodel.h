#pragma once

#include <QHash>
#include <QJsonObject>
#include <QString>

// Under which names the learning management system keeps the files that an editor works on.
class LMSImgEditModel
{
public:
    QString getFileSaveNameByFileId(const QString &fileId) const { return m_names.value(fileId); }

    // fileRecord: as the service describes a file, with "file_id" and "file_save_name".
    void upsertFileId2FileSaveName(const QJsonObject &fileRecord, bool)
    {
        const auto textOf
            = [&](const char *key) { return fileRecord.value(QLatin1String(key)).toVariant().toString(); };
        m_names.insert(textOf("file_id"), textOf("file_save_name"));
    }

private:
    QHash<QString, QString> m_names;
};
