/*
 * Lists the devices that cast and lets the user choose the one to show. The combo box holds the
 * list, with the uuid as user data; the arrows and tabs only move its current index, and the tabs
 * are made from its rows. A change of the index arrives in onCurrentChanged(), which emits
 * senderChosen() if the uuid is another one than before. add(), remove() and clear() change the
 * combo box first and then bring tabs and arrows into line with it.
 */
#include "castsenderbar.h"

#include "castsenderitems.h"
#include "common/textid.h"

#include <KvoWidgets/plaincaption.h>
#include <KvoWidgets/plaintooltip.h>
#include <LinkEngine/model.h>

#include <QAbstractItemView>
#include <QDebug>
#include <QHBoxLayout>
#include <QToolButton>

namespace {

constexpr int MostTabs = 3;
constexpr int TypeRole = Qt::UserRole + 1;

// By KvoAirPlayerSenderConnectionInfo::type. The texts are names of usage events.
struct DeviceKind
{
    const char *icon;
    const char *event;
};
// The type is the index, so the order of the entries matters.
constexpr DeviceKind Kinds[] = {{":/mirror/zembra_mirror.svg", "Zembra投屏成功"},
    {":/mirror/apple_mirror.svg", "苹果投屏成功"}, {":/mirror/tv_mirror.svg", "视频投屏成功"}};

const DeviceKind *kindOf(int type)
{
    // The bound is written out, so a further entry in Kinds is found only once it is raised too.
    // With null, add() shows no icon and reports no event.
    return type >= 0 && type <= 2 ? &Kinds[type] : nullptr;
}

QString nameOf(const KvoAirPlayerSenderConnectionInfo &info)
{
    if (info.name == QLatin1String("AppleDevice"))
        return trId("ID_Mirror_AppleDevice");
    if (info.name == QLatin1String("DlnaDevice"))
        return trId("ID_Mirror_OtherDevice");
    return info.name;
}

QToolButton *makeButton(QWidget *parent, const QSize &size, const QString &picture, const QString &hovered,
    const char *tip, int padding = 0)
{
    auto *button = new QToolButton(parent);
    button->setFixedSize(size);
    button->setToolTip(trId(tip));
    // The padding makes the picture smaller, not the button: 4 in a button of 26 by 20 leaves 18
    // by 12.
    button->setStyleSheet(QStringLiteral("QToolButton{padding:%1px;border: none; image: url(:/%2.svg);}"
                                         "QToolButton:hover,QToolButton:pressed {image:url(:/%3.svg);}")
                              .arg(padding)
                              .arg(picture, hovered));
    return button;
}

const QString ComboStyle = QStringLiteral(
    "QComboBox {border: none; color: #E5E5E5; background-color: transparent;"
    " selection-background-color: transparent; padding-right: 5px; padding-left: 5px;}"
    "QComboBox::drop-down {subcontrol-origin: padding; subcontrol-position: top right; min-width: 15px;"
    " border: none; right: 2px solid transparent;}"
    "QComboBox::down-arrow {width: 12px; height: 12px;"
    " image: url(:/TabBlackboardWidget/images/downarrow.svg);}"
    "QComboBox::down-arrow:hover {image: url(:/TabBlackboardWidget/images/downarrow-hover.svg);}"
    "QComboBox::down-arrow:on {image: url(:/TabBlackboardWidget/images/uparrow.svg);}"
    "QComboBox::down-arrow:on:hover {image: url(:/TabBlackboardWidget/images/uparrow-hover.svg);}"
    "QComboBox QAbstractItemView {background-color: #3f3f3f; border: none;}");

const QString TabStyle = QStringLiteral(
    "QPushButton {padding-left:17px; padding-right : 17px; font-size:14px; border: none; color: #868686;"
    " background-color: rgba(28, 28, 28, 1); border-radius: 12px;}"
    "QPushButton:checked {color: #E5E5E5; background-color: rgba(255, 255, 255, 0.08);}");

} // namespace

