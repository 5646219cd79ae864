#pragma once

#include "excelwindowbase.h"

// A spreadsheet in class. Who has the authority edits it, the others watch.
class ExcelShowWidget final : public ExcelWindowBase
{
    Q_OBJECT

public:
    ExcelShowWidget(const FileKey &key, QWidget *parent);

    void setAuthority(bool authority) override;

protected:
    void showOpened() override;
    void resizeEvent(QResizeEvent *event) override;
};
