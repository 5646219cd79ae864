// The browser's bar, for the member who has opened the window and for those who practise in it. What the
// browser with one page has too is in BrowserWindowBase.

#include "multwebsharewidget.h"

#include "common/darkscrollbar.h"
#include "common/textid.h"
#include "MultWebShare/multwebshareqrcodewidget.h"
#include "MultWebShare/multwebsharesearchlineedit.h"
#include "MultWebShare/multwebsharesender.h"
#include "MultWebShare/websharebutton.h"
#include "MultWebShare/websharetipbuttonwidget.h"
#include "WebShare/browserbar.h"

#include <KvoUtils/doubleclicks.h>
#include <KvoWidgets/comboboxinroom.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QAbstractItemView>
#include <QPushButton>
#include <QScrollBar>
#include <QStackedWidget>
#include <QStyledItemDelegate>
#include <QToolButton>

namespace {

constexpr int WideAddressLine = 200;
constexpr int NarrowBar = 400;
constexpr int LeastAddressLine = 120; // while the user types, in a narrow bar
constexpr int NarrowAddressLine = 40;

// The side replaces %1 in both images, so "left" gives student_list_left.svg and
// student_list_left_hover.svg.
const QString ArrowStyle = QStringLiteral(
    "QToolButton {image: url(:/MultWebShareWidget/images/MultWebShareWidget/student_list_%1.svg);"
    " border: none; background: transparent;}"
    "QToolButton:hover {image: "
    "url(:/MultWebShareWidget/images/MultWebShareWidget/student_list_%1_hover.svg);}");
// With combobox-popup at 0 Qt shows a plain scrolling list instead of a menu-like popup. Without
// it some styles ignore the limit of visible items set in initPracticeControls().
const QString BoxStyle = QStringLiteral(
    "QComboBox {border: none; color: #B0B0B0; background: transparent; combobox-popup: 0; padding-left: 10px;"
    " font-size: 14px;}"
    "QComboBox:hover {color: #FFFFFF;}"
    "QComboBox::drop-down {border: none; width: 16px;}"
    "QComboBox::down-arrow {width: 12px; height: 12px;"
    " image: url(:/MultWebShareWidget/images/MultWebShareWidget/downarrow.svg);}"
    "QComboBox QAbstractItemView {background: #3F3F3F; color: #E8EAF0; border: none; outline: none;}"
    "QComboBox QAbstractItemView::item {min-height: 26px; padding-left: 10px; border: none;}"
    "QComboBox QAbstractItemView::item:selected {background: #31518F;}");

} // namespace

void MultWebShareWidget::initTitleBar()
{
    // buildBar() has to come first, since everything after it uses m_bar. Return only takes the
    // focus from the line, which then collapses through focusChanged.
    auto *line = new MultWebShareSearchLineEdit(this);
    buildBar(line);
    connectBrowser();
    connect(
        line, &MultWebShareSearchLineEdit::focusChanged, this, &MultWebShareWidget::setAddressLineExpanded);
    connect(line, &QLineEdit::returnPressed, line, &QWidget::clearFocus);
    connect(m_bar->button(BrowserBar::Home), &QPushButton::clicked, this, [this] {
        // During a practice m_url is the page where the students began, so going home must not
        // clear it. In a pause it is cleared, and continuing from any page then counts as a new
        // start. Only before a practice is the others' view updated at once.
        if (isNotPracticing())
            m_url.clear();
        setUrl(QString());
        if (m_shareStatus == PracticeView::None)
            sendStatus();
        track(QStringLiteral("button_name"), QStringLiteral("返回桌面"));
    });
    initPracticeControls();
    m_bar->applyAddressBarVisibility(!m_isHideAddressBar);
    m_bar->setWanted(m_bar->button(BrowserBar::QrCode), false);
    setAddressLineExpanded(false);
}

