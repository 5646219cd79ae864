#pragma once

#include <KvoBasicWidgets/titleddialog.h>

class QLabel;
class QLineEdit;
class QPushButton;
class QRadioButton;

// Asks where a new file goes, and under which name: into the user's cloud disk or into a folder here, where
// it asks before another file is replaced.
class SaveFileDialog final : public TitledDialog
{
    Q_OBJECT

public:
    enum SaveType { Local = 0, CloudDisk = 1 };

    SaveFileDialog(QWidget *parent, int);

    // What was typed as a name where the suffix stands beside it: some type that, too.
    static QString withoutSuffix(const QString &text, const QString &suffix);

    void setOriginalFileName(const QString &name); // its suffix stays
    void setCloudFolder(quint64 id, const QString &path); // path: as cloudFolder() has said; else the first

    SaveType saveType() const;
    QString getSaveFileName() const; // with the suffix, without folders
    QString getLocalSavePath() const; // of the file
    quint64 getCloudDiskSaveFolderId() const { return m_cloudFolder; }
    QString cloudFolder() const { return m_cloudPath; }

private:
    void chooseFolder();
    void save();
    void update();

    QLineEdit *m_name;
    QLabel *m_suffix;
    QRadioButton *m_toCloud;
    QRadioButton *m_toFolder;
    QPushButton *m_folderButton;
    QPushButton *m_saveButton;
    QString m_folder;
    quint64 m_cloudFolder = 0;
    QString m_cloudPath; // as the user reads it
};
