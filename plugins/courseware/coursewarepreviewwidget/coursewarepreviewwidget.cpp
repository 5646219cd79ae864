/*
 * Builds the preview window of one file and ties its title bar to the viewer placed below it. The
 * constructor prepares frame, buttons and downloader without a viewer; enterForm() then brings the
 * content widget together with m_form, through which the window asks about unsaved changes and has
 * them saved or given up. The buttons' first visibility follows from m_fileKey, m_suffix and the
 * sharing flag. A close by the user goes through on_btn_close_clicked(), which may ask first,
 * whereas closeEvent() announces the end once and the destructor records it.
 */
#include "coursewarepreviewwidget.h"

#include "codeEditor/codeeditorform.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "coursewaredownloader/downloadbutton.h"
#include "coursewarefiledetail/fileviewtrack.h"
#include "ppt/ppterrorwidget.h"
#include "previewbuttons.h"
#include "ui_coursewarepreviewwidget.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoBase/returnmemory.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvoconvertepptwidget.h>

#include <QCloseEvent>
#include <QDebug>
#include <QFileInfo>
#include <QScreen>

// The key is moved into m_fileKey here, so the body must not read the parameter fileKey. m_suffix
// comes from the first file name; setFileName() leaves it alone.
CoursewarePreviewWidget::CoursewarePreviewWidget(
    FileKey fileKey, const QString &fileName, const QString &fileUrl, bool canShare, QWidget *parent)
    : StyledWidget(parent)
    , ui(new Ui::CoursewarePreviewWidget)
    , m_fileKey(std::move(fileKey))
    , m_suffix(QFileInfo(fileName).suffix())
    , m_pptErrorWidget(new PptErrorWidget(this))
{
    ui->setupUi(this);
    // Must exist before setCanShare(), which shows or hides it. The name is read through the
    // lambda on demand, so the button can be made before setFileName() runs and follows later
    // renames.
    m_download = new DownloadButton(
        {ui->btn_download, ui->btn_dropdown, ui->bar_progress}, [this] { return m_fileName; }, this);
    // A completed close deletes the window, which is why methods that wait for an answer hold a
    // QPointer to it.
    setAttribute(Qt::WA_DeleteOnClose);
    // Without this the child would appear along with its parent.
    m_pptErrorWidget->hide();
    setUpFrame();
    setUpTitleBar();
    setFileName(fileName);
    setCanShare(canShare);

    auto *downloader = new CoursewareDownloader(m_fileKey, this);
    downloader->setFileUrl(fileUrl);
    m_download->follow(downloader);
    m_download->setPermission([this] { return takesFileAsItIs(); });
    connect(m_download, &DownloadButton::placeChosen, this, [this] {
        trackCloudFileOperation(QStringLiteral("下载"), usageFileType(), m_fileKey.isClassFile);
        qInfo() << "CloudFileOperation Download:" << m_fileKey.userFileId << m_fileKey.sourceKind
                << KvoEngine::CoreEngine::instance()->nickname();
    });

    // The 0 stands for opening; the destructor sends the same event with 1, by then with the key
    // of any setFileKey() in between.
    trackFileViewOperation(m_fileKey, m_fileKey.fileType, 0, false, 0, 0);
}

CoursewarePreviewWidget::~CoursewarePreviewWidget()
{
    // Comes while ui and the child widgets still exist: members are destroyed after this body, and
    // children later still by the base class.
    m_form.closing();
    trackFileViewOperation(m_fileKey, m_fileKey.fileType, 1, false, 0, 0);
    // The QPointer is null unless the widget exists, so this event is sent only when the window
    // goes during a conversion.
    if (m_convertEpptWidget)
        trackConversion(QStringLiteral("转换中的页面点击关闭"));
}

