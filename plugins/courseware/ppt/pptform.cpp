#include "pptform.h"

#include "common/leastcontentsize.h"
#include "common/onlinedoctoken.h"
#include "common/playerkind.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "deckaddress.h"
#include "ui_pptform.h"

#include <KvoUtils/textwithkeys.h>

#include <QApplication>

namespace {

constexpr QSize SmallestEditor(840, 430);

} // namespace

PPTForm::PPTForm(QWidget *parent, int kind)
    : SlideFormBase(parent, parent, kind, OutsideClass)
    , ui(new Ui::PPTForm)
{
    setAttribute(Qt::WA_StyledBackground);
    ui->setupUi(this);
    setUpPlayer(ui->webview);

    ui->pushButtonPreview->setToolTip(trId("ID_slideform_Slides"));
    ui->pushButtonNote->setToolTip(trId("ID_slideform_Notes"));
    ui->btn_prev->setToolTip(trId("ID_slideform_PreviousSlide"));
    ui->btn_next->setToolTip(trId("ID_slideform_NextSlide"));
    showAnimationState(false);

    connect(ui->btn_prev, &QPushButton::clicked, ui->webview, &PPTWebview::turnToPrevious);
    connect(ui->btn_play, &QPushButton::clicked, ui->webview, &PPTWebview::animateSlide);
    connect(ui->btn_next, &QPushButton::clicked, ui->webview, &PPTWebview::turnToNext);
    connect(ui->pushButtonPreview, &QPushButton::clicked, ui->webview, &PPTWebview::setSlidesThmbsVisible);
    connect(ui->pushButtonNote, &QPushButton::clicked, ui->webview, &PPTWebview::setSlidesNotesVisible);
    connect(ui->webview, &PPTWebview::animationStateChanged, this, &PPTForm::showAnimationState);
    connect(ui->webview, &PPTWebview::playVideo, this, &PPTForm::signalPlayVideo);
    connect(ui->webview, &PPTWebview::signalUpdateBtnStatus, this, &PPTForm::signalUpdateBtnStatus);
    connect(ui->webview, &PPTWebview::signalUpdateTotalPage, this, &PPTForm::onUpdateTotalPage);
    setPptType(kind);
}

PPTForm::~PPTForm() = default;

void PPTForm::setFileKey(const FileKey &key)
{
    SlideFormBase::setFileKey(key);
    if (key.previewParams && key.previewParams->initialPage > 0)
        ui->webview->setInitialPage(key.previewParams->initialPage);
}

void PPTForm::setPptType(int kind)
{
    SlideFormBase::setPptType(kind);
    ui->pushButtonPreview->setVisible(kind >= DeckV10);
    ui->pushButtonNote->setVisible(kind >= DeckV10);
    if (kind != EpptDeck)
        return;
    ui->webview->setAcceptDrops(true); // pictures, for its slides
    const QSize least = leastContentSize(this, SmallestEditor);
    if (width() < least.width() || height() < least.height())
        resize(least);
    setMinimumSize(least);
}

void PPTForm::setFileData(const QString &url, int pageCount, const QString &fileId)
{
    setPageCount(pageCount);
    if (pptType() != EpptDeck) {
        loadDeck(ui->webview, url, QString());
        return;
    }
    askOnlineDocPermission(this, fileId, [this, url](const QJsonObject &info, int permission) {
        loadDeck(ui->webview, url, onlineDocToken(info, permission, QUrl(url)));
    });
}

void PPTForm::onUpdateTotalPage(int totalPage)
{
    setPageCount(totalPage, currentPage());
}

bool PPTForm::isPptReady() const
{
    return ui->webview->isReady();
}

void PPTForm::setEdit(bool edit)
{
    ui->webview->setEdit(edit);
}

// --- Bar

QWidget *PPTForm::controlBar() const
{
    return ui->widget;
}

QMargins PPTForm::controlBarMargins() const
{
    return {0, 0, 0, ui->widget->height()};
}

void PPTForm::setControlBarVisible(bool visible)
{
    ui->widget->setVisible(visible);
}

void PPTForm::hidePreviewAndNotes()
{
    ui->pushButtonPreview->setChecked(false);
    ui->pushButtonNote->setChecked(false);
    ui->webview->setSlidesThmbsVisible(false);
    ui->webview->setSlidesNotesVisible(false);
}

void PPTForm::updatePageLabel(int current, int total)
{
    ui->label_page->setText(QString::number(current));
    ui->label_total->setText(QString::number(total));
}

void PPTForm::showAnimationState(bool running)
{
    ui->btn_play->setProperty("running", running);
    ui->btn_play->setToolTip(trId(running ? "ID_slideform_Pause" : "ID_slideform_Play"));
    repolish(ui->btn_play);
}

void PPTForm::setControlsEnabled(bool enabled)
{
    SlideFormBase::setControlsEnabled(enabled);
    ui->btn_prev->setEnabled(enabled);
    ui->btn_next->setEnabled(enabled);
}

void PPTForm::clickPrevious()
{
    ui->btn_prev->click();
}

void PPTForm::clickNext()
{
    ui->btn_next->click();
}

void PPTForm::clickPlay()
{
    ui->btn_play->click();
}

// Those that the page has no use for.
void PPTForm::keyReleaseEvent(QKeyEvent *event)
{
    if (textWithKeys(QApplication::focusWidget()))
        SlideFormBase::keyReleaseEvent(event);
    else
        onWatchedKeysReleased(event);
}
