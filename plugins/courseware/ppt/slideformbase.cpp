#include "slideformbase.h"

#include "common/outsideaddress.h"
#include "common/pagespinner.h"
#include "common/playerkind.h"
#include "deckaddress.h"
#include "pptpreviewandnotemodel.h"
#include "pptpreviewlist.h"
#include "pptwebview/pptwebview.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvosettings.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/commoneventfilter.h>

#include <QKeyEvent>
#include <QScopedValueRollback>

namespace {

constexpr int MostSlides = 10000; // no deck has more, whatever its page says
constexpr int WidestThumbs = 1000; // pixels
// Painted at once, the number would hold up the picture of its slide: both are parts of one window.
constexpr int NumberAfterSlideMs = 40;

bool isBoardReserved()
{
    return KvoSettings::instance(QString())
        ->getBackgroundConfig(QStringLiteral("EnableSettingPPTBoardReserved"), true)
        .toBool();
}

} // namespace

SlideFormBase::SlideFormBase(QWidget *parent, QWidget *window, int pptType, Place place)
    : QWidget(parent)
    , m_pptType(pptType)
    , m_place(place)
    , m_boardReserved(isBoardReserved())
    , m_model(new PptPreviewAndNoteModel(this))
    , m_filterModel(new PptPreviewAndNoteFilterModel(m_model, pptType, this))
    , m_previewList(new PptPreviewList(m_filterModel, window))
{ }

void SlideFormBase::setUpPlayer(PPTWebview *player)
{
    m_player = player;
    player->setPptType(m_pptType);
    player->setIsClassroom(m_place == InClass);
    player->setAcceptDrops(false);
    player->setAcceptTouchEvents(true);
    player->installEventFilter(this);
    setControlsEnabled(false);
    setFocusProxy(player);
    setFocusPolicy(Qt::StrongFocus);

    connect(m_previewList, &PptPreviewList::slideChosen, this, [this](int page) {
        turnToPage(page);
        emit trackOperator(QStringLiteral("切换缩略图"));
    });
    connectPlayer();
    watchInput();
}

void SlideFormBase::connectPlayer()
{
    if (m_place == InClass) { // outside, the player's own strip shows the slides
        m_model->setThumbnailBaseUrl(m_player->basePath(), m_pptType);
        connect(m_player, &PPTWebview::basePathChanged, m_model,
            [this](const QString &path) { m_model->setThumbnailBaseUrl(path, m_pptType); });
    }
    connect(m_player, &PPTWebview::previewAndNoteInfoReady, this, [this](const QString &infoJson) {
        m_model->setPreviewAndNoteInfo(infoJson, m_pptType);
        if (m_player->currentPage() >= 0) // the list may come late, or once more
            showSlide(m_player->currentPage());
        setPageCount(m_filterModel->rowCount(), m_currentPage);
    });
    connect(m_player, &PPTWebview::pageChanged, this, &SlideFormBase::onPageChanged);
    connect(m_player, &PPTWebview::signalupdateSlidesThmbsWidth, this,
        [this](int width) { m_thumbsWidth = qBound(0, width, WidestThumbs); });
    connect(m_player, &PPTWebview::signalOpenWindowByUrlInBrowser, this,
        &SlideFormBase::onOpenWindowByUrlInBrowser);
    connect(m_player, &PPTWebview::statusChanged, this, &SlideFormBase::signalStatusChanged);
    connect(m_player, &PPTWebview::signalUpdatePptName, this, &SlideFormBase::signalUpdatePptName);
    connect(m_player, &PPTWebview::signalPptError, this, &SlideFormBase::signalPptError);
    connect(m_player, &PPTWebview::ready, this, &SlideFormBase::onPptReady);
    spinUntil(m_player, m_player, &PPTWebview::ready);
}

void SlideFormBase::onPptReady()
{
    setControlsEnabled(true);
    emit signalPptReady(); // the window decides who may use them
    if (m_eClassroomMode)
        setThumbsDirection(m_thumbsDirection);
}

void SlideFormBase::onOpenWindowByUrlInBrowser(const QString &url)
{
    openOutside(QUrl(url));
}

void SlideFormBase::setFileKey(const FileKey &key)
{
    m_player->setUserFileId(key.userFileId);
    m_player->setFileId(key.sourceId);
    m_player->setOwnerUid(key.fileOwnerUid);
    m_player->setFileType(key.fileType);
}

void SlideFormBase::setPptType(int kind)
{
    m_pptType = kind;
    m_player->setPptType(kind);
    m_filterModel->setPptType(kind);
}

void SlideFormBase::loadPpt(const QString &path, const QString &token)
{
    const QString address = KvoBaseUtils::urlSplicing({deckServer(m_pptType), path});
    QTimer::singleShot(0, this, [=] { loadDeck(m_player, address, token); });
}

void SlideFormBase::setStatus(const QString &status)
{
    m_userOperated = false;
    m_player->setStatus(status);
}

void SlideFormBase::setControlsEnabled(bool enabled)
{
    m_player->setEnabled(enabled);
}

// --- Pages

void SlideFormBase::setPageCount(int total, int current)
{
    m_pageCount = total;
    updatePageNumber(current);
    emit signalSetPageCount(total);
}

void SlideFormBase::updatePageNumber(int page)
{
    m_currentPage = page;
    updatePageLabel(page, m_pageCount);
}

void SlideFormBase::onPageChanged(int page)
{
    if (showSlide(page) && !m_boardReserved && m_userOperated)
        emit signalUserChangePage();
}

