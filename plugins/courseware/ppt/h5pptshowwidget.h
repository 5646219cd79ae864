#pragma once

#include "slidewindowbase/slidewindowbase.h"

class H5PptContentForm;
class PageListPopup;

// A slide deck in class. All stand on the same step, until the member who leads the class lets the others
// read on their own.
class H5PptWidget final : public SlideWindowBase
{
    Q_OBJECT

public:
    H5PptWidget(FileKey key, QWidget *parent, int playerKind);
    ~H5PptWidget() override;

    void setAuthority(bool authority) override;
    void setAsActiveWidget(bool active) override;
    void leaveRoomForTabs(int width) override;
    QPixmap captureContent() override;

    bool isSupportPageOperation(int &pageCount) override;
    void onTurnToPage(int page) override;
    bool isSupportPreview() override;
    void onShowPreview(bool show) override;

    // --- For the window that shows the speaker notes

    QString fileName() const { return filename(); }
    QString currentNote() const;
    int currentPage() const; // from 1
    int pageCount() const;
    void resetNoteButton();

protected:
    bool isFollowed() const override { return m_syncScroll; }
    void onReady() override;
    void openBoard(const FileKey &key) override;
    void showOpened(bool byAddress) override;
    void writeLast(StatusWriter &status) const override;
    void readLast(StatusReader &status) override;
    void endContent() override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void setUpClassroomBar();
    void onPageIndexClicked(int page); // from 1
    void applySyncScrollState();
    void onNoteWanted(bool needShow, bool needMove);

    H5PptContentForm *m_form;
    PageListPopup *m_pageListView;
    bool m_syncScroll = true;
    int m_tabsWidth = 0;
};
