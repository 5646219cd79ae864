// From decks and documents to those that are edited online. The window then shows, and stands for, the new
// file.

#include "coursewarepreviewwidget.h"

#include "common/gesturegeometry.h"
#include "common/playerkind.h"
#include "common/statepoll.h"
#include "common/textid.h"
#include "coursewaredownloader/downloadbutton.h"
#include "pdf/pdfform.h"
#include "ppt/pptform.h"
#include "previewbuttons.h"
#include "ui_coursewarepreviewwidget.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoWidgets/kvoconvertepptwidget.h>

#include <QJsonObject>
#include <QScreen>

struct CoursewarePreviewWidget::ConvertedFile
{
    explicit ConvertedFile(const QJsonObject &answer)
        : name(answer.value(QStringLiteral("fileName")).toString())
        , path(answer.value(QStringLiteral("path")).toString())
        , fileKey(answer.value(QStringLiteral("fileKey")).toString())
        , userFileId(answer.value(QStringLiteral("userFileId")).toVariant().toULongLong())
        , fileId(answer.value(QStringLiteral("fileId")).toVariant().toULongLong())
        , authorUid(answer.value(QStringLiteral("authorUid")).toVariant().toULongLong())
        , rights(answer.value(QStringLiteral("auth")).toVariant())
    { }

    QString name; // without suffix
    QString path;
    QString fileKey;
    quint64 userFileId;
    quint64 fileId;
    quint64 authorUid;
    QVariant rights; // in an organisation; else invalid
};

void CoursewarePreviewWidget::onConvert()
{
    static const QStringList decks{"ppt", "pptx", "pptm", "pptippt"};

    ui->label_convertFailed->hide();
    if (decks.contains(m_suffix))
        convertPptToEppt();
    else if (m_suffix == QLatin1String("docx"))
        convertWordToEdoc();
    else if (m_suffix == QLatin1String("doc"))
        showHint("ID_Not_Support_Doc", "ID_Iknow");
    else if (m_pptForm && m_pptForm->pptType() == EpptDeck)
        m_pptForm->setEdit(true); // it has been converted; its page says when it edits
}

void CoursewarePreviewWidget::convertPptToEppt()
{
    constexpr int PollMs = 10000;
    constexpr int PollIpptMs = 1000;
    if (!m_convertEpptWidget) {
        const bool isIppt = m_pptForm && m_pptForm->pptType() == IpptDeck;
        startConversion(false, isIppt ? PollIpptMs : PollMs);
    }
    showConvertWidget();
}

void CoursewarePreviewWidget::convertWordToEdoc()
{
    constexpr int PollMs = 5000;
    if (!m_convertEpptWidget) {
        startConversion(true, PollMs);
        trackConversion(QStringLiteral("进入转换页面"));
    }
    showConvertWidget();
}

void CoursewarePreviewWidget::startConversion(bool isWord, int pollMs)
{
    m_convertEpptWidget = new KvoConvertEpptWidget(this);
    m_convertEpptWidget->setIsWord(isWord);
    m_convertEpptWidget->startConvert();
    setConvertButtonState(1);

    auto *engine = KvoEngine::CoreEngine::instance();
    QMap<QString, QVariant> fields{{QStringLiteral("UID"), engine->userId()}};
    const char *path = isWord ? CloudApi::ConvertWordFile : CloudApi::ConvertDeck;
    if (m_fileKey.comesFrom(FileKey::OrganisationDisk)) {
        path = isWord ? CloudApi::ConvertOrganisationWordFile : CloudApi::ConvertOrganisationDeck;
        fields.insert(QStringLiteral("orgFileId"), m_fileKey.userFileId);
        fields.insert(QStringLiteral("sid"), m_fileKey.previewParams ? m_fileKey.previewParams->sid : 0);
    } else {
        fields.insert(QStringLiteral("userFileId"), m_fileKey.userFileId);
        fields.insert(QStringLiteral("saveOrigin"), 1);
        if (m_conversionStamp == 0)
            m_conversionStamp = engine->timestamp();
        if (!isWord)
            fields.insert(QStringLiteral("timeStamp"), m_conversionStamp);
    }

    const auto onAnswer = [=](const QJsonObject &data, int networkError, int errorNo, const QString &) {
        const ConvertedFile file(data);
        if (networkError == 0)
            m_conversionStamp = 0;
        if (networkError != 0 || errorNo != 1 || file.userFileId == 0) {
            onConversionFailed();
            return;
        }
        FileKey key = m_fileKey;
        key.userFileId = file.userFileId;
        addRecentOpen(key);
        m_statePoll = new StatePoll(
            pollMs, [=](StatePoll *poll) { askConversionState(poll, file, isWord); }, this);
    };
    KvoHttpManager::noSetHeaderCommonPost(
        fields,
        [onAnswer](const auto &response) {
            KvoHttpResponseParser::commonParseDataObjectAndErrors(response, onAnswer);
        },
        QLatin1String(path), QSharedPointer<CommonPostParamPod>::create(0, m_convertEpptWidget.data()),
        nullptr);
}

