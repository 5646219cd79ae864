#include "excelextendform.h"

#include "common/classroles.h"

#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr int StripHeight = 24;

} // namespace

ExcelExtendForm::ExcelExtendForm(QWidget *parent)
    : ExcelForm(parent)
    , m_coursewareName(new QLabel(this))
{
    m_coursewareName->setObjectName(QStringLiteral("coursewareName"));
    m_coursewareName->setTextFormat(Qt::PlainText);
    m_coursewareName->setAlignment(Qt::AlignCenter);
    m_coursewareName->setFixedHeight(StripHeight);
    m_coursewareName->setMinimumWidth(1); // a long name must not widen the window
    m_coursewareName->setStyleSheet(
        QStringLiteral("color: #A5A5A5; background-color: rgb(33, 33, 33); border: none;"));
    layout()->addWidget(m_coursewareName);

    if (!ClassRoles::leadsExtendedScreen())
        m_coursewareName->hide();
}

void ExcelExtendForm::setCoursewareName(const QString &name)
{
    m_coursewareName->setText(name);
}
