#pragma once

#include "codeEditor/editortoolwindow.h"
#include "codeEditor/textwork.h"

#include <QDeadlineTimer>

#include <optional>

class CodeEditorControlForm;
class FileConversion;
class QLabel;
class QToolButton;
class TextWebView;

// A code or text file that the class writes together. The page owns the text. Its whole state goes with the
// window's status, its steps as live edits.
class CodeEditorWidget final : public EditorToolWindow
{
    Q_OBJECT

public:
    static constexpr QSize OpeningSize = QSize(600, 360); // of the content, in reference units
    static constexpr QSize ToolSize = QSize(592, 380);

    CodeEditorWidget(const FileKey &key, QWidget *parent);
    ~CodeEditorWidget() override;

    // codeFileUrl: without the server. download: by the member who opens it for the class. The others get its
    // text.
    void openFile(const QString &fileId, const QString &fileName, const QRect &area,
        const QString &codeFileUrl, bool download);
    void openEmptyFile(const QString &fileId, const QString &fileName, const QRect &area);

    TextWebView *webView() const { return m_webView; }
    QString savedFileId() const; // which a window would have of the file in which its owner goes on

    bool beginsAtLeft() const override { return true; }
    void setAuthority(bool authority) override;
    void setAsActiveWidget(bool active) override;
    QPixmap captureContent() override;
    void onPenPageUpButtonClicked() override;
    void onPenPageUpButtonDblClicked() override;
    void onPenPageDownButtonClicked() override;
    void onPenPageDownButtonDblClicked() override;

public slots:
    void onBasicBreakDown() override;

signals:
    void signalPreviewHtml(const QString &url); // to be shown as a web page

protected:
    void settle(const std::function<void()> &then) override; // who may save it is asked
    void endContent() override;
    void onClosedBy(quint64 uid) override;
    void keepWork() override;
    void keyPressEvent(QKeyEvent *event) override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    QByteArray writeEdits(MOLE::MoleType type) override;
    void readEdits(const QByteArray &data, quint64 sourceUid, MOLE::MoleType type) override;

private:
    // codeeditorwidget.cpp
    void connectPage();
    void createPreviewControls();
    void showOpened(const QString &fileId, const QString &fileName, const QRect &area);
    void fetchText();
    void fetchSavedText();
    void tellOfLaterText(); // once the page has the class's text, and what is saved is known
    void onDownloaded(const QByteArray &bytes);
    void beginNewText();
    void takeKept();
    // Of an earlier window. Empty: there is none, or not for this class. Null: this window has closed.
    std::optional<QString> takeUnsaved();
    std::optional<QString> askForUnsaved(const char *textId);
    void makeOwnFile();
    QString ownFileName() const; // of what goes to the cloud disk as a new one
    bool sendToCloudDisk(UnsentText &copy); // true: that was something
    void onHtmlReady();
    void joinClass(); // the page is ready
    void onInitLanguageList(const QVector<QPair<QString, QString>> &languages);
    void onLangChangeNotify(const QString &name);
    void reportStateForAll(); // one member does
    void onSendPalette(const QString &status, bool sendBack);
    void onSendAntMove(const QString &status, bool sendBack);
    void onWritten(); // by anybody
    void onSavedElsewhere(const QString &codeFileUrl, const QByteArray &version);

    // saving.cpp
    enum SaveReason { SaveButton, PreviewButton };
    bool isPrivileged() const { return m_isTeacher || m_isTeacherAssistant; }
    CodeFile::SaveRight saveRight() const;
    bool isMine() const; // who is asked whether to save it, and keeps what isn't saved
    void initSaveButton();
    void tellWhoMaySave();
    // Later, as long as this window lives: its page may live longer.
    void withText(const std::function<void(const QString &text)> &handler);
    void saveFileContent(SaveReason reason);
    void save(const QString &text, SaveReason reason);
    void endSave(bool isSaved);
    void saveInPlace(const QString &text); // on this computer
    void saveNewFile();
    void saveToFolder(QString path, const QString &text); // it may be the one remembered
    void saveToCloudDisk(const CodeFile::CloudPlace &place, const QString &text);
    void onSavedToCloudDisk(const QString &path, quint64 userFileId, const QString &name);
    bool upload(const QString &text, const FileKey &key, const QString &name, const BaseVersions &base,
        const std::function<void(quint64 userFileId, const QString &name)> &onDone);
    void saveEditedFile(const QString &text, SaveReason reason);
    void onUploaded(const QString &text, quint64 userFileId, const QString &name);
    void onSaved(const QString &text);
    void showNotSaved(const QString &reason);
    void showInformation(const QString &text);

    // closing.cpp
    void settleText(const QString &text, const std::function<void()> &then);
    void askBeforeClosing(const QString &text, const std::function<void()> &then);
    void closeIfAsked(); // and saved

    // preview.cpp
    void updatePreviewButton();
    void onPreviewBtnClicked();
    void showConversion(bool isRunning);
    void onConverted(const QString &path);

    TextWebView *m_webView;
    const std::shared_ptr<TextWork> m_work;
    CodeEditorControlForm *m_controlForm;
    QLabel *m_convertingLabel;
    QToolButton *m_previewButton;
    QWidget *m_separator;
    FileConversion *m_conversion;

    // Which content of the file is saved. The class keeps it for the owner's next program. While it isn't
    // known whether a save has arrived, a comma and the newer version follow.
    QByteArray m_savedVersion;
    QList<QByteArray> m_antMoveList; // for the next message
    bool m_hasUntoldSteps = false; // since the last state
    bool m_isWrittenOn = false; // since its owner has left: nobody can save that
    // Runs while the class may lack, and close without it, what was written here as the line broke.
    QDeadlineTimer m_unheardUntil;
    QMap<QString, QString> m_languageSuffixes;
    qint64 m_openTime = 0; // ms since the epoch
    std::optional<QString> m_textOnItsWay; // while a save runs, or asks for a place
    QString m_ownCopy; // in which this member goes on: the file is somebody else's
    QString m_pathToCloudDisk; // of a new file: the client uploads it
    enum { Leaves, ClosedHere, ClosedByOthers, ClosedElsewhere } m_end = Leaves; // elsewhere: by this user
    bool m_isAskedToSave = false; // this user, whether or where
    std::function<void()> m_closing; // once the page has told its text
    QDeadlineTimer m_closingText;
    std::function<void()> m_onceSaved;
    bool m_previewsConverted = false; // once it is there
};
