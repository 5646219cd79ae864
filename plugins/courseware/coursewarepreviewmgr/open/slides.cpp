// Slide decks.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "common/playerkind.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "ppt/deckaddress.h"
#include "ppt/ppterrorwidget.h"
#include "ppt/pptform.h"
#include "ppt/pptloadfailed.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/kvoutils.h>

#include <QTimer>

// Shows slide decks of several types in a preview window. The open methods differ in how they
// build the address; createPptForm makes the form, sizes the window by the deck and loads it one
// turn of the event loop later. What the page reports then comes back through the slots at the
// end, which switch the control bar, rename the window, or swap the form for an error and back.
void CoursewarePreviewMgr::openDeck(
    const FileKey &fileKey, const QString &address, const QSize &size, int totalPage, int pptType)
{
    auto *window = createPreviewWidget(fileKey);
    window->setContentWidget(window->createPptForm(address, size, totalPage, pptType, QString(), 0));
    showPreviewCentered(window);

    constexpr int Opened = 2;
    KvoUtils::sendKvoPptTrack(fileKey.userFileId, pptType, Opened, false, 0, 0);
}

void CoursewarePreviewMgr::openH5pptFile(FileKey fileKey, QString url, QSize size, int totalPage)
{
    openDeck(fileKey, url, size, totalPage, PlainDeck);
}

void CoursewarePreviewMgr::openH5pptV10File(FileKey fileKey, QString url, QSize size, int totalPage)
{
    openDeck(fileKey, withVideoWindow(url), size, totalPage, DeckV10);
}

void CoursewarePreviewMgr::openIpptFile(
    FileKey fileKey, QString url, QSize size, int totalPage, QString version)
{
    // The version goes into the address first, and the result is then extended for the video
    // window.
    openDeck(fileKey, withVideoWindow(ipptAddress(url, version)), size, totalPage, IpptDeck);
}

void CoursewarePreviewMgr::openEpptFile(FileKey fileKey, QString url, QSize size, QString fileKeys)
{
    const bool edits = mayEditDeck(fileKey, KvoEngine::CoreEngine::instance()->userId());
    // The right to edit decides which page of the document is opened, so a user without it gets
    // the player.
    const QString address = url + (edits ? QStringLiteral("/edit") : QStringLiteral("/play"));

    auto *window = createPreviewWidget(fileKey);
    window->setConvertButtonVisible(false);
    window->setDownloadButtonVisible(false);
    // No page count is passed in for an online document, so it is given as 0.
    window->setContentWidget(window->createPptForm(
        withVideoWindow(epptAddress(address, fileKey)), size, 0, EpptDeck, fileKeys, fileKey.createEppt));
    showPreviewCentered(window);
}

QWidget *CoursewarePreviewWidget::createPptForm(
    QString url, QSize size, int totalPage, int pptType, QString fileKeys, int createEppt)
{
    const bool isOnlineDoc = pptType == EpptDeck;
    m_fileTypeName = isOnlineDoc ? QStringLiteral("eppt") : QStringLiteral("ppt");
    auto *form = new PPTForm(this, pptType);
    // The slots below reach the form through this member, so it is set before any of them is
    // connected.
    m_pptForm = form;
    m_form.isLoaded = [form] { return form->isPptReady(); };
    m_form.totalPage = [form] { return form->totalPage(); };
    // Runs with the form still alive, as it asks it for its type. Only an online document from the
    // cloud disk triggers the refresh.
    m_form.closing = [this, form] {
        constexpr int Closed = 3;
        KvoUtils::sendKvoPptTrack(m_fileKey.userFileId, form->pptType(), Closed, false, 0, 0);
        if (m_fileKey.kind == FileKey::CloudFile && form->pptType() == EpptDeck)
            emit ImSignalObject::instance()->signalRefreshCloudDisk(); // the user may have changed it
    };

    form->setFileKey(m_fileKey);
    // An online document starts without the bar; onUpdateBtnStatus shows it once the page reports
    // that it is playing.
    form->setControlBarVisible(!isOnlineDoc && createEppt != 1);
    connect(form, &PPTForm::signalUpdateBtnStatus, this, &CoursewarePreviewWidget::onUpdateBtnStatus);
    connect(form, &PPTForm::signalUpdatePptName, this, &CoursewarePreviewWidget::onUpdatepptName);
    connect(form, &PPTForm::signalPptError, this, &CoursewarePreviewWidget::onPptError);
    connect(form, &PPTForm::signalPptReady, this, &CoursewarePreviewWidget::onPptReady);
    connect(form, &PPTForm::signalPlayVideo, this, &CoursewarePreviewWidget::signalPlayVideo);
    setDblClickTargetForFullScreen(form->controlBar());

    if (isOnlineDoc) {
        resizeWithinScreen({1200, 800});
    } else {
        // The bar lies below the slide, so its height is added to that of the picture, for the
        // opening size and the smallest one alike.
        const QSize bar(0, form->controlBarMargins().bottom());
        const auto wide = [size](int width) {
            // Keeps the deck's proportions: 1920 x 1080 at width 866 gives 866 x 487, at 300 it
            // gives 300 x 169. The qMax avoids a division by zero for a deck without a width.
            return QSize(width, qRound(double(width) * size.height() / qMax(1, size.width())));
        };
        resizeToContent(wide(866) + bar, wide(300) + bar);
    }

    // The window takes the form in before.
    QTimer::singleShot(0, form, [=] {
        form->setFileData(KvoBaseUtils::urlSplicing({deckServer(pptType), url}), totalPage, fileKeys);
    });
    return form;
}

// --- What the deck's page reports

// An online document is played or written.
void CoursewarePreviewWidget::onUpdateBtnStatus(int status)
{
    enum Status { Plays = 0, Edits = 1 };
    enum Use { EditedOwn = 0, PlayedOwn = 1, Played = 2 };
    // Other values leave bar and statistics as they are.
    if (status != Plays && status != Edits)
        return;

    m_pptForm->setControlBarVisible(status == Plays);
    m_pptForm->hidePreviewAndNotes();
    const bool isOwn = m_fileKey.sourceKind == FileKey::OwnDisk;
    // Own documents are tracked as edited or played, those of others only as played; editing
    // another's document sends nothing here.
    if (status == Plays || isOwn) {
        const Use use = status == Edits ? EditedOwn : isOwn ? PlayedOwn : Played;
        KvoUtils::sendKvoPptTrack(m_fileKey.userFileId, EpptDeck, use, false, 0, 0);
    }
}

void CoursewarePreviewWidget::onUpdatepptName(const QString &name)
{
    setFileName(name);
}

void CoursewarePreviewWidget::onPptError(int errorCode, const QString &errorMessage)
{
    trackLoadFailed(m_pptForm->pptType(), m_fileKey.sourceId, errorCode, errorMessage, false);
    // The form is hidden and not deleted, because onPptReady puts it back if the deck loads after
    // all.
    m_pptForm->hide();
    m_pptErrorWidget->setFromClassroom(false);
    m_pptErrorWidget->setErrorCode(errorCode);
    setContentWidget(m_pptErrorWidget);
    m_pptErrorWidget->show();
}

void CoursewarePreviewWidget::onPptReady()
{
    // A hidden error widget means the form is still the content, so an ordinary start needs no
    // swap.
    if (m_pptErrorWidget->isHidden())
        return;
    m_pptErrorWidget->hide();
    setContentWidget(m_pptForm);
    m_pptForm->show();
}
