#include "sharingwidget.h"

#include "common/statusbytes.h"

#include <KvoWidgets/elidedlabel.h>

#include <QDateTime>
#include <QHBoxLayout>
#include <QPropertyAnimation>
#include <QToolButton>

SharingWidget::SharingWidget(WidgetType type, FileKey key, QWidget *parent, bool)
    : QWidget(parent)
    , m_resizeHandler(nullptr)
    , m_widgetType(type)
    , m_fileKey(std::move(key))
    , m_closeButton(new QToolButton(this))
    , m_maximizeButton(new QToolButton(this))
    , m_minimizeButton(new QToolButton(this))
    , m_titleBar(new QWidget(this))
    , m_titleLabel(new ElidedLabel(this))
    , m_floatingTitleLabel(new ElidedLabel(this))
    , m_container(new QWidget(this))
    , m_containerLayout(new QVBoxLayout(m_container))
    , m_geometryAnimation(new QPropertyAnimation(this, "geometry", this))
{
    setAttribute(Qt::WA_DeleteOnClose);
    m_floatingTitleLabel->hide();
    m_maximizeButton->setCheckable(true);
    m_containerLayout->setSpacing(0);
    m_containerLayout->setContentsMargins(0, 0, 0, 0);
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_container);
    setTitleBar();

    connect(m_closeButton, &QToolButton::clicked, this, &SharingWidget::onCloseTriggered);
    connect(m_maximizeButton, &QToolButton::clicked, this, &SharingWidget::onFullScreenTriggered);
    connect(m_minimizeButton, &QToolButton::clicked, this, &SharingWidget::onMinimizeTriggered);
}

SharingWidget::~SharingWidget() = default;

void SharingWidget::setTitleBar()
{
    m_titleBar->setObjectName(QStringLiteral("SharingWidgetTitleBar"));
    m_titleBar->setFixedHeight(m_titleBarHeight);
    auto *layout = new QHBoxLayout(m_titleBar);
    layout->setSpacing(4);
    layout->setContentsMargins(12, 0, 6, 0);
    layout->addWidget(m_titleLabel);
    layout->addStretch();
    layout->addWidget(m_minimizeButton);
    layout->addWidget(m_maximizeButton);
    layout->addWidget(m_closeButton);
}

// --- Identity

bool SharingWidget::isSlideKind() const
{
    return m_widgetType == H5Ppt || m_widgetType == PptV10 || m_widgetType == Ippt || m_widgetType == Eppt;
}

void SharingWidget::setFileId(const QString &id)
{
    if (objectName().isEmpty())
        setObjectName(id);
}

void SharingWidget::setFilename(QString name)
{
    m_filename = name;
    setTitleText(name);
}

void SharingWidget::setTitleText(const QString &text)
{
    m_titleLabel->setText(text);
}

bool SharingWidget::isPptType() const
{
    return isSlideKind();
}

bool SharingWidget::isPdfType() const
{
    return m_filename.endsWith(QLatin1String(".pdf"));
}

bool SharingWidget::isEpubType() const
{
    return m_filename.endsWith(QLatin1String(".epub"));
}

bool SharingWidget::isWordType() const
{
    return m_filename.endsWith(QLatin1String(".docx"));
}

bool SharingWidget::isAudioType() const
{
    return m_widgetType == Audio;
}

bool SharingWidget::isVideoType() const
{
    return m_widgetType == Video;
}

bool SharingWidget::isDocumentType() const
{
    return isSlideKind() || m_widgetType == Pdf || m_widgetType == Eda || m_widgetType == Edurl
        || m_widgetType == Excel;
}

bool SharingWidget::isCoursewareType() const
{
    return isDocumentType() || isAudioType() || isVideoType();
}

// --- Keeping in step

QByteArray SharingWidget::saveStatusToByteArray(MOLE::MoleType)
{
    StatusWriter status;
    status.int32(m_widgetType).uint32(m_zIndex);
    status.int32(m_area.x()).int32(m_area.y()).int32(m_area.width()).int32(m_area.height());
    status.int32(m_originalSize.width()).int32(m_originalSize.height());
    status.text(fileId()).text(m_filename).uint64(m_openerUid);
    return status.data();
}

bool SharingWidget::restoreStatusFromByteArray(QByteArray &data, quint64, MOLE::MoleType type)
{
    if (type != MOLE::Palette)
        return true;

    StatusReader status(data);
    const int widgetType = status.int32();
    const uint zIndex = status.uint32();
    const int x = status.int32();
    const int y = status.int32();
    const int width = status.int32();
    const int height = status.int32();
    const int originalWidth = status.int32();
    const int originalHeight = status.int32();
    const QString id = status.text();
    const QString name = status.text();
    const quint64 opener = status.uint64();
    if (!status.ok())
        return false;

    data = status.rest();
    m_widgetType = WidgetType(widgetType);
    m_zIndex = zIndex;
    m_area = QRect(x, y, width, height);
    m_originalSize = QSize(originalWidth, originalHeight);
    m_openerUid = opener;
    setFileId(id);
    setFilename(name);
    return true;
}

