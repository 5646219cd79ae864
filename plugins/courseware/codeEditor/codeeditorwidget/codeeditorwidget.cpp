#include "codeeditorwidget.h"

#include "codeEditor/codeeditorcontrolform.h"
#include "codeEditor/fileconversion.h"
#include "common/earlykeys.h"
#include "common/pagespinner.h"
#include "common/repolish.h"
#include "common/scrollpage.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"
#include "common/webserver.h"

#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/textwebview.h>
#include <KvoWidgets/unsenttext.h>
#include <LinkEngine/model.h>

#include <QDateTime>
#include <QFileInfo>
#include <QKeyEvent>
#include <QPushButton>
#include <QVBoxLayout>

#include <utility>

namespace {

constexpr int ThumbnailDelayMs = 2000;
constexpr int TellingMs = 10000; // for telling the class what was written as the line broke
constexpr int HeardMs = 1000; // then all have it
constexpr int AgainMs = 30000; // the cloud may be away
constexpr int LastStepsMs = 500; // until they have come from the class
const QString EmptyFileUrl = QStringLiteral("/upload/empty_text");

} // namespace

CodeEditorWidget::CodeEditorWidget(const FileKey &key, QWidget *parent)
    : EditorToolWindow(CodeEditor, key, parent)
    , m_webView(new TextWebView(this))
    , m_work(std::make_shared<TextWork>(m_webView))
    , m_controlForm(new CodeEditorControlForm(this))
    , m_conversion(new FileConversion(this))
{
    m_work->file.key = key;
    setContent(m_webView, m_controlForm);
    createPreviewControls();
    connectPage();
    spinUntilReady(m_webView, &TextWebView::textOpened);
    connect(m_controlForm, &CodeEditorControlForm::signalSyncScrollClicked, this, [this](bool on) {
        setReadsFreely(!on);
        m_webView->setSyncScroll(on);
    });
    connect(m_controlForm, &CodeEditorControlForm::signalLanguageClicked, this,
        [this](const QString &name) { m_webView->setCodeLanguage(name); });
    connect(m_controlForm, &CodeEditorControlForm::signalSaveClicked, this,
        [this] { saveFileContent(SaveButton); });
    connect(KvoEngine::CoreEngine::instance(), &KvoEngine::CoreEngine::savedToCloudDisk, this,
        &CodeEditorWidget::onSavedToCloudDisk);

    // A member who loses authority may have unsent edits. Another one then sends the full text.
    if (const QPointer<Model> model = Model::getInstance())
        connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged, this,
            [this](quint64, bool isAuthorized) {
                if (!isAuthorized && !hasClosed()) // then its page may be gone, see OutlivingPage
                    reportStateForAll();
            });
}

CodeEditorWidget::~CodeEditorWidget() = default;

void CodeEditorWidget::connectPage()
{
    m_webView->setObjectName(QStringLiteral("page"));
    connect(m_webView, &TextWebView::signalInitLanguageList, this, &CodeEditorWidget::onInitLanguageList);
    connect(m_webView, &TextWebView::signalReady, this, &CodeEditorWidget::onHtmlReady);
    connect(m_webView, &TextWebView::textOpened, this, &CodeEditorWidget::tellOfLaterText);
    connect(m_webView, &TextWebView::sendPalette, this, &CodeEditorWidget::onSendPalette);
    connect(m_webView, &TextWebView::sendAntMove, this, &CodeEditorWidget::onSendAntMove);
    connect(m_webView, &TextWebView::langChangeNotify, this, &CodeEditorWidget::onLangChangeNotify);
    connect(m_webView, &TextWebView::syncChangeNotify, this, [this](bool on) {
        m_controlForm->setSyncScroll(on);
        setReadsFreely(!on);
    });
    connect(m_webView, &TextWebView::stateMissing, this, &CodeEditorWidget::reportStateForAll);
    connect(m_webView, &TextWebView::fixedChanged, this, [this](bool isFixed) {
        m_work->file.isWritable = !isFixed;
        initSaveButton();
    });
}

// --- Opening