void MultWebShareWidget::initPracticeControls()
{
    const auto arrow = [this](const char *name, const char *side, bool left) {
        auto *button = new QToolButton(m_bar);
        button->setObjectName(QLatin1String(name));
        button->setStyleSheet(ArrowStyle.arg(QLatin1String(side)));
        button->setToolTip(trId(left ? "ID_Previous_Student" : "ID_Next_Student"));
        button->setFixedSize(20, 20);
        connect(button, &QToolButton::clicked, this, [this, left] { onLeftRightClicked(left); });
        return button;
    };
    m_leftBtn = arrow("leftBtn", "left", true);
    m_rightBtn = arrow("rightBtn", "right", false);
    m_studentBox = new ComboBoxInRoom(m_bar, false, true);
    m_studentBox->setObjectName(QStringLiteral("studentBox"));
    m_studentBox->setStyleSheet(BoxStyle);
    m_studentBox->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    m_studentBox->setMinimumContentsLength(20);
    m_studentBox->setMinimumSize(60, 22); // in a narrow window
    m_studentBox->setMaximumSize(133, 22);
    m_studentBox->setMaxVisibleItems(5);
    m_studentBox->setItemDelegate(new QStyledItemDelegate(m_studentBox)); // follows the style
    QAbstractItemView *list = m_studentBox->view();
    list->setTextElideMode(Qt::ElideRight);
    list->setVerticalScrollBarPolicy(Qt::ScrollBarAsNeeded);
    setDarkStyle(list->verticalScrollBar(), "transparent");
    // The list is as wide as the box at its widest with both arrows: 20 + 133 + 20 = 173 pixels.
    m_studentBox->setPopUpWidth(m_leftBtn->width() + m_studentBox->maximumWidth() + m_rightBtn->width());
    m_practiceBtn = new QPushButton(m_bar);
    m_practiceBtn->setObjectName(QStringLiteral("practiceBtn"));
    m_practiceBtn->setFixedHeight(22);
    m_practiceBtn->setMaximumWidth(158);
    m_practiceBtn->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    // Each is put directly before the find button, so the order of the list is the order in the
    // bar: arrow, box, arrow.
    for (QWidget *widget : std::initializer_list<QWidget *>{m_leftBtn, m_studentBox, m_rightBtn})
        m_bar->insertBeforeFind(widget);
    m_bar->keepTogether(m_leftBtn, m_rightBtn);
    m_bar->setMostNeeded(m_studentBox);
    ignoreDoubleClicks(m_practiceBtn);
    m_bar->append(m_practiceBtn, 10);

    // Filled before the signal is connected: the first item added to an empty box becomes the
    // current one, which would otherwise run onChangeRecvUid() while the bar is still being built.
    fillStudentBox();
    connect(m_studentBox, QOverload<int>::of(&QComboBox::currentIndexChanged), this,
        [this] { onChangeRecvUid(); });
    connect(m_practiceBtn, &QPushButton::clicked, this, &MultWebShareWidget::onPracticeButtonClicked);
    setPracticeButtonState();
    // A window that joins a practice already begun still shows the button to whoever teaches, as
    // setPracticeButtonVisible() also looks at the state.
    setPracticeButtonVisible(false);
    setStudentSelectorVisible(false);
}

// For who practises: no addresses, but a way back to where it began.
void MultWebShareWidget::initReceiverNavigationBar()
{
    buildBar(new MultWebShareSearchLineEdit(this));
    connectBrowser();
    m_recvHomeBtn = new webShareButton(m_bar);
    m_recvHomeBtn->setObjectName(QStringLiteral("recvhomeBtn"));
    m_recvHomeBtn->setAccessibleName(trId("ID_Back_Start"));
    m_recvHomeBtn->setFixedSize(m_bar->button(BrowserBar::Back)->size());
    m_bar->append(m_recvHomeBtn);
    m_bar->showOnlyNavigation();

    auto *tip = new WebShareTipButtonWidget(trId("ID_Back_Start"), m_recvHomeBtn);
    // The signal comes from the pointer as well as from the keyboard focus, so either of them
    // shows and hides the tip.
    connect(m_recvHomeBtn, &webShareButton::buttonstatus, tip, [this, tip](bool on) {
        if (on)
            tip->showAt(m_recvHomeBtn);
        else
            tip->hide();
    });
    connect(m_recvHomeBtn, &QPushButton::clicked, this, [this] {
        setUrl(m_url);
        showBalloonTip(trId("ID_Back_Start_Ready"));
    });
    // Needs m_sender, which must therefore exist before this bar is built. A page's loading also
    // changes what Back and Forward allow, on which the button depends.
    connect(m_sender->webView()->webPage(), &QCefWebPage::loadingStateChanged, this,
        &MultWebShareWidget::updateBackToStart);
}

