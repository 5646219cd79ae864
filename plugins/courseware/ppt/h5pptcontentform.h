#pragma once

#include "slideformbase.h"

#include <QPointer>

#include <memory>

class QCheckBox;
class QLabel;
class QToolButton;
class QWindow;
namespace Ui {
class H5PptContentForm;
}

// A slide deck in class, above a bar with page buttons, sync switch, and the buttons of thumbnails and notes.
// The electronic classroom has a bar of its own, which the window moves into its frame.
class H5PptContentForm final : public SlideFormBase
{
    Q_OBJECT

public:
    H5PptContentForm(QWidget *parent, QWidget *window, int pptType);
    ~H5PptContentForm() override;

    QPixmap grabContent() const;
    void turnToPage(int page) override;

    // --- Bar in use

    void setEClassroomMode(bool on) override;
    QWidget *bottomBar() const { return bar().widget; }
    QLayout *barFor(QWidget *row); // of the window's frame, which takes it
    void setActived(bool actived);
    void setPageButtonsEnabled(bool enabled);
    void setLayoutButtonVisible(bool visible);
    QWidget *pageLabel() const;

    // The switch shows the opposite of freeRead, and says nothing. Only members who lead the class may use
    // it; unless keepEnabled, only while the class doesn't read together.
    void setSyncScrollState(bool freeRead, bool keepEnabled);

    // --- Thumbnails. From kind 11 on the player has a strip of its own.

    bool isSupportPreview() const { return true; }
    void showPreview(bool show);
    bool isPreviewShown() const;
    void hidePreviewList() override;
    bool isInPreviewArea(const QPoint &globalPos) const override;
    void setThumbsDirection(int direction) override;
    void setWhiteBoardViewport(QWidget *viewport);

    // --- Notes, which the window shows

    void updateNoteNeedToShow(bool allowed) override;
    void resetNoteButton();
    QPoint noteButtonGlobalPos() const;

signals:
    void signalSwitchLayout();
    void previewToggled();
    void signalPageClicked();
    void signalSyncChanged(bool checked);

protected:
    void updatePageLabel(int current, int total) override;
    void setControlsEnabled(bool enabled) override;
    void clickPrevious() override;
    void clickNext() override;
    void clickPlay() override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Bar
    {
        QWidget *widget;
        QLayout *layout; // remembered, since the window may take it over
        QToolButton *previous;
        QToolButton *play;
        QToolButton *next;
        QLabel *page;
        QToolButton *note;
        QToolButton *preview;
        QCheckBox *sync;
    };
    const Bar &bar() const { return isEClassroomMode() ? m_classroomBar : m_standardBar; }
    void connectBar(const Bar &bar);
    void fitBar();
    void placePageLabelFirst();

    void onBackwardClicked();
    void onForwardClicked();
    void onPlayClicked();
    void onAnimationStateChanged(bool running);

    void onPreviewToggled(bool show);
    void updateWhiteBoardMask();
    QRect playerStrip() const;
    void closePreviewAt(QWindow *window, const QPoint &globalPos);
    void refreshNote();

    const std::unique_ptr<Ui::H5PptContentForm> ui;
    Bar m_classroomBar;
    Bar m_standardBar;
    QPointer<QWidget> m_whiteBoardViewport;
    bool m_previewShown = false;
    bool m_noteAllowed = false;
    bool m_layoutButtonWanted = false;
    const bool m_syncSwitchable;
};
