/*
 * Fills a TitledDialog with a wrapped text, an optional widget and a row of standard buttons. A
 * pressed button ends the dialog with its own value, which exec() then returns. Rejecting ends it
 * with 0, and that is the value of QMessageBox::NoButton.
 */
#include "kvomessagebox.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace {

constexpr int TextWidth = 300;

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
    : TitledDialog(parent, theme, title)
{
    auto *message = new QLabel(text, this);
    message->setTextFormat(Qt::PlainText);
    message->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // as wide as what is below it
    message->setMinimumWidth(TextWidth);
    message->setWordWrap(true);

    auto *body = new QVBoxLayout;
    body->setContentsMargins(24, 12, 24, 20);
    body->setSpacing(20);
    body->addWidget(message);
    // The widget may be null even in an existing pod, as its QPointer is cleared when it is
    // deleted.
    if (content && content->widget)
        body->addWidget(content->widget);
    m_buttons = makeButtons(buttons, defaultButton);
    body->addWidget(m_buttons);
    setContent(body);
}

QDialogButtonBox *KvoMessageBox::makeButtons(StandardButtons buttons, StandardButton defaultButton)
{
    // Both Qt classes use the same numbers for their standard buttons, such as 0x400 for Ok, so
    // the casts here and in button() keep the meaning.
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
        // A single button answers the Enter key even if the caller named another default or none.
        push->setDefault(standard == defaultButton || all.size() == 1);
        connect(push, &QPushButton::clicked, this, [this, standard] {
            // Receivers connected directly hear of the button while the box is still open.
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