// There is something to go back from.
void MultWebShareWidget::updateBackToStart()
{
    // History in either direction shows that the member has moved. After going back to the start,
    // Forward is still enabled, but the address equals m_url and the button is disabled.
    // fromUserInput() turns m_url into a full address first, so that a missing scheme doesn't make
    // the two differ.
    const QUrl current = m_sender->webView()->url();
    const bool hasMoved
        = m_bar->button(BrowserBar::Back)->isEnabled() || m_bar->button(BrowserBar::Forward)->isEnabled();
    m_recvHomeBtn->setEnabled(hasMoved && !current.isEmpty() && current != QUrl::fromUserInput(m_url));
}

void MultWebShareWidget::setAddressLineExpanded(bool expanded)
{
    // Collapsed, the line is fixed at 40 pixels and hides its two buttons. Expanded in a bar of
    // 380 pixels it may take 120 to 200; from a bar of 400 on it is fixed at 200. The width is
    // read only at this call, so a later resize of the bar has no effect until the next one.
    if (!m_bar)
        return;
    WebShareSearchLineEdit *line = m_bar->addressLine();
    line->setTextMargins(8, 0, expanded ? 55 : 8, 0);
    const int least = m_bar->width() < NarrowBar ? LeastAddressLine : WideAddressLine;
    line->setMinimumWidth(expanded ? least : NarrowAddressLine);
    line->setMaximumWidth(expanded ? WideAddressLine : NarrowAddressLine);
    line->toolButton()->setVisible(expanded && !isBookmarkPage() && !line->text().isEmpty());
    line->markButton()->setVisible(expanded && !isBookmarkPage());
}

void MultWebShareWidget::updateBookmarkButton()
{
    BrowserWindowBase::updateBookmarkButton();
    // The focus tells whether the line is expanded now. Calling this again keeps the width but
    // brings the line's buttons up to date with the page.
    if (m_bar)
        setAddressLineExpanded(m_bar->addressLine()->hasFocus());
}

void MultWebShareWidget::urlChangedSlot(const QUrl &url)
{
    // Where the member only practises, the bar shows no address and his moves are not reported, so
    // there is nothing to do.
    if (url.isLocalFile() || !isOwn())
        return;
    if (isBookmarkPage()) {
        m_bar->addressLine()->showAddress(QString());
        m_urlFrom.clear();
    } else {
        showAddress(url);
    }
    updateBookmarkButton();
    // Once a practice has begun, the opener's browsing is his own affair: the status is sent by
    // the practice's own steps instead.
    if (m_shareStatus == PracticeView::None)
        sendStatus();
}

WebShareQRCodeWidget *MultWebShareWidget::newQrCode(int placement)
{
    return new MultWebShareQRCodeWidget(this, placement);
}

void MultWebShareWidget::updateOperateState()
{
    const QPointer<Model> model = Model::getInstance();
    if (!m_bar || !model)
        return;
    // All see what the opener does there. Who practises needs no authority.
    const bool onlyWatches = isOwn() && isNotPracticing() && !getAuthority();
    // A student who practises has his own page in front and gets the bar; one who watches doesn't.
    // The opener keeps it even while he watches a student. If he has lost his authority and no
    // practice is running, both the bar and his page are disabled.
    const bool mayOperate = !onlyWatches && (model->isStudent(0) || model->isTeacher(0) || isOwn());
    const bool isOwnShown = m_pageStack->currentWidget() == m_sender;
    // The title bar is only ever enabled here; this method never disables it.
    if (mayOperate && isOwnShown)
        m_titleBar->setEnabled(true);
    m_bar->setEnabled(mayOperate && (isOwnShown || isOwn()));
    m_bar->setPageShown(isOwnShown);
    m_sender->setEnabled(!onlyWatches);
    if (m_recvHomeBtn)
        updateBackToStart();
}
