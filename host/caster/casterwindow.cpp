/*
 * Shows the form in which a cast is set up, and feeds the client while it runs. cast() starts or
 * stops, and the client's signals lead to setCasting(), which switches the fields, the timers and
 * the sample page together. While casting, one timer takes pictures of the page or the screen and
 * the other asks the tune for sound. Input from the receiver goes the other way, as mouse events
 * for the page.
 */
#include "casterwindow.h"

#include "samplepage.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGuiApplication>
#include <QLabel>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPushButton>
#include <QScreen>

namespace {

constexpr int BetweenPicturesMs = 33;
constexpr int SoundMs = 40;
constexpr QSize ComputerScreen(960, 540);
constexpr QSize PhoneScreen(414, 736);

} // namespace

CasterWindow::CasterWindow(const Wishes &wishes)
    : m_code(new QLineEdit(wishes.code))
    , m_address(new QLineEdit(wishes.address))
    , m_name(new QLineEdit(wishes.name))
    , m_type(new QComboBox)
    , m_content(new QComboBox)
    , m_sound(new QCheckBox(qtTrId("ID_Caster_Sound")))
    , m_button(new QPushButton)
    , m_state(new QLabel)
{
    setWindowTitle(qtTrId("ID_Caster_Title"));
    m_code->setPlaceholderText(QStringLiteral("ABCD EFGH"));
    m_address->setPlaceholderText(qtTrId("ID_Caster_ThisComputer"));
    m_type->addItems({qtTrId("ID_Caster_App"), qtTrId("ID_Caster_Apple"), qtTrId("ID_Caster_Video")});
    m_type->setCurrentIndex(wishes.type);
    m_content->addItems({qtTrId("ID_Caster_Page"), qtTrId("ID_Caster_Screen")});
    m_content->setCurrentIndex(wishes.castsScreen ? 1 : 0);
    m_sound->setChecked(wishes.hasSound);
    m_state->setWordWrap(true);
    m_state->setMinimumHeight(2 * m_state->fontMetrics().lineSpacing());

    // The fields were made without a parent; this layout makes the window their parent, which then
    // deletes them.
    auto *form = new QFormLayout(this);
    form->addRow(qtTrId("ID_Caster_Code"), m_code);
    form->addRow(qtTrId("ID_Caster_Computer"), m_address);
    form->addRow(qtTrId("ID_Caster_Name"), m_name);
    form->addRow(qtTrId("ID_Caster_Type"), m_type);
    form->addRow(qtTrId("ID_Caster_Content"), m_content);
    form->addRow(QString(), m_sound);
    form->addRow(m_state);
    form->addRow(m_button);
    setMinimumWidth(360);

    connect(m_button, &QPushButton::clicked, this, &CasterWindow::cast);
    connect(m_code, &QLineEdit::returnPressed, this, &CasterWindow::cast);
    connect(&m_client, &CastClient::accepted, this, [this] { setCasting(true); });
    connect(&m_client, &CastClient::refused, this, &CasterWindow::onRefused);
    connect(&m_client, &CastClient::ended, this, [this] {
        // setCasting() sets the state's text too, so the message has to come after it.
        setCasting(false);
        m_state->setText(qtTrId("ID_Caster_Ended"));
    });
    connect(&m_client, &CastClient::shownChanged, this, [this](bool shown) {
        // Without this a picture equal to the last one would be held back by capture() after a
        // pause.
        m_last = QImage();
        m_state->setText(qtTrId(shown ? "ID_Caster_Shown" : "ID_Caster_Waits"));
    });
    connect(&m_client, &CastClient::input, this, &CasterWindow::onInput);
    m_captureTimer.setInterval(BetweenPicturesMs);
    connect(&m_captureTimer, &QTimer::timeout, this, &CasterWindow::capture);
    m_soundTimer.setInterval(SoundMs);
    // Each tick yields exactly 40 ms of sound. A coarse timer may be off by some 5 percent, which
    // would leave gaps or pile sound up.
    m_soundTimer.setTimerType(Qt::PreciseTimer);
    connect(&m_soundTimer, &QTimer::timeout, this, [this] {
        // While the box isn't checked the tune stands still, and later goes on where it stopped.
        if (m_sound->isChecked())
            m_client.play(m_tune.next(SoundMs));
    });
    setCasting(false);
}

