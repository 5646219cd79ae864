#include "seatstrip.h"

#include "shellstyle.h"

#include <LinkEngine/model.h>

#include <QHBoxLayout>
#include <QPainter>
#include <QPainterPath>
#include <QScrollArea>
#include <QScrollBar>
#include <QToolButton>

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
    Seat(const Model &model, quint64 uid)
        : m_name(model.getUserName(uid))
        , m_role(roleName(model.getIdentity(uid)))
        , m_hue(int(uid * 137 % 360))
        , m_isLocal(uid == Model::getLocalUserId())
        , m_authorized(model.getCommandUserSettings()->isAuthorized(uid))
    {
        setObjectName(QStringLiteral("seat"));
        setScale(1);
        setToolTip(m_name);

        const bool mayChange = model.isTeacherLike(0) && !model.isTeacherLike(uid);
        if (mayChange || (m_authorized && !model.isTeacherLike(uid)))
            addAuthorityButton(uid, mayChange);
    }

    void setScale(double scale)
    {
        m_scale = scale;
        setFixedSize(Size * scale);
        if (m_authorityButton)
            m_authorityButton->setGeometry(width() - 32, int(6 * scale), 26, 26);
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.scale(m_scale, m_scale);
        QPainterPath frame;
        frame.addRoundedRect(QRectF(QPointF(), Size).adjusted(1, 1, -1, -1), 8, 8);
        painter.fillPath(frame, QColor::fromHsv(m_hue, 60, 52));
        painter.setPen(QPen(m_isLocal ? QColor(0x3F7CFF) : QColor(0x343B49), m_isLocal ? 1.6 : 1));
        painter.drawPath(frame);

        const QRectF face(Size.width() / 2. - 19, 9, 38, 38);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor::fromHsv(m_hue, 130, 175));
        painter.drawEllipse(face);
        QFont font = this->font();
        font.setPixelSize(15);
        font.setWeight(QFont::DemiBold);
        painter.setFont(font);
        painter.setPen(Qt::white);
        painter.drawText(face, Qt::AlignCenter, initials(m_name));

        font.setPixelSize(12);
        font.setWeight(QFont::Medium);
        painter.setFont(font);
        const QRect nameLine(8, 49, Size.width() - 16, 15);
        painter.drawText(nameLine, Qt::AlignCenter,
            painter.fontMetrics().elidedText(m_name, Qt::ElideRight, nameLine.width()));
        font.setPixelSize(10);
        font.setWeight(QFont::Normal);
        painter.setFont(font);
        painter.setPen(QColor(0xA8B1C1));
        painter.drawText(QRect(8, 63, Size.width() - 16, 13), Qt::AlignCenter, m_role);
    }

private:
    void addAuthorityButton(quint64 uid, bool mayChange)
    {
        auto *button = new QToolButton(this);
        button->setObjectName(QStringLiteral("authorityButton"));
        button->setIcon(ShellStyle::icon(QStringLiteral("operate")));
        button->setCheckable(true);
        button->setChecked(m_authorized);
        button->setAttribute(Qt::WA_TransparentForMouseEvents, !mayChange);
        button->setFocusPolicy(Qt::NoFocus);
        button->setToolTip(
            (m_authorized ? qtTrId("ID_Desktop_TakeAuthority") : qtTrId("ID_Desktop_GiveAuthority"))
                .arg(m_name));
        m_authorityButton = button;
        QObject::connect(button, &QToolButton::clicked, button, [uid](bool authorized) {
            if (const QPointer<Model> model = Model::getInstance())
                model->getCommandUserSettings()->setAuthorized(uid, authorized);
        });
    }

    static constexpr QSize Size{146, 82};

    double m_scale = 1;
    QToolButton *m_authorityButton = nullptr;
    const QString m_name;
    const QString m_role;
    const int m_hue;
    const bool m_isLocal;
    const bool m_authorized;
};

} // namespace

SeatStrip::SeatStrip(QWidget *parent)
    : QWidget(parent)
{
    setObjectName(QStringLiteral("seatStrip"));
    ShellStyle::apply(this);

    auto *row = new QWidget;
    row->setObjectName(QStringLiteral("seatRow"));
    m_seats = new QHBoxLayout(row);
    m_seats->setContentsMargins(12, 12, 12, 12);
    m_seats->setSpacing(8);
    m_seats->setAlignment(Qt::AlignHCenter);

    auto *scroller = new QScrollArea;
    scroller->setFrameShape(QFrame::NoFrame);
    scroller->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scroller->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff); // the wheel scrolls
    scroller->setFocusPolicy(Qt::NoFocus);
    scroller->setWidgetResizable(true);
    scroller->setWidget(row);

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(scroller);
}

int SeatStrip::heightFor(int width)
{
    return qRound(Height * width / 1280.);
}

void SeatStrip::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    fitSeats();
}

void SeatStrip::fitSeats()
{
    const double scale = double(height()) / Height;
    const int margin = int(12 * scale);
    m_seats->setContentsMargins(margin, margin, margin, margin);
    for (int i = 0; i < m_seats->count(); ++i)
        static_cast<Seat *>(m_seats->itemAt(i)->widget())->setScale(scale);
}

void SeatStrip::refresh()
{
    while (QLayoutItem *item = m_seats->takeAt(0)) {
        item->widget()->hide();
        item->widget()->deleteLater(); // its button may be what was just clicked
        delete item;
    }

    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;
    const std::set<quint64> members = model->getOnlinePersons();
    for (const bool teachers : {true, false}) {
        for (const quint64 uid : members) {
            if (model->isTeacherLike(uid) == teachers)
                m_seats->addWidget(new Seat(*model, uid));
        }
    }
    fitSeats();
}