bool SharingWidget::restoreStatusFromByteArray(QByteArray &data)
{
    setFilename(QString::fromUtf8(data).section(QLatin1Char('*'), 2, 2));
    return true;
}

QByteArray SharingWidget::saveExtensionStatusToByteArray()
{
    return StatusWriter().text(fileId()).uint8(1).boolean(m_minimum).data();
}

bool SharingWidget::restoreExtensionStatusFromByteArray(QByteArray &, bool)
{
    return true;
}

QString SharingWidget::getMoleName(MOLE::MoleType type)
{
    if (type != MOLE::Palette)
        return QStringLiteral("courseware") + fileId();
    return QStringLiteral("newSharewidget!&%1!&0!&%2").arg(fileId()).arg(m_createClientID);
}

QString SharingWidget::peekFileId(const QByteArray &status)
{
    return StatusReader(status.mid(32)).text();
}

SharingWidget::WidgetType SharingWidget::peekWidgetType(const QByteArray &status)
{
    return WidgetType(StatusReader(status).int32());
}

void SharingWidget::sendSharingInfo(MOLE::MoleType type, bool isLocalDeliver, bool close, bool)
{
    if (!m_sharingEnabled || (type == MOLE::Palette && (m_closeSent || !m_canSendStatus)))
        return;

    MOLE::SharingMsg message;
    message.moleName = getMoleName(type);
    message.moleType = type;
    message.isLocalDeliver = isLocalDeliver;
    if (!close) {
        m_sendSharingTimestamp = QDateTime::currentMSecsSinceEpoch();
        message.data = saveStatusToByteArray(type);
    }
    emit sendSharingMsg(message);
    m_closeSent = m_closeSent || (close && type == MOLE::Palette);
}

void SharingWidget::sendSharingExtensionInfo(bool) { }

// --- Who may operate, who opened, closing

void SharingWidget::setAuthority(bool authority)
{
    m_authority = authority;
}

void SharingWidget::initOpenerUid() { }

bool SharingWidget::isMyOpen() const
{
    return false;
}

bool SharingWidget::isMyClient() const
{
    return false;
}

bool SharingWidget::canMeUseWebPageReloadBtn() const
{
    return isMyOpen() && isMyClient();
}

bool SharingWidget::canMeUseScaleWebPage() const
{
    return isMyOpen() && isMyClient();
}

bool SharingWidget::isFirstClientAuthorized() const
{
    return false;
}

bool SharingWidget::canClose()
{
    return m_authority;
}

void SharingWidget::clearRemoteBlackboardData() { }

void SharingWidget::enableMasKShow(bool, QSharedPointer<OpaqueCommonPod>) { }

void SharingWidget::closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod>) { }

void SharingWidget::commonCloseNotice(QSharedPointer<OpaqueCommonPod>) { }

bool SharingWidget::isNoticeExamImageEditor(bool)
{
    return false;
}

void SharingWidget::refreshImageArray(QJsonObject, QSharedPointer<OpaqueCommonPod>) { }

void SharingWidget::sendFileViewOperationTrack(int) { }

void SharingWidget::trackOperationNormalInfo(QMap<QString, QVariant> &) const { }

QMap<QString, QVariant> SharingWidget::trackInfo()
{
    return {};
}

void SharingWidget::onBasicBreakDown() { }

void SharingWidget::deinit() { }

void SharingWidget::onCloseTriggered()
{
    if (!m_authority)
        return;
    sendSharingInfo(MOLE::Palette, false, true, false);
    deinit();
    emit widgetClose(this);
}

void SharingWidget::makeCloseTriggeredRetValue(bool) { }

// --- Place

void SharingWidget::setArea(const QRect &area)
{
    m_area = area;
}

void SharingWidget::setValidArea(QRect area)
{
    m_validArea = area;
}

QMargins SharingWidget::windowMargin() const
{
    return m_windowMargin;
}

void SharingWidget::setWindowMargin(const QMargins &margin)
{
    m_windowMargin = margin;
}

int SharingWidget::bottomControlHeight() const
{
    return layout()->contentsMargins().bottom();
}

void SharingWidget::setWidgetMinimumSize(const QSize &contentSize)
{
    m_minimumContentSize = contentSize;
}

void SharingWidget::setWidgetMinimumSize() { }

void SharingWidget::generateMinSize(int width, int height)
{
    m_minimumContentSize = QSize(width, height);
}

QRect SharingWidget::correctMinSize(QRect rect) const
{
    return rect;
}

