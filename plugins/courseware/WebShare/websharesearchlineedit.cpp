/*
 * An address line that selects all its text when it gets the focus, and doesn't let a page's new
 * address overwrite what its user is writing. While m_isWriting is set, showAddress puts the
 * address into m_nextAddress; leaving the line shows it, and Return drops it. The selection runs
 * through a timer of zero length, so that it comes after the event that brought the focus.
 */
#include "WebShare/websharesearchlineedit.h"

#include "common/textid.h"

#include <KvoTouchSupport/kvogesture.h>

#include <QContextMenuEvent>
#include <QHBoxLayout>
#include <QMenu>
#include <QPushButton>

#include <utility>

WebShareSearchLineEdit::WebShareSearchLineEdit(QWidget *parent)
    : QLineEdit(parent)
{
    // The line filters its own events, so eventFilter sees a release before QLineEdit handles it.
    installEventFilter(this);
    m_selection.setSingleShot(true);
    connect(&m_selection, &QTimer::timeout, this, &QLineEdit::selectAll);
    setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    // The right margin keeps the text clear of the buttons, which need 13 + 10 + 13 + 6 = 42
    // pixels.
    setTextMargins(8, 0, 55, 0);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 6, 0);
    layout->setSpacing(10);
    layout->addStretch();
    m_toolButton = addButton("toolButton");
    m_toolButton->setFocusPolicy(Qt::NoFocus); // he writes on in the line
    m_toolButton->hide();
    m_markButton = addButton("markButton");

    connect(this, &QLineEdit::textChanged, this,
        [this](const QString &text) { m_toolButton->setVisible(!text.isEmpty() && hasFocus()); });
    connect(m_toolButton, &QPushButton::clicked, this, [this] {
        m_toolButton->hide();
        setText(QString());
    });
    // Unlike textChanged, textEdited isn't emitted by setText, so showing an address doesn't count
    // as writing.
    connect(this, &QLineEdit::textEdited, this, [this] { m_isWriting = true; });
    connect(this, &QLineEdit::returnPressed, this, [this] {
        m_isWriting = false;
        m_nextAddress.reset();
    });
    KvoGesture::grab(this, KvoGesture::Press);
}

void WebShareSearchLineEdit::showAddress(const QString &address)
{
    // Only the latest address waits: when the page goes to one address and then to another, the
    // second is shown in the end.
    if (m_isWriting) {
        m_nextAddress = address;
        return;
    }
    setText(address);
    setCursorPosition(0);
}

QPushButton *WebShareSearchLineEdit::addButton(const char *name)
{
    auto *button = new QPushButton(this);
    button->setObjectName(QLatin1String(name));
    button->setFixedSize(13, 13);
    button->setCursor(Qt::PointingHandCursor);
    layout()->addWidget(button);
    return button;
}

void WebShareSearchLineEdit::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    m_hasJustGotFocus = true;
    m_selection.start(0); // after the press that brought the focus
    // Focus from a press counts as writing at once; focus by key or by code does so only with the
    // first edit. A flag that is still set from before a menu or a change of window stays set.
    m_isWriting = m_isWriting || event->reason() == Qt::MouseFocusReason;
}

void WebShareSearchLineEdit::focusOutEvent(QFocusEvent *event)
{
    QLineEdit::focusOutEvent(event);
    m_hasJustGotFocus = false;
    if (event->reason() == Qt::PopupFocusReason || event->reason() == Qt::ActiveWindowFocusReason)
        return; // he comes back
    // This has to come before showAddress, which would otherwise put the address back into
    // m_nextAddress.
    m_isWriting = false;
    if (m_nextAddress)
        showAddress(*std::exchange(m_nextAddress, std::nullopt));
    else
        setCursorPosition(0); // its beginning tells where the page is from
}

// A finger's mouse events come after the focus, and would take the selection away.
bool WebShareSearchLineEdit::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == this && event->type() == QEvent::MouseButtonRelease && m_hasJustGotFocus
        && static_cast<QMouseEvent *>(event)->source() == Qt::MouseEventSynthesizedByApplication) {
        m_selection.start(0);
        // Once for each focus: a later tap may place the cursor without selecting everything
        // again.
        m_hasJustGotFocus = false;
    }
    return QLineEdit::eventFilter(watched, event);
}

void WebShareSearchLineEdit::contextMenuEvent(QContextMenuEvent *event)
{
    if (!hasFocus() || m_selection.isActive()) // this press brings the focus
        selectAll();
    QMenu *menu = createStandardContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    QAction *paste = nullptr;
    // The entries are known by Qt's own translated texts. Only their beginnings are compared, as a
    // shortcut may follow. What matches none of the three is removed, separators included.
    for (QAction *action : menu->actions()) {
        const auto is
            = [action](const char *qtText) { return action->text().startsWith(QLineEdit::tr(qtText)); };
        if (is("Cu&t")) {
            action->setText(trId("ID_Cut"));
        } else if (is("&Copy")) {
            action->setText(trId("ID_Copy"));
        } else if (is("&Paste")) {
            action->setText(trId("ID_Paste"));
            paste = action;
        } else {
            menu->removeAction(action);
        }
    }
    if (paste) {
        QAction *pasteAndGo = menu->addAction(trId("ID_WebShareSearch_PasteAndGoTo"), paste, [this, paste] {
            // The signal is emitted by hand after the paste, so the pasted address goes the same
            // way as one that is confirmed with Return, and m_isWriting ends with it.
            paste->trigger();
            emit returnPressed();
        });
        pasteAndGo->setEnabled(paste->isEnabled());
    }
    menu->popup(event->globalPos());
}
