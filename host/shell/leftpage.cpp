/*
 * Builds a centred column of a picture, two texts and two buttons, held in the middle by a stretch
 * above and below. The page keeps no state and decides nothing: clicks go out as signals, and the
 * class name is set once.
 */
#include "leftpage.h"

#include "shellstyle.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

LeftPage::LeftPage(const QString &className, QWidget *parent)
    : QWidget(parent)
{
    setObjectName(QStringLiteral("leftPage"));
    ShellStyle::apply(this);

    auto *picture = new QLabel;
    picture->setPixmap(ShellStyle::icon(QStringLiteral("logo")).pixmap(64));
    auto *text = new QLabel(qtTrId("ID_Desktop_YouLeft").arg(className));
    text->setObjectName(QStringLiteral("leftText"));
    // The class name is free text. With Qt's automatic format, a name with angle brackets could be
    // taken for markup and shown without them.
    text->setTextFormat(Qt::PlainText);
    text->setAlignment(Qt::AlignCenter);
    text->setWordWrap(true);
    auto *stays = new QLabel(qtTrId("ID_Desktop_ClassStays"));
    stays->setObjectName(QStringLiteral("leftHint"));
    stays->setAlignment(Qt::AlignCenter);
    stays->setWordWrap(true);
    auto *join = new QPushButton(qtTrId("ID_Desktop_JoinAgain"));
    join->setObjectName(QStringLiteral("primaryButton"));
    auto *files = new QPushButton(qtTrId("ID_Desktop_Files"));
    files->setObjectName(QStringLiteral("filesOutsideButton"));
    for (QPushButton *button : {join, files}) {
        button->setMinimumWidth(160);
        button->setAutoDefault(true); // Return presses the one that has the focus
    }
    // Giving the page the focus gives it to this button, so Return joins again without a click.
    setFocusProxy(join);

    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(20);
    layout->addStretch();
    layout->addWidget(picture, 0, Qt::AlignHCenter);
    layout->addWidget(text);
    layout->addWidget(stays);
    layout->addWidget(join, 0, Qt::AlignHCenter);
    layout->addWidget(files, 0, Qt::AlignHCenter);
    layout->addStretch();

    connect(join, &QPushButton::clicked, this, &LeftPage::joinRequested);
    connect(files, &QPushButton::clicked, this, &LeftPage::filesRequested);
}
