/*
 * Builds a guide with the QR code on the left and the steps and the network on the right, then
 * scales it to its own size. Showing or resizing the page works out a ratio from its width and
 * height and hands it to setRatio, which redoes the font, the code and the spacer. A resize is
 * reported with sizeChanged after that, so listeners find the new measures in place.
 */
#include "newguidepage.h"

#include "common/qrimage.h"
#include "common/textid.h"
#include "guideparts.h"
#include "networkline.h"

#include <QDebug>
#include <QHBoxLayout>
#include <QLabel>

namespace {

constexpr float CodeSide = 110;

QLabel *paragraph(const char *id, const char *sheet)
{
    auto *label = new QLabel(trId(id));
    label->setWordWrap(true);
    label->setAlignment(Qt::AlignTop);
    label->setStyleSheet(QString::fromLatin1(sheet));
    return label;
}

} // namespace

NewGuidePage::NewGuidePage(QString code, QWidget *parent)
    : QWidget(parent)
    , m_qrImage(qrImage(code))
    , m_headerLabel(new QLabel)
    , m_qrLabel(new QLabel)
    , m_scanHintLabel(new QLabel)
    , m_spacer(new QWidget)
    , m_networkIcon(new QLabel)
{
    // A subclass of QWidget doesn't paint the background of its style sheet without this.
    setAttribute(Qt::WA_StyledBackground);
    setMinimumSize(1, 1); // its measures follow the size, not the other way round

    const QString grey = QStringLiteral("color:#808080;");
    m_headerLabel->setAlignment(Qt::AlignCenter);
    m_headerLabel->setStyleSheet(grey);
    m_headerLabel->hide(); // without a text it takes no room
    m_qrLabel->setAlignment(Qt::AlignCenter);
    m_qrLabel->setStyleSheet(QStringLiteral("border-radius:4px;background:white;"));
    m_scanHintLabel->setAlignment(Qt::AlignCenter);
    m_scanHintLabel->setStyleSheet(grey);
    auto *left = new QVBoxLayout;
    left->setSpacing(0);
    left->addWidget(m_headerLabel);
    left->addWidget(m_qrLabel);
    left->addSpacing(10);
    left->addWidget(m_scanHintLabel);
    left->addStretch();

    const char *const stepSheet = "color:#E2E2E2;background:transparent;";
    auto *box = new QWidget;
    box->setObjectName(QStringLiteral("contentWidget"));
    box->setStyleSheet(stepBoxSheet());
    auto *steps = new QVBoxLayout(box);
    steps->addWidget(paragraph("ID_newguidepage_1", stepSheet));
    steps->addSpacing(6);
    steps->addWidget(paragraph("ID_newguidepage_2", stepSheet));
    steps->addSpacing(6);
    steps->addWidget(paragraph("ID_newguidepage_Note", stepSheet));

    auto *right = new QVBoxLayout;
    right->setSpacing(0);
    right->addWidget(
        paragraph("ID_newguidepage_UseZembraMirrorApp", "color:#B0B0B0;background:transparent;"));
    right->addSpacing(8);
    right->addWidget(box);
    right->addWidget(m_spacer);
    // The icon is passed in, not left to networkLine, so that setRatio can resize it later.
    right->addLayout(networkLine(grey, m_networkIcon));

    auto *frame = new QFrame;
    auto *row = new QHBoxLayout(frame);
    row->setContentsMargins(16, 15, 17, 10);
    row->setSpacing(0);
    row->addLayout(left);
    row->addSpacing(12);
    row->addLayout(right);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addStretch();
    layout->addWidget(frame);
    layout->addStretch();
    // Gives the page its style sheet and code image before the first show or resize event.
    setRatio(1);
}

void NewGuidePage::setRatio(float ratio)
{
    qInfo() << "ratio:" << ratio;
    // A sheet without a selector also reaches the children. The labels' own sheets set no font
    // size, so this one line scales their text.
    setStyleSheet(QStringLiteral("background: #2F2F2F;font-size:%1px;").arg(qMax(1, scaled(12, ratio))));
    m_spacer->setFixedSize(scaled(10, ratio), scaled(41, ratio));
    showQrImage(m_qrLabel, m_qrImage, CodeSide, ratio);
    // The hint is cut to the width of the code label, so this comes after showQrImage. Polishing
    // first makes the metrics those of the font size just set.
    m_scanHintLabel->ensurePolished();
    m_scanHintLabel->setText(m_scanHintLabel->fontMetrics().elidedText(
        trId("ID_newguidepage_ScanToMirror"), Qt::ElideRight, m_qrLabel->width()));
    m_networkIcon->setFixedSize(scaled(14, ratio), scaled(14, ratio));
}

void NewGuidePage::setHeaderText(QString text)
{
    // An empty text hides the label again, which gives its room back to the code below.
    m_headerLabel->setText(text);
    m_headerLabel->setHidden(text.isEmpty());
}

float NewGuidePage::fittingRatio() const
{
    // The page is designed for 514 by 279, and the tighter side decides: 1028 by 279 gives the
    // smaller of 2 and 1, so 1.
    return qMin(width() / 514.0F, height() / 279.0F);
}

void NewGuidePage::showEvent(QShowEvent *)
{
    setRatio(fittingRatio());
}

// setRatio changes the sizes of children within a resize. The explicit minimum of 1 by 1 keeps
// those sizes from becoming the page's own minimum, so it can shrink again.
void NewGuidePage::resizeEvent(QResizeEvent *)
{
    qInfo() << "width():" << width();
    qInfo() << "height():" << height();
    setRatio(fittingRatio());
    emit sizeChanged(width(), height());
}
