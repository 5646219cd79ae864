/*
 * Shows a list of names in a popup window of fixed size and reports the row that was clicked.
 * setNames() fills the model that the view displays; a click hides the popup and passes the row on
 * as a signal.
 */
#include "windowpopup.h"

#include "common/darkscrollbar.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/kvocolor.h>

#include <QListView>
#include <QPainter>
#include <QVBoxLayout>

WindowPopup::WindowPopup()
    : m_popupView(new QListView(this))
{
    setWindowFlags(Qt::Popup);
    setFixedSize(230, 260);
    setStyleSheet(
        QStringLiteral("QWidget { background: #1AFFFFFF; }"
                       "QListView { background: transparent; border: none; }"
                       "QListView::item { padding-left: 16px; padding-right: 16px; height: 34px;"
                       " background: transparent; color: %1; font-size: 12px; }"
                       "QListView::item:selected { border: none; background: #1AFFFFFF; color: #F5F5F5;}")
            .arg(KvoColor::toString(KvoColor::textColor(0))));

    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_popupView);

    m_popupView->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    m_popupView->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_popupView->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_popupView->setFocusPolicy(Qt::NoFocus);
    m_popupView->setModel(&m_popupModel);
    setDarkStyle(m_popupView->verticalScrollBar(), "transparent");
    KvoGesture::grabScrollAreaScroller(m_popupView);
    connect(m_popupView, &QListView::clicked, this, [this](const QModelIndex &index) {
        // Hidden first, so that whatever the receiver opens doesn't meet a popup that still holds
        // mouse and keyboard.
        hide();
        emit clicked(index.row());
    });
}

// The style sheet only brightens what lies below, and below a window of its own there is nothing.
void WindowPopup::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    // QColor made from a plain number is opaque, which gives the translucent brush a ground. White
    // with alpha 0x1A, 26 of 255, lifts each channel from 47 to about 68.
    painter.fillRect(rect(), QColor(0x2F2F2F));
    painter.fillRect(rect(), palette().window());
}

void WindowPopup::setNames(const QStringList &names, int current)
{
    m_popupModel.setStringList(names);
    // Has to follow setStringList(), which resets the model and with it the selection. A row out
    // of range leaves no name marked.
    m_popupView->setCurrentIndex(m_popupModel.index(current));
}
