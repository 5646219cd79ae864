#pragma once

#include "coursewarecontainerbasewidget.h"

#include <QPointer>

#include <memory>

namespace Ui {
class CourseWareContainersWidget;
}

// The courseware list as it pops up in the classroom.
class CourseWareContainersWidget : public CoursewareContainerBaseWidget
{
    Q_OBJECT

public:
    CourseWareContainersWidget(SharingWidgetMgr *manager, QWidget *parent);
    ~CourseWareContainersWidget() override;

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

    void fitRows(int rowCount) override;
    void enableControls(bool extend, bool shrink) override;
    void repaintRows() override;

private:
    void initListView();
    void hoverRowUnderMouse();

    QPointer<QWidget> m_focusBefore; // has the keys again after the list
    const std::unique_ptr<Ui::CourseWareContainersWidget> ui;
};
