#include "seatstrip.h"

#include "restorebutton.h"
#include "shellstyle.h"

#include <KvoWidgets/plaintooltip.h>
#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QHBoxLayout>
#include <QPainter>
#include <QPainterPath>
#include <QScrollArea>
#include <QScrollBar>
#include <QToolButton>
#include <QWheelEvent>

#include <algorithm>

namespace {

QString roleName(int role)
{
    switch (role) {
    case ClassroomSession::Teacher:
        return qtTrId("ID_Desktop_Teacher");
    case ClassroomSession::Assistant:
        return qtTrId("ID_Desktop_Assistant");
    case ClassroomSession::Auditor:
        return qtTrId("ID_Desktop_Auditor");
    default:
        return qtTrId("ID_Desktop_Student");
    }
}

QString initials(const QString &name)
{
    QString letters;
    for (const QString &word : name.split(QLatin1Char(' '), Qt::SkipEmptyParts))
        letters += word.at(0).toUpper();
    return letters.left(2);
}

// One member: a picture of the initials, name and role.
class Seat final : public QWidget
{
public:
    struct Member
    {
        Member(const Model &model, quint64 uid)
            : uid(uid)
            , name(model.getUserName(uid))
            , role(model.getIdentity(uid))
            , isAuthorized(model.getCommandUserSettings()->isAuthorized(uid))
            , mayChange(model.isTeacherLike(0) && !model.isTeacherLike(uid))
            , hasButton(mayChange || (isAuthorized && !model.isTeacherLike(uid)))
        { }

        bool operator==(const Member &other) const
        {
            return uid == other.uid && name == other.name && role == other.role
                && isAuthorized == other.isAuthorized && mayChange == other.mayChange;
        }

        quint64 uid;
        QString name;
        int role;
        bool isAuthorized;
        bool mayChange;
        bool hasButton;
    };

    explicit Seat(const Member &member)
        : m_member(member)
        , m_role(roleName(member.role))
        , m_hue(int(member.uid * 137 % 360))
        , m_isLocal(member.uid == Model::getLocalUserId())
    {
        setObjectName(QStringLiteral("seat"));
        setToolTip(plainToolTip(member.name));
        if (member.hasButton)
            addAuthorityButton();
    }

    const Member &member() const { return m_member; }

    // Where many sit side by side each takes less room, and cuts his name short.
    void setHeight(int height)
    {
        constexpr int Name = 92;
        constexpr int ShortName = 60;
        const int face = qMin(height, 58) + roomForButton();
        setFixedHeight(height);
        setMinimumWidth(isFlat(height) ? face + ShortName : height);
        setMaximumWidth(isFlat(height) ? face + Name : height * 16 / 9);
    }

    QSize sizeHint() const override { return maximumSize(); }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        // On a very large screen the texts grow with the seat.
        const double scale = qMax(1., height() / double(HighestSeat));
        painter.scale(scale, scale);
        draw(painter, qRound(width() / scale), qRound(height() / scale));
    }

    void resizeEvent(QResizeEvent *) override
    {
        if (m_button)
            m_button->move(
                width() - m_button->width() - 6, isFlat(height()) ? (height() - m_button->height()) / 2 : 6);
    }

private:
    static constexpr int HighestSeat = 130;
    static bool isFlat(int height) { return height < 90; }
    int roomForButton() const { return m_button ? 30 : 0; }

