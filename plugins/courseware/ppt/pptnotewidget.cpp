#include "pptnotewidget.h"

#include "common/textid.h"
#include "h5pptshowwidget.h"
#include "ui_pptnotewidget.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBasicWidgets/framelessmanager.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/plaintooltip.h>

#include <QScreen>

namespace {

constexpr QMargins Shadow(12, 10, 12, 14);
constexpr int BesideTitle = 80; // pixels that the title leaves free
constexpr QSize FromCorner(100, 10); // of the screen

QRect s_lastGeometry;
QPointer<PptNoteWidget> s_noteWidget;

} // namespace

void PptNoteWidget::showFor(H5PptWidget *pptWidget, QWidget *parent, bool needMove, const QPoint &pos)
{
    if (!s_noteWidget)
        s_noteWidget = new PptNoteWidget(parent);
    s_noteWidget->setPptWidget(pptWidget);
    if (needMove) {
        const QRect screen = KvoBaseUtils::screen(pos)->availableGeometry();
        const QSize size = s_noteWidget->size();
        s_noteWidget->move(qBound(screen.left(), pos.x(), qMax(screen.left(), screen.right() - size.width())),
            qBound(screen.top(), pos.y(), qMax(screen.top(), screen.bottom() - size.height())));
    }
    s_noteWidget->show();
}

void PptNoteWidget::hideFor(const H5PptWidget *pptWidget)
{
    if (pptWidget && s_noteWidget && s_noteWidget->pptWidget() == pptWidget)
        delete s_noteWidget;
}

PptNoteWidget::PptNoteWidget(QWidget *parent)
    : KvoShadowWindow<QWidget>(parent, Shadow, 1)
    , ui(new Ui::PptNoteWidget)
{
    auto *content = new QWidget(contentWidget());
    contentLayout()->addWidget(content);
    ui->setupUi(content);
    ui->labelTip->setText(trId("ID_pptnotewidget_NoNotes"));
    setMinimumSize(340, 225);
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_Hover);
    setWindowFlags(Qt::Tool);
    connect(ui->pushButtonClose, &QPushButton::clicked, this, &QWidget::close);
    adjustSize();
    placeOnScreen();

    FramelessManager::createWindowHandle(this);
    FramelessManager::Options options;
    options.titleHeight = 0;
    options.hasShadow = true;
    options.isResizable = true;
    options.isTitle = [this](const QPoint &pos) { return ui->widgetTitleBar->geometry().contains(pos); };
    FramelessManager::addWindow(windowHandle(), options);
}

PptNoteWidget::~PptNoteWidget()
{
    if (H5PptWidget *slides = std::exchange(m_pptWidget, nullptr))
        slides->resetNoteButton();
}

void PptNoteWidget::placeOnScreen()
{
    const QPoint reference = s_lastGeometry.isNull() ? QCursor::pos() : s_lastGeometry.topLeft();
    const QRect area = KvoBaseUtils::screen(reference, nullptr)->availableGeometry();
    if (!s_lastGeometry.isNull() && area.contains(s_lastGeometry.topLeft()))
        setGeometry(s_lastGeometry);
    else
        move(area.right() - width() - FromCorner.width(), area.bottom() - height() - FromCorner.height());
}

void PptNoteWidget::setPptWidget(H5PptWidget *pptWidget)
{
    if (m_pptWidget && m_pptWidget != pptWidget)
        m_pptWidget->resetNoteButton();
    m_pptWidget = pptWidget;
    setNoteInfo(
        pptWidget->fileName(), pptWidget->currentNote(), pptWidget->currentPage(), pptWidget->pageCount());
}

void PptNoteWidget::setNoteInfo(const QString &title, const QString &note, int currentPage, int pageCount)
{
    if (title != m_title) {
        m_title = title;
        ui->labelTitle->setToolTip(plainToolTip(title));
        updateTitle();
    }
    if (note.trimmed().isEmpty()) {
        ui->stackedWidget->setCurrentWidget(ui->pageNone);
    } else {
        ui->stackedWidget->setCurrentWidget(ui->pageNote);
        ui->textEdit->setText(note);
    }
    ui->labelPages->setText(QStringLiteral("%1/%2").arg(currentPage).arg(pageCount));
}

void PptNoteWidget::updateTitle()
{
    const QStringList lines = KvoUtils::elideTextToXLines(
        trId("ID_pptnotewidget_PPTNotes") + m_title, 1, width() - BesideTitle, ui->labelTitle->font());
    ui->labelTitle->setText(lines.value(0));
}

void PptNoteWidget::moveEvent(QMoveEvent *event)
{
    QWidget::moveEvent(event);
    s_lastGeometry = geometry();
}

void PptNoteWidget::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    updateTitle();
    s_lastGeometry = geometry();
}
