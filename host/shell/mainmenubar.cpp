/*
 * Lays out the bar, passes clicks on as signals and shows how long the class has been running.
 * Whatever changes the room for the buttons, such as a new width or a button shown or hidden, ends
 * in nameButtons(), which chooses how much of their names is seen. setClass() starts the clock;
 * from then on showElapsed() sets the timer for its own next call.
 */
#include "mainmenubar.h"

#include "shellstyle.h"

#include <KvoBasicWidgets/framelessmanager.h>
#include <KvoUtils/doubleclicks.h>
#include <KvoWidgets/elidedlabel.h>
#include <LinkEngine/model.h>

#include <QHBoxLayout>
#include <QPushButton>
#include <QToolButton>

MainMenuBar::MainMenuBar(QWidget *parent)
    : QWidget(parent)
    , m_name(new ElidedLabel)
    , m_elapsed(new QLabel)
{
    setObjectName(QStringLiteral("mainMenuBar"));
    ShellStyle::apply(this);
    setFixedHeight(Height);

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(16, 0, 12, 0);
    layout->setSpacing(4);

    auto *logo = new QLabel;
    logo->setPixmap(ShellStyle::icon(QStringLiteral("logo")).pixmap(22));
    layout->addWidget(logo);
    layout->addSpacing(8);
    m_name->setObjectName(QStringLiteral("className"));
    m_name->setTextFormat(Qt::PlainText);
    layout->addWidget(m_name);
    layout->addSpacing(8);
    m_elapsed->setObjectName(QStringLiteral("elapsed"));
    // setClass() gives this label a native window. Without the attribute, which has to be set
    // before that, Qt would make the widgets around it native too.
    m_elapsed->setAttribute(Qt::WA_DontCreateNativeAncestors);
    layout->addWidget(m_elapsed, 0, Qt::AlignVCenter);
    layout->addStretch();

    const auto addToggle = [layout](const QString &icon, const QString &toolTip) {
        QToolButton *button = ShellStyle::addButton(layout, icon, toolTip);
        button->setCheckable(true);
        ignoreDoubleClicks(button); // who double-clicks it wants to see what it shows
        return button;
    };
    m_tools = ShellStyle::addButton(layout, QStringLiteral("tools"), qtTrId("ID_Desktop_Tools"));
    m_cloudDisk = addToggle(QStringLiteral("cloud"), qtTrId("ID_Desktop_CloudDisk"));
    m_extendedScreen = addToggle(QStringLiteral("screen"), qtTrId("ID_Desktop_ExtendedScreen"));
    m_seats = addToggle(QStringLiteral("seats"), qtTrId("ID_Desktop_Seats"));
    m_seats->setChecked(true);
    m_student = ShellStyle::addButton(layout, QStringLiteral("add-member"), qtTrId("ID_Desktop_AddStudent"));
    QToolButton *files = ShellStyle::addButton(layout, QStringLiteral("files"), qtTrId("ID_Desktop_Files"));
    m_tools->setText(qtTrId("ID_Desktop_ToolsName"));
    m_cloudDisk->setText(qtTrId("ID_Desktop_CloudDisk"));
    m_extendedScreen->setText(qtTrId("ID_Desktop_ExtendedScreen"));
    m_seats->setText(qtTrId("ID_Desktop_SeatsName"));
    m_student->setText(qtTrId("ID_Desktop_AddStudent"));
    files->setText(qtTrId("ID_Desktop_Files"));
    layout->addSpacing(8);
    auto *leave = new QPushButton(ShellStyle::icon(QStringLiteral("leave")), qtTrId("ID_Desktop_Leave"));
    leave->setObjectName(QStringLiteral("leaveButton"));
    // A click here leaves the keyboard focus where it was, and the space bar can't press the
    // button by chance.
    leave->setFocusPolicy(Qt::NoFocus);
    layout->addWidget(leave);

    // The point is 4 pixels below the button's lower left corner, in screen coordinates.
    connect(m_tools, &QToolButton::clicked, this,
        [this] { emit toolsRequested(m_tools->mapToGlobal(QPoint(0, m_tools->height() + 4))); });
    // clicked() comes from the user only and carries the new state. With toggled(),
    // setCloudDiskOpen() and setExtendedScreenOpen() would send back as a request what they were
    // just told.
    connect(m_cloudDisk, &QToolButton::clicked, this, &MainMenuBar::cloudDiskToggled);
    connect(m_extendedScreen, &QToolButton::clicked, this, &MainMenuBar::extendedScreenToggled);
    connect(m_seats, &QToolButton::clicked, this, &MainMenuBar::seatsToggled);
    connect(m_student, &QToolButton::clicked, this, &MainMenuBar::studentRequested);
    connect(files, &QToolButton::clicked, this, &MainMenuBar::filesRequested);
    connect(leave, &QPushButton::clicked, this, &MainMenuBar::leaveRequested);
    m_clock.setSingleShot(true);
    connect(&m_clock, &QTimer::timeout, this, &MainMenuBar::showElapsed);
}