    void draw(QPainter &painter, int width, int height) const
    {
        QPainterPath frame;
        frame.addRoundedRect(QRectF(0, 0, width, height).adjusted(1, 1, -1, -1), 8, 8);
        painter.fillPath(frame, QColor::fromHsv(m_hue, 60, 52));
        painter.setPen(QPen(m_isLocal ? QColor(0x3F7CFF) : QColor(0x343B49), m_isLocal ? 1.6 : 1));
        painter.drawPath(frame);

        // A flat seat has its texts beside the face, the others below.
        const bool isFlat = Seat::isFlat(height);
        const int faceSize = isFlat ? qMin(height - 10, 44) : height - 44;
        const QRect face(
            isFlat ? 10 : (width - faceSize) / 2, isFlat ? (height - faceSize) / 2 : 9, faceSize, faceSize);
        const QRect texts = isFlat
            ? QRect(face.right() + 8, height / 2 - 14, width - face.right() - 14 - roomForButton(), 28)
            : QRect(8, face.bottom() + 3, width - 16, 28);
        const Qt::Alignment alignment = isFlat ? Qt::AlignLeft | Qt::AlignVCenter : Qt::AlignCenter;

        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor::fromHsv(m_hue, 130, 175));
        painter.drawEllipse(face);
        painter.setPen(Qt::white);
        drawLine(painter, face, Qt::AlignCenter, initials(m_member.name), faceSize * 2 / 5, QFont::DemiBold);
        drawLine(painter, texts.adjusted(0, 0, 0, -13), alignment, m_member.name, 12, QFont::Medium);
        painter.setPen(QColor(0xA8B1C1));
        drawLine(painter, texts.adjusted(0, 15, 0, 0), alignment, m_role, 10, QFont::Normal);
    }

    static void drawLine(QPainter &painter, const QRect &rect, Qt::Alignment alignment, const QString &text,
        int pixelSize, QFont::Weight weight)
    {
        QFont font = painter.font();
        font.setPixelSize(pixelSize);
        font.setWeight(weight);
        painter.setFont(font);
        painter.drawText(
            rect, int(alignment), painter.fontMetrics().elidedText(text, Qt::ElideRight, rect.width()));
    }

    void addAuthorityButton()
    {
        auto *button = new QToolButton(this);
        button->setObjectName(QStringLiteral("authorityButton"));
        button->setIcon(ShellStyle::icon(QStringLiteral("operate")));
        button->setCheckable(true);
        button->setChecked(m_member.isAuthorized);
        button->setAttribute(Qt::WA_TransparentForMouseEvents, !m_member.mayChange);
        button->setFocusPolicy(Qt::NoFocus);
        button->setToolTip(plainToolTip(
            (m_member.isAuthorized ? qtTrId("ID_Desktop_TakeAuthority") : qtTrId("ID_Desktop_GiveAuthority"))
                .arg(m_member.name)));
        button->setFixedSize(26, 26);
        QObject::connect(button, &QToolButton::clicked, button, [uid = m_member.uid](bool authorized) {
            if (const QPointer<Model> model = Model::getInstance())
                model->getCommandUserSettings()->setAuthorized(uid, authorized);
        });
        m_button = button;
    }

    const Member m_member;
    const QString m_role;
    const int m_hue;
    const bool m_isLocal;
    QToolButton *m_button = nullptr;
};

constexpr int End = RestoreButton::Size + 16; // that button and the folded drawing tools hide no seat

// Scrolls sideways by an ordinary wheel too.
class SeatScroller final : public QScrollArea
{
protected:
    void wheelEvent(QWheelEvent *event) override
    {
        QCoreApplication::sendEvent(horizontalScrollBar(), event);
    }
};

} // namespace

int SeatStrip::heightFor(int width)
{
    return qRound(Height * width / 1280.);
}

