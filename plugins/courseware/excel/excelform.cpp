#include "excelform.h"

#include "common/pagespinner.h"
#include "common/textid.h"
#include "excelwebview.h"
#include "ui_excelform.h"

ExcelForm::ExcelForm(QWidget *parent)
    : StyledWidget(parent)
    , ui(new Ui::ExcelForm)
{
    ui->setupUi(this);
    m_bottomBarLayout = ui->horizontalLayout;
    ui->widgetBottom->setObjectName(QStringLiteral("SharingWidgetBottom"));
    ui->widgetBottom->hide();
    ui->toolButton->setToolTip(trId("ID_pdfform_ControlsToOtherSide"));
    connect(ui->toolButton, &QToolButton::clicked, this, &ExcelForm::signalSwitchLayout);
    setFocusProxy(ui->webview);
}

ExcelForm::~ExcelForm() = default;

ExcelWebview *ExcelForm::webView() const
{
    return ui->webview;
}

QWidget *ExcelForm::bottomBar() const
{
    return ui->widgetBottom;
}

void ExcelForm::loadExcel(const QString &url)
{
    ui->webview->loadExcel(url, QColor(0xfa, 0xfa, 0xfa));
    spinUntilReady(ui->webview, &ExcelWebview::ready);
}

void ExcelForm::setUserFileId(quint64 id)
{
    ui->webview->setUserFileId(id);
}

void ExcelForm::setFromClassroom(bool fromClassroom)
{
    ui->webview->setFromClassroom(fromClassroom);
}

void ExcelForm::setLayoutButtonVisible(bool visible)
{
    ui->toolButton->setVisible(visible);
}

void ExcelForm::setLayoutButtonEnabled(bool enabled)
{
    ui->toolButton->setEnabled(enabled);
}