void CodeEditorWidget::showOpened(const QString &fileId, const QString &fileName, const QRect &area)
{
    setFileId(fileId);
    setFilename(fileName);
    setArea(area);
    generateMinSize(SmallestWidth, 0);
    m_work->file.windowId = fileId;
    const quint64 savedFile = userFileIn(m_work->address);
    m_work->file.userFileId = savedFile != 0 ? savedFile : userFileIdOf(fileId);
    m_openTime = QDateTime::currentMSecsSinceEpoch();
    initSaveButton();
    updatePreviewButton();

    const QString suffix = QFileInfo(fileName.isEmpty() ? m_work->address : fileName).suffix();
    m_webView->setIsClassroom(true);
    m_webView->setWriter(Model::getLocalUserId());
    m_webView->setFileSuffix(suffix);
    m_widgetMgr->showWidgetOnCreate(this);
}

void CodeEditorWidget::openFile(const QString &fileId, const QString &fileName, const QRect &area,
    const QString &codeFileUrl, bool download)
{
    m_work->address = codeFileUrl;
    showOpened(fileId, fileName, area);
    if (download) {
        m_canSendStatus = false; // before there is a text
        fetchText();
        return;
    }
    if (isMine()) {
        m_work->goOnWithKept();
        m_work->file.isOthersToo
            = m_work->copy->read().isEmpty() && m_work->stateUid != Model::getLocalUserId();
        m_work->file.recallSaved(*m_work->copy);
    }
    if (m_work->file.isNewFile) {
        m_webView->setInitText(QString(""));
    } else if (isMine()) {
        if (!m_savedVersion.isEmpty()) // its user may save before the cloud has answered
            m_work->file.base = BaseVersions::create(m_savedVersion.split(','));
        fetchSavedText();
    }
    m_webView->initHtml();
}

void CodeEditorWidget::openEmptyFile(const QString &fileId, const QString &fileName, const QRect &area)
{
    m_work->file.isNewFile = m_work->file.isMade = true;
    EarlyKeys::keepUntil(m_webView, &TextWebView::textOpened);
    showOpened(fileId, fileName, area);
    sendStatus();
    QTimer::singleShot(0, this, &CodeEditorWidget::beginNewText); // it may ask something
}

void CodeEditorWidget::beginNewText()
{
    UnsavedWork::endNotice(m_work->file.keptAs());
    m_work->copy = m_work->file.findKept();
    const std::optional<QString> unsaved = askForUnsaved("ID_codeeditor_OpenUnsaved");
    if (!unsaved)
        return;
    m_webView->setInitText(QString("") + *unsaved);
    m_webView->initHtml();
}

// A text that was left unsaved may not be for the class, or not its user's.
std::optional<QString> CodeEditorWidget::askForUnsaved(const char *textId)
{
    const QString text = CodeFile::unsavedIn(*m_work->copy);
    if (text.isEmpty())
        return text;
    std::shared_ptr<UnsentText> copy = std::exchange(m_work->copy, nullptr); // it stays as it is meanwhile
    const QPointer<CodeEditorWidget> guard(this);
    const auto answer
        = ThemeMessageBox<0>::offerUnsaved(this, trId("ID_Information"), trId(textId), QMessageBox::No);
    if (!guard || hasClosed())
        return std::nullopt;
    if (answer == QMessageBox::Discard)
        copy->keep({});
    if (answer == QMessageBox::Yes && getAuthority()) {
        m_work->copy = std::move(copy);
        return text;
    }
    // Who may not write any more while he answers is asked again the next time: the class wouldn't get it.
    if (const QPointer<Model> model = Model::getInstance(); model && answer != QMessageBox::Yes)
        connect(model, &QObject::destroyed, [copy] {}); // held, and so not found again, until the class ends
    m_work->copy = m_work->file.findKeptOf({});
    return QString();
}

void CodeEditorWidget::fetchText()
{
    FileDownloader::fetch(
        onWebServer(m_work->address), this, [this](const QByteArray &bytes) { onDownloaded(bytes); },
        [this](int code, const QString &text) { showCriticalError(code, text); });
}

