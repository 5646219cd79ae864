/*
 * Builds the bar below an editor: a check box for synchronous scrolling, a message and a save
 * button. Clicks are passed on as signals, and the owner sets the states through the setters. When
 * the window gets narrow, the check box and the message shrink instead of forcing a minimum width,
 * and a message that is cut off may appear as a popup as well.
 */
#include "editorcontrolbar.h"

#include "common/repolish.h"
#include "common/textid.h"

#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <KvoWidgets/stylesheetfactory.h>

#include <QCheckBox>
#include <QHBoxLayout>
#include <QPushButton>
#include <QStyleOptionButton>
#include <QStylePainter>

namespace {

constexpr int BarHeight = 26;
constexpr QSize SaveButtonSize(60, 22);
constexpr int ShortMessage = 45; // pixels that a message keeps

// In a narrow window its text gives way, and is its tip.
class SyncCheckBox final : public QCheckBox
{
public:
    SyncCheckBox(const QString &text, QWidget *parent)
        : QCheckBox(text, parent)
    {
        // A check box by default refuses to get narrower than its size hint. Preferred lets it
        // shrink down to minimumSizeHint().
        setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    }

    QSize minimumSizeHint() const override
    {
        QStyleOptionButton option;
        initStyleOption(&option);
        // Only the box itself has to stay visible; the text may vanish entirely.
        return {style()->pixelMetric(QStyle::PM_IndicatorWidth, &option, this), sizeHint().height()};
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QStyleOptionButton option;
        initStyleOption(&option);
        const int missing = sizeHint().width() - width();
        if (missing > 0) {
            // With a hint of 120 pixels, a width of 90 and a text of 80, 30 are missing, and the
            // text is cut to 50. The box and its spacing keep their size.
            const int room = fontMetrics().horizontalAdvance(text()) - missing;
            option.text = fontMetrics().elidedText(text(), Qt::ElideRight, room);
        }
        QStylePainter(this).drawControl(QStyle::CE_CheckBox, option);
    }
    void resizeEvent(QResizeEvent *) override
    {
        setToolTip(width() < sizeHint().width() ? text() : QString());
    }
};

class MessageLabel final : public ElidedLabel
{
public:
    using ElidedLabel::ElidedLabel;

    QSize minimumSizeHint() const override
    {
        // A message shorter than the limit is never squeezed; a longer one can shrink to 45
        // pixels.
        return {qMin(sizeHint().width(), ShortMessage), ElidedLabel::minimumSizeHint().height()};
    }
};

} // namespace

EditorControlBar::EditorControlBar(const QString &syncText, QWidget *parent)
    : StyledWidget(parent)
    , m_layout(new QHBoxLayout(this))
    , m_syncScroll(new SyncCheckBox(syncText, this))
    , m_message(new MessageLabel(this))
    , m_saveButton(new QPushButton(trId("ID_SAVE"), this))
{
    const StyleSheetFactory *styles = StyleSheetFactory::classroomStyleSheetInstance();
    setObjectName(QStringLiteral("SharingWidgetBottom"));
    setFixedHeight(BarHeight);
    setCursor(Qt::ArrowCursor);

    m_syncScroll->setObjectName(QStringLiteral("checkBox_syncScroll"));
    m_syncScroll->setChecked(true);
    m_syncScroll->setFocusPolicy(Qt::NoFocus); // who presses them goes on typing
    // Sets the first style of the check box, so it must come after m_syncScroll exists.
    setEClassroomStyle(false);
    m_message->setObjectName(QStringLiteral("label_message"));
    m_message->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    // The levels are the numbers of HintLevel that displayMessage() sets as a property; white is
    // left for any other.
    m_message->setStyleSheet(QStringLiteral("QLabel {font-size: 12px; color: white;}"
                                            "QLabel[level=\"0\"] {color: rgb(48, 186, 120);}"
                                            "QLabel[level=\"1\"] {color: rgb(248, 59, 47);}"
                                            "QLabel[level=\"2\"] {color: rgb(129, 130, 133);}"));
    m_saveButton->setObjectName(QStringLiteral("btn_save"));
    m_saveButton->setFixedSize(SaveButtonSize);
    m_saveButton->setStyleSheet(styles->pushButtonStyleSheet());
    m_saveButton->setFocusPolicy(Qt::NoFocus);

    m_layout->setSpacing(10);
    m_layout->setContentsMargins(16, 0, 16, 0);
    m_layout->addWidget(m_syncScroll);
    m_layout->addWidget(m_message, 1);
    m_layout->addWidget(m_saveButton);

    m_messageTimer.setSingleShot(true);
    connect(&m_messageTimer, &QTimer::timeout, m_message, &QLabel::clear);
    // clicked comes only from the user, so setSyncScroll() doesn't send the signal back to its
    // caller.
    connect(m_syncScroll, &QCheckBox::clicked, this, &EditorControlBar::signalSyncScrollClicked);
    connect(m_saveButton, &QPushButton::clicked, this, &EditorControlBar::signalSaveClicked);
}

bool EditorControlBar::isSyncScroll() const
{
    return m_syncScroll->isChecked();
}

void EditorControlBar::setEClassroomStyle(bool eClassroom)
{
    const StyleSheetFactory *styles = StyleSheetFactory::classroomStyleSheetInstance();
    m_syncScroll->setStyleSheet(
        eClassroom ? styles->eClassroomCheckBoxStyleSheet() : styles->checkBoxStyleSheet());
}

void EditorControlBar::setSyncScroll(bool on)
{
    m_syncScroll->setChecked(on);
}

void EditorControlBar::setSaveButtonVisible(bool visible)
{
    m_saveButton->setVisible(visible);
}

void EditorControlBar::setAuthority(bool authority)
{
    m_syncScroll->setEnabled(authority);
}

void EditorControlBar::displayMessage(HintLevel level, const QString &text, int milliseconds)
{
    m_message->setText(text);
    m_message->setProperty("level", int(level));
    // Qt doesn't apply style rules anew when a property changes, so the colour of the previous
    // level would stay.
    repolish(m_message);
    // With 0 the message stays until the next one. The timer of an earlier message must be
    // stopped, or it would clear this one.
    if (milliseconds == 0)
        m_messageTimer.stop();
    else
        m_messageTimer.start(milliseconds);

    // Setting the text only schedules a new layout. Without doing it now, the width compared below
    // would be that of the previous message.
    m_layout->activate();
    const bool isCutOff = m_message->width() < m_message->sizeHint().width();
    if (isCutOff && level != Normal) // it answers a press on "Save"
        SimpleMessagePopup::popupSimpleMessage(text, parentWidget());
}