void MainMenuBar::setClass(const QString &name, bool teacher)
{
    m_name->setText(name);
    m_seats->setVisible(teacher);
    m_student->setVisible(teacher);
    nameButtons();
    // While a web page is open, Qt puts the whole window together anew for whatever is painted in it. This is
    // painted every second.
    m_elapsed->ensurePolished();
    m_elapsed->setAutoFillBackground(true); // else the bar is painted with it
    // Room for all eight characters is reserved, so the bar needn't be laid out anew as the digits
    // change. The label has to be polished before this, as the style sheet may give it another
    // font.
    m_elapsed->setMinimumWidth(m_elapsed->fontMetrics().boundingRect(QStringLiteral("00:00:00")).width() + 4);
    FramelessManager::createWindowHandle(m_elapsed);
    showElapsed();
}

// A hidden button takes no room in the layout, so the names of the others may fit now, or no
// longer.
void MainMenuBar::setCloudDiskAvailable(bool available)
{
    m_cloudDisk->setVisible(available);
    m_tools->setVisible(available);
    nameButtons();
}

void MainMenuBar::setCloudDiskOpen(bool open)
{
    m_cloudDisk->setChecked(open);
}

void MainMenuBar::setExtendedScreenOpen(bool open)
{
    m_extendedScreen->setChecked(open);
}

void MainMenuBar::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    nameButtons();
}

// Goes from the widest style to the narrowest and stops at the first that fits: if the bar needs
// 900 pixels with names beside the icons and has 800, names below them are tried next. If nothing
// fits, the icons alone remain. The leave button is no QToolButton and keeps its text.
void MainMenuBar::nameButtons()
{
    const auto buttons = findChildren<QToolButton *>();
    QFont small = font();
    small.setPixelSize(10);
    for (const Qt::ToolButtonStyle style :
        {Qt::ToolButtonTextBesideIcon, Qt::ToolButtonTextUnderIcon, Qt::ToolButtonIconOnly}) {
        for (QToolButton *button : buttons) {
            button->setToolButtonStyle(style);
            // An empty QFont takes back the small one, so the button inherits its font again.
            button->setFont(style == Qt::ToolButtonTextUnderIcon ? small : QFont());
        }
        if (layout()->sizeHint().width() <= width())
            return;
    }
}

// All members' clocks show the same and go on together.
void MainMenuBar::showElapsed()
{
    // Without a model the timer isn't started again: the clock stands until setClass() is called.
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;

    constexpr int LookAgainMs = 50;
    const qint64 age = model->classAge();
    // Waits for the next full second of the class, not for a fixed second, so delays don't add up:
    // at an age of 61250 ms it waits 750 ms. At age 0 it soon looks again.
    m_clock.start(age == 0 ? LookAgainMs : int(1000 - age % 1000));
    const qint64 seconds = age / 1000;
    // 3725 seconds are shown as 01:02:05.
    m_elapsed->setText(QStringLiteral("%1:%2:%3")
                           .arg(seconds / 3600, 2, 10, QLatin1Char('0'))
                           .arg(seconds / 60 % 60, 2, 10, QLatin1Char('0'))
                           .arg(seconds % 60, 2, 10, QLatin1Char('0')));
}
