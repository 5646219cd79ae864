#include "kvodocumentsharewidget.h"

#include "chatselectwidget.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QClipboard>
#include <QComboBox>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

KvoDocumentShareWidget::KvoDocumentShareWidget(
    quint64 fileId, quint64 authorUid, bool isCourseFile, QWidget *parent)
    : TitledDialog(parent, Light, qtTrId("ID_DocumentShare_Title"))
    , m_fileId(fileId)
    , m_isClassFile(isCourseFile)
    , m_url(new QLineEdit(this))
    , m_publicType(new QComboBox(this))
{
    connect(this, &QDialog::finished, this, &KvoDocumentShareWidget::signalClosed);
    m_url->setReadOnly(true);
    auto *copy = new QPushButton(qtTrId("ID_DocumentShare_Copy"), this);
    copy->setAutoDefault(false);
    connect(copy, &QPushButton::clicked, this, [this] {
        QGuiApplication::clipboard()->setText(m_url->text());
        SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_DocumentShare_Copied"), this);
    });

    for (const char *text :
        {"ID_DocumentShare_Invited", "ID_DocumentShare_Readers", "ID_DocumentShare_Editors"})
        m_publicType->addItem(qtTrId(text));
    m_publicType->setEnabled(authorUid == KvoEngine::CoreEngine::instance()->userId());
    connect(
        m_publicType, qOverload<int>(&QComboBox::activated), this, &KvoDocumentShareWidget::setPublicType);

    auto *chats = new ChatSelectWidget(this);
    connect(chats, &ChatSelectWidget::signalOk, this,
        [this, chats] { emit signalShareToZembra(chats->chats()); });
    connect(chats, &ChatSelectWidget::signalCancel, this, &QDialog::reject);

    auto *link = new QHBoxLayout;
    link->addWidget(m_url);
    link->addWidget(copy);
    auto *above = new QVBoxLayout;
    above->setContentsMargins(16, 8, 16, 0);
    above->setSpacing(10);
    above->addLayout(link);
    above->addWidget(m_publicType);
    above->addWidget(new QLabel(qtTrId("ID_ChatSelect_Title"), this));
    auto *content = new QVBoxLayout;
    content->addLayout(above);
    content->addWidget(chats);
    setContent(content);
    adjustSize();
}

void KvoDocumentShareWidget::setFromData(bool isClassFile, quint64 courseId)
{
    m_isClassFile = isClassFile;
    m_courseId = courseId;
}

void KvoDocumentShareWidget::setUrl(const QString &url)
{
    m_url->setText(url);
    m_url->setCursorPosition(0);
}

int KvoDocumentShareWidget::getPublicType() const
{
    return m_publicType->currentIndex();
}

void KvoDocumentShareWidget::setPublicType()
{
    const auto onAnswer = [this, type = getPublicType()](const QSharedPointer<ResponsePod> &response) {
        if (response->isOk() && response->pareseErrorNo() == 1) {
            m_grantedType = type;
            return;
        }
        m_publicType->setCurrentIndex(m_grantedType);
        SimpleMessagePopup::popupSimpleMessage(
            WebProxyError::convertGeneralError(response->networkError(), response->pareseErrorNo()), this);
    };
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId()},
            {QStringLiteral("fileId"), m_fileId}, {QStringLiteral("isClassFile"), int(m_isClassFile)},
            {QStringLiteral("courseId"), m_courseId}, {QStringLiteral("publicType"), getPublicType()}},
        onAnswer, QLatin1String(CloudApi::OnlineDocAccess),
        QSharedPointer<CommonPostParamPod>::create(0, this), nullptr);
}
