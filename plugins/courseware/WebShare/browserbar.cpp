/*
 * Lays buttons and the address line out in one row and shows those that have room. Two orders are
 * kept apart: the layout says where a control stands, m_controls how much it is needed. Changes to
 * what is wanted, to sizes or to the bar's width lead to fit(), which hands out the room by need
 * and hides the rest. Since fit() sets visibility itself, a listed control has to be switched
 * through setWanted(). setPage() then ties the buttons to a web view.
 */
#include "WebShare/browserbar.h"

#include "common/repolish.h"
#include "common/textid.h"
#include "WebShare/websharesearchlineedit.h"

#include <KvoWidgets/kvowebview.h>

#include <QAction>
#include <QFile>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

#include <algorithm>

namespace {

struct Look
{
    const char *name;
    const char *text;
};

// Indexed by BrowserBar::Button, so the entries must stand in the order of the enum. A button
// without an entry would still compile and get null pointers for its name and text.
constexpr std::array<Look, BrowserBar::Find + 1> Looks{{
    {"m_backBtn", "ID_WebShare_Back"},
    {"m_forwardBtn", "ID_WebShare_Forward"},
    {"m_reloadBtn", "ID_WebShare_Reload"},
    {"m_stopBtn", "ID_WebShare_Stop"},
    {"QRCodeBtn", "ID_WebShare_AddressFromPhone"},
    {"homeBtn", "ID_WebShare_StartPage"},
    {"findBtn", "ID_WebShare_Find"},
}};

constexpr int AddressWidth = 100; // at least
constexpr int ReadableAddress = 180; // before there are buttons that one can do without

// The width that fit() reckons with. A control that may shrink and has a minimum counts with that,
// so an address line counts 100 however wide its hint is. Others count with their hint, kept
// within their limits: a button fixed at 24 gives 24.
int leastWidth(const QWidget *control)
{
    const bool mayShrink = control->sizePolicy().horizontalPolicy() & QSizePolicy::ShrinkFlag;
    if (mayShrink && control->minimumWidth() > 0)
        return control->minimumWidth();
    return qBound(control->minimumWidth(), control->sizeHint().width(), control->maximumWidth());
}

// Gives way where there is little room.
void addGap(QHBoxLayout *layout, int width)
{
    layout->addSpacerItem(new QSpacerItem(width, 0, QSizePolicy::Maximum));
}

QString barStyle()
{
    QFile file(QStringLiteral(":/WebShareWidget/images/WebShareWidget/WebShareWidget.qss"));
    file.open(QIODevice::ReadOnly);
    return QString::fromUtf8(file.readAll());
}

} // namespace

BrowserBar::BrowserBar(WebShareSearchLineEdit *addressLine, bool isLarge, QWidget *parent)
    : QWidget(parent)
    , m_isLarge(isLarge)
    , m_addressLine(addressLine)
    , m_layout(new QHBoxLayout(this))
{
    setStyleSheet(barStyle());
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    setMinimumWidth(1); // it doesn't keep its window wide
    m_layout->setContentsMargins(5, 0, 12, 0);
    m_layout->setSpacing(2);
    m_layout->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);

    const int size = isLarge ? 32 : 24;
    for (int i = 0; i <= Find; ++i) {
        m_buttons[i] = new QPushButton(this);
        m_buttons[i]->setObjectName(QLatin1String(Looks[i].name));
        m_buttons[i]->setToolTip(trId(Looks[i].text));
        m_buttons[i]->setAccessibleName(trId(Looks[i].text));
        m_buttons[i]->setFocusPolicy(Qt::ClickFocus);
        m_buttons[i]->setFixedSize(size, size);
    }
    // Reload and Stop are neighbours, and setLoading() wants one of them at a time, so they seem
    // to change in one place.
    for (const Button button : {Back, Forward, Reload, Stop, QrCode, Home})
        m_layout->addWidget(m_buttons[button]);
    addGap(m_layout, 10);

    m_addressLine->setParent(this);
    m_addressLine->setObjectName(QStringLiteral("m_urlLineEdit"));
    m_addressLine->setFixedHeight(isLarge ? 32 : 20);
    m_addressLine->setMinimumWidth(AddressWidth);
    m_addressLine->setPlaceholderText(trId("ID_WebShare_PleaseInputUrl"));
    if (isLarge)
        for (QPushButton *inner : {m_addressLine->toolButton(), m_addressLine->markButton()})
            inner->setFixedSize(18, 18);
    m_layout->addWidget(m_addressLine, 6);
    m_layout->addStretch(); // see fit()
    addGap(m_layout, 10);
    m_layout->addWidget(m_buttons[Find]);

    // By need, not by place: Back is the last to go and QrCode the first. The calls below look
    // controls up in this list, so it has to be filled before them.
    m_controls = {{m_buttons[Back], true}, {m_addressLine, true}, {m_buttons[Reload], true},
        {m_buttons[Stop], false}, {m_buttons[Home], true}, {m_buttons[Forward], true},
        {m_buttons[Find], true}, {m_buttons[QrCode], true}};
    setLoading(false);
    applyAddressBarVisibility(true);
    updateNavigation();
}