// Its owner is back. The class has the text, but doesn't know what of it is saved.
void CodeEditorWidget::fetchSavedText()
{
    const auto onFetched = [this](const QByteArray &bytes) {
        if (!m_work->file.savedText.isNull())
            return;
        m_work->file.savedText = DecodedText(bytes).text;
        m_work->file.base = baseOf(bytes);
        if (!m_savedVersion.isEmpty()) // somebody may have saved another text since
            *m_work->file.base = m_savedVersion.split(',');
        m_work->keepNow();
        tellOfLaterText();
    };
    FileDownloader::fetch(onWebServer(m_work->address), this, onFetched, [this](int, const QString &) {
        QTimer::singleShot(AgainMs, this, &CodeEditorWidget::fetchSavedText);
    });
}

// To the owner of a file that another member has opened as it is saved. What he has opened himself has the
// later text, or he didn't want it.
void CodeEditorWidget::tellOfLaterText()
{
    if (isMyOpen() || !mayPutAway() || m_work->file.savedText.isNull())
        return;
    withText([this](const QString &text) {
        if (!m_work->file.isUnchanged(text))
            return;
        const std::unique_ptr<UnsentText> kept = m_work->file.findKept();
        if (!CodeFile::unsavedIn(*kept).isEmpty() && !m_work->file.isOutdated(*kept))
            showTip(trId("ID_codeeditor_LaterTextKept").arg(filename()));
    });
}

void CodeEditorWidget::onDownloaded(const QByteArray &bytes)
{
    const DecodedText decoded(bytes);
    m_work->file.savedText = decoded.text;
    m_work->file.base = baseOf(bytes);
    m_savedVersion = m_work->file.base->last();
    // Keys of a list have preview parameters. There the flag is about changing the file elsewhere: the class
    // writes where its user can save that.
    const FileKey &key = m_work->file.key;
    const bool isForReading = !key.allowOperate && !(key.previewParams && saveRight().maySave);
    const bool isFixed = !decoded.isUtf8 || isForReading;
    if (!isFixed && isMine() && m_work->givesWay)
        m_work->goOnWithKept();
    else if (!isFixed && isMine())
        takeKept();
    std::optional<QString> unsaved = m_work->copy && !m_work->givesWay ? takeUnsaved() : QString();
    if (!unsaved)
        return;
    if (m_work->givesWay && !unsaved->isEmpty()) { // others have opened it while its user was asked
        makeOwnFile();
        unsaved = QString();
    }
    startSharing();
    m_webView->setInitText(
        unsaved->isEmpty() ? decoded.text : *unsaved, isFixed ? TextWebView::FixedFile : TextWebView::File);
    m_webView->initHtml();
}

// The newest. What others had taken away before they wrote that becomes a file of its own.
void CodeEditorWidget::takeKept()
{
    m_work->copy = m_work->file.findKept();
    while (sendToCloudDisk(*m_work->file.findLeft()))
        continue;
}

// Where the file has another text by now, it becomes a file of its own.
std::optional<QString> CodeEditorWidget::takeUnsaved()
{
    UnsavedWork::endNotice(m_work->file.keptAs());
    const QString text = CodeFile::unsavedIn(*m_work->copy);
    if (text.isEmpty() || !m_work->file.isOutdated(*m_work->copy))
        return CodeFile::isOfOthers(*m_work->copy) ? askForUnsaved("ID_codeeditor_OpenOthersText") : text;
    if (text == m_work->file.savedText) // a save was under way
        m_work->copy->keep({});
    else
        makeOwnFile();
    return QString();
}

// Of what the copy has.
void CodeEditorWidget::makeOwnFile()
{
    if (!sendToCloudDisk(*m_work->copy))
        m_work->copy = m_work->file.findKeptOf({}); // the next time
}

bool CodeEditorWidget::sendToCloudDisk(UnsentText &copy)
{
    const QString text = CodeFile::unsavedIn(copy);
    if (text.isEmpty() || CodeFile::sendToCloudDisk(filename(), 0, text).isEmpty())
        return false;
    copy.keep({});
    showTip(trId("ID_codeeditor_OutdatedCopy").arg(filename()));
    return true;
}

