#pragma once

#include "common/styledwidget.h"
#include "coursewarefiledetail/m3u8info.h"
#include "filekey.h"
#include "previewform.h"

#include <QJsonObject>
#include <QPointer>
#include <QTimer>

#include <memory>

class CodeEditorForm;
class DocumentEditorForm;
class DownloadButton;
class KvoConvertEpptWidget;
class KvoNetworkResult;
class KvoPrintWidget;
class OpaqueCommonPod;
class PPTForm;
class PdfForm;
class PptErrorWidget;
class ResponsePod;
class StatePoll;
struct SaveRequest;
namespace Ui {
class CoursewarePreviewWidget;
}

// One file outside a class, in a window of its own: a title bar with what the user may do with the file, and
// below it the form of its viewer. Sends nothing to other members. Deletes itself when it closes.
//
// The preview manager makes the window, has one of the create operations make the form, and shows both.
class CoursewarePreviewWidget final : public StyledWidget
{
    Q_OBJECT

public:
    // fileUrl: where a download gets the file; empty: the cloud is asked then.
    CoursewarePreviewWidget(FileKey fileKey, const QString &fileName, const QString &fileUrl, bool canShare,
        QWidget *parent = nullptr);
    ~CoursewarePreviewWidget() override;

    // --- The file

    FileKey fileKey() const { return m_fileKey; }
    void setFileKey(const FileKey &key);
    bool takesFileAsItIs(); // asks the user if it lacks what shows here
    void setFileName(const QString &name);
    // Of an online document: what the panel needs that shares it.
    void setShareInfo(const QString &path, quint64 authorUid, quint64 fileId);

    // --- Forms. Each viewer makes its own, in coursewarepreviewmgr/open/, and enters it as previewform.h
    // says. Addresses are paths on their server, as the cloud names them.

    void setContentWidget(QWidget *content);
    QWidget *createPptForm(
        QString url, QSize size, int totalPage, int pptType, QString fileKeys, int createEppt);
    QWidget *createPdfForm(QString url);
    QWidget *createCodeEditorForm(QString url, int codeType); // a CodeEditorForm::Mode
    QWidget *createEduFrom(QString content);
    QWidget *createDocumentEditorForm(QJsonObject permissionInfo, QString path, int permission);
    QWidget *createAudioForm(QString url);
    // joinWebBase: false for whole addresses, by which decks name their videos.
    QWidget *createVideoForm(
        QString fileUrl, QString thumbnailUrl, QSize resolution, bool joinWebBase, M3u8Info m3u8Info);
    QWidget *createExcelForm(QString url);
    // For viewers without a create operation here. typeName: of the content, in usage events.
    void enterForm(QWidget *form, const QString &typeName, const QSize &size, const QSize &minSize,
        const PreviewForm &answers = {});

    // --- Title bar

    void setMinButtonVisible(bool visible);
    void setDownloadButtonVisible(bool visible);
    void setConvertButtonVisible(bool visible);
    void setPrintButtonVisible(bool visible);
    void showTip(const QString &text); // over the window, for some seconds

    // --- Before the window is closed from outside

