#pragma once

#include <QListWidget>

class QJsonArray;

// Files as the cloud lists them: objects with at least "fileName" and "fileSize" (kilobytes).
class FileList final : public QListWidget
{
    Q_OBJECT

public:
    explicit FileList(QWidget *parent = nullptr);

    void setFiles(const QJsonArray &files);
    void setFolders(const QStringList &names);

private:
    void addEntry(const QString &iconName, const QString &name, const QString &about);
};
