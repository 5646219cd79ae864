/*
 * Builds the window around a board and keeps its buttons and geometry in step with the board's
 * state. initMainWidget stacks title bar, line, board frame and bottom bar, then has the other
 * init methods fill them, in an order that matters. Which file buttons get built depends on the
 * board's rights, so some pointers may stay unset. Afterwards showButtons alone decides here what
 * is visible and enabled, from members such as m_isEditing, m_isLoaded and m_upload, while
 * resizeEvent and placeBoard position what floats over the layouts or keeps its own shape.
 */
#include "edbeditorpreview.h"

#include "common/cloudfileoperation.h"
#include "common/textid.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "coursewaredownloader/downloadbutton.h"
#include "kvolineedit.h"
#include "paintertoolwidget.h"

#include <KvoPainter/kvoxpainterbase.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/backgroundcolorbox.h>

#include <QDebug>
#include <QLabel>
#include <QPainter>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>

#include <qdrawutil.h>

namespace {

constexpr QSize FirstBoardSize(1280, 590); // pixels, and logical units of a page

const QString SharedPictures = QStringLiteral(":/SharingWidget/images/SharingWidget/");

// A button that is nothing but its picture.
QString pictureStyle(
    const QString &name, const QString &picture, const QString &hover, const QString &pressed)
{
    // The name lands right behind the #, so it may carry a further selector such as an attribute
    // test. All four values go into one arg() call, so a percent sign inside one of them isn't
    // taken for a place marker.
    return QStringLiteral("QPushButton#%1{background:transparent;border:none;image:url(%2);}"
                          "QPushButton#%1:hover{image:url(%3);}QPushButton#%1:pressed{image:url(%4);}")
        .arg(name, SharedPictures + picture, SharedPictures + hover, SharedPictures + pressed);
}

QPushButton *newButton(QWidget *parent, const char *name, const QSize &size, const QString &toolTip = {})
{
    auto *button = new QPushButton(parent);
    // Style sheets find the button by this name, and initializers pass it on to pictureStyle.
    button->setObjectName(QString::fromLatin1(name));
    button->setFixedSize(size);
    button->setToolTip(toolTip);
    return button;
}

} // namespace

