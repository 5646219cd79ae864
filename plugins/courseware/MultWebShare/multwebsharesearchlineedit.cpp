#include "MultWebShare/multwebsharesearchlineedit.h"

#include <QLabel>
#include <QPushButton>

MultWebShareSearchLineEdit::MultWebShareSearchLineEdit(QWidget *parent)
    : WebShareSearchLineEdit(parent)
    , m_icon(new QLabel(this))
{
    markButton()->setFocusPolicy(Qt::NoFocus); // it goes when the line loses the keys
    m_icon->setStyleSheet(
        QStringLiteral("QLabel {image: url(:/MultWebShareWidget/images/MultWebShareWidget/url_file_bg.svg);"
                       " background: #1E222B;}"
                       "QLabel:disabled {image: "
                       "url(:/MultWebShareWidget/images/MultWebShareWidget/url_file_bg_disable.svg);}"));
}

void MultWebShareSearchLineEdit::focusInEvent(QFocusEvent *event)
{
    WebShareSearchLineEdit::focusInEvent(event);
    m_icon->hide();
    emit focusChanged(true);
}

void MultWebShareSearchLineEdit::focusOutEvent(QFocusEvent *event)
{
    WebShareSearchLineEdit::focusOutEvent(event);
    m_icon->show();
    emit focusChanged(false);
}

void MultWebShareSearchLineEdit::resizeEvent(QResizeEvent *event)
{
    WebShareSearchLineEdit::resizeEvent(event);
    m_icon->setGeometry(rect().adjusted(4, 2, -4, -2));
}
