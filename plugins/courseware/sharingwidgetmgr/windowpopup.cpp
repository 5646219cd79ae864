#include "windowpopup.h"

#include <QListView>
#include <QVBoxLayout>

WindowPopup::WindowPopup()
    : m_view(new QListView(this))
{
    setWindowFlags(Qt::Popup);
    setFixedSize(230, 260);

    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_view);

    m_view->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    m_view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_view->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_view->setFocusPolicy(Qt::NoFocus);
    m_view->setModel(&m_model);
    connect(
        m_view, &QListView::clicked, this, [this](const QModelIndex &index) { emit clicked(index.row()); });
}

void WindowPopup::setNames(const QStringList &names, int current)
{
    m_model.setStringList(names);
    m_view->setCurrentIndex(m_model.index(current));
}