void EdbEditorPreview::initMainWidget()
{
    auto *mainWidget = new QWidget(this);
    mainWidget->setObjectName(QStringLiteral("mainWidget"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(mainWidget);

    m_titleBar = new QWidget(mainWidget);
    auto *line = new QLabel(mainWidget);
    line->setFixedHeight(1);
    line->setStyleSheet(QStringLiteral("background-color:#EBEBEB; border: none;"));
    m_mainFrame = new QWidget(mainWidget);
    m_mainFrame->setObjectName(QStringLiteral("m_mainFrame"));
    // The selector names the frame itself; a bare background rule would be taken over by its child
    // widgets too.
    m_mainFrame->setStyleSheet(QStringLiteral("QWidget#m_mainFrame{background-color: #2E3037;}"));
    m_bottomBar = new QWidget(mainWidget);

    auto *rows = new QVBoxLayout(mainWidget);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    // The order here is the order from top to bottom. The cast is needed because a braced list in
    // a range-for must have a single element type, and the line is a QLabel.
    for (QWidget *row : {m_titleBar, static_cast<QWidget *>(line), m_mainFrame, m_bottomBar})
        rows->addWidget(row);

    // initEdbView reads the colour from m_backColorBox, so that must exist by then. The loops
    // below need the finished view and bars: the viewport is watched for events, and findChildren
    // sees only buttons that have already been made.
    initTitleBar();
    initBackgroundBar();
    initEdbView();
    initToolBar();
    for (QWidget *watched : {mainWidget, m_mainFrame, m_edbView->viewport()})
        watched->installEventFilter(this);

    // Who has pressed a button writes on.
    for (QWidget *bar : {m_titleBar, m_bottomBar}) {
        bar->setFocusPolicy(Qt::ClickFocus);
        bar->setFocusProxy(m_edbView);
        // Takes click focus away but leaves the Tab key as it was: StrongFocus (11) & TabFocus (1)
        // gives TabFocus, and NoFocus (0) stays 0. A click on a button therefore leaves the focus
        // where it is, on the board for instance.
        for (auto *button : bar->findChildren<QPushButton *>())
            button->setFocusPolicy(Qt::FocusPolicy(button->focusPolicy() & Qt::TabFocus));
    }
    m_edbView->setFocus();
}

void EdbEditorPreview::initTitleBar()
{
    m_titleBar->setFixedHeight(48);

    m_fileNameEdit = new KvoLineEdit(m_titleBar);
    m_fileNameEdit->setFocusPolicy(Qt::NoFocus);
    m_fileNameEdit->setText(m_fileName);
    m_fileNameEdit->setEditBtnVisible(false);
    // Connected after the first setText, so filling in the name doesn't run it. A name of nothing
    // but blanks brings back the last good one; simplified() serves for that test only, and other
    // text is kept as typed.
    connect(m_fileNameEdit, &KvoLineEdit::signalLineTextChanged, this, [this](const QString &text) {
        qInfo() << "initTitleBar" << text;
        if (text.simplified().isEmpty())
            m_fileNameEdit->setText(m_fileName);
        else
            m_fileName = text;
    });

    auto *layout = new QHBoxLayout(m_titleBar);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addSpacing(12);
    layout->addWidget(m_fileNameEdit);
    layout->addStretch();
    addFileButtons(layout);
    addWindowButtons(layout);
}

void EdbEditorPreview::addFileButtons(QBoxLayout *layout)
{
    // NameOnly builds none of the file buttons, Full builds them all, and anything else gets just
    // the cloud button and the separating line. This is why showButtons tests these pointers
    // before it uses them.
    const BoardTitle title = boardTitleOf(m_fileKey, rights());
    if (title == BoardTitle::NameOnly) {
        qInfo("EdbEditorPreview can not be shared");
        return;
    }

    btnSaveToCloud = newButton(m_titleBar, "btnSaveToCloud", {18, 18}, trId("ID_SavetoDrive"));
    btnSaveToCloud->setStyleSheet(
        pictureStyle(btnSaveToCloud->objectName(), QStringLiteral("cloud-upload.svg"),
            QStringLiteral("cloud-upload-hover.svg"), QStringLiteral("cloud-upload-hover.svg"))
        + QStringLiteral("QPushButton#btnSaveToCloud:disabled{"
                         "image:url(:/imagePreview/images/imagePreview/saveto_cloud_disable.svg);}"));
    connect(btnSaveToCloud, &QPushButton::clicked, this, &EdbEditorPreview::onSaveToCloudBtnClicked);
    layout->addWidget(btnSaveToCloud);
    layout->addSpacing(18);

    if (title == BoardTitle::Full)
        addSharingButtons(layout);

    m_separateLineTitle = new QLabel(m_titleBar);
    m_separateLineTitle->setObjectName(QStringLiteral("m_separateLineTitle"));
    m_separateLineTitle->setFixedSize(1, 16);
    m_separateLineTitle->setStyleSheet(
        QStringLiteral("QLabel#m_separateLineTitle{background-color: #EBEBEB;}"));
    layout->addWidget(m_separateLineTitle);
    layout->addSpacing(20);
}

void EdbEditorPreview::addSharingButtons(QBoxLayout *layout)
{
    m_shareBtn = newButton(m_titleBar, "m_shareBtn", {18, 18}, trId("ID_ChatMessageExam_Transmit"));
    connect(m_shareBtn, &QPushButton::clicked, this, &EdbEditorPreview::shareBtnSlot);

    auto *button = newButton(m_titleBar, "m_downloadBtn", {18, 18}, trId("ID_Download"));
    // The second set of rules extends the name to m_downloadBtn[downloaded="true"], so it applies
    // only while that property is true. It has to come last: against the plain :hover rule it is
    // equally specific, and then the later rule wins.
    button->setStyleSheet(pictureStyle(button->objectName(), QStringLiteral("download.svg"),
                              QStringLiteral("download_hover.svg"), QStringLiteral("download_pressed.svg"))
        + pictureStyle(QStringLiteral("m_downloadBtn[downloaded=\"true\"]"), QStringLiteral("open.svg"),
            QStringLiteral("open_hover.svg"), QStringLiteral("open_pressed.svg")));

    auto *progress = new QProgressBar(m_titleBar);
    progress->setTextVisible(false);
    progress->setFixedSize(15, 2);
    progress->setStyleSheet(
        QStringLiteral("QProgressBar{border:none;border-radius:2px;background-color:#A0A2AA;}"
                       "QProgressBar::chunk{border:none;border-radius:2px;background-color:#30BA78;}"));

    auto *menuButton = newButton(m_titleBar, "m_dropdownBtn", {10, 10});
    menuButton->setStyleSheet(pictureStyle(menuButton->objectName(), QStringLiteral("drop.svg"),
        QStringLiteral("drop_hover.svg"), QStringLiteral("drop_pressed.svg")));

    // The name is handed over as a function, not as text, because the user can still change
    // m_fileName in the title bar.
    m_download = new DownloadButton(
        {button, menuButton, progress}, [this] { return m_fileName; }, this);
    // Same offset, margins and arrow place as in dropdownBtnSlot.
    m_download->setMenuPlace({button, {-28, 19}, {16, 0, 16, 0}, 35});
    m_download->follow(m_downloader);
    m_download->setPermission([this] { return takesFileAsItIs(this); });
    // The use is recorded when a place has been chosen, not on the click, so a cancelled choice
    // isn't counted by this handler.
    connect(m_download, &DownloadButton::placeChosen, this, [this] {
        QMap<QString, QVariant> values = originOf(m_fileKey);
        values.insert(QStringLiteral("file_id"), m_fileKey.sourceId);
        trackUse(QStringLiteral("下载"), values);
    });

    auto *download = new QVBoxLayout;
    download->setContentsMargins(0, 0, 0, 0);
    download->setSpacing(0);
    download->addWidget(button);
    download->addWidget(progress);

    layout->addWidget(m_shareBtn);
    layout->addSpacing(18);
    layout->addLayout(download);
    layout->addSpacing(2);
    layout->addWidget(menuButton);
    layout->addSpacing(18);
}

void EdbEditorPreview::addWindowButtons(QBoxLayout *layout)
{
    // Capturing by reference is fine as the lambda is only called before this method returns; the
    // connection gets copies of the button and slot pointers.
    const auto add = [&](const char *name, void (EdbEditorPreview::*slot)(), int spaceBehind) {
        QPushButton *button = newButton(m_titleBar, name, {30, 24});
        button->setCursor(Qt::PointingHandCursor);
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QPushButton::clicked, this, slot);
        layout->addWidget(button);
        layout->addSpacing(spaceBehind);
        return button;
    };
    m_minBtn = add("m_minBtn", &EdbEditorPreview::minBtnSlot, 2);
    m_maxBtn = add("m_maxBtn", &EdbEditorPreview::maxBtnSlot, 2);
    add("closeBtn", &EdbEditorPreview::closeBtnSlot, 14);
}

void EdbEditorPreview::initEdbView()
{
    m_edbView = KvoXPainterBase::factoryNew(
        m_mainFrame, FirstBoardSize.width(), FirstBoardSize.height(), MostPages, 0, true, 0);
    m_edbView->setObjectName(QStringLiteral("m_edbView"));
    m_edbView->setEditable(false);
    m_edbView->setBoardName(QStringLiteral("EdbEditorPreview"), true, true);
    m_edbView->setHomeworkBoard(m_fileKind == FileKey::HomeworkFile);
    // QColor made from a QRgb ignores the alpha part, so the ground is opaque.
    m_edbView->setBackgroundBrush(QColor(QRgb(m_backColorBox->getSelectedColor())));
    m_edbView->setFocusPolicy(Qt::ClickFocus);
    // Only a first size that fills the frame; placeBoard gives the view its proper shape.
    m_edbView->setGeometry(m_mainFrame->rect());

    QWidget *board = m_edbView->viewport();
    KvoGesture::grab(board, KvoGesture::FingerScroll);
    KvoGesture::grab(board, KvoGesture::HorizontalSwipe);
    connect(KvoGesture::instance(), &KvoGesture::swipeFinished, this,
        [this](QObject *target, Qt::Orientation, int distance) {
            // The gesture object is shared, so swipes on other widgets arrive here as well and are
            // passed over. A distance of -200 calls rightSwitchBtnSlot, 200 calls
            // leftSwitchBtnSlot.
            if (target == m_edbView->viewport())
                distance < 0 ? rightSwitchBtnSlot() : leftSwitchBtnSlot();
        });

    // Queued, so that both shot slots run from the event loop, after the painter has returned from
    // the code that sent the signal.
    connect(m_edbView, &KvoXPainter::cutPictureCanceled, this, &EdbEditorPreview::onShotCanceled,
        Qt::QueuedConnection);
    connect(m_edbView, &KvoXPainter::cutPictureFinished, this, &EdbEditorPreview::onShotFinished,
        Qt::QueuedConnection);
    connect(m_edbView, &KvoXPainter::currentPageChanged, this, &EdbEditorPreview::edbPageNumModifiedSlot);
    connect(m_edbView, &KvoXPainter::loadEdbFinished, this, &EdbEditorPreview::loadEdbFinishedSlot);
    connect(m_edbView, &KvoXPainter::loadEdbFailed, this, &EdbEditorPreview::loadEdbFailedSlot);
    connect(m_edbView, &KvoXPainter::boardToolNewChanged, this, &EdbEditorPreview::onBoardToolNewChanged);
}

// What shows depends on the board, its rights and the mode alone.
void EdbEditorPreview::showButtons()
{
    // Nothing here watches the members that are read, so call this again after changing the mode,
    // the loading flags, m_upload or m_saves. m_EditSaveBtn is used without a null test and must
    // exist before the first call.
    const BoardButtons shown = BoardButtons::of(m_fileKey, rights(), m_isEditing);
    const auto show = [](QWidget *widget, bool visible) {
        if (widget)
            widget->setVisible(visible);
    };
    show(btnSaveToCloud, shown.saveToCloud);
    show(m_shareBtn, shown.share);
    if (m_download)
        m_download->setVisible(shown.download);
    show(m_separateLineTitle, shown.titleLine);
    show(m_saveBtnFrame, shown.edit || shown.saveAs);
    show(m_EditSaveBtn, shown.edit);
    show(m_EditSaveAsBtn, shown.saveAs);
    show(m_saveSeparator, shown.saveAs);
    show(m_EditCancelBtn, shown.cancel);

    m_EditSaveBtn->setText(m_isEditing          ? trId("ID_SAVE")
            : m_fileKind == FileKey::LocalBoard ? trId("ID_Local_Edit")
                                                : trId("ID_Edit"));
    // One upload at a time. What is saved on this computer doesn't wait for it.
    const auto enable = [](QWidget *button, bool on) {
        if (button)
            button->setEnabled(on);
    };
    const bool isReady = m_isLoaded && !m_isLoading;
    const bool mayUpload = isReady && !m_upload;
    enable(m_shareBtn, isReady);
    enable(btnSaveToCloud, mayUpload);
    enable(m_EditSaveAsBtn, mayUpload);
    enable(m_EditCancelBtn, mayUpload && m_saves == 0); // it goes back to what was saved last
    // During an upload the button stays usable on a loaded board in two cases: outside editing,
    // where it only begins the edit, and in editing when saveTarget() is something other than
    // Dialog. With Dialog it waits until m_upload is empty again. saveTarget() is asked only while
    // editing with an upload running.
    const bool maySave = mayUpload || (isReady && (!m_isEditing || saveTarget() != SaveTarget::Dialog));
    enable(m_EditSaveBtn, maySave);
    enable(m_saveBtnFrame, maySave);
}

void EdbEditorPreview::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    // At the right edge, halfway down: a 40 x 200 strip in a 1000 x 600 window goes to (960, 200).
    m_toolStrip->move(width() - m_toolStrip->width(), (height() - m_toolStrip->height()) / 2);
    // Leaves 300 pixels for the rest of the bar; qMax keeps a window narrower than that from
    // giving a negative width.
    m_fileNameEdit->setLineEditWidth(qMax(0, width() - 300));
}

// It keeps its shape, in the middle of its frame.
void EdbEditorPreview::placeBoard()
{
    const QSize frame = m_mainFrame->size();
    // The largest size of the board's proportions that fits: 1280 x 590 in a 640 x 400 frame
    // becomes 640 x 295, placed at (0, 52) since the halves are whole numbers. If the board
    // reports a width or height of 0, scaled() returns the full frame size.
    const QSize board
        = QSize(m_edbView->boardWidth(), m_edbView->boardHeight()).scaled(frame, Qt::KeepAspectRatio);
    m_edbView->setGeometry(
        QRect(QPoint((frame.width() - board.width()) / 2, (frame.height() - board.height()) / 2), board));
}

void EdbEditorPreview::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // With empty margins the picture has no fixed borders and is stretched as a whole over the
    // window.
    qDrawBorderPixmap(&painter, rect(), QMargins(), QPixmap(QStringLiteral(":/im/images/common/shadow.png")));
}
