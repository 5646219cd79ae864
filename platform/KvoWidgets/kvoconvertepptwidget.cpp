/*
 * A small frameless window with a text and a bar that runs from startConvert() to
 * compliteConvert(). The end is shown for a moment before the signal goes out. Hiding it by a
 * press stops neither the bar nor that signal, and the window doesn't close itself at the end.
 */
#include "kvoconvertepptwidget.h"

#include "waitingbar.h"

#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr int ShowEndMs = 300;

} // namespace

KvoConvertEpptWidget::KvoConvertEpptWidget(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint)
    , m_text(new QLabel(this))
    , m_bar(new WaitingBar(this))
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral("KvoConvertEpptWidget { background: #FFFFFF; border: 1px solid #D0D0D0; }"
                                 "QLabel { color: #222222; font-size: 13px; }"));
    m_text->setWordWrap(true);
    m_text->setFixedWidth(228);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(16, 12, 16, 14);
    layout->setSpacing(10);
    // Keeps the window at the size its content needs, as the wrapped text may take more or fewer
    // lines.
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(m_text);
    layout->addWidget(m_bar);
    setIsWord(false);
}

void KvoConvertEpptWidget::setIsWord(bool isWord)
{
    m_text->setText(qtTrId(isWord ? "ID_Convert_Document" : "ID_Convert_Slides"));
    adjustSize();
}

void KvoConvertEpptWidget::mousePressEvent(QMouseEvent *)
{
    hide();
}

void KvoConvertEpptWidget::startConvert()
{
    m_bar->start();
}

void KvoConvertEpptWidget::compliteConvert()
{
    m_bar->stop();
    m_bar->setValue(m_bar->maximum());
    // With this object as context, the signal is dropped if the window is destroyed within the 300
    // ms.
    QTimer::singleShot(ShowEndMs, this, &KvoConvertEpptWidget::signalCompliteConvert);
}