void BrowserBar::prepend(QWidget *widget)
{
    m_layout->insertWidget(0, widget);
    m_controls.prepend({widget, true});
    fit();
}

// The widget stands at the far end but becomes the most needed, ahead of what was listed before.
void BrowserBar::append(QWidget *widget, int spacing)
{
    addGap(m_layout, spacing);
    m_layout->addWidget(widget);
    m_controls.prepend({widget, true});
    fit();
}

void BrowserBar::insertBeforeFind(QWidget *widget)
{
    m_layout->insertWidget(m_layout->indexOf(m_buttons[Find]), widget);
    const auto find = std::find_if(m_controls.begin(), m_controls.end(),
        [this](const Control &control) { return control.widget == m_buttons[Find]; });
    m_controls.insert(find, {widget, true});
    fit();
}

// The widget must be in the list, as the entry found is read without a test. One taken over by
// keepTogether() is no longer there.
BrowserBar::Control BrowserBar::takeControl(const QWidget *widget)
{
    const auto found = std::find_if(m_controls.begin(), m_controls.end(),
        [widget](const Control &control) { return control.widget == widget; });
    const Control control = *found;
    m_controls.erase(found);
    return control;
}

void BrowserBar::setMostNeeded(const QWidget *control)
{
    m_controls.prepend(takeControl(control));
    fit();
}

// The other widget loses its own entry and from then on shares the fate of the first: they are
// measured as a pair, and setWanted() for the other alone changes nothing.
void BrowserBar::keepTogether(const QWidget *control, QWidget *other)
{
    takeControl(other);
    for (Control &known : m_controls)
        if (known.widget == control)
            known.other = other;
    fit();
}

void BrowserBar::setWanted(const QWidget *control, bool isWanted)
{
    for (Control &known : m_controls)
        if (known.widget == control)
            known.isWanted = isWanted;
    fit();
}

// Goes through the controls by need and takes the width of each shown one from the room. One that
// is too wide is left out without ending the search, so a narrower, less needed one may still
// appear. Gaps from addGap() can shrink to nothing and so cost no room.
void BrowserBar::fit()
{
    const QMargins margins = m_layout->contentsMargins();
    int room = width() - margins.left() - margins.right();
    for (int i = 0; i < m_layout->count(); ++i)
        if (const QSpacerItem *space = m_layout->itemAt(i)->spacerItem())
            room -= space->minimumSize().width();
    const auto place = [&room, this](const Control &control) {
        // Before Find gets a place, the address is given room to grow to a readable width. With a
        // least width of 100 that takes another 80 off the room, for Find and for what comes after
        // it. An address line limited to less than 180 reserves just up to its maximum.
        if (control.widget == m_buttons[Find] && !m_addressLine->isHidden())
            room -= qMax(0, qMin(ReadableAddress, m_addressLine->maximumWidth()) - leastWidth(m_addressLine));
        int needed = leastWidth(control.widget) + m_layout->spacing();
        if (control.other)
            needed += leastWidth(control.other) + m_layout->spacing();
        const bool hasRoom = needed <= room;
        const bool isShown = control.isWanted && hasRoom;
        // While the page is out of sight, a hidden Find button that would fit keeps its place and
        // its share of the room, so its neighbours don't move.
        const bool keepsPlace = hasRoom && !m_isPageShown && control.widget == m_buttons[Find];
        QSizePolicy policy = control.widget->sizePolicy();
        policy.setRetainSizeWhenHidden(keepsPlace);
        control.widget->setSizePolicy(policy);
        control.widget->setVisible(isShown);
        if (control.other)
            control.other->setVisible(isShown);
        room -= isShown || keepsPlace ? needed : 0;
    };
    // Where he types stays.
    const QVector<Control> controls = m_controls; // hiding one may move the focus, and come back to here
    // The address line is placed first while it has the focus, whatever its rank, so that more
    // needed controls can't push it out during typing.
    const bool isTyping = m_addressLine->hasFocus();
    for (const Control &control : controls)
        if (isTyping && control.widget == m_addressLine)
            place(control);
    for (const Control &control : controls)
        if (!isTyping || control.widget != m_addressLine)
            place(control);

    constexpr int WideEnough = 700; // to leave a place beside the address to drag the window by
    const bool leavesPlace = !m_addressLine->isHidden() && width() >= WideEnough;
    // The stretch is found as the item right after the address line, so nothing may be inserted
    // between them. From 700 pixels on, it shares the spare width with the address one to six.
    m_layout->setStretch(m_layout->indexOf(m_addressLine) + 1, leavesPlace ? 1 : 0);
}

