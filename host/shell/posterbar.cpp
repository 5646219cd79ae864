#include "posterbar.h"

#include "posters.h"
#include "shellstyle.h"

#include <KvoWidgets/plaincaption.h>
#include <KvoWidgets/plaintooltip.h>

#include <QHBoxLayout>
#include <QLabel>
#include <QResizeEvent>
#include <QSignalBlocker>
#include <QTabBar>
#include <QToolButton>

#include <cmath>

PosterBar::PosterBar(QWidget *parent)
    : QWidget(parent)
    , m_tabs(new QTabBar)
    , m_pages(new QWidget)
    , m_fixed(new QLabel(qtTrId("ID_Desktop_FixedBoard")))
    , m_pageNumber(new QLabel)
{
    setObjectName(QStringLiteral("posterBar"));
    ShellStyle::apply(this);
    m_tabs->setObjectName(QStringLiteral("posterTabs"));
    m_tabs->setExpanding(false);
    m_tabs->setDrawBase(false);
    m_tabs->setElideMode(Qt::ElideMiddle);
    m_tabs->setFocusPolicy(Qt::NoFocus);

    auto *pages = new QHBoxLayout(m_pages);
    pages->setContentsMargins(0, 0, 0, 0);
    pages->setSpacing(0);
    m_previous = ShellStyle::addButton(pages, QStringLiteral("previous"), qtTrId("ID_Desktop_PreviousPage"));
    m_pageNumber->setObjectName(QStringLiteral("posterPage"));
    m_pageNumber->setAlignment(Qt::AlignCenter);
    m_pageNumber->setMinimumWidth(56);
    pages->addWidget(m_pageNumber);
    m_next = ShellStyle::addButton(pages, QStringLiteral("next"), qtTrId("ID_Desktop_NextPage"));

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(8, 0, 8, 0);
    layout->setSpacing(12);
    layout->addWidget(m_tabs, 1);
    layout->addWidget(m_fixed);
    layout->addWidget(m_pages);
    m_fixed->hide();

    connect(m_tabs, &QTabBar::currentChanged, this,
        [this](int tab) { emit chosen(m_tabs->tabData(tab).toString()); });
    connect(m_previous, &QToolButton::clicked, this, [this] { emit turned(-1); });
    connect(m_next, &QToolButton::clicked, this, [this] { emit turned(1); });
    hide();
}

void PosterBar::setPosters(const Posters &posters)
{
    const QSignalBlocker blocker(m_tabs);
    if (m_tabs->count() == 0)
        addTab({}, qtTrId("ID_Desktop_ClassBoard"), {});
    for (int tab = m_tabs->count() - 1; tab > 0; --tab) {
        if (!posters.find(m_tabs->tabData(tab).toString()))
            m_tabs->removeTab(tab);
    }
    for (const Poster &poster : posters.all()) {
        if (tabOf(poster.key) < 0)
            addTab(poster.key, nameWithoutEnding(poster.name), plainToolTip(poster.name));
    }
    m_tabs->setCurrentIndex(tabOf(posters.shown() ? posters.shown()->key : QString()));
    m_pages->setVisible(posters.shown());
    setVisible(!posters.all().empty());
}

void PosterBar::resizeEvent(QResizeEvent *event)
{
    constexpr int Lines = 3; // below a tab, and below the bar
    QWidget::resizeEvent(event);
    if (event->oldSize().height() != height())
        m_tabs->setStyleSheet(QStringLiteral("QTabBar::tab { height: %1px; }").arg(height() - Lines));
}

int PosterBar::tabOf(const QString &key) const
{
    int tab = m_tabs->count() - 1;
    while (tab >= 0 && m_tabs->tabData(tab).toString() != key)
        --tab;
    return tab;
}

void PosterBar::setPage(double page, int count)
{
    m_pageNumber->setText(QStringLiteral("%1 / %2").arg(qRound(page) + 1).arg(qMax(count, qRound(page) + 1)));
    m_previous->setEnabled(page > 0);
    m_next->setEnabled(page < count); // up to one that is still empty
}

void PosterBar::setFixed(bool on)
{
    m_fixed->setVisible(on);
}

void PosterBar::setOperable(bool on)
{
    m_isOperable = on;
    m_tabs->setAttribute(Qt::WA_TransparentForMouseEvents, !on);
    setToolTip(on ? QString() : qtTrId("ID_SharingWidget_OnlyAuthorized"));
    m_previous->setVisible(on);
    m_next->setVisible(on);
    for (int tab = 1; tab < m_tabs->count(); ++tab)
        updateRemoveButton(tab);
}

void PosterBar::addTab(const QString &key, const QString &name, const QString &toolTip)
{
    const int tab = m_tabs->addTab(plainCaption(name));
    m_tabs->setTabData(tab, key);
    m_tabs->setTabToolTip(tab, toolTip);
    updateRemoveButton(tab);
}

// Hidden, it would still take its room.
void PosterBar::updateRemoveButton(int tab)
{
    QWidget *present = m_tabs->tabButton(tab, QTabBar::RightSide);
    m_tabs->setTabButton(tab, QTabBar::RightSide, nullptr);
    delete present;
    const QString key = m_tabs->tabData(tab).toString();
    if (!m_isOperable || key.isEmpty())
        return;
    auto *remove = new QToolButton;
    remove->setObjectName(QStringLiteral("removePoster"));
    remove->setIcon(ShellStyle::icon(QStringLiteral("close")));
    remove->setToolTip(qtTrId("ID_Desktop_RemovePoster"));
    remove->setAccessibleName(remove->toolTip());
    remove->setFocusPolicy(Qt::NoFocus);
    connect(remove, &QToolButton::clicked, this, [this, key] { emit removeRequested(key); });
    m_tabs->setTabButton(tab, QTabBar::RightSide, remove);
}
