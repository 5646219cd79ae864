#pragma once

#include "slideformbase.h"

#include <memory>

class ExtendedPageBar;
namespace Ui {
class H5PptExtendContentForm;
}

// A slide deck on an extended screen.
class H5PptExtendContentForm final : public SlideFormBase
{
    Q_OBJECT

public:
    H5PptExtendContentForm(QWidget *parent, QWidget *window, int pptType);
    ~H5PptExtendContentForm() override;

    void setFileKey(const FileKey &key) override;
    void updateNoteNeedToShow(bool allowed) override;

public slots:
    // By the smallest step that the player knows.
    void onBackwardClicked();
    void onForwardClicked();

signals:
    void signalPageChanged(int curPage, int totalPage); // the user's numbers

protected:
    void updatePageLabel(int current, int total) override;
    void clickPrevious() override;
    void clickNext() override;

private:
    const std::unique_ptr<Ui::H5PptExtendContentForm> ui;
    ExtendedPageBar *const m_pageBar;
};
