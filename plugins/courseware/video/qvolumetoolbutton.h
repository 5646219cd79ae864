#pragma once

#include <QMouseEvent>
#include <QToolButton>

// Tells when the pointer comes and goes, for the slider that pops up over it. A finger comes and clicks at
// once.
class QVolumeToolButton final : public QToolButton
{
    Q_OBJECT

public:
    using QToolButton::QToolButton;

    bool isClickedByFinger() const { return m_isFinger; }

signals:
    void mouseMoveIn(bool isIn);

protected:
    void mousePressEvent(QMouseEvent *event) override
    {
        m_isFinger = event->source() != Qt::MouseEventNotSynthesized;
        QToolButton::mousePressEvent(event);
    }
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

private:
    bool m_isFinger = false;
};