    void pause() { m_form.pause(); }
    void stopPrintTimer();

public slots:
    void on_btn_close_clicked(); // asks about what isn't saved; close() doesn't

signals:
    void signalWidgetMaxed(bool max);
    void signalResizeFinished(); // 350 ms after the last of several changes
    void signalPlayVideo(QString videoJson); // a slide has a video to play
    void signalShareFile(
        QPoint pos, QString fileType, QString path, qulonglong authorUid, qulonglong fileId, FileKey fileKey);
    // The window shows the converted file now. fileName: with its new suffix.
    void signalStaticPptToEppt(FileKey oldFileKey, qulonglong fileId, QString fileName);
    void signalWordToEdoc(FileKey oldFileKey, qulonglong fileId, QString fileName);
    // Once, however the window closes. The pod holds the preview parameters of the file.
    void signalCoursewarePreviewFinished(QSharedPointer<OpaqueCommonPod> pod);

protected:
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void changeEvent(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private slots:
    void onShowMaximized();
    void on_btn_share_clicked();

private:
    // --- Frame (coursewarepreviewwidget.cpp, geometry.cpp)

    void setUpFrame();
    void setUpTitleBar();
    void setCanShare(bool canShare);
    void setConvertButtonState(int state); // 1 while it converts, else 0
    void setEditButtonVisible(bool visible);
    void updateEditButton(bool isEnabled); // for what the form shows now
    void updateMaxButtonState();
    void setDblClickTargetForFullScreen(QWidget *widget);
    void resizeToContent(const QSize &size, const QSize &minSize); // both without title bar and margins
    void resizeWithinScreen(const QSize &size);
    void updateFloatingWidgets();
    bool isRectangleStyle() const;

    // --- What the client is told of (usage.cpp)

    void addRecentOpen(const FileKey &fileKey);
    QMap<QString, QVariant> cloudFileOperation(
        const QString &operation, const QString &fileType, bool isFromClassroom) const;
    void trackShare() const;
    void trackCloudFileOperation(
        const QString &operation, const QString &fileType, bool isFromClassroom) const;
    QString usageFileType() const;

    // --- Sharing (share.cpp)

    QString shareSuffix() const; // tells what kind of sharing the file takes

    // --- Saving to the cloud disk (save.cpp)

    void onSaved(bool success); // ends each save() of the form
    void onSaveToCloud();
    void onSavedToCloud(const SaveRequest &request, const KvoNetworkResult &result);

    // --- Printing and converting (print.cpp, convert.cpp)

    void onPrint();
    void print();
    void requestPrintableFile();
    void onPrintableFile(const ResponsePod &response, const std::function<void()> &goOn);
    void trackPrint(bool isPrinted, qint64 seconds) const;
    void showHint(const char *text, const char *button = "ID_Ok", const QString &more = {}); // ids
    void closeFilesTransitionStateTimer(); // ends the poll, of the printing or the conversion

    struct ConvertedFile;
    void onConvert();
    void convertPptToEppt();
    void convertWordToEdoc();
    void startConversion(bool isWord, int pollMs);
    void askConversionState(StatePoll *poll, const ConvertedFile &file, bool isWord);
    void onConversionFailed();
    void showConvertedFile(const ConvertedFile &file, bool isWord);
    void showButtonsOfConvertedFile(const QVariant &rights);
    void endConversion(); // however it ends
    void showConvertWidget();
    void placeConvertWidget();
    void trackConversion(const QString &step) const;

    // --- What single forms report (in the sources of their viewers)

    void onEdit(); // an HTML file: between page and source
    void onUpdateBtnStatus(int status);
    void onUpdatepptName(const QString &name);
    void onPptError(int errorCode, const QString &errorMessage);
    void onPptReady();
    void followDocument(DocumentEditorForm *form);
    void onlineDocOpenHistoryFile(const QString &fileInfo);

    const std::unique_ptr<Ui::CoursewarePreviewWidget> ui;
    FileKey m_fileKey;
    QString m_fileName; // as shown
    QString m_suffix; // of what is on show: a conversion changes it
    bool m_canShare = false;

    PreviewForm m_form;
    QString m_fileTypeName; // of the content, in usage events
    PPTForm *m_pptForm = nullptr;
    PdfForm *m_pdfForm = nullptr;
    CodeEditorForm *m_codeEditorForm = nullptr;
    PptErrorWidget *const m_pptErrorWidget; // in place of a deck that can't be loaded

    DownloadButton *m_download;

    QString m_edocPath;
    quint64 m_edocAuthorUid = 0;
    quint64 m_edocFileId = 0;

    QPointer<KvoConvertEpptWidget> m_convertEpptWidget; // there while a conversion runs
    qint64 m_conversionStamp = 0; // of a deck's: the same when its answer was lost
    QPointer<KvoPrintWidget> m_printWidget;
    QPointer<StatePoll> m_statePoll; // of the printing or the conversion

    QTimer m_resizeTimer;
    bool m_closeAfterSave = false;
    bool m_isFinished = false;
};
