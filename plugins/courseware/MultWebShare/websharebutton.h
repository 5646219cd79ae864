#pragma once

#include <QPushButton>

// A button that tells when the pointer or the keyboard is on it.
class webShareButton final : public QPushButton
{
    Q_OBJECT

public:
    using QPushButton::QPushButton;

signals:
    void buttonstatus(bool on);

protected:
    bool event(QEvent *event) override;
    void focusInEvent(QFocusEvent *) override { emit buttonstatus(true); }
    void focusOutEvent(QFocusEvent *) override { emit buttonstatus(false); }

private:
    void setHovered(bool hovered);

    bool m_hovered = false;
};
