#include "leftpage.h"

#include "shellstyle.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

LeftPage::LeftPage(QWidget *parent)
    : QWidget(parent)
    , m_text(new QLabel)
{
    setObjectName(QStringLiteral("leftPage"));
    ShellStyle::apply(this);

    auto *picture = new QLabel;
    picture->setPixmap(ShellStyle::icon(QStringLiteral("logo")).pixmap(64));
    m_text->setObjectName(QStringLiteral("leftText"));
    m_text->setTextFormat(Qt::PlainText);
    m_text->setAlignment(Qt::AlignCenter);
    m_text->setWordWrap(true);
    auto *join = new QPushButton(qtTrId("ID_Desktop_JoinAgain"));
    join->setObjectName(QStringLiteral("primaryButton"));
    join->setMinimumWidth(160);

    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(20);
    layout->addStretch();
    layout->addWidget(picture, 0, Qt::AlignHCenter);
    layout->addWidget(m_text);
    layout->addWidget(join, 0, Qt::AlignHCenter);
    layout->addStretch();

    connect(join, &QPushButton::clicked, this, &LeftPage::joinRequested);
}

void LeftPage::setClassName(const QString &name)
{
    m_text->setText(qtTrId("ID_Desktop_YouLeft").arg(name));
}