QRect SharingWidget::widgetContentArea(QWidget *widget, QSize)
{
    return widget->rect();
}

QRect SharingWidget::getContainerGeometry() const
{
    return m_container->frameGeometry();
}

void SharingWidget::setExcludeShadowGeometry(const QRect &geometry)
{
    setGeometry(geometry);
}

void SharingWidget::setMaximum(bool maximum)
{
    m_maximizeButton->setChecked(maximum);
}

bool SharingWidget::isMaximum() const
{
    return m_maximizeButton->isChecked();
}

void SharingWidget::setMinimum(bool minimum)
{
    m_minimum = minimum;
    setVisible(!minimum);
    emit minimize(this, minimum);
}

bool SharingWidget::checkZIndexChange(uint zIndex)
{
    const bool changed = zIndex != m_zIndex;
    m_zIndex = zIndex;
    return changed;
}

void SharingWidget::commitArea(const QRect &area)
{
    if (area == m_area)
        return;
    setArea(area);
    sendSharingInfo(MOLE::Palette, false, false, false);
}

void SharingWidget::onResolutionChanged(QRect, QRect) { }

void SharingWidget::onFullScreenTriggered() { }

void SharingWidget::onMinimizeTriggered()
{
    setMinimum(true);
}

void SharingWidget::onMoveFinished() { }

void SharingWidget::onSeatAreaVisibleChanged(int, bool) { }

void SharingWidget::onScaleAboutToStart() { }

void SharingWidget::onScalePanned(QPoint) { }

void SharingWidget::onScaleUpdated(double, double) { }

void SharingWidget::onScaleEnded() { }

// --- Frame

void SharingWidget::setAsActiveWidget(bool) { }

void SharingWidget::onActivateWidget()
{
    emit activateWidget(this);
}

void SharingWidget::adjustDragWidget()
{
    emit dragWidgetRaised();
}

void SharingWidget::setDblClickTargetForFullScreen(QWidget *) { }

void SharingWidget::setVisiableMaxAndMinButton(bool) { }

void SharingWidget::setEnableCloseBtn(bool enabled)
{
    m_closeButton->setEnabled(enabled);
}

bool SharingWidget::getEnableCloseBtn() const
{
    return m_closeButton->isEnabled();
}

void SharingWidget::showDragTips() { }

QPixmap SharingWidget::captureContent()
{
    return m_container->grab();
}

void SharingWidget::setThumbnail(const QPixmap &thumbnail)
{
    m_thumbnail = thumbnail;
}

void SharingWidget::loadFileFinished(bool, int) { }

QString SharingWidget::getDockItemId() const
{
    return fileId();
}

QString SharingWidget::getTypeIconPath() const
{
    return QString();
}

// --- Board over the content

KvoPainterBase::KvoPainter *SharingWidget::getWhiteBoard() const
{
    return nullptr;
}

void SharingWidget::createWhiteBoard(QWidget *) { }

void SharingWidget::updatePainterInfo() { }

void SharingWidget::setWhiteBoardEnabled(bool enabled)
{
    m_whiteBoardEnabled = enabled;
}

void SharingWidget::regWhiteBoard() { }

void SharingWidget::unRegWhiteBoard() { }

void SharingWidget::clearWhiteBoard() { }

bool SharingWidget::isSupportPageOperation(int &)
{
    return false;
}

void SharingWidget::onTurnToPage(int) { }

void SharingWidget::onShowPreview(bool) { }

void SharingWidget::onWatchedKeysReleased(QKeyEvent *) { }

void SharingWidget::onWatchedKeysPressed(QKeyEvent *) { }

// --- Events

bool SharingWidget::event(QEvent *event)
{
    return QWidget::event(event);
}

bool SharingWidget::eventFilter(QObject *, QEvent *)
{
    return false;
}

void SharingWidget::mousePressEvent(QMouseEvent *event)
{
    QWidget::mousePressEvent(event);
}

void SharingWidget::mouseReleaseEvent(QMouseEvent *event)
{
    QWidget::mouseReleaseEvent(event);
}

void SharingWidget::mouseDoubleClickEvent(QMouseEvent *event)
{
    QWidget::mouseDoubleClickEvent(event);
}

void SharingWidget::mouseMoveEvent(QMouseEvent *event)
{
    QWidget::mouseMoveEvent(event);
}

void SharingWidget::leaveEvent(QEvent *event)
{
    QWidget::leaveEvent(event);
}

void SharingWidget::paintEvent(QPaintEvent *event)
{
    QWidget::paintEvent(event);
}

void SharingWidget::moveEvent(QMoveEvent *) { }

void SharingWidget::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
}

void SharingWidget::closeEvent(QCloseEvent *event)
{
    m_closeSent = true;
    QWidget::closeEvent(event);
}
