#pragma once

#include "pdfformbase/pdfformbase.h"

#include <memory>

class QCheckBox;
class QToolButton;
class QWindow;
namespace Ui {
class PdfControlForm;
}

// Shows a document in class, above a bar with page buttons, sync switch, fit button and the button of the
// side panel. The electronic classroom has a bar of its own, which the window moves into its frame.
class PdfControlForm final : public PdfFormBase
{
    Q_OBJECT

public:
    explicit PdfControlForm(QWidget *parent);
    ~PdfControlForm() override;

    void useLightTheme(bool light) override;
    void setEClassroomMode(bool on);
    bool isEClassroomMode() const { return m_eClassroomMode; }
    void setWindowMaximized(bool maximized);
    void leaveRoomForTabs(int width); // which lie over the left of the window
    QPixmap captureContent() const;
    int currentPageNumber() const { return currentPage() + 1; }

    // --- Bar in use

    QWidget *bottomBar() const { return bar().widget; }
    QLayout *barFor(QWidget *row); // of the window's frame, which takes it
    void setActived(bool actived);
    void setPanelDirection(Qt::LayoutDirection direction); // that of the electronic classroom's bar
    void setThumbnailShown(bool shown);

    // The sync switch shows the opposite of free. Unless keepControls, those who scroll freely get the
    // controls.
    void setFreeScroll(bool free, bool keepControls);

    void setFitPage(bool on); // says nothing, as for a mode that another member has sent
    void setFitButtonsEnabled(bool enabled);
    void setFitButtonsVisible(bool visible);

    // --- Where the window places its tips and the page list, on the screen

    QWidget *pageLabel() const { return bar().page; }
    QPoint syncScrollGlobalPos() const;
    QPoint fitButtonGlobalPos() const; // top centre

public slots:
    void setAuthority(bool authority) override;

signals:
    void signalPdfSyncScroll(bool isSync);
    void signalSwitchLayout();
    void signalPageClicked();
    void signalFitPageClicked();
    void signalFitWidthClicked();
    void signalNotSupportFitPage();

protected:
    void setCurrentPageText(int page, int count) override;
    void clickPrevious() override;
    void clickNext() override;
    void setControlEnabled(bool enabled) override;
    QSize viewportSize() const override;
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Bar
    {
        QWidget *widget;
        QLayout *layout; // remembered, since the window may take it over
        QToolButton *thumbnail;
        QCheckBox *syncScroll;
        QToolButton *previous;
        QWidget *page;
        QToolButton *next;
        QToolButton *fit;
    };
    const Bar &bar() const { return m_eClassroomMode ? m_classroomBar : m_standardBar; }
    void connectBar(const Bar &bar);
    void fitBar();

    void updatePageButtons();
    void updateSyncScrollBox(bool enabled);
    void onFitClicked(bool page);
    void onBtnThumbnailToggled(bool checked);
    void closeSidePanelAt(QWindow *window, const QPoint &globalPos);

    const std::unique_ptr<Ui::PdfControlForm> ui;
    Bar m_classroomBar;
    Bar m_standardBar;
    bool m_eClassroomMode = false;
    bool m_windowMaximized = false;
    bool m_fitButtonsWanted = true;
    Qt::LayoutDirection m_panelDirection = Qt::LeftToRight;
};
