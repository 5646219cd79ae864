#include "WebShare/browserbar.h"

#include "common/repolish.h"
#include "common/textid.h"
#include "WebShare/websharesearchlineedit.h"

#include <KvoWidgets/kvowebview.h>

#include <QAction>
#include <QFile>
#include <QHBoxLayout>
#include <QPushButton>

namespace {

struct Look
{
    const char *name;
    const char *text;
};

constexpr std::array<Look, BrowserBar::Find + 1> Looks{{
    {"m_backBtn", "ID_WebShare_Back"},
    {"m_forwardBtn", "ID_WebShare_Forward"},
    {"m_reloadBtn", "ID_WebShare_Reload"},
    {"m_stopBtn", "ID_WebShare_Stop"},
    {"QRCodeBtn", "ID_WebShare_AddressFromPhone"},
    {"homeBtn", "ID_WebShare_StartPage"},
    {"findBtn", "ID_WebShare_Find"},
}};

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
    , m_spacer(new QWidget(this))
    , m_layout(new QHBoxLayout(this))
{
    setStyleSheet(barStyle());
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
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
    for (const Button button : {Back, Forward, Reload, Stop, QrCode, Home})
        m_layout->addWidget(m_buttons[button]);
    m_layout->addSpacing(10);

    m_addressLine->setParent(this);
    m_addressLine->setObjectName(QStringLiteral("m_urlLineEdit"));
    m_addressLine->setFixedHeight(isLarge ? 32 : 20);
    m_addressLine->setPlaceholderText(trId("ID_WebShare_PleaseInputUrl"));
    if (isLarge)
        for (QPushButton *inner : {m_addressLine->toolButton(), m_addressLine->markButton()})
            inner->setFixedSize(18, 18);
    m_layout->addWidget(m_addressLine);
    m_spacer->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    m_layout->addWidget(m_spacer);
    m_layout->addSpacing(10);
    m_layout->addWidget(m_buttons[Find]);

    setLoading(false);
    setAddressVisible(true);
    updateNavigation();
}

void BrowserBar::prepend(QWidget *widget)
{
    m_layout->insertWidget(0, widget);
}

void BrowserBar::append(QWidget *widget, int spacing)
{
    m_layout->addSpacing(spacing);
    m_layout->addWidget(widget);
}

void BrowserBar::insertBeforeFind(QWidget *widget)
{
    m_layout->insertWidget(m_layout->indexOf(m_buttons[Find]), widget);
}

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
    m_buttons[Stop]->setVisible(loading && !m_isGame);
    m_buttons[Reload]->setVisible(!loading && !m_isGame);
}

void BrowserBar::setAddressVisible(bool visible)
{
    for (const Button button : {QrCode, Home})
        m_buttons[button]->setVisible(visible);
    m_addressLine->setVisible(visible);
    m_spacer->setVisible(!visible);
}

void BrowserBar::showOnlyGame()
{
    m_isGame = true;
    setAddressVisible(false);
    setLoading(false);
    for (const Button button : {Back, Forward})
        m_buttons[button]->hide();
}

void BrowserBar::updateNavigation()
{
    m_buttons[Back]->setEnabled(m_page && m_page->pageAction(QCefWebPage::Back)->isEnabled());
    m_buttons[Forward]->setEnabled(m_page && m_page->pageAction(QCefWebPage::Forward)->isEnabled());
}

void BrowserBar::setBookmark(bool isShown, bool isMarked)
{
    QPushButton *star = m_addressLine->markButton();
    star->setVisible(isShown);
    star->setProperty("select", isMarked);
    repolish(star);
}
