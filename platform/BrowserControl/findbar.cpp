/*
 * Shows a small bar over a page, for typing a text and stepping through its matches. It searches
 * nothing itself: typing, the arrow buttons and Enter end in searched(), and the owner brings the
 * count back through setMatches(). Closing sends an empty text and gives the focus to the parent,
 * so the bar can't do without a parent widget.
 */
#include "findbar.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QToolButton>

// setDark() fills in the colours; %2 serves both the border and the button under the mouse.
static constexpr char barStyle[]
    = "FindBar { background: %1; border: 1px solid %2; border-radius: 4px; }"
      "QLineEdit { color: %3; background: transparent; border: none; font-size: 13px; }"
      "QLabel { color: %4; font-size: 12px; }"
      "QToolButton { border: none; border-radius: 3px; }"
      "QToolButton:hover { background: %2; }";

static QToolButton *makeButton(const QString &name, const QString &toolTip)
{
    auto *button = new QToolButton;
    button->setIcon(QIcon(QStringLiteral(":/browser/%1.svg").arg(name)));
    button->setIconSize(QSize(16, 16));
    button->setFixedSize(24, 24);
    // A click leaves the focus in the text, so that typing can go on.
    button->setFocusPolicy(Qt::NoFocus);
    button->setToolTip(toolTip);
    return button;
}

FindBar::FindBar(QWidget *parent)
    : QFrame(parent)
    , m_text(new QLineEdit)
    , m_matches(new QLabel)
{
    setAttribute(Qt::WA_NoMousePropagation); // the page lies below
    m_text->setPlaceholderText(qtTrId("ID_browser_Find"));
    m_text->setFixedWidth(160);
    m_matches->setObjectName(QStringLiteral("matches"));
    m_matches->setMinimumWidth(28);
    m_matches->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    QToolButton *previous = makeButton(QStringLiteral("find-previous"), qtTrId("ID_browser_FindPrevious"));
    QToolButton *next = makeButton(QStringLiteral("find-next"), qtTrId("ID_browser_FindNext"));
    QToolButton *end = makeButton(QStringLiteral("find-close"), qtTrId("ID_browser_FindClose"));

    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(10, 4, 6, 4);
    row->setSpacing(4);
    for (QWidget *part : std::initializer_list<QWidget *>{m_text, m_matches, previous, next, end})
        row->addWidget(part);

    connect(m_text, &QLineEdit::textChanged, this, [this] { search(false); });
    connect(previous, &QToolButton::clicked, this, [this] { search(true); });
    connect(next, &QToolButton::clicked, this, [this] { search(false); });
    connect(end, &QToolButton::clicked, this, &FindBar::close);
    setDark(false);
    // The size hint depends on the style sheet's fonts and borders, so setDark() has to come
    // first.
    resize(sizeHint());
    hide();
}

void FindBar::open()
{
    show();
    raise();
    m_text->setFocus();
    m_text->selectAll();
    // close() ended the search but kept the text, so it is searched for again.
    search(false);
}

void FindBar::close()
{
    // Without this, closing a closed bar would take the focus from wherever it is.
    if (isHidden())
        return;
    hide();
    emit searched(QString(), false);
    parentWidget()->setFocus();
}

void FindBar::setMatches(int count)
{
    // A count that comes in after the text was cleared shows nothing, while a text without matches
    // shows 0.
    m_matches->setText(m_text->text().isEmpty() ? QString() : QString::number(count));
}

void FindBar::setDark(bool dark)
{
    const QString sheet = QLatin1String(barStyle);
    setStyleSheet(dark ? sheet.arg("#2F2F2F", "#4D4D4D", "#F0F0F0", "#A0A0A0")
                       : sheet.arg("#FFFFFF", "#D0D0D0", "#222222", "#777777"));
}

// Gets the keys that the line edit leaves over, Escape and Enter among them. Shift with Enter
// searches backwards.
void FindBar::keyPressEvent(QKeyEvent *event)
{
    event->accept(); // also the others: they are none of the page's
    if (event->key() == Qt::Key_Escape)
        close();
    else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        search(event->modifiers() & Qt::ShiftModifier);
}

// Tab leads to what was found, not to the window's own bar.
bool FindBar::focusNextPrevChild(bool)
{
    parentWidget()->setFocus();
    // Tells Qt that the focus has been dealt with.
    return true;
}

void FindBar::search(bool backwards)
{
    // Clears the label at once, without waiting for the owner's answer.
    if (m_text->text().isEmpty())
        setMatches(0);
    emit searched(m_text->text(), backwards);
}