// makeSwitcher() runs among the initialisers and sets m_prevBtn, m_nextBtn and m_senderCombo on
// its way, so none of these may get an initialiser that runs after it.
CastSenderBar::CastSenderBar(QWidget *parent)
    : QWidget(parent)
    , m_tabBar(new QWidget(this))
    , m_tabLayout(new QHBoxLayout(m_tabBar))
    , m_senderSwitcher(makeSwitcher())
    , m_mirrorCodeBtn(makeButton(this, {24, 24}, QStringLiteral("mirror/mirrorCode"),
          QStringLiteral("mirror/mirrorCode_hover"), "ID_Mirror_ShowCode"))
    , m_settingBtn(makeButton(this, {28, 28}, QStringLiteral("mirror/mirror_set"),
          QStringLiteral("mirror/mirror_set"), "ID_Settings"))
    , m_fullScreenBtn(makeButton(this, {28, 28}, QStringLiteral("mirror/to_fullscreen"),
          QStringLiteral("mirror/to_fullscreen"), "ID_Mirror_FullScreen"))
{
    setStyleSheet(QStringLiteral("border:none;padding:0px;background-color:#212121;"));
    m_tabLayout->setContentsMargins(0, 0, 0, 0);

    auto *row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setAlignment(Qt::AlignVCenter);
    row->setSpacing(8);
    row->addWidget(m_tabBar);
    row->addWidget(m_senderSwitcher);
    row->addSpacing(16);
    row->addWidget(m_mirrorCodeBtn);
    row->addWidget(m_settingBtn);
    row->addWidget(m_fullScreenBtn);

    connect(m_mirrorCodeBtn, &QToolButton::released, this, &CastSenderBar::codeWanted);
    connect(m_settingBtn, &QToolButton::released, this, &CastSenderBar::settingsWanted);
    connect(m_fullScreenBtn, &QToolButton::clicked, this, &CastSenderBar::fullScreenWanted);
    // These three wait for their occasion: the full-screen button for the first device in a local
    // classroom, the code button for setPlaying(), the switcher for updateTabs().
    m_fullScreenBtn->hide();
    m_mirrorCodeBtn->hide();
    m_senderSwitcher->hide();
}

QWidget *CastSenderBar::makeSwitcher()
{
    auto *switcher = new QWidget(this);
    switcher->setFixedHeight(22);
    switcher->setStyleSheet(QStringLiteral("QWidget{border:none;padding:0px;background:#3F3F3F;}"));

    const QString arrow = QStringLiteral("TabBlackboardWidget/images/%1arrow%2");
    const QString hovered = QStringLiteral("-hover");
    m_prevBtn = makeButton(switcher, {26, 20}, arrow.arg(QStringLiteral("left"), QString()),
        arrow.arg(QStringLiteral("left"), hovered), "ID_Mirror_PreviousDevice", 4);
    m_nextBtn = makeButton(switcher, {26, 20}, arrow.arg(QStringLiteral("right"), QString()),
        arrow.arg(QStringLiteral("right"), hovered), "ID_Mirror_NextDevice", 4);
    connect(m_prevBtn, &QToolButton::clicked, this, &CastSenderBar::showPrevious);
    connect(m_nextBtn, &QToolButton::clicked, this, &CastSenderBar::showNext);

    m_senderCombo = new ElidedComboBox(switcher);
    m_senderCombo->markCurrent();
    m_senderCombo->setItemDelegate(new CustomComboBoxDelegate(this));
    m_senderCombo->setFixedWidth(150);
    m_senderCombo->setMaxVisibleItems(12);
    m_senderCombo->setStyleSheet(ComboStyle);
    connect(m_senderCombo->view(), &QAbstractItemView::pressed, this, [this](const QModelIndex &pressed) {
        // The press comes before the index changes, so current() is still the shown device, and
        // pressing that one again isn't reported.
        if (pressed.data(Qt::UserRole) != current())
            emit used(QStringLiteral("切换用户"));
    });
    connect(m_senderCombo, qOverload<int>(&QComboBox::currentIndexChanged), this,
        &CastSenderBar::onCurrentChanged);

    auto *row = new QHBoxLayout(switcher);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addWidget(m_prevBtn);
    row->addWidget(m_senderCombo);
    row->addWidget(m_nextBtn);
    return switcher;
}