bool SlideFormBase::showSlide(int page)
{
    const QModelIndex slide = m_model->index(page);
    const bool isListed = slide.isValid();
    // Outside a class the user may have added it just now.
    const bool isWrong = !isListed && m_model->rowCount() > 0 && m_place == InClass;
    if (page < 0 || page >= MostSlides || isWrong) {
        qWarning() << "The player shows a slide that the deck doesn't have:" << page;
        return false;
    }

    m_playerPage = page;
    int number = page + 1;
    if (isListed) {
        number = slide.data().value<PptPreviewInfo>().showIndex();
        m_previewList->setCurrentIndex(m_filterModel->index(number - 1, 0));
    }
    m_currentPage = number;
    QTimer::singleShot(NumberAfterSlideMs, this, [this] { updatePageNumber(m_currentPage); });
    if (isListed)
        m_model->setCurrentPage(slide);

    if (m_boardReserved)
        emit pageIndexChanged(number);
    return true;
}

void SlideFormBase::turnToPage(int page)
{
    if (page < 1)
        return; // hidden slides have the number 0
    m_userOperated = true;
    emit signalActived();
    m_player->setFocus();
    showPage(page);
}

void SlideFormBase::showPage(int page)
{
    if (m_pptType < DeckV10) {
        m_player->turnToPage(page);
        return;
    }
    const QList<PptPreviewInfo> &all = m_model->previewInfoList();
    const auto slide = std::find_if(
        all.cbegin(), all.cend(), [page](const PptPreviewInfo &info) { return info.showIndex() == page; });
    const int target = slide == all.cend() ? -1 : slide->index();
    m_player->turnToPage(target);
    m_model->setCurrentPage(m_model->index(target));
}

QString SlideFormBase::currentNote() const
{
    if (m_pptType < DeckV10)
        return m_model->noteOfPage(m_playerPage);
    return m_model->index(m_playerPage).data().value<PptPreviewInfo>().note();
}

void SlideFormBase::turnByUser(void (PPTWebview::*turn)(), const QString &operation)
{
    m_userOperated = true;
    emit signalActived();
    (m_player->*turn)();
    if (!m_quietTurn)
        emit trackOperator(operation);
}

void SlideFormBase::turnByPen(void (PPTWebview::*turn)())
{
    if (!m_player->isEnabled())
        return;
    m_userOperated = true;
    emit signalActived();
    (m_player->*turn)();
}

void SlideFormBase::turnToNext()
{
    turnByPen(&PPTWebview::turnToNext);
}

void SlideFormBase::turnToPrevious()
{
    turnByPen(&PPTWebview::turnToPrevious);
}

void SlideFormBase::turnToNextStep()
{
    turnByPen(&PPTWebview::turnToNextStep);
}

void SlideFormBase::turnToPrevStep()
{
    turnByPen(&PPTWebview::turnToPrevStep);
}

// --- Keys and fingers

void SlideFormBase::watchInput()
{
    auto *presses = new CommonEventFilter(this, QEvent::MouseButtonPress, [this](QEvent *event) {
        emit trackOperator(QStringLiteral("点击"));
        return static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton;
    });
    m_player->renderPage()->installEventFilter(presses);
    connect(presses, &CommonEventFilter::eventTriggred, this, [this] { m_userOperated = true; });

    KvoGesture::grab(m_player, KvoGesture::HorizontalSwipe);
    KvoGesture::grab(m_player, KvoGesture::VerticalSwipe);
    connect(KvoGesture::instance(), &KvoGesture::swipeStart, this,
        [this](QObject *target, Qt::Orientation orientation, int distance) {
            if (target == m_player)
                onSwipe(orientation, distance);
        });
}

void SlideFormBase::onSwipe(Qt::Orientation orientation, int distance)
{
    emit trackOperator(QStringLiteral("双指翻页"));
    if (orientation == Qt::Vertical) {
        clickPlay();
        return;
    }
    const QScopedValueRollback<bool> quiet(m_quietTurn, true);
    if (distance < 0)
        clickNext();
    else
        clickPrevious();
}

// Accepts the keys it knows.
void SlideFormBase::onWatchedKeysReleased(QKeyEvent *event)
{
    if (!m_player->isReady())
        return;
    event->ignore();
    if (!m_player->isEnabled() || event->modifiers() & ~Qt::KeypadModifier)
        return;

    const QScopedValueRollback<bool> quiet(m_quietTurn, true);
    switch (event->key()) {
    case Qt::Key_Left:
        if (m_pptType >= IpptDeck)
            m_player->turnToPrevStep();
        else
            clickPrevious();
        break;
    case Qt::Key_Up:
    case Qt::Key_PageUp:
        clickPrevious();
        break;
    case Qt::Key_Right:
    case Qt::Key_Down:
    case Qt::Key_PageDown:
        m_userOperated = true;
        m_player->turnToNextAnimation();
        break;
    case Qt::Key_Space:
        m_player->turnToNextAnimation();
        break;
    default:
        return;
    }
    event->accept();
}

// --- Thumbnails

void SlideFormBase::setThumbsDirection(int direction)
{
    m_thumbsDirection = direction;
    if (m_pptType >= IpptDeck)
        m_player->setSlidesThmbsDirection(direction == 1 ? 0 : 1);
}

void SlideFormBase::hidePreviewList()
{
    m_previewList->hide();
}

void SlideFormBase::positionPreviewList()
{
    m_previewList->setFixedHeight(m_player->height());
    const QPoint corner(areThumbsAtRight() ? m_player->width() - PptPreviewList::Width : 0, 0);
    m_previewList->move(m_player->mapTo(m_previewList->parentWidget(), corner));
    m_previewList->raise();
}

bool SlideFormBase::eventFilter(QObject *watched, QEvent *event)
{
    // The list lies beside the player in the window, which has its new layout after this event.
    if (watched == m_player && event->type() == QEvent::Resize)
        QTimer::singleShot(1, this, &SlideFormBase::positionPreviewList);
    return QWidget::eventFilter(watched, event);
}
