// What a window does for a game that its page is, in place of what a browser has.

#include "websharewidget.h"

#include "common/textid.h"
#include "WebShare/browserbar.h"
#include "WebShare/sharedgamesaver.h"
#include "WebShare/websharesender.h"

#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvowebview.h>

#include <QDebug>
#include <QFileInfo>
#include <QPushButton>
#include <QTimer>

namespace {

constexpr int SmallestTitle = 40; // pixels
const QString EgameSuffix = QStringLiteral("egame");

} // namespace

bool WebShareWidget::isEgame() const
{
    return m_webShowType == Egame || QFileInfo(filename()).suffix() == EgameSuffix;
}

// Other windows are called what they are, whatever they show.
void WebShareWidget::setFilename(QString name)
{
    if (m_webShowType == Egame || QFileInfo(name).suffix() == EgameSuffix) {
        m_titleLabel->show();
        SharingWidget::setFilename(name);
    } else {
        m_filename = name;
    }
}

// A game needs no browser around it, but a button that saves it.
void WebShareWidget::initGame()
{
    m_bar->applyEgameTitleBar();
    if (m_widgetMgr->isEClassroomMode()) {
        addSwitchButton();
    } else {
        m_titleLabel->setMinimumWidth(SmallestTitle);
        m_bar->prepend(m_titleLabel);
    }
    auto *saveButton = new QPushButton(m_bar);
    saveButton->setObjectName(QStringLiteral("saveBtn"));
    saveButton->setToolTip(trId("ID_WebShare_SaveGame"));
    saveButton->setAccessibleName(trId("ID_WebShare_SaveGame"));
    saveButton->setFixedSize(m_bar->button(BrowserBar::Find)->size());
    m_bar->append(saveButton);

    m_gameSaver = new SharedGameSaver(this, saveButton, m_fileKey);
    connect(m_gameSaver, &SharedGameSaver::renamed, this, [this](const QString &name) {
        setFilename(name);
        sendNews(); // the others read it above theirs
    });
    m_gameSaver->follow(m_sender->webView());
    m_sender->webView()->webPage()->followEntries(QCefWebPage::NoEntries);
}

// On a wide screen the teacher may stand on either side of it.
void WebShareWidget::addSwitchButton()
{
    auto *button = new QPushButton(m_bar);
    button->setObjectName(QStringLiteral("switchBtn"));
    button->setToolTip(trId("ID_WebShare_SwitchSides"));
    button->setAccessibleName(trId("ID_WebShare_SwitchSides"));
    button->setFixedSize(m_bar->button(BrowserBar::Find)->size());
    m_bar->prepend(button);
    connect(button, &QPushButton::clicked, this, &WebShareWidget::onSwitchBtnClicked);
}

void WebShareWidget::onSwitchBtnClicked()
{
    qInfo() << "onSwitchBtnClicked";
    m_bar->setLayoutDirection(mirrorFrameBar());
    QTimer::singleShot(0, m_gameSaver, &GameSaver::placeSaveTip); // when the bar is laid out
}

void WebShareWidget::setFileImage(const QString &address)
{
    if (m_gameSaver)
        m_gameSaver->setImage(address);
}

void WebShareWidget::setFileBase(const BaseVersions &base)
{
    if (m_gameSaver)
        m_gameSaver->setBase(base);
}