bool BrowserBar::event(QEvent *event)
{
    if (event->type() == QEvent::LayoutRequest) // a control has another size
        fit();
    return QWidget::event(event);
}

void BrowserBar::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    fit();
}

// Connections are added and not taken back, so a bar is meant to get one page.
void BrowserBar::setPage(KvoWebView *page)
{
    m_page = page;
    const auto trigger = [this, page](Button button, QCefWebPage::WebAction action) {
        connect(m_buttons[button], &QPushButton::clicked, page->pageAction(action), &QAction::trigger);
    };
    trigger(Back, QCefWebPage::Back);
    trigger(Forward, QCefWebPage::Forward);
    trigger(Stop, QCefWebPage::Stop);
    trigger(Reload, QCefWebPage::Reload);
    connect(m_buttons[Find], &QPushButton::clicked, page->webPage(), &QCefWebPage::triggerFind);
    connect(page->webPage(), &QCefWebPage::loadingStateChanged, this, &BrowserBar::updateNavigation);
    updateNavigation();
}

void BrowserBar::setLoading(bool loading)
{
    setWanted(m_buttons[Stop], loading && !m_isGame);
    setWanted(m_buttons[Reload], !loading && !m_isGame);
}

void BrowserBar::applyAddressBarVisibility(bool visible)
{
    for (const Button button : {QrCode, Home})
        setWanted(m_buttons[button], visible);
    setWanted(m_addressLine, visible);
}

void BrowserBar::applyEgameTitleBar()
{
    // Set before setLoading(), which would otherwise bring Reload back. It stays set, so later
    // loads show neither Stop nor Reload.
    m_isGame = true;
    applyAddressBarVisibility(false);
    setLoading(false);
    for (const Button button : {Back, Forward})
        setWanted(m_buttons[button], false);
}

void BrowserBar::showOnlyNavigation()
{
    applyAddressBarVisibility(false);
    auto *line = new QLabel(this);
    line->setObjectName(QStringLiteral("line"));
    line->setFixedSize(1, 14);
    m_layout->insertWidget(m_layout->indexOf(m_addressLine), line);
    m_layout->addStretch(1); // all of it stands on the left
}

void BrowserBar::updateNavigation()
{
    const auto leads = [this](QCefWebPage::WebAction action) {
        return m_isPageShown && m_page && m_page->pageAction(action)->isEnabled();
    };
    m_buttons[Back]->setEnabled(leads(QCefWebPage::Back));
    m_buttons[Forward]->setEnabled(leads(QCefWebPage::Forward));
}

void BrowserBar::setPageShown(bool isShown)
{
    m_isPageShown = isShown;
    for (QWidget *control :
        std::initializer_list<QWidget *>{m_buttons[Reload], m_buttons[Stop], m_buttons[Home], m_addressLine})
        control->setEnabled(isShown);
    updateNavigation();
    fit(); // who steps from page to page has all buttons at the same places
}

void BrowserBar::setBookmark(bool isShown, bool isMarked)
{
    QPushButton *star = m_addressLine->markButton();
    star->setVisible(isShown);
    star->setProperty("select", isMarked);
    // Style rules that depend on a property aren't evaluated anew when it changes, so the star has
    // to be polished again.
    repolish(star);
}
