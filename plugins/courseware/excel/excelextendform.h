#pragma once

#include "excelform.h"

class QLabel;

// The same on an extended screen, above a strip with the name for who leads the class.
class ExcelExtendForm final : public ExcelForm
{
    Q_OBJECT

public:
    explicit ExcelExtendForm(QWidget *parent = nullptr);

    void setCoursewareName(const QString &name);

private:
    QLabel *m_coursewareName;
};
