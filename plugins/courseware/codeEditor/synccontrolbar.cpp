/*
 * Builds the row of check box, message and save button, and passes clicks on as signals. Nothing
 * is scrolled or saved here: that is up to whoever listens, who sets the row's state through the
 * other methods. The colour of the message follows from its property "level", and one timer clears
 * it.
 */
#include "synccontrolbar.h"

#include "common/repolish.h"
#include "common/textid.h"

#include <KvoWidgets/stylesheetfactory.h>

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr int BarHeight = 26;
constexpr QSize SaveButtonSize(60, 22);

} // namespace

SyncControlBar::SyncControlBar(const QString &syncText, QWidget *parent)
    : StyledWidget(parent)
    , m_layout(new QHBoxLayout(this))
    , m_syncScroll(new QCheckBox(syncText, this))
    , m_message(new QLabel(this))
    , m_saveButton(new QPushButton(trId("ID_SAVE"), this))
{
    const StyleSheetFactory *styles = StyleSheetFactory::classroomStyleSheetInstance();
    setObjectName(QStringLiteral("SharingWidgetBottom"));
    setFixedHeight(BarHeight);
    setCursor(Qt::ArrowCursor);

    m_syncScroll->setObjectName(QStringLiteral("checkBox_syncScroll"));
    m_syncScroll->setChecked(true);
    // The look of an ordinary window, until another is asked for.
    setEClassroomStyle(false);
    m_message->setObjectName(QStringLiteral("label_message"));
    m_message->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    // The levels are the numbers that displayMessage() stores; a new one needs a rule here, else
    // its text is white.
    m_message->setStyleSheet(QStringLiteral("QLabel {font-size: 12px; color: white;}"
                                            "QLabel[level=\"0\"] {color: rgb(48, 186, 120);}"
                                            "QLabel[level=\"1\"] {color: rgb(248, 59, 47);}"
                                            "QLabel[level=\"2\"] {color: rgb(129, 130, 133);}"));
    m_saveButton->setObjectName(QStringLiteral("btn_save"));
    m_saveButton->setFixedSize(SaveButtonSize);
    m_saveButton->setStyleSheet(styles->pushButtonStyleSheet());
    m_saveButton->setFocusPolicy(Qt::NoFocus); // who saves goes on typing

    m_layout->setSpacing(10);
    m_layout->setContentsMargins(16, 0, 16, 0);
    m_layout->addWidget(m_syncScroll);
    // Takes the width that is left, also that of a hidden save button.
    m_layout->addWidget(m_message, 1);
    m_layout->addWidget(m_saveButton);

    m_messageTimer.setSingleShot(true);
    connect(&m_messageTimer, &QTimer::timeout, m_message, &QLabel::clear);
    // setChecked() emits toggled() but not clicked(), so a change by setSyncScroll() doesn't come
    // back as if the user had made it.
    connect(m_syncScroll, &QCheckBox::clicked, this, &SyncControlBar::signalSyncScrollClicked);
    connect(m_saveButton, &QPushButton::clicked, this, &SyncControlBar::signalSaveClicked);
}

bool SyncControlBar::isSyncScroll() const
{
    return m_syncScroll->isChecked();
}

void SyncControlBar::setEClassroomStyle(bool eClassroom)
{
    const StyleSheetFactory *styles = StyleSheetFactory::classroomStyleSheetInstance();
    m_syncScroll->setStyleSheet(
        eClassroom ? styles->eClassroomCheckBoxStyleSheet() : styles->checkBoxStyleSheet());
}

void SyncControlBar::setSyncScroll(bool on)
{
    m_syncScroll->setChecked(on);
}

void SyncControlBar::setSaveButtonVisible(bool visible)
{
    m_saveButton->setVisible(visible);
}

void SyncControlBar::setAuthority(bool authority)
{
    // The save button isn't touched: it has a method of its own.
    m_syncScroll->setEnabled(authority);
}

void SyncControlBar::displayMessage(HintLevel level, const QString &text, int milliseconds)
{
    m_message->setText(text);
    m_message->setProperty("level", int(level));
    // Qt doesn't evaluate property selectors again by itself; without this the old colour would
    // stay.
    repolish(m_message);
    // If a message for 3000 ms is followed after 1000 ms by a lasting one, a timer left running
    // would clear the second 2000 ms later.
    if (milliseconds == 0)
        m_messageTimer.stop();
    else
        m_messageTimer.start(milliseconds);
}
