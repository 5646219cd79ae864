#pragma once

#include <KvoBase/opaquecommonpod.h>

#include <QPointer>
#include <QString>
#include <QToolButton>

class KvoImageSliderWidget;

// The controls of a page of the learning management system in its window's title bar: its scale, with a
// slider that pops up, and the reload button. A second base of such windows.
class LMSSubTitleBar
{
public:
    // The bar stands in the row of the title bar, at the left of the anchor. The slider hides when the window
    // moves, changes its size or hides.
    LMSSubTitleBar(QObject *titleBar, QWidget *anchor, QObject *watchedWindow);
    virtual ~LMSSubTitleBar();
    Q_DISABLE_COPY(LMSSubTitleBar)

    void setReloadVisible(bool visible);
    void setScaleVisible(bool visible);
    void setReloadButtonWidth(int width);
    void setScaleButtonWidth(int width);
    void showScalePercent(int percent);

protected:
    // The page's scale in percent, after the change.
    virtual int zoomIn() { return 100; }
    virtual int zoomOut() { return 100; }
    // The pod's first value is the scale. Its second is true when another member has set it, who needs no
    // answer.
    virtual int setScaleFactor(QSharedPointer<OpaqueCommonPod>) { return 100; }

    QWidget *subTitleBar() const { return m_bar; } // the electronic classroom has it in the window's frame
    QToolButton *reloadButton() const { return m_reloadButton; }
    void restReloadButton(); // for a moment, once it was clicked
    QToolButton *scaleButton() const { return m_scaleButton; }

private:
    void buildBar(QWidget *titleBar);
    void connectSlider();
    void toggleScalePopup();
    void updateButtonWidths();

    const QString m_id; // of its buffered changes
    QPointer<QWidget> m_bar;
    QPointer<QWidget> m_reloadArea;
    QPointer<QWidget> m_scaleArea;
    QPointer<QToolButton> m_reloadButton;
    QPointer<QToolButton> m_scaleButton;
    QPointer<KvoImageSliderWidget> m_slider;
    int m_reloadWidth = 24;
    int m_scaleWidth = 46;
};
