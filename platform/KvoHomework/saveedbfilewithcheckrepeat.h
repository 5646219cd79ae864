#pragma once

#include <KvoBasicWidgets/titleddialog.h>

class QButtonGroup;
class QGridLayout;
class QLabel;
class QLineEdit;
class QPushButton;

// Asks where in the cloud a board goes, under which name and as what. It closes with a free name, or with a
// file that the user wants to replace.
class SaveEdbFileWithCheckRepeat final : public TitledDialog
{
    Q_OBJECT

public:
    enum FileType { Board = 0, Picture = 1, Document = 2 };
    enum ImageCompressLevel { AsShown = 0, Unscaled = 1, LargerThanShown = 2 };
    enum UploadAs { NewFile = 1, Replacement = 2 };

    // saveAs: it may become something else than a board. diskMode: as for CloudFolderSelectWidget.
    SaveEdbFileWithCheckRepeat(QWidget *parent, bool hasImages, int, bool saveAs, int diskMode);

    // What level stands for which image mode of a board, and back.
    static ImageCompressLevel levelOf(int imageMode);
    static int imageModeOf(ImageCompressLevel level);

    void setFromData(bool isClassFile, quint64 courseId, int sourceKind, int sid);
    void setOriginalFileName(const QString &name); // without suffix
    void setCloudDiskSaveFolderInfo(
        quint64 folderId, int isOnOrganisationDisk, quint64 sid, const QString &folderName);
    void setDefaultCompressLevel(ImageCompressLevel level);

    QString getSaveFileName() const; // without suffix, fit for a file
    FileType getCloudeSaveFileType() const;
    ImageCompressLevel getImageCompressLevel() const;
    quint64 getCloudDiskSaveFolderId() const { return m_folderId; }
    QString getCloudDiskSaveFolderName() const { return m_folderName; }
    UploadAs getUploadAsType() const { return m_replacedFile == 0 ? NewFile : Replacement; }
    quint64 getCloudDiskSaveFildeId() const { return m_replacedFile; }

private:
    QButtonGroup *addChoice(const char *titleId, const QStringList &options);
    void addRow(const char *titleId, QWidget *content);
    void chooseFolder();
    void showFolder(const QString &path);
    void checkName();
    void askToReplace(quint64 fileId, const QString &fileName);

    const int m_diskMode;
    QWidget *m_fields; // all but the buttons
    QGridLayout *m_rows;
    QLineEdit *m_name;
    QLabel *m_folder;
    QPushButton *m_folderButton;
    QButtonGroup *m_fileType = nullptr; // null: a board
    QButtonGroup *m_imageSize = nullptr; // null: it holds none
    QPushButton *m_save;
    quint64 m_folderId = 0;
    QString m_folderName;
    quint64 m_schoolId = 0; // whose disk it is; 0: the user's own
    quint64 m_courseId = 0; // whose files they are; 0: no class's
    quint64 m_replacedFile = 0;
};
