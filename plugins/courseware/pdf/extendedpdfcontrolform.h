#pragma once

#include "pdfformbase/pdfformbase.h"

#include <memory>

class ExtendedPageBar;
namespace Ui {
class ExtendedPdfControlForm;
}

// Shows a document on an extended screen of the classroom.
class ExtendedPdfControlForm final : public PdfFormBase
{
    Q_OBJECT

public:
    explicit ExtendedPdfControlForm(QWidget *parent);
    ~ExtendedPdfControlForm() override;

    void setCoursewareName(const QString &name);
    void setEClassroomMode(bool on);
    bool isEClassroomMode() const { return m_eClassroomMode; }

    void fitPage(); // unless the pages differ in size
    void fitWidth() { setFitMode(0); }
    void setReadMode(int mode) { setFitMode(mode); }

    void updateControlEnabled(bool enabled, bool skip);
    void setFreeRead(bool freeRead); // a student may scroll and turn pages alone

signals:
    void signalPageChanged(int curPage, int totalPage); // from 1

protected:
    void setCurrentPageText(int page, int count) override;
    void clickPrevious() override;
    void clickNext() override;
    void setControlEnabled(bool enabled) override;
    QSize viewportSize() const override;

private:
    const std::unique_ptr<Ui::ExtendedPdfControlForm> ui;
    ExtendedPageBar *const m_pageBar;
    bool m_freeRead = false;
    bool m_eClassroomMode = false;
};
