#include "kvomessagebox.h"

#include "movable.h"

#include <QDialogButtonBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPainterPath>
#include <QPushButton>
#include <QToolButton>

namespace {

constexpr int CornerRadius = 6;
constexpr int TextWidth = 300;

struct Colors
{
    const char *background, *border, *title, *text, *button, *buttonHover, *closeIcon;
};

constexpr Colors ThemeColors[] = {
    {"#2F2F2F", "#4D4D4D", "#C8C8C8", "#F0F0F0", "#4A4A4A", "#5A5A5A", "close_dark"},
    {"#FFFFFF", "#D0D0D0", "#666666", "#222222", "#ECECEC", "#DEDEDE", "close_light"},
};

QString styleSheetOf(KvoMessageBox::Theme theme)
{
    const Colors &colors = ThemeColors[theme];
    return QStringLiteral(
        "KvoMessageBox { background: %1; border: 1px solid %2; border-radius: %8px; }"
        "QLabel { color: %4; font-size: 14px; background: transparent; }"
        "QLabel#title { color: %3; font-size: 12px; }"
        "QToolButton { border: none; image: url(:/widgets/images/%7.svg); }"
        "QToolButton:hover { background: %6; border-radius: 3px; }"
        "QPushButton { color: %4; background: %5; border: none; border-radius: 4px; font-size: 13px;"
        " min-width: 76px; height: 30px; padding: 0 8px; }"
        "QPushButton:hover { background: %6; }"
        "QPushButton:default { color: white; background: #2D7FF0; }"
        "QPushButton:default:hover { background: #4A93F7; }")
        .arg(colors.background, colors.border, colors.title, colors.text, colors.button, colors.buttonHover,
            colors.closeIcon)
        .arg(CornerRadius);
}

QString textOf(KvoMessageBox::StandardButton button)
{
    switch (button) {
    case QMessageBox::Ok:
        return qtTrId("ID_Ok");
    case QMessageBox::Yes:
        return qtTrId("ID_Yes");
    case QMessageBox::No:
        return qtTrId("ID_No");
    case QMessageBox::Cancel:
        return qtTrId("ID_Cancel");
    default:
        return QString(); // Qt's own
    }
}

} // namespace

KvoMessageBox::KvoMessageBox(QWidget *parent, Theme theme, const QString &title, const QString &text,
    StandardButtons buttons, StandardButton defaultButton, const QSharedPointer<CustomMessageBoxPod> &content)
    : QDialog(parent, Qt::Dialog | Qt::FramelessWindowHint)
{
    setWindowTitle(title);
    setStyleSheet(styleSheetOf(theme));
    new Movable(this, Movable::MoveByContent);

    auto *message = new QLabel(text, this);
    message->setTextFormat(Qt::PlainText);
    message->setWordWrap(true);
    message->setFixedWidth(TextWidth);

    auto *body = new QVBoxLayout;
    body->setContentsMargins(24, 12, 24, 20);
    body->setSpacing(20);
    body->addWidget(message);
    if (content && content->widget)
        body->addWidget(content->widget);
    m_buttons = makeButtons(buttons, defaultButton);
    body->addWidget(m_buttons);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(1, 1, 1, 1);
    layout->setSpacing(0);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(makeTitleBar(title));
    layout->addLayout(body);
}

QWidget *KvoMessageBox::makeTitleBar(const QString &title)
{
    auto *bar = new QWidget(this);
    auto *label = new QLabel(title, bar);
    label->setObjectName(QStringLiteral("title"));
    label->setTextFormat(Qt::PlainText);
    auto *close = new QToolButton(bar);
    close->setFixedSize(20, 20);
    close->setFocusPolicy(Qt::NoFocus);
    connect(close, &QToolButton::clicked, this, &QDialog::reject);

    auto *layout = new QHBoxLayout(bar);
    layout->setContentsMargins(12, 8, 8, 4);
    layout->addWidget(label);
    layout->addStretch();
    layout->addWidget(close);
    return bar;
}

QDialogButtonBox *KvoMessageBox::makeButtons(StandardButtons buttons, StandardButton defaultButton)
{
    auto *box = new QDialogButtonBox(QDialogButtonBox::StandardButtons(int(buttons)), this);
    const QList<QAbstractButton *> all = box->buttons();
    for (QAbstractButton *button : all) {
        const auto standard = StandardButton(box->standardButton(button));
        button->setIcon(QIcon());
        const QString text = textOf(standard);
        if (!text.isEmpty())
            button->setText(text);

        auto *push = static_cast<QPushButton *>(button);
        push->setAutoDefault(true);
        push->setDefault(standard == defaultButton || all.size() == 1);
        connect(push, &QPushButton::clicked, this, [this, standard] {
            emit buttonClicked(standard);
            done(standard);
        });
    }
    return box;
}

QPushButton *KvoMessageBox::button(StandardButton which) const
{
    return m_buttons->button(QDialogButtonBox::StandardButton(which));
}

void KvoMessageBox::resizeEvent(QResizeEvent *event)
{
    QDialog::resizeEvent(event);
    QPainterPath outline;
    outline.addRoundedRect(rect(), CornerRadius, CornerRadius);
    setMask(QRegion(outline.toFillPolygon().toPolygon()));
}
