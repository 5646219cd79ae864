// The browser's bar, of who has opened the window and of who practises in it.

#include "multwebsharewidget.h"

#include "common/textid.h"
#include "MultWebShare/multwebsharesearchlineedit.h"
#include "MultWebShare/multwebsharesender.h"
#include "WebShare/browserbar.h"

#include <KvoWidgets/comboboxinroom.h>
#include <LinkEngine/model.h>

#include <QPushButton>
#include <QStackedWidget>
#include <QToolButton>

namespace {

constexpr int WideAddressLine = 200;
constexpr int NarrowAddressLine = 40;

const QString ArrowStyle = QStringLiteral(
    "QToolButton {image: url(:/MultWebShareWidget/images/MultWebShareWidget/student_list_%1.svg);"
    " border: none; background: transparent;}"
    "QToolButton:hover {image: "
    "url(:/MultWebShareWidget/images/MultWebShareWidget/student_list_%1_hover.svg);}");
const QString BoxStyle = QStringLiteral(
    "QComboBox {border: none; color: #B0B0B0; background: transparent; combobox-popup: 0; padding-left: 10px;"
    " font-size: 14px;}"
    "QComboBox:hover {color: #FFFFFF;}"
    "QComboBox::drop-down {border: none; width: 16px;}"
    "QComboBox::down-arrow {width: 12px; height: 12px;"
    " image: url(:/MultWebShareWidget/images/MultWebShareWidget/downarrow.svg);}"
    "QComboBox QAbstractItemView {background: #3F3F3F; color: #E8EAF0; border: none; outline: none;"
    " selection-background-color: #31518F;}");

} // namespace

void MultWebShareWidget::initTitleBar()
{
    auto *line = new MultWebShareSearchLineEdit(this);
    buildBar(line);
    connectBrowser();
    m_bar->button(BrowserBar::QrCode)->hide();
    connect(
        line, &MultWebShareSearchLineEdit::focusChanged, this, &MultWebShareWidget::setAddressLineExpanded);
    connect(line, &QLineEdit::returnPressed, line, &QWidget::clearFocus);
    connect(m_bar->button(BrowserBar::Home), &QPushButton::clicked, this, [this] {
        if (isNotPracticing())
            m_url.clear();
        setUrl(QString());
        if (m_shareStatus == PracticeView::None)
            sendStatus();
        track(QStringLiteral("button_name"), QStringLiteral("返回桌面"));
    });
    initPracticeControls();
    line->setVisible(!m_isHideAddressBar);
    m_bar->button(BrowserBar::Home)->setVisible(!m_isHideAddressBar);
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
    m_studentBox->setFixedSize(133, 22);
    m_studentBox->setMaxVisibleItems(5);
    m_practiceBtn = new QPushButton(m_bar);
    m_practiceBtn->setObjectName(QStringLiteral("practiceBtn"));
    m_practiceBtn->setMinimumSize(72, 22);
    m_practiceBtn->setMaximumSize(158, 22);
    for (QWidget *widget : std::initializer_list<QWidget *>{m_leftBtn, m_studentBox, m_rightBtn})
        m_bar->insertBeforeFind(widget);
    m_bar->append(m_practiceBtn, 10);

    fillStudentBox();
    connect(m_studentBox, QOverload<int>::of(&QComboBox::currentIndexChanged), this,
        [this] { onChangeRecvUid(); });
    connect(m_practiceBtn, &QPushButton::clicked, this, &MultWebShareWidget::onPracticeButtonClicked);
    setPracticeButtonState();
    setPracticeButtonVisible(false);
    setStudentSelectorVisible(false);
}

// For who practises: no addresses, but a way back to where it began.
void MultWebShareWidget::initReceiverNavigationBar()
{
    buildBar(new MultWebShareSearchLineEdit(this));
    connectBrowser();
    m_bar->setAddressVisible(false);
    QPushButton *back = m_bar->button(BrowserBar::Home);
    back->setToolTip(trId("ID_Back_Start"));
    back->setAccessibleName(trId("ID_Back_Start"));
    back->show();
    connect(back, &QPushButton::clicked, this, [this] {
        setUrl(m_url);
        showBalloonTip(trId("ID_Back_Start_Ready"));
    });
}

void MultWebShareWidget::setAddressLineExpanded(bool expanded)
{
    if (!m_bar)
        return;
    WebShareSearchLineEdit *line = m_bar->addressLine();
    line->setTextMargins(8, 0, expanded ? 55 : 8, 0);
    line->setFixedWidth(expanded ? WideAddressLine : NarrowAddressLine);
    line->toolButton()->setVisible(expanded && !isStartPage() && !line->text().isEmpty());
    line->markButton()->setVisible(expanded && !isStartPage());
}

void MultWebShareWidget::onAddressChanged(const QUrl &url)
{
    if (url.isLocalFile() || !isOwn())
        return;
    if (isStartPage()) {
        m_bar->addressLine()->clear();
        m_urlFrom.clear();
    } else {
        showAddress(url);
    }
    updateBookmarkButton();
    setAddressLineExpanded(m_bar->addressLine()->hasFocus());
    if (m_shareStatus == PracticeView::None)
        sendStatus();
}

void MultWebShareWidget::updateOperateState()
{
    const QPointer<Model> model = Model::getInstance();
    if (!m_bar || !model)
        return;
    const bool mayOperate = model->isStudent(0) || model->isTeacher(0) || isOwn();
    const bool isOwnShown = m_pageStack->currentWidget() == m_sender;
    if (mayOperate && isOwnShown)
        m_titleBar->setEnabled(true);
    m_bar->setEnabled(mayOperate && (isOwnShown || isOwn()));
    m_bar->updateNavigation();
}
