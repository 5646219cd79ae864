#pragma once

#include <QToolButton>

// Tells when the pointer comes and goes, for the slider that pops up over it.
class QVolumeToolButton final : public QToolButton
{
    Q_OBJECT

public:
    using QToolButton::QToolButton;

signals:
    void mouseMoveIn(bool isIn);

protected:
    void enterEvent(QEvent *event) override
    {
        QToolButton::enterEvent(event);
        emit mouseMoveIn(true);
    }
    void leaveEvent(QEvent *event) override
    {
        QToolButton::leaveEvent(event);
        emit mouseMoveIn(false);
    }
};