void CodeEditorWidget::onHtmlReady()
{
    KvoTrack::instance()->track(QStringLiteral("LoadingTips"),
        {{QStringLiteral("product_mode"), QStringLiteral("教室")},
            {QStringLiteral("page_name"), QStringLiteral("文本协作加载")},
            {QStringLiteral("event_duration"), (QDateTime::currentMSecsSinceEpoch() - m_openTime) / 1000.0}});
    if (m_work->state.isEmpty())
        m_webView->reportState();
    else
        m_work->showState();
    if (m_work->file.key.sourceKind == FileKey::Reference)
        m_webView->setReadOnly(true);
    joinClass();
    if (m_closing)
        QTimer::singleShot(LastStepsMs, this, [this] { settle(std::exchange(m_closing, nullptr)); });
}

void CodeEditorWidget::joinClass()
{
    enableControls();
    joinLiveEdits();
    loadFileFinished(true, ThumbnailDelayMs);
}

// --- Keeping in step

void CodeEditorWidget::reportStateForAll()
{
    if (isFirstClientAuthorized())
        m_webView->reportState();
}

void CodeEditorWidget::onBasicBreakDown()
{
    if (m_hasUntoldSteps || isAheadOfClass() || !m_unheardUntil.hasExpired())
        m_unheardUntil = QDeadlineTimer(QDeadlineTimer::Forever);
    EditorToolWindow::onBasicBreakDown();
}

void CodeEditorWidget::onSendPalette(const QString &status, bool sendBack)
{
    m_hasUntoldSteps = false;
    m_work->state = status;
    m_work->stateUid = Model::getLocalUserId();
    sendSharingInfo(MOLE::Palette, sendBack);
    if (!m_unheardUntil.isForever() && m_unheardUntil.remainingTime() > HeardMs)
        m_unheardUntil.setRemainingTime(HeardMs);
    m_work->keepSoon();
}

void CodeEditorWidget::onSendAntMove(const QString &status, bool sendBack)
{
    m_hasUntoldSteps = true;
    m_work->file.isOwnToo = true;
    m_work->leftFile = isAbandoned() ? ownFileName() : QString(); // see LeftText
    onWritten();
    m_antMoveList.append(status.toUtf8());
    sendSharingInfo(MOLE::AntMove, sendBack);
}

void CodeEditorWidget::onWritten()
{
    m_isWrittenOn = isAbandoned();
    m_work->keepSoon();
}

QString CodeEditorWidget::savedFileId() const
{
    const bool isOwners = m_work->file.belongsTo(Model::getLocalUserId());
    const quint64 savedFile = isOwners ? m_work->file.userFileId : userFileIn(m_work->address);
    return savedFile == 0
        ? fileId()
        : QString::number(savedFile) + QLatin1Char('-') + fileId().section(QLatin1Char('-'), 1);
}

void CodeEditorWidget::writeTail(StatusWriter &status)
{
    QString address = m_work->address;
    if (m_work->file.belongsTo(Model::getLocalUserId()) && m_work->file.userFileId != userFileIdOf(fileId()))
        address = withFile(address, m_work->file.userFileId);
    if (!m_savedVersion.isEmpty())
        address = withSavedVersion(address, m_savedVersion);
    status.text(address).text(m_work->state);
}

bool CodeEditorWidget::readTail(StatusReader &status, const Received &received)
{
    const QString address = status.text();
    const QString palette = status.text();
    if (!status.ok())
        return false;

    const QString codeFileUrl = withSavedVersion(address, {});
    const bool isOwners = !received.isFirst && m_work->file.belongsTo(Model::getLocalUserId());
    if (!isOwners) { // who saves it knows where it lies now
        m_work->address = codeFileUrl;
        m_savedVersion = versionIn(address);
    } else if (received.sourceUid == Model::getLocalUserId() && versionIn(address) != m_savedVersion) {
        onSavedElsewhere(codeFileUrl, versionIn(address));
    }
    if (!palette.isEmpty()) { // else it was sent before its sender's page was ready
        m_work->state = palette;
        m_work->stateUid = received.sourceUid;
    }
    if (!received.isFirst) {
        m_work->givesWay |= !m_canSendStatus; // the others know nothing of this one yet
        if (!isAbandoned()) { // its owner is back
            m_work->leftFile.clear();
            m_work->left.drop();
        }
        if (m_unheardUntil.isForever()) // back in the class, which is told now
            m_unheardUntil.setRemainingTime(TellingMs);
        if (!getAuthority())
            m_hasUntoldSteps = false; // the page has dropped what the class didn't take
        m_work->keepSoon();
        m_webView->setPaletteStatus(m_work->state, m_work->stateUid, received.isBack);
        return true;
    }
    m_work->file.isNewFile = codeFileUrl.isEmpty() || codeFileUrl == EmptyFileUrl;
    m_work->file.isMade = m_work->file.isNewFile && isMyOpen(); // its maker is back
    m_work->file.key = m_fileKey;
    openFile(fileId(), filename(), area(), codeFileUrl, false);
    return true;
}

