#pragma once

#include <QJsonArray>
#include <QWidget>

class FileList;
class QLabel;
class QPushButton;

// The files of the user's cloud disk.
class CloudDiskPanel final : public QWidget
{
    Q_OBJECT

public:
    explicit CloudDiskPanel(QWidget *parent = nullptr);

    // As the cloud lists them: objects with at least "userFileId", "fileName" and "fileSize" (kilobytes).
    void setFiles(const QJsonArray &files);
    const QJsonArray &files() const { return m_files; }
    void setExtendedScreenOffered(bool offered);

signals:
    void opened();
    void openRequested(int index, bool extendedScreen);
    void closeRequested();

protected:
    void showEvent(QShowEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool focusNextPrevChild(bool next) override;

private:
    void showFiles();
    void open(bool extendedScreen);

    QJsonArray m_files; // as they show
    bool m_isOpening = false; // until the files come for which it asks then
    FileList *m_list;
    QLabel *m_empty;
    QPushButton *m_open;
    QPushButton *m_openExtended;
};
