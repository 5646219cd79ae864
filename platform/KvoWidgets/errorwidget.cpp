#include "errorwidget.h"

#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

static constexpr char darkStyle[] = "ErrorWidget { background: #1D1F24; } QLabel { color: #B9BDC7; }"
                                    "QPushButton { color: white; background: #3F7CFF; border-radius: 4px; }"
                                    "QPushButton:hover { background: #5A8FFF; }";
static constexpr char lightStyle[] = "ErrorWidget { background: #FAFAFA; } QLabel { color: #555A66; }"
                                     "QPushButton { color: white; background: #2F6BEF; border-radius: 4px; }"
                                     "QPushButton:hover { background: #4A80F5; }";

ErrorWidget::ErrorWidget(QWidget *parent)
    : QWidget(parent)
    , m_hint(new QLabel)
{
    setAttribute(Qt::WA_StyledBackground);
    auto *picture = new QLabel;
    picture->setPixmap(QIcon(":/widgets/images/failed.svg").pixmap(72, 72));
    m_hint->setTextFormat(Qt::PlainText);
    m_hint->setAlignment(Qt::AlignCenter);
    m_hint->setWordWrap(true);
    auto *reload = new QPushButton(qtTrId("ID_errorwidget_Reload"));
    reload->setFixedSize(96, 32);
    reload->setFocusPolicy(Qt::NoFocus);

    auto *box = new QVBoxLayout(this);
    box->setSpacing(16);
    box->addStretch();
    box->addWidget(picture, 0, Qt::AlignHCenter);
    box->addWidget(m_hint);
    box->addWidget(reload, 0, Qt::AlignHCenter);
    box->addStretch();

    connect(reload, &QPushButton::clicked, this, &ErrorWidget::signalReloadClicked);
    setTheme(0);
}

void ErrorWidget::setErrorHintWithAutoReload(const QString &text)
{
    m_hint->setText(text);
}

void ErrorWidget::setTheme(int theme)
{
    setStyleSheet(theme == 0 ? darkStyle : lightStyle);
}