void CoursewarePreviewWidget::askConversionState(StatePoll *poll, const ConvertedFile &file, bool isWord)
{
    const auto onState = [=](quint64, int state) {
        enum State { Converted = 2, Failed = 3 };
        if (state == Failed) {
            onConversionFailed();
        } else if (state == Converted) {
            closeFilesTransitionStateTimer();
            connect(m_convertEpptWidget, &KvoConvertEpptWidget::signalCompliteConvert, this,
                [=] { showConvertedFile(file, isWord); });
            m_convertEpptWidget->compliteConvert();
        } else {
            poll->goOn();
        }
    };
    KvoHttpManager::requestFilesTransitionState(
        file.userFileId,
        [onState](const auto &response) {
            KvoHttpResponseParser::parseRequestFilesTransitionState(response, onState);
        },
        QSharedPointer<CommonPostParamPod>::create(0, poll));
}

void CoursewarePreviewWidget::onConversionFailed()
{
    ui->label_convertFailed->show();
    endConversion();
}

void CoursewarePreviewWidget::endConversion()
{
    closeFilesTransitionStateTimer();
    m_convertEpptWidget->deleteLater();
    m_convertEpptWidget.clear();
    setConvertButtonState(0);
    if (m_fileKey.kind == FileKey::CloudFile)
        emit ImSignalObject::instance()->signalRefreshCloudDisk();
}

void CoursewarePreviewWidget::showConvertedFile(const ConvertedFile &file, bool isWord)
{
    m_suffix = isWord ? QStringLiteral("edoc") : QStringLiteral("eppt");
    setFileName(file.name + QLatin1Char('.') + m_suffix);
    if (file.fileId != 0)
        m_fileKey.sourceId = file.fileId;
    showButtonsOfConvertedFile(file.rights);

    // The manager enters the window under the new key, and gives it that.
    const FileKey oldKey = m_fileKey;
    if (isWord)
        emit signalWordToEdoc(oldKey, file.userFileId, m_fileName);
    else
        emit signalStaticPptToEppt(oldKey, file.userFileId, m_fileName);

    const QString address
        = KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->epptHost(), file.path});
    if (isWord) {
        m_fileTypeName = QStringLiteral("协作文档");
        setShareInfo(file.path, file.authorUid, file.fileId);
        if (m_pdfForm) {
            m_pdfForm->setEdocFileUrl(QUrl(address), file.fileKey);
            followDocument(m_pdfForm->onlineDocument());
            m_pdfForm->setBottomWidgetVisible(false);
        }
    } else if (m_pptForm) {
        m_fileTypeName = QStringLiteral("eppt");
        m_pptForm->setPptType(EpptDeck);
        m_pptForm->setFileKey(m_fileKey);
        setMinimumSize(QSize(840, 478).boundedTo(screen()->availableSize()));
        if (!isMaximized()) {
            const QPoint centre = geometry().center();
            resizeWithinScreen({1200, 800});
            const QRect place(centre - rect().center(), size());
            move(panned(place, {}, screen()->availableGeometry()).topLeft());
        }
        setFocus();
        updateMaxButtonState();
        m_pptForm->setFileData(address + QStringLiteral("/edit"), 0, file.fileKey);
        m_pptForm->setControlBarVisible(false);
    }
    endConversion();
    showTip(trId("ID_Conversion_Saved").arg(m_fileName));
}

void CoursewarePreviewWidget::showButtonsOfConvertedFile(const QVariant &rights)
{
    ui->btn_convert->hide();
    m_download->setVisible(false);
    if (!m_fileKey.comesFrom(FileKey::OrganisationDisk))
        return;

    // Other keys share these parameters.
    m_fileKey.previewParams = m_fileKey.previewParams
        ? QSharedPointer<FilePreviewParamPod>::create(*m_fileKey.previewParams)
        : QSharedPointer<FilePreviewParamPod>::create();
    if (rights.isValid() && !rights.isNull())
        m_fileKey.previewParams->orgFileAuth = rights.toULongLong();
    setCanShare(m_canShare);
    const PreviewButtons buttons(m_fileKey, m_suffix, m_canShare);
    const bool edits = m_suffix == QLatin1String("eppt"); // what it does now
    ui->btn_convert->setVisible(edits && buttons.share && buttons.download);
}

// --- The panel that tells of it

void CoursewarePreviewWidget::showConvertWidget()
{
    placeConvertWidget();
    m_convertEpptWidget->show();
}

void CoursewarePreviewWidget::placeConvertWidget()
{
    constexpr int BelowButton = 28;
    const QPoint button = ui->btn_convert->mapToGlobal(QPoint());
    m_convertEpptWidget->move(
        button + QPoint((ui->btn_convert->width() - m_convertEpptWidget->width()) / 2, BelowButton));
}

void CoursewarePreviewWidget::trackConversion(const QString &step) const
{
    KvoTrack::instance()->track(QStringLiteral("TurnDocument"),
        {{QStringLiteral("file_id"), m_fileKey.userFileId}, {QStringLiteral("word_turn_type"), step}});
}
