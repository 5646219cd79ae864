/*
 * Lays out two buttons with a page label between them. The setters store the page range, pass it
 * on to the label and work out which button can be used. A click only goes out as a signal: the
 * number stays until the owner calls setCurrentPage().
 */
#include "extenedpageswitch.h"

#include "extenedpageswitchunable.h"

#include <QHBoxLayout>
#include <QToolButton>

static constexpr char look[] = "ExtenedPageSwitch { background: rgba(20, 22, 28, 204); border-radius: 18px; }"
                               "QToolButton { border: none; border-radius: 14px; }"
                               "QToolButton:hover { background: rgba(255, 255, 255, 40); }";

ExtenedPageSwitch::ExtenedPageSwitch(QWidget *parent)
    : QWidget(parent)
{
    // Without this a subclass of QWidget doesn't paint the background of its style sheet.
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(look);
    setFixedSize(152, 36);

    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(4, 0, 4, 0);
    row->setSpacing(0);
    // addButton() appends to the layout, so the row must exist by now, and the order of these
    // calls is the order on the screen.
    m_previous = addButton("previous");
    m_pages = new ExtenedPageSwitchUnable(this);
    // Replaces the label's own sheet, whose dark ground would lie on top of this one.
    m_pages->setStyleSheet("color: white; font-size: 14px;");
    row->addWidget(m_pages, 1);
    m_next = addButton("next");

    connect(m_previous, &QToolButton::clicked, this, &ExtenedPageSwitch::prePageBtn);
    connect(m_next, &QToolButton::clicked, this, &ExtenedPageSwitch::nextPageBtn);
}

QToolButton *ExtenedPageSwitch::addButton(const QString &picture)
{
    auto *button = new QToolButton;
    button->setObjectName(picture + QStringLiteral("Page"));
    button->setIcon(QIcon(QString(":/widgets/images/page_%1.svg").arg(picture)));
    button->setIconSize({20, 20});
    button->setFixedSize(28, 28);
    button->setFocusPolicy(Qt::NoFocus);
    // The button has no parent until here; the layout gives it to this widget, which then owns it.
    layout()->addWidget(button);
    return button;
}

void ExtenedPageSwitch::setMinPage(int page)
{
    m_min = page;
    m_pages->setMinPage(page);
    updateButtons();
}

void ExtenedPageSwitch::setMaxPage(int page)
{
    m_max = page;
    m_pages->setMaxPage(page);
    updateButtons();
}

void ExtenedPageSwitch::setCurrentPage(double page)
{
    // Drops the fraction as the label does: 3.7 is page 3 for both.
    m_current = int(page);
    m_pages->setCurrentPage(page);
    updateButtons();
}

void ExtenedPageSwitch::updateButtons()
{
    // On page 1 of 1 to 5 only the next button works. Stepwise, both do; setStepwise() doesn't
    // call this, so it shows from the next setter on.
    m_previous->setEnabled(m_isStepwise || m_current > m_min);
    m_next->setEnabled(m_isStepwise || m_current < m_max);
}
