/*
 * Builds the share panel and keeps its access box in step with what the cloud has confirmed. The
 * constructor asks at once which access holds; a later choice by the author goes out through the
 * same request. Both answers end in m_grantedType, from which the box is set again. Sending to
 * chats is left to whoever listens to signalShareToZembra().
 */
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
#include <QHostAddress>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QUrl>

KvoDocumentShareWidget::KvoDocumentShareWidget(
    quint64 fileId, quint64 authorUid, bool isCourseFile, QWidget *parent)
    : TitledDialog(parent, Light, qtTrId("ID_DocumentShare_Title"))
    , m_fileId(fileId)
    , m_isClassFile(isCourseFile)
    , m_link(new QWidget(this))
    , m_url(new QLineEdit(this))
    , m_publicType(new QComboBox(this))
{
    connect(this, &QDialog::finished, this, &KvoDocumentShareWidget::signalClosed);
    m_url->setReadOnly(true);
    auto *copy = new QPushButton(qtTrId("ID_DocumentShare_Copy"), this);
    connect(copy, &QPushButton::clicked, this, [this] {
        QGuiApplication::clipboard()->setText(m_url->text());
        SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_DocumentShare_Copied"), this);
    });

    m_publicType->addItem(qtTrId("ID_DocumentShare_Readers"), Readers);
    m_publicType->addItem(qtTrId("ID_DocumentShare_Editors"), Editors);
    // Blank until the cloud answers, so that no access is shown that may not hold.
    m_publicType->setCurrentIndex(-1);
    m_publicType->setEnabled(authorUid == KvoEngine::CoreEngine::instance()->userId());
    // activated() comes from the user's choice only, not from setCurrentIndex(). The answer can
    // therefore set the box without causing another request.
    connect(m_publicType, qOverload<int>(&QComboBox::activated), this,
        [this] { askForPublicType(getPublicType()); });
    askForPublicType(Unknown);

    auto *chats = new ChatSelectWidget(this);
    connect(chats, &ChatSelectWidget::signalOk, this, [this, chats] {
        emit signalShareToZembra(chats->chats());
        chats->clearChoice(); // the panel stays open: a second press would send the document again
    });
    connect(chats, &ChatSelectWidget::signalCancel, this, &QDialog::reject);

    auto *link = new QHBoxLayout(m_link);
    link->setContentsMargins({});
    link->addWidget(m_url);
    link->addWidget(copy);
    auto *above = new QVBoxLayout;
    above->setContentsMargins(16, 8, 16, 0);
    above->setSpacing(10);
    above->addWidget(m_link);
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
    // A host given by name makes a null QHostAddress, which is no loopback, so such a link stays
    // visible. Hiding m_link takes the copy button away too, and the panel is then fitted to what
    // is left.
    m_link->setHidden(QHostAddress(QUrl(url).host()).isLoopback());
    adjustSize();
}

// Without a current entry the data is an invalid QVariant, whose toInt() is 0: Unknown.
int KvoDocumentShareWidget::getPublicType() const
{
    return m_publicType->currentData().toInt();
}

void KvoDocumentShareWidget::askForPublicType(int wanted)
{
    const auto onAnswer = [this, wanted](const QSharedPointer<ResponsePod> &response) {
        const bool isOk = response->isOk() && response->pareseErrorNo() == 1;
        if (isOk)
            m_grantedType = response->getDataJsonObject().value(QStringLiteral("publicType")).toInt();
        // Also undoes a refused choice: with Readers granted and Editors just picked, a failure
        // leaves m_grantedType at 1 and the box returns to index 0. While it is still Unknown,
        // findData() gives -1 and the box stays blank.
        m_publicType->setCurrentIndex(m_publicType->findData(m_grantedType));
        // A failed first question stays silent, as the user has asked for nothing yet.
        if (!isOk && wanted != Unknown)
            SimpleMessagePopup::popupSimpleMessage(
                WebProxyError::convertGeneralError(response->networkError(), response->pareseErrorNo()),
                this);
    };
    QMap<QString, QVariant> fields{{QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId()},
        {QStringLiteral("fileId"), m_fileId}, {QStringLiteral("isClassFile"), int(m_isClassFile)},
        {QStringLiteral("courseId"), m_courseId}};
    // The field's absence makes the request a question instead of a change.
    if (wanted != Unknown)
        fields.insert(QStringLiteral("publicType"), wanted);
    KvoHttpManager::noSetHeaderCommonPost(fields, onAnswer, QLatin1String(CloudApi::OnlineDocAccess),
        QSharedPointer<CommonPostParamPod>::create(0, this), nullptr);
}