CasterWindow::~CasterWindow()
{
    // m_client is the first member and so is destroyed last. A signal that it sent while closing
    // would reach members that are gone.
    m_client.disconnect(this);
}

void CasterWindow::cast()
{
    if (m_client.isAccepted()) {
        // stop() doesn't emit ended(), so the window resets itself. It may emit
        // shownChanged(false), whose text setCasting() then clears; the other order would leave
        // "waits" standing.
        m_client.stop();
        setCasting(false);
        return;
    }
    // Until the client answers with accepted() or refused(); both lead to setCasting(), which
    // enables the button again.
    m_button->setEnabled(false);
    m_client.cast(m_address->text().trimmed(), {m_code->text(), m_name->text(), m_type->currentIndex()});
}

void CasterWindow::onRefused(CastSocket::Kind reason)
{
    setCasting(false);
    m_state->setText(qtTrId(reason == CastSocket::WrongCode ? "ID_Caster_WrongCode"
            : reason == CastSocket::Refused                 ? "ID_Caster_Refused"
                                                            : "ID_Caster_Nobody"));
}

void CasterWindow::setCasting(bool casting)
{
    m_button->setEnabled(true);
    m_button->setText(qtTrId(casting ? "ID_Caster_Stop" : "ID_Caster_Start"));
    m_state->setText(casting ? qtTrId("ID_Caster_Waits") : QString());
    for (QWidget *field :
        {static_cast<QWidget *>(m_code), static_cast<QWidget *>(m_address), static_cast<QWidget *>(m_name),
            static_cast<QWidget *>(m_type), static_cast<QWidget *>(m_content)})
        field->setEnabled(!casting);

    if (!casting) {
        m_captureTimer.stop();
        m_soundTimer.stop();
        // Also closes the page. From here on a null m_page stands for "no page", which during a
        // cast means the whole screen.
        m_page.reset();
        return;
    }
    if (m_content->currentIndex() == 0) {
        static const QColor Colours[]
            = {QColor(0x1E, 0x6F, 0xC8), QColor(0x2B, 0x8A, 0x4B), QColor(0x9A, 0x4F, 0xB8)};
        // The index of the type picks the colour, so there must be as many colours as types in the
        // box.
        m_page = std::make_unique<SamplePage>(m_name->text(), Colours[m_type->currentIndex()]);
        m_page->setFixedSize(m_type->currentIndex() == 1 ? PhoneScreen : ComputerScreen);
        m_page->show();
        // Works only because the client counts as accepted before it emits accepted(). The size is
        // that of the page, in whose coordinates onInput() takes places.
        m_client.setScreenSize(m_page->size());
    }
    m_captureTimer.start();
    m_soundTimer.start();
}

void CasterWindow::capture()
{
    // Closing only hides the page, as it isn't set to be deleted then. The timer runs only during
    // a cast, so cast() takes its stopping branch.
    if (m_page && !m_page->isVisible()) { // its user has closed it
        cast(); // which ends it
        return;
    }
    if (!m_client.isShown())
        return;
    const QImage picture
        = m_page ? m_page->grab().toImage() : QGuiApplication::primaryScreen()->grabWindow(0).toImage();
    // The clock of the sample page changes once a second, so an untouched page gives about one
    // picture a second instead of thirty.
    if (picture == m_last)
        return;
    m_last = picture;
    m_client.show(picture);
}

// A whole screen would need the system's leave to be operated from here.
void CasterWindow::onInput(const CastInput &input)
{
    // Relies on the order of the types: what comes after Release is dropped, and what is neither
    // Move nor Press counts as Release.
    if (!m_page || input.type > CastInput::Release)
        return;
    const bool isMove = input.type == CastInput::Move;
    const QEvent::Type type = isMove     ? QEvent::MouseMove
        : input.type == CastInput::Press ? QEvent::MouseButtonPress
                                         : QEvent::MouseButtonRelease;
    // Qt's move events name no single button, only those held down. sendEvent() delivers before it
    // returns, so the event can live on the stack.
    QMouseEvent event(type, input.place, m_page->mapToGlobal(input.place),
        isMove ? Qt::NoButton : Qt::MouseButton(input.buttons), Qt::MouseButtons(input.buttons),
        Qt::KeyboardModifiers(input.modifiers));
    QApplication::sendEvent(m_page.get(), &event);
}