SeatStrip::SeatStrip(QWidget *parent)
    : QWidget(parent)
{
    setObjectName(QStringLiteral("seatStrip"));
    ShellStyle::apply(this);
    m_refresh.setSingleShot(true);
    connect(&m_refresh, &QTimer::timeout, this, &SeatStrip::seatMembers);

    auto *row = new QWidget;
    row->setObjectName(QStringLiteral("seatRow"));
    m_seats = new QHBoxLayout(row);
    m_seats->setContentsMargins(0, 0, 0, 0);
    m_seats->setSpacing(8);
    m_seats->setAlignment(Qt::AlignCenter);

    auto *scroller = new SeatScroller;
    scroller->setFrameShape(QFrame::NoFrame);
    scroller->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scroller->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scroller->setFocusPolicy(Qt::NoFocus);
    scroller->setWidgetResizable(true);
    scroller->setWidget(row);

    auto *layout = new QHBoxLayout(this);
    m_previous = ShellStyle::addButton(layout, QStringLiteral("previous"), qtTrId("ID_Desktop_OtherMembers"));
    layout->addWidget(scroller, 1);
    m_next = ShellStyle::addButton(layout, QStringLiteral("next"), qtTrId("ID_Desktop_OtherMembers"));

    m_place = scroller->horizontalScrollBar();
    // In the middle of a layout, which gives no room to what shows only now.
    connect(m_place, &QScrollBar::rangeChanged, this, &SeatStrip::offerMore, Qt::QueuedConnection);
    connect(m_place, &QScrollBar::valueChanged, this, &SeatStrip::offerMore);
    connect(m_previous, &QToolButton::clicked, m_place,
        [this] { m_place->triggerAction(QScrollBar::SliderPageStepSub); });
    connect(m_next, &QToolButton::clicked, m_place,
        [this] { m_place->triggerAction(QScrollBar::SliderPageStepAdd); });
    offerMore();
    setCovered(0);
}

bool SeatStrip::hasRoomBeside(int width) const
{
    constexpr int LeastRoom = 360; // for two of them and the buttons that bring the others
    return this->width() - End - width >= LeastRoom;
}

void SeatStrip::setCovered(int width)
{
    layout()->setContentsMargins(End, 0, hasRoomBeside(width) ? qMax(End, width) : End, 0);
}

void SeatStrip::offerMore()
{
    for (QToolButton *button : {m_previous, m_next})
        button->setVisible(m_place->maximum() > 0);
    m_previous->setEnabled(m_place->value() > 0);
    m_next->setEnabled(m_place->value() < m_place->maximum());
}

void SeatStrip::refresh()
{
    m_refresh.start();
}

// Only what has changed: others come and go all the time in a class of hundreds.
void SeatStrip::seatMembers()
{
    std::vector<Seat::Member> members;
    if (const QPointer<Model> model = Model::getInstance()) {
        const std::set<quint64> uids = model->getOnlinePersons();
        for (const quint64 uid : uids)
            members.emplace_back(*model, uid);
        // The user finds himself behind the teachers, however many others there are.
        const auto rank = [&model](const Seat::Member &member) {
            return model->isTeacherLike(member.uid) ? 0 : member.uid == Model::getLocalUserId() ? 1 : 2;
        };
        std::stable_sort(members.begin(), members.end(),
            [&rank](const Seat::Member &one, const Seat::Member &other) { return rank(one) < rank(other); });
    }

    const auto seatAt = [this](int place) { return static_cast<Seat *>(m_seats->itemAt(place)->widget()); };
    for (int i = m_seats->count() - 1; i >= 0; --i) {
        Seat *seat = seatAt(i);
        if (std::find(members.begin(), members.end(), seat->member()) != members.end())
            continue;
        delete m_seats->takeAt(i);
        seat->hide();
        seat->deleteLater(); // its button may be what was just clicked
    }
    for (int i = 0; i < int(members.size()); ++i) {
        if (i < m_seats->count() && seatAt(i)->member() == members[size_t(i)])
            continue;
        auto *seat = new Seat(members[size_t(i)]);
        seat->setHeight(seatHeight());
        m_seats->insertWidget(i, seat);
    }
}

void SeatStrip::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    for (int i = 0; i < m_seats->count(); ++i)
        static_cast<Seat *>(m_seats->itemAt(i)->widget())->setHeight(seatHeight());
}

int SeatStrip::seatHeight() const
{
    return height() - (height() < 80 ? 12 : 24);
}
