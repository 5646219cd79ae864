#pragma once

#include <QHash>
#include <QListWidget>

class QJsonArray;

// Files as the cloud lists them: objects with at least "userFileId", "fileName" and "fileSize"
// (kilobytes).
class FileList final : public QListWidget
{
    Q_OBJECT

public:
    explicit FileList(QWidget *parent = nullptr);

    void setFiles(const QJsonArray &files); // keeps the chosen file and what is in view
    void setFolders(const QStringList &names);

private:
    void addEntry(const QString &iconName, const QString &name, const QString &about);

    QHash<QString, QIcon> m_icons; // by name
};
