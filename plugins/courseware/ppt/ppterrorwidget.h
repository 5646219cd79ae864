#pragma once

#include <QWidget>

#include <memory>

namespace Ui {
class PptErrorWidget;
}

// In place of courseware that can't be loaded: what is wrong, and what the user can try.
class PptErrorWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit PptErrorWidget(QWidget *parent);
    ~PptErrorWidget() override;

    void setErrorCode(int code);
    void setFromClassroom(bool fromClassroom); // true at first: the user may try to enter the class again

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    const std::unique_ptr<Ui::PptErrorWidget> ui;
};
