#pragma once

#include <QWidget>

#include <memory>

namespace Ui {
class KvoMirrorHelpWidget;
}

// A popup that tells how many devices can cast at once.
class KvoMirrorHelpWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoMirrorHelpWidget(QWidget *parent);
    ~KvoMirrorHelpWidget() override;

    void setRatio(float ratio);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const std::unique_ptr<Ui::KvoMirrorHelpWidget> ui;
};