// --- Devices come and go

void CastSenderBar::add(const KvoAirPlayerSenderConnectionInfo &info)
{
    qInfo() << info.senderTag << info.name << info.uuid << info.type;
    const DeviceKind *kind = kindOf(info.type);
    if (kind)
        emit used(QString::fromUtf8(kind->event));
    // In one call: the first one is asked for while it is added.
    m_senderCombo->addItem(kind ? QIcon(QString::fromLatin1(kind->icon)) : QIcon(), nameOf(info), info.uuid);
    // For the first device onCurrentChanged() has already run inside addItem(), so the type can't
    // be read there yet. updateTabs() needs it below.
    m_senderCombo->setItemData(count() - 1, info.type, TypeRole);
    m_senderCombo->hidePopup();

    const auto model = Model::getInstance();
    if (count() == 1 && model && model->isLocalClassroom())
        m_fullScreenBtn->show();
    updateTabs();
    // Needed although onCurrentChanged() does it too: a second device leaves the index at 0, but
    // the next arrow has to become usable.
    updateSwitchBtns();
}

void CastSenderBar::remove(const QString &uuid)
{
    const int index = m_senderCombo->findData(uuid, Qt::UserRole, Qt::MatchExactly | Qt::MatchCaseSensitive);
    // If the shown device goes, the combo box picks another by itself, and senderChosen() is
    // emitted before this returns. With A, B and C and B shown, index 1 is C afterwards; with C
    // shown, it falls back to B.
    if (index >= 0)
        m_senderCombo->removeItem(index);
    m_senderCombo->hidePopup();
    if (count() == 0)
        m_fullScreenBtn->hide();
    // take() gives null for a device that never got a tab, and deleting null does nothing.
    delete m_tabButtons.take(uuid);
    // When four devices become three in a tablet class, the tabs come back here, and a device that
    // had none gets one.
    updateTabs();
    updateSwitchBtns();
}

void CastSenderBar::clear()
{
    m_senderCombo->clear();
    qDeleteAll(m_tabButtons);
    // qDeleteAll() leaves the dead pointers in the map, and checkTab() would follow them.
    m_tabButtons.clear();
    m_fullScreenBtn->hide();
    updateTabs();
    updateSwitchBtns();
}

int CastSenderBar::count() const
{
    return m_senderCombo->count();
}

QString CastSenderBar::current() const
{
    // Empty while there is no device, as the data is then an invalid QVariant.
    return m_senderCombo->currentData().toString();
}

int CastSenderBar::currentIndex() const
{
    return m_senderCombo->currentIndex();
}

// --- Choosing one

void CastSenderBar::onCurrentChanged(int index)
{
    updateSwitchBtns();
    if (index < 0) {
        // The list is empty. Forgetting the uuid lets the same device be announced again when it
        // comes back.
        m_chosen.clear();
        return;
    }
    // Done before the early return, so that the tabs are right even if the device has stayed the
    // same.
    checkTab(current());
    // The list also says this when a device above the shown one has left.
    if (m_chosen == current())
        return;
    // Set before the signal, so that an index change made by a receiver is compared with the new
    // device.
    m_chosen = current();
    qInfo() << m_chosen;
    emit senderChosen(m_chosen);
}

void CastSenderBar::showNext()
{
    // Covers the empty list too, where the index and count() - 1 are both -1.
    if (currentIndex() >= count() - 1)
        return;
    emit used(QStringLiteral("切换用户"));
    m_senderCombo->setCurrentIndex(currentIndex() + 1);
}