void CoursewarePreviewWidget::setUpTitleBar()
{
    ui->widget_title->setProperty("light", true);
    ui->label_filename->setProperty("light", true);
    ui->btn_max->setFocusPolicy(Qt::NoFocus);
    ui->label_convertFailed->setText(trId("ID_Conversion_Failed"));
    ui->label_convertFailed->hide();
    ui->btnEidt->hide();
    setConvertButtonState(0);

    ui->btn_download->setToolTip(trId("ID_Download"));
    ui->btn_share->setToolTip(trId("ID_ChatMessageExam_Transmit"));
    ui->btnSaveToCloud->setToolTip(trId("ID_SavetoDrive"));
    ui->btn_print->setToolTip(trId("ID_Print"));

    connect(ui->btnSaveToCloud, &QPushButton::clicked, this, &CoursewarePreviewWidget::onSaveToCloud);
    connect(ui->btn_convert, &QPushButton::clicked, this, &CoursewarePreviewWidget::onConvert);
    connect(ui->btn_print, &QPushButton::clicked, this, &CoursewarePreviewWidget::onPrint);
    connect(ui->btnEidt, &QPushButton::clicked, this, &CoursewarePreviewWidget::onEdit);

    if (isRectangleStyle()) {
        constexpr QSize ButtonSize(24, 24);
        for (QPushButton *button : {ui->btn_share, ui->btn_download, ui->btnSaveToCloud, ui->btnEidt}) {
            button->setProperty("clsName", QStringLiteral("rectangle"));
            button->setFixedSize(ButtonSize);
            button->setCursor(Qt::PointingHandCursor);
        }
        ui->horizontalLayout_4->setSpacing(14);
    }
    constexpr int NarrowScreen = 400; // the buttons need all of it
    // Has to follow the rectangle style, whose 14 it overrides. A screen 360 wide gets 8; one of
    // exactly 400 keeps its spacing.
    if (screen()->availableSize().width() < NarrowScreen)
        ui->horizontalLayout_4->setSpacing(8);
}

bool CoursewarePreviewWidget::isRectangleStyle() const
{
    // The parameters may be absent, which counts as the ordinary style.
    return m_fileKey.previewParams && m_fileKey.previewParams->rectangleStyle;
}

// --- The file

void CoursewarePreviewWidget::setFileKey(const FileKey &key)
{
    // Assigned first because the new downloader is built from it. Unlike the constructor's, this
    // downloader gets no address. The buttons and m_suffix stay as they were.
    m_fileKey = key;
    m_download->follow(new CoursewareDownloader(m_fileKey, this));
}

// False also when the window has gone meanwhile.
bool CoursewarePreviewWidget::takesFileAsItIs()
{
    const QString question = m_form.questionBeforeCopying();
    // Taken before the question, since the window can be deleted while the message box waits. The
    // test of self must stay to the right of acceptsLoss(). An empty question means yes without
    // asking.
    const QPointer<CoursewarePreviewWidget> self = this;
    return question.isEmpty() || (ThemeMessageBox<1>::acceptsLoss(this, question) && self);
}

void CoursewarePreviewWidget::setFileName(const QString &name)
{
    m_fileName = name;
    setWindowTitle(name);
    ui->label_filename->setText(name);
}

void CoursewarePreviewWidget::setShareInfo(const QString &path, quint64 authorUid, quint64 fileId)
{
    m_edocPath = path;
    m_edocAuthorUid = authorUid;
    m_edocFileId = fileId;
}

void CoursewarePreviewWidget::setContentWidget(QWidget *content)
{
    // A widget takes only one layout, so the former must go first; on null, delete does nothing.
    // Deleting a layout leaves its widgets alive: earlier content remains a child of
    // widget_central.
    delete ui->widget_central->layout();
    auto *layout = new QVBoxLayout(ui->widget_central);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(content);

    // Its keys turn pages, also after a click on the title bar.
    ui->widget_title->setFocusProxy(content);
    for (auto *button : ui->widget_title->findChildren<QPushButton *>())
        button->setFocusProxy(content);
    content->setFocus();
}

void CoursewarePreviewWidget::enterForm(QWidget *form, const QString &typeName, const QSize &size,
    const QSize &minSize, const PreviewForm &answers)
{
    m_fileTypeName = typeName;
    // Set before resizing, because resizeEvent() calls m_form.placeFloating() and should reach the
    // new form.
    m_form = answers;
    resizeToContent(size, minSize);
    setContentWidget(form);
}

// --- Title bar

void CoursewarePreviewWidget::setCanShare(bool canShare)
{
    m_canShare = canShare;
    if (!canShare && !m_fileKey.isClassFile)
        qInfo() << "CoursewarePreviewWidget can not be shared";
    const PreviewButtons buttons(m_fileKey, m_suffix, canShare);
    ui->btn_share->setVisible(buttons.share);
    ui->btnSaveToCloud->setVisible(buttons.saveToCloud);
    m_download->setVisible(buttons.download);
    ui->btn_print->setVisible(buttons.print);
    ui->btn_convert->setVisible(buttons.convert);
    // The convert button doesn't count: if it is the only one shown, the line stays hidden.
    ui->separateLineTitle->setVisible(
        buttons.share || buttons.saveToCloud || buttons.download || buttons.print);
}

