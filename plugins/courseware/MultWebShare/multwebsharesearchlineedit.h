#pragma once

#include "WebShare/websharesearchlineedit.h"

class QLabel;

// An address line that shrinks to a picture while nobody types.
class MultWebShareSearchLineEdit final : public WebShareSearchLineEdit
{
    Q_OBJECT

public:
    explicit MultWebShareSearchLineEdit(QWidget *parent);

protected:
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

signals:
    void focusChanged(bool hasFocus);

private:
    QLabel *m_icon;
};