void CastSenderBar::showPrevious()
{
    if (currentIndex() <= 0)
        return;
    emit used(QStringLiteral("切换用户"));
    m_senderCombo->setCurrentIndex(currentIndex() - 1);
}

void CastSenderBar::updateSwitchBtns()
{
    m_prevBtn->setEnabled(currentIndex() >= 1);
    // With two devices and the first one shown, only next is enabled; in an empty list neither is,
    // since -1 is not below -1.
    m_nextBtn->setEnabled(currentIndex() < count() - 1);
}

bool CastSenderBar::isListVisible() const
{
    // Asks about the combo box itself, not its popup, which setListOpen() opens and closes.
    return m_senderCombo->isVisible();
}

void CastSenderBar::setListOpen(bool open)
{
    if (open)
        m_senderCombo->showPopup();
    else
        m_senderCombo->hidePopup();
}

void CastSenderBar::setPlaying(bool playing)
{
    // Three of these lie in the switcher, which updateTabs() shows or hides, so they are seen only
    // when both agree. The casts give the list a single element type.
    for (QWidget *control : {static_cast<QWidget *>(m_mirrorCodeBtn), static_cast<QWidget *>(m_senderCombo),
             static_cast<QWidget *>(m_prevBtn), static_cast<QWidget *>(m_nextBtn)})
        control->setVisible(playing);
}

// --- Tabs

void CastSenderBar::updateTabs()
{
    const auto model = Model::getInstance();
    // A fourth device hides the tabs and brings the combo box; the buttons made so far are kept in
    // the hidden bar.
    const bool hasTabs = model && model->isTabletClass() && count() <= MostTabs;
    m_senderSwitcher->setVisible(!hasTabs && count() > 0);
    m_tabBar->setVisible(hasTabs);
    if (!hasTabs)
        return;
    for (int row = 0; row < count(); ++row) {
        const QString uuid = m_senderCombo->itemData(row).toString();
        // Only missing tabs are made. Devices join the list at its end and so do the tabs, which
        // keeps both in the same order.
        if (!m_tabButtons.contains(uuid))
            addTabBtn(
                {{}, m_senderCombo->itemText(row), uuid, m_senderCombo->itemData(row, TypeRole).toInt()});
    }
}

void CastSenderBar::addTabBtn(const KvoAirPlayerSenderConnectionInfo &info)
{
    auto *button = new TabButton(info.type, this);
    button->setFixedHeight(36);
    button->setMaximumWidth(152);
    button->setStyleSheet(TabStyle);
    // Applies the style sheet now, so that fontMetrics() measures the 14 px font that it sets.
    button->ensurePolished();
    button->setText(plainCaption(button->fontMetrics().elidedText(info.name, Qt::ElideRight, 95)));
    button->setToolTip(plainToolTip(info.name));
    // The device may have become current before its tab existed, as the first one does in add(),
    // so checkTab() has missed this button.
    button->setCheckedIcon(info.uuid == current());
    m_tabButtons.insert(info.uuid, button);
    m_tabLayout->addWidget(button);
    // The uuid is captured as a copy because info is a temporary of updateTabs() and gone by the
    // time of the click.
    connect(button, &QPushButton::clicked, this, [this, uuid = info.uuid] {
        // A click on the device already shown doesn't change the index, so onCurrentChanged()
        // wouldn't set the tabs.
        checkTab(uuid);
        emit used(QStringLiteral("切换用户"));
        m_senderCombo->setCurrentIndex(m_senderCombo->findData(uuid));
    });
}

void CastSenderBar::checkTab(const QString &uuid)
{
    // Goes through all tabs to uncheck the previous one as well; with a uuid that has no tab, none
    // stays checked.
    for (auto tab = m_tabButtons.begin(); tab != m_tabButtons.end(); ++tab)
        tab.value()->setCheckedIcon(tab.key() == uuid);
}