// By another program of its owner, with what all had written.
void CodeEditorWidget::onSavedElsewhere(const QString &codeFileUrl, const QByteArray &version)
{
    m_work->address = codeFileUrl;
    m_savedVersion = version;
    if (const quint64 savedFile = userFileIn(codeFileUrl))
        m_work->goOnIn(savedFile);
    if (m_work->file.base)
        *m_work->file.base += version.split(',');
    withText([this, version](const QString &text) {
        if (contentVersion(text.toUtf8()) != version)
            return;
        m_work->file.savedText = text;
        m_work->keepNow();
    });
}

QByteArray CodeEditorWidget::writeEdits(MOLE::MoleType type)
{
    if (type != MOLE::AntMove)
        return QByteArray();
    QByteArray steps;
    for (const QByteArray &step : qAsConst(m_antMoveList))
        steps.append(step).append('\0');
    m_antMoveList.clear();
    return steps;
}

// The relay has checked whether the sender may write. They may be from before the sender lost authority.
void CodeEditorWidget::readEdits(const QByteArray &data, quint64 sourceUid, MOLE::MoleType type)
{
    const QPointer<Model> model = Model::getInstance();
    if (type != MOLE::AntMove || !model)
        return;
    const QString author = model->getUserName(sourceUid);
    m_work->noteOthers();
    onWritten();
    StatusReader steps(data);
    while (!steps.atEnd()) {
        const QString step = steps.text();
        if (!steps.ok())
            return;
        m_webView->setAntMoveStatus(step, sourceUid, author);
    }
}

// --- Language, authority, keys

void CodeEditorWidget::onInitLanguageList(const QVector<QPair<QString, QString>> &languages)
{
    QStringList names;
    m_languageSuffixes.clear();
    for (const auto &[name, suffix] : languages) {
        names.append(name);
        m_languageSuffixes.insert(name, suffix);
    }
    m_controlForm->initLanguageList(names);
}

void CodeEditorWidget::onLangChangeNotify(const QString &name)
{
    m_controlForm->setLanguage(name);
    updatePreviewButton();
}

void CodeEditorWidget::setAuthority(bool authority)
{
    EditorToolWindow::setAuthority(authority);
    m_webView->setAuthority(authority);
}

void CodeEditorWidget::setAsActiveWidget(bool active)
{
    EditorToolWindow::setAsActiveWidget(active);
    m_controlForm->setProperty("actived", active);
    repolish(m_controlForm);
}

QPixmap CodeEditorWidget::captureContent()
{
    return m_webView->grab();
}

void CodeEditorWidget::keyPressEvent(QKeyEvent *event)
{
    if (event->matches(QKeySequence::Save))
        m_controlForm->isSaveButtonAvailable() ? saveFileContent(SaveButton) : tellWhoMaySave();
    QWidget::keyPressEvent(event);
}

void CodeEditorWidget::onPenPageUpButtonClicked()
{
    scrollPage(m_webView->page(), 1);
}

void CodeEditorWidget::onPenPageUpButtonDblClicked()
{
    m_webView->page()->fakePageUp();
}

void CodeEditorWidget::onPenPageDownButtonClicked()
{
    scrollPage(m_webView->page(), -1);
}

void CodeEditorWidget::onPenPageDownButtonDblClicked()
{
    m_webView->page()->fakePageDown();
}
