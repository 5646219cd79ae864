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
    enum Place { InClass, OutsideClass };

    explicit FileList(QWidget *parent = nullptr);

    // Keeps the chosen file and what is in view.
    void setFiles(const QJsonArray &files, Place place = InClass);
    void setFolders(const QStringList &names);

private:
    void addEntry(const QString &iconName, const QString &name, const QString &about);

    QHash<QString, QIcon> m_icons; // by name
};