void CoursewarePreviewWidget::setConvertButtonState(int state)
{
    const bool isConverting = state == 1;
    ui->btn_convert->setText(trId(isConverting ? "ID_Online_Converting" : "ID_Online_Editing"));
    // The object name is what style sheet selectors match, and Qt doesn't apply them anew on a
    // rename, hence the repolish. The click connection is to the object and survives it.
    ui->btn_convert->setObjectName(
        isConverting ? QStringLiteral("btn_converting") : QStringLiteral("btn_convert"));
    repolish(ui->btn_convert);
}

void CoursewarePreviewWidget::setMinButtonVisible(bool visible)
{
    ui->btn_min->setVisible(visible);
}

void CoursewarePreviewWidget::setDownloadButtonVisible(bool visible)
{
    m_download->setVisible(visible);
}

void CoursewarePreviewWidget::setConvertButtonVisible(bool visible)
{
    ui->btn_convert->setVisible(visible);
}

void CoursewarePreviewWidget::setEditButtonVisible(bool visible)
{
    ui->btnEidt->setVisible(visible);
}

void CoursewarePreviewWidget::updateEditButton(bool isEnabled)
{
    // Needs m_codeEditorForm to be set. The tooltip names the view a click leads to, so while the
    // source shows it says preview.
    const bool isSource = m_codeEditorForm->showsSource();
    ui->btnEidt->setToolTip(trId(isSource ? "ID_codeeditor_Preview" : "ID_codeeditor_Source"));
    ui->btnEidt->setProperty("editing", isSource);
    ui->btnEidt->setEnabled(isEnabled);
    repolish(ui->btnEidt);
}

void CoursewarePreviewWidget::setPrintButtonVisible(bool visible)
{
    ui->btn_print->setVisible(visible);
}

void CoursewarePreviewWidget::showTip(const QString &text)
{
    auto *tip = new BalloonTipInRoom(this);
    // Plain text keeps markup characters in a message from being interpreted.
    tip->setText(text, Qt::PlainText);
    tip->setTopmost();
    tip->show();
}

// --- Closing

void CoursewarePreviewWidget::on_btn_close_clicked()
{
    const QPointer<CoursewarePreviewWidget> self = this;
    // With nothing to save, the window closes at once, unless the form holds entries whose loss
    // the user must accept first.
    if (!m_form.isChanged()) {
        const bool mayClose = !m_form.holdsEntries()
            || ThemeMessageBox<1>::acceptsLoss(this, trId("ID_Close_WrittenOnPage").arg(m_fileName));
        if (mayClose && self)
            close();
        return;
    }

    const auto answer
        = ThemeMessageBox<1>::question(this, KvoUtils::getMessageBoxTitle(QMessageBox::Information),
            trId("ID_Save_EgameContent"), QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes);
    if (!self)
        return;
    // Besides these two answers there is none that acts: any other leaves the window open and the
    // changes unsaved.
    if (answer == QMessageBox::No) {
        m_form.giveUp();
        close();
    }
    if (answer == QMessageBox::Yes) {
        // Set before save(), which may end in onSaved() before it returns. The window isn't closed
        // here, as the save may still be running.
        m_closeAfterSave = true;
        m_form.save();
    }
}

void CoursewarePreviewWidget::closeEvent(QCloseEvent *event)
{
    // The system's way of closing is the user's as well; from elsewhere nobody is there to answer.
    if (event->spontaneous() && (m_form.isChanged() || m_form.holdsEntries())) {
        event->ignore();
        setWindowState(windowState() & ~Qt::WindowMinimized); // its user sees what he is asked about
        // Afterwards: until then it can't close.
        QMetaObject::invokeMethod(this, &CoursewarePreviewWidget::on_btn_close_clicked, Qt::QueuedConnection);
        return;
    }
    StyledWidget::closeEvent(event);
    // exchange() yields the old value, so only the first close gets in. A second close() can
    // arrive before the deferred deletion and would otherwise emit the signal twice.
    if (!std::exchange(m_isFinished, true)) {
        returnMemorySoon();
        emit signalCoursewarePreviewFinished(
            QSharedPointer<OpaqueCommonPod>::create(QVariant::fromValue(m_fileKey.previewParams)));
    }
}
