/*
 * Adds a choice of languages to the editor bar it inherits and shows there whether a save is under
 * way. What the user picks leaves as signalLanguageClicked; a name set through setLanguage emits
 * nothing, so the two directions can't chase each other. After a first call of fitLanguage, each
 * resize of the widget around the layout fits the row again.
 */
#include "codeeditorcontrolform.h"

#include "common/barfit.h"
#include "common/textid.h"

#include <KvoWidgets/comboboxinroom.h>

#include <QAbstractItemView>
#include <QCheckBox>
#include <QDebug>
#include <QEvent>
#include <QHBoxLayout>
#include <QPushButton>

namespace {

constexpr int LanguageWidth = 98;
constexpr int ListWidth = 180;
constexpr int ShownLanguages = 12; // of more than a hundred

} // namespace

CodeEditorControlForm::CodeEditorControlForm(QWidget *parent)
    : EditorControlBar(trId("ID_Codeeditor_Syncscroll"), parent)
    , m_language(new ComboBoxInRoom(this))
{
    m_language->setObjectName(QStringLiteral("comboBox_language"));
    m_language->setFixedWidth(LanguageWidth);
    m_language->view()->setMinimumWidth(ListWidth); // from its left edge
    // A style that shows the popup as a menu ignores this limit; combobox-popup: 0 below makes it
    // count.
    m_language->setMaxVisibleItems(ShownLanguages);
    m_language->setStyleSheet(QStringLiteral(
        "QComboBox {combobox-popup: 0;" // a list, no menu
        " padding: 3px 8px; font-size: 12px; color: #F0F0F0; background: #4A4A4A; border: none;"
        " border-radius: 4px;}"
        "QComboBox:disabled {color: #787978; background: #3A3A3A;}"
        "QComboBox::drop-down {border: none; width: 16px;}"
        "QComboBox::down-arrow {width: 12px; height: 12px;"
        " image: url(:/MultWebShareWidget/images/MultWebShareWidget/downarrow.svg);}"
        "QAbstractItemView {border: 1px solid #5A5E68;}"));
    m_layout->insertWidget(0, m_language);
    // activated comes only from the user's choice, not from setCurrentText or from refilling the
    // list.
    connect(m_language, QOverload<int>::of(&QComboBox::activated), this,
        [this](int index) { emit signalLanguageClicked(m_language->itemText(index)); });
}

void CodeEditorControlForm::initLanguageList(const QStringList &list)
{
    m_language->clear();
    m_language->addItems(list);
    qInfo() << "items in language comboBox:" << m_language->count();
}

void CodeEditorControlForm::fitLanguage()
{
    // Installing the same filter again only moves it to the front, so repeated calls don't add up.
    m_layout->parentWidget()->installEventFilter(this); // it may lie in the window's frame by now
    m_syncScroll->setMinimumWidth(m_syncScroll->sizeHint().width()); // its name is needed more
    fitBar(m_layout, {{m_language, true}});
    m_syncScroll->setMinimumWidth(0);
}

bool CodeEditorControlForm::eventFilter(QObject *watched, QEvent *event)
{
    // A widget that held the layout before keeps its filter; its resizes are passed on without a
    // fit.
    if (event->type() == QEvent::Resize && watched == m_layout->parentWidget())
        fitLanguage();
    return EditorControlBar::eventFilter(watched, event);
}

void CodeEditorControlForm::setLanguage(const QString &name)
{
    m_language->setCurrentText(name);
}

void CodeEditorControlForm::setAuthority(bool authority)
{
    EditorControlBar::setAuthority(authority);
    m_language->setEnabled(authority);
}

// Its parent may be disabled or hidden with it.
bool CodeEditorControlForm::isSaveButtonAvailable() const
{
    return m_saveButton->isVisible() && m_saveButton->isEnabled();
}

// While done is false the button is disabled, so isSaveButtonAvailable() says no until a call with
// true.
void CodeEditorControlForm::setSaveButtonStatus(bool done)
{
    m_saveButton->setEnabled(done);
    m_saveButton->setText(done ? trId("ID_SAVE") : trId("ID_codeeditorcontrol_Saving"));
}
