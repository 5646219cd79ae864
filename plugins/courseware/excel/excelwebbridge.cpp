/*
 * Passes the calls of the spreadsheet's page on to its view, which does the work.
 */
#include "excelwebbridge.h"

#include "excelwebview.h"

ExcelWebBridge::ExcelWebBridge(ExcelWebview *view)
    : KvoWebBridge(view, view)
    , m_view(view)
{ }

void ExcelWebBridge::loadHtmlFinished()
{
    m_view->loadHtmlFinished();
}

void ExcelWebBridge::onSendStatus(const QString &status)
{
    m_view->changeHtmlExcelStatus(status);
}
