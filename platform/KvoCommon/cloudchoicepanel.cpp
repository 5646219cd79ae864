/*
 * Shows a list fetched from the cloud, or a notice in its place while there is nothing to choose
 * from. load() posts the user's id to a path and hands the array in the answer to the subclass's
 * fill(), which puts the entries into list(). The subclass then tells setChosen() whether there is
 * a choice, and the OK button follows that. The panel itself keeps no choice; it only signals
 * which button was clicked.
 */
#include "cloudchoicepanel.h"

#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>

#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QTreeWidget>

namespace {

// On a low screen the buttons below the list would lie outside.
int listHeight(const QScreen *screen)
{
    // A screen with 1080 usable pixels gives 850, cut to 300; one with 480 gives 250; one with 300
    // gives 70, raised to 100.
    constexpr int Least = 100, Most = 300, BesideList = 230; // in the tallest dialog
    return qBound(Least, screen->availableSize().height() - BesideList, Most);
}

} // namespace

CloudChoicePanel::CloudChoicePanel(const QString &okText, QWidget *parent)
    : QWidget(parent)
    , m_list(new QTreeWidget(this))
    , m_notice(new QLabel(this))
    , m_ok(new QPushButton(okText, this))
{
    setStyleSheet(QStringLiteral(
        "QTreeWidget { background: transparent; border: 1px solid #E3E3E3; border-radius: 4px; outline: none;"
        " color: #222222; font-size: 13px; show-decoration-selected: 1; selection-background-color: #DCE9FD; "
        "}"
        "QTreeWidget::item { height: 34px; }"
        "QTreeWidget::item:hover, QTreeWidget::item:focus { background: #F3F6FB; }"
        "QTreeWidget::item:selected { background: #DCE9FD; color: #222222; }"));
    m_list->setFixedSize(360, listHeight(screen()));
    m_list->setHeaderHidden(true);
    m_list->setIconSize({22, 22});
    m_notice->setAlignment(Qt::AlignCenter);
    m_notice->setWordWrap(true);
    // As large as the list, so that the panel keeps its size when one gives way to the other.
    m_notice->setFixedSize(m_list->size());
    m_ok->setDefault(true);
    // Nothing can be taken before a subclass reports a choice.
    setChosen(false);
    auto *cancel = new QPushButton(qtTrId("ID_Cancel"), this);
    connect(m_ok, &QPushButton::clicked, this, &CloudChoicePanel::signalOk);
    connect(cancel, &QPushButton::clicked, this, &CloudChoicePanel::signalCancel);

    auto *buttons = new QHBoxLayout;
    buttons->setSpacing(8);
    buttons->addStretch();
    buttons->addWidget(cancel);
    buttons->addWidget(m_ok);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(16, 8, 16, 16);
    layout->setSpacing(14);
    layout->addWidget(m_list);
    layout->addWidget(m_notice);
    layout->addLayout(buttons);
    m_list->hide();
}

void CloudChoicePanel::load(const char *path)
{
    const auto show = [this](const QJsonArray &entries, int networkError, int errorNo, const QString &) {
        // Both must hold: the request got through, and the cloud's own code is 1, its success. An
        // errorNo of 0 is a failure here.
        const bool isThere = networkError == 0 && errorNo == 1;
        m_notice->setText(WebProxyError::convertGeneralError(networkError, errorNo));
        m_notice->setVisible(!isThere);
        m_list->setVisible(isThere);
        if (!isThere)
            return;
        // The list isn't emptied before, so a subclass that loads more than once has to do that in
        // its fill().
        fill(entries);
        m_list->setFocus();
    };
    m_notice->setText(qtTrId("ID_CloudChoice_Loading"));
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId()}},
        [show](
            const auto &response) { KvoHttpResponseParser::commonParseJsonArrayAndErrors(response, show); },
        QLatin1String(path), QSharedPointer<CommonPostParamPod>::create(0, this), nullptr);
}

void CloudChoicePanel::setChosen(bool chosen)
{
    m_ok->setEnabled(chosen);
}
