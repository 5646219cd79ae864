#pragma once

#include "common/styledwidget.h"

#include <memory>

class ExcelWebview;
namespace Ui {
class ExcelForm;
}

// A spreadsheet, and the button with which the controls of an electronic classroom's window change sides. The
// bar of the button stays hidden: the window takes its layout into the frame.
class ExcelForm : public StyledWidget
{
    Q_OBJECT

public:
    explicit ExcelForm(QWidget *parent = nullptr);
    ~ExcelForm() override;

    ExcelWebview *webView() const;
    QWidget *bottomBar() const;
    QLayout *bottomBarLayout() const { return m_bottomBarLayout; }

    void loadExcel(const QString &url); // outside a class
    void setUserFileId(quint64 id);
    void setFromClassroom(bool fromClassroom);
    void setLayoutButtonVisible(bool visible);
    void setLayoutButtonEnabled(bool enabled);

signals:
    void signalSwitchLayout();

private:
    const std::unique_ptr<Ui::ExcelForm> ui;
    QLayout *m_bottomBarLayout; // remembered, since the window may take it over
};
