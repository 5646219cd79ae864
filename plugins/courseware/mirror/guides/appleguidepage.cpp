/*
 * Builds a static page with three pictures on the left and four numbered steps on the right, above
 * a line about the network. The constructor fetches the receiver name once and hands it to both
 * columns, so the name drawn into the second picture is the same as the one that ends step four.
 * Pictures are loaded in the pixel density of the screen on which the page is built and aren't
 * loaded again later.
 */
#include "appleguidepage.h"

#include "castingnames.h"
#include "common/textid.h"
#include "guideparts.h"
#include "networkline.h"

#include <KvoUtils/kvoutils.h>

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>

namespace {

constexpr int TextWidth = 339;

// From the host's resources, sharp on a screen of that ratio.
QPixmap picture(const QString &name, QSize size, float ratio)
{
    // There are two sets of files: a ratio of 1 takes the plain one, any other the larger, which
    // is then brought to the wanted size.
    const QString suffix = qFuzzyCompare(ratio, 1.0F) ? QString() : QStringLiteral("@2x");
    QPixmap pixmap(QStringLiteral(":/mirror/%1%2.png").arg(name, suffix));
    pixmap.setDevicePixelRatio(ratio);
    // Sizes here are in device pixels: 132 x 82 at a ratio of 1.5 becomes at most 198 x 123, which
    // is shown as 132 x 82 because the ratio is set on the pixmap.
    return pixmap.scaled(scaled(size.width(), ratio), scaled(size.height(), ratio), Qt::KeepAspectRatio,
        Qt::SmoothTransformation);
}

// The picture shows the list in which the user finds this computer, once small and once enlarged.
void writeReceiver(QPixmap &picture, QSize size, const QString &receiver)
{
    // The positions below are given for a picture of 182 x 146. At 132 x 106 both factors are
    // about 0.725, so the x of 35 becomes 25 and the font of 13 becomes 9.
    const float sx = size.width() / 182.0F;
    const float sy = size.height() / 146.0F;
    QPainter painter(&picture);
    painter.setPen(Qt::white);
    const auto write = [&](float pixels, float x, float y) {
        QFont font = painter.font();
        font.setPixelSize(scaled(pixels, sx));
        painter.setFont(font);
        const int left = scaled(x, sx);
        // Shortened in the middle, so that the end of the phone number stays readable. At 132 wide
        // and a left of 25, the text gets 132 - 25 - 7 = 100.
        const QString text = painter.fontMetrics().elidedText(
            receiver, Qt::ElideMiddle, size.width() - left - scaled(10, sx));
        painter.drawText(left, scaled(y, sy), text);
    };
    write(8, 35, 62);
    write(13, 40, 126);
}

// The row comes back without a parent; the layout to which the caller adds it takes it over, and
// its widgets with it.
QLayout *step(int number, const QString &text, float ratio)
{
    auto *iconBox = new QWidget;
    // The 3 extra pixels are used up by the top margin below, which moves the number down towards
    // the middle of the first line of text.
    iconBox->setFixedSize(14, 14 + 3);
    iconBox->setStyleSheet(QStringLiteral("background:transparent;"));
    auto *icon = new QLabel;
    icon->setPixmap(picture(QString::number(number), {12, 12}, ratio));
    icon->setAlignment(Qt::AlignRight);
    auto *iconLayout = new QHBoxLayout(iconBox);
    iconLayout->setContentsMargins(0, 3, 0, 0);
    iconLayout->addWidget(icon);

    auto *label = new QLabel(text);
    // Step four contains the receiver name, which must appear as it is and never be read as
    // markup.
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setStyleSheet(QStringLiteral("color:#B0B0B0;font-size:12px;background:transparent;"));
    label->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);

    auto *row = new QHBoxLayout;
    row->setSpacing(6);
    row->addWidget(iconBox, 0, Qt::AlignTop);
    row->addWidget(label, 1, Qt::AlignTop);
    return row;
}

} // namespace

AppleGuidePage::AppleGuidePage(QWidget *parent)
    : QWidget(parent)
{
    // Without this, a subclass of QWidget doesn't paint the background from its style sheet.
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral("background: #2f2f2f;color:#B0B0B0;"));

    const QString receiver = airPlayReceiverName();
    auto *title = new QLabel(trId("ID_appleguidepage_UseMirroring"));
    title->setWordWrap(true);
    title->setMinimumWidth(TextWidth);
    title->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    title->setStyleSheet(QStringLiteral("QLabel{color:#B0B0B0; font-size: 12px; border-radius:4px; }"));

    auto *texts = new QVBoxLayout;
    texts->setSpacing(0);
    texts->addWidget(title);
    texts->addSpacing(10);
    texts->addWidget(steps(receiver));
    texts->addSpacing(40);
    texts->addLayout(networkLine(QString()));

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(10, 10, 10, 10);
    layout->setSpacing(0);
    layout->setAlignment(Qt::AlignCenter);
    // This stretch and the one at the end share the spare width, which keeps pictures and texts
    // together in the middle.
    layout->addStretch();
    layout->addLayout(pictures(receiver));
    layout->addSpacing(12);
    layout->addLayout(texts);
    layout->addStretch();
}

QLayout *AppleGuidePage::pictures(const QString &receiver)
{
    const float ratio = static_cast<float>(KvoUtils::screenDeviceRatio(this));
    const QString name = KvoUtils::isChineseLan() ? QStringLiteral("zh_%1") : QStringLiteral("en_%1");

    auto *column = new QVBoxLayout;
    column->setSpacing(4);
    int number = 0;
    for (const QSize size : {QSize(132, 82), QSize(132, 106), QSize(132, 59)}) {
        QPixmap pixmap = picture(name.arg(++number), size, ratio);
        // Only the second picture shows a list of receivers. It must be drawn on before the label
        // takes its copy.
        if (number == 2)
            writeReceiver(pixmap, size, receiver);
        auto *label = new QLabel;
        label->setPixmap(pixmap);
        label->setFixedSize(size);
        column->addWidget(label);
    }
    return column;
}

QWidget *AppleGuidePage::steps(const QString &receiver)
{
    const float ratio = static_cast<float>(KvoUtils::screenDeviceRatio(this));
    auto *box = new QWidget;
    // The sheet from stepBoxSheet() selects by this name: with another, the box would lose its
    // background and border.
    box->setObjectName(QStringLiteral("contentWidget"));
    box->setMinimumWidth(TextWidth);
    box->setStyleSheet(stepBoxSheet());
    auto *layout = new QVBoxLayout(box);
    layout->setSpacing(4);
    layout->addLayout(step(1, trId("ID_appleguidepage_1"), ratio));
    layout->addLayout(step(2, trId("ID_appleguidepage_2"), ratio));
    layout->addLayout(step(3, trId("ID_appleguidepage_3"), ratio));
    layout->addLayout(step(4, trId("ID_Mirror_Guide3") + receiver, ratio));
    return box;
}
