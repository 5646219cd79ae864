#include "excelshowextendwidget.h"

#include "common/classroles.h"
#include "common/statusbytes.h"
#include "excelextendform.h"
#include "excelwebview.h"
#include "sharingwidgetmgr/extendedsignals.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <QVBoxLayout>

#include <utility>

namespace {

const bool registered = WindowFactory::addExtended(SharingWidget::Excel, ListData::Spreadsheet,
    [](const FileKey &key) { return new ExcelShowExtendWidget(key, nullptr); });

} // namespace

ExcelShowExtendWidget::ExcelShowExtendWidget(const FileKey &key, QWidget *parent)
    : ExcelWindowBase(key, parent, new ExcelExtendForm)
    , m_extendedForm(static_cast<ExcelExtendForm *>(form()))
{
    if (m_isTeacher)
        m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(form(), 1);
}

void ExcelShowExtendWidget::showOpened()
{
    m_extendedForm->setCoursewareName(filename());
    show();
}

void ExcelShowExtendWidget::setFreeRead(bool free)
{
    if (free == m_freeRead)
        return;
    m_freeRead = free;
    sendStatus();
}

void ExcelShowExtendWidget::setAuthority(bool authority)
{
    setPageEnabled(ClassRoles::leadsExtendedScreen() ? authority : m_freeRead);
    ExcelWindowBase::setAuthority(authority);
}

void ExcelShowExtendWidget::writeLast(StatusWriter &status) const
{
    status.boolean(!m_freeRead);
}

void ExcelShowExtendWidget::readLast(StatusReader &status)
{
    const bool wasFree = std::exchange(m_freeRead, status.uint8() == 0); // also without this field
    if (m_freeRead != wasFree)
        tellFollower(m_freeRead);
    if (!ClassRoles::leadsExtendedScreen())
        setAuthority(m_freeRead);
}

bool ExcelShowExtendWidget::hasRestarted(const QString &before, const QString &now) const
{
    return now.isEmpty() && !before.isEmpty();
}

void ExcelShowExtendWidget::handToClient()
{
    IPptMgr *client = manager();
    if (!client)
        return;
    m_widgetMgr->manageExtendedWindow(this);
    emit client->extendExcelCreat(this, webView(), filename());
    onExtendedSignal(client, &IPptMgr::extendExcelFreeRead, this, &ExcelShowExtendWidget::setFreeRead);
}
