#pragma once

#include "fileplaces.h"

#include <QPointer>
#include <QWidget>

class FileList;
class QLabel;
class QListWidget;
class QPushButton;

// The user's files outside a class, by the places where he comes across them. Previews open over it.
class FilesWindow final : public QWidget
{
    Q_OBJECT

public:
    explicit FilesWindow(quint64 courseId, bool isTeacher = true, bool isOwnFolder = false);

    void setFiles(const QJsonArray &files); // as the cloud lists them

protected:
    bool event(QEvent *event) override;

private:
    void askAboutChanged();
    void showPlace(int place);
    void showFolder();
    void open(int row);

    const quint64 m_courseId;
    QJsonArray m_files;
    bool m_isListed = false; // else there may be files
    QJsonArray m_changed; // boards that are handed in, and were saved since: asked about once
    QJsonArray m_shown; // of the current place
    const QVector<FilePlace> m_places;
    const QPointer<ICoursewareMgr> m_manager;
    QListWidget *m_placeList;
    QLabel *m_about; // the place
    FileList *m_fileList;
    QPushButton *m_share; // there for online documents
    int m_folder = 0; // -1: the folders themselves are on show
};
