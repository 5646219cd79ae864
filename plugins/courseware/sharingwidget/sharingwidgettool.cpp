/*
 * Button bar with list, minimise, full-screen and close buttons. Clicks on the last three only go
 * out as signals; the window's state comes back through setMaximised(), which sets check mark,
 * tooltip and list button to match. The list button opens a popup above itself, which disappears
 * with the bar.
 */
#include "sharingwidgettool.h"

#include "common/textid.h"
#include "ui_sharingwidgettool.h"

namespace {
constexpr QSize PopupSize(230, 260);
constexpr int PopupOverlap = 14; // the popup reaches this far down to the button's middle
} // namespace

SharingWidgetTool::SharingWidgetTool(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::SharingWidgetTool>())
{
    ui->setupUi(this);
    ui->toolButtonFull->setCheckable(true);
    ui->toolButtonListWidget->hide();
    ui->toolButtonList->setToolTip(trId("ID_SharingWidget_OpenWindows"));
    ui->toolButtonMin->setToolTip(trId("ID_SharingWidget_Minimize"));
    ui->toolButtonFull->setToolTip(trId("ID_SharingWidget_FullScreen"));
    ui->toolButtonClose->setToolTip(trId("ID_SharingWidget_Close"));

    connect(ui->toolButtonMin, &QToolButton::clicked, this, &SharingWidgetTool::minClicked);
    connect(ui->toolButtonFull, &QToolButton::clicked, this, &SharingWidgetTool::fullClicked);
    connect(ui->toolButtonClose, &QToolButton::clicked, this, &SharingWidgetTool::closeClicked);
    connect(ui->toolButtonList, &QToolButton::clicked, this, &SharingWidgetTool::showPopup);
}

// Defined here because the unique_ptr can delete the form only where its full type is known.
SharingWidgetTool::~SharingWidgetTool() = default;

// setChecked() doesn't emit clicked(), so fullClicked isn't sent again from here.
void SharingWidgetTool::setMaximised(bool maximised)
{
    // A click has already switched the button; only the windows' state counts.
    ui->toolButtonFull->setChecked(maximised);
    if (maximised == m_maximised)
        return;
    m_maximised = maximised;
    ui->toolButtonFull->setToolTip(
        maximised ? trId("ID_SharingWidget_Restore") : trId("ID_SharingWidget_FullScreen"));
    if (m_listButtonAllowed)
        ui->toolButtonListWidget->setVisible(maximised);
}

void SharingWidgetTool::setListButtonAllowed(bool allowed)
{
    m_listButtonAllowed = allowed;
    ui->toolButtonListWidget->setVisible(allowed);
}

void SharingWidgetTool::setMinMaxVisible(bool visible)
{
    ui->toolButtonFull->setVisible(visible);
    ui->toolButtonMin->setVisible(visible);
}

// The close button goes dead with the whole bar, but keeps its own setting: disabled by
// setCloseEnabled(), it stays so when the bar is enabled again. Minimise and full screen are
// overwritten, so setMinMaxEnabled() has to come after this call.
void SharingWidgetTool::setToolEnabled(bool enabled)
{
    setEnabled(enabled);
    for (QToolButton *button : {ui->toolButtonList, ui->toolButtonMin, ui->toolButtonFull})
        button->setEnabled(enabled);
}

void SharingWidgetTool::setCloseEnabled(bool enabled)
{
    ui->toolButtonClose->setEnabled(enabled);
}

void SharingWidgetTool::setMinMaxEnabled(bool enabled)
{
    ui->toolButtonMin->setEnabled(enabled);
    ui->toolButtonFull->setEnabled(enabled);
}

// Returns the maximised state, not the style.
bool SharingWidgetTool::setAvStyle(bool on)
{
    ui->horizontalLayout_2->setSpacing(on ? 8 : 2);
    return m_maximised;
}

void SharingWidgetTool::showPopup()
{
    if (!m_popupWidget)
        return;
    const QToolButton *button = ui->toolButtonList;
    const QPoint corner = button->mapToGlobal(QPoint(0, 0));
    // Centred on the button: with its corner at (500, 700) and a size of 28 x 28, the popup starts
    // at (399, 440) and ends at 700, the button's top.
    m_popupWidget->setGeometry({{corner.x() + button->width() / 2 - PopupSize.width() / 2,
                                    corner.y() - PopupSize.height() - button->height() / 2 + PopupOverlap},
        PopupSize});
    m_popupWidget->show();
}

void SharingWidgetTool::hideEvent(QHideEvent *event)
{
    QWidget::hideEvent(event);
    if (m_popupWidget)
        m_popupWidget->hide();
}
