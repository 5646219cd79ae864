/*
 * Shows a file read-only as text, or the page that it stands for, in one web view. download()
 * fetches the bytes and fileDownloaded() goes by the mode: Text and Html are decoded and checked
 * for what this user left unsaved, Link and Game yield an address to load. showSource() and
 * showPreview() switch between text and page, and whether the bottom bar is hidden is the only
 * record of which one is on.
 */
#include "codeeditorform.h"

#include "codefile.h"
#include "common/gamefile.h"
#include "common/gamesaver.h"
#include "common/pagespinner.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/unsavedwork.h"
#include "common/webserver.h"
#include "sharingwidgetmgr/windowfileid.h"
#include "ui_codeeditorform.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/unsenttext.h>

namespace {

constexpr int MostLetters = 4 * 1024 * 1024; // the editor takes half a minute for ten times as many

// As this user would open it in a class.
CodeFile fileInClass(const FileKey &key, const DecodedText &content)
{
    const bool isOnDisk = key.sourceKind == FileKey::OwnDisk; // where a student has the teacher's files, too
    CodeFile file;
    file.key = key;
    // The id is made with the owner's uid for a file on this disk, otherwise with this user's.
    file.windowId
        = windowFileId(key, isOnDisk ? key.fileOwnerUid : KvoEngine::CoreEngine::instance()->userId(), {});
    file.savedText = content.text;
    file.isWritable = content.isUtf8 && key.allowOperate;
    return file;
}

// What this user wrote there and hasn't saved. It stays for the next class.
QString unsavedText(const CodeFile &file)
{
    if (file.savedText.size() > MostLetters)
        return QString(); // no class opens such a long text
    UnsavedWork::endNotice(file.keptAs());
    const std::unique_ptr<UnsentText> copy = file.findKept();
    // An outdated copy counts as none, so the caller goes on with the saved text.
    return file.isOutdated(*copy) ? QString() : CodeFile::unsavedIn(*copy);
}

} // namespace

CodeEditorForm::CodeEditorForm(Mode mode, const FileKey &key, QWidget *parent)
    : QWidget(parent)
    , ui(new Ui::CodeEditorForm)
    , m_mode(mode)
    , m_key(key)
{
    ui->setupUi(this);
    ui->errorTip->setText(trId("ID_codeeditorform_ErrorTip"));
    ui->pushButton->setText(trId("ID_SAVE"));
    ui->pushButton->setVisible(mode == Game);
    ui->comboBox_language->setVisible(mode != Game);
    ui->comboBox_language->setPopupTop(true);
    ui->widget_bottom->setVisible(mode == Game);

    TextWebView *view = ui->webview;
    setFocusProxy(view);
    view->setIsClassroom(false);
    view->setReadOnly(true);
    view->setTheme(QCefWebPage::NormalTheme);
    spinUntilLoaded(view);
    view->page()->setOpenLinkPolicy(QCefWebPage::OpenInSameView);
    if (mode == Link)
        view->page()->followEntries(QCefWebPage::Words);
    connect(view->page(), &QCefWebPage::loadFinished, this, &CodeEditorForm::onLoadFinished);

    connect(
        view, &TextWebView::signalInitLanguageList, this, [this](const TextWebView::Languages &languages) {
            ui->comboBox_language->clear();
            for (const auto &language : languages)
                ui->comboBox_language->addItem(language.first);
        });
    connect(view, &TextWebView::langChangeNotify, ui->comboBox_language, &QComboBox::setCurrentText);
    connect(view, &TextWebView::langChangeNotify, this, &CodeEditorForm::langChangeNotify);
    // textActivated comes only from the user, so a name that the page sets above isn't sent back
    // to it.
    connect(ui->comboBox_language, &QComboBox::textActivated, view, &TextWebView::setCodeLanguage);

    if (mode == Game) {
        m_gameSaver = new GameSaver(this, ui->pushButton, key);
        m_gameSaver->follow(view);
    }
}

// Here Ui::CodeEditorForm is complete; with the header's forward declaration alone the unique_ptr
// couldn't delete it.
CodeEditorForm::~CodeEditorForm() = default;

void CodeEditorForm::setFileSuffix(const QString &suffix)
{
    ui->webview->setFileSuffix(suffix);
}

QWidget *CodeEditorForm::controlBar() const
{
    return ui->widget_bottom;
}

// --- The file

void CodeEditorForm::download(const QUrl &url)
{
    // showPreview() loads the page from here, not from the bytes that are fetched.
    m_url = url;
    FileDownloader::fetch(
        url, this, [this](const QByteArray &bytes) { fileDownloaded(bytes); },
        [this](int, const QString &text) { showCriticalError(text); });
}

void CodeEditorForm::fileDownloaded(const QByteArray &bytes)
{
    switch (m_mode) {
    case Text:
    case Html: {
        const CodeFile file = fileInClass(m_key, DecodedText(bytes));
        const QString unsaved = unsavedText(file);
        m_isUnsaved = !unsaved.isEmpty();
        // MostLetters is 4,194,304: a text of 5,000,000 is cut to 4,194,305, so showSource() sees
        // one too many, shows the tip and hands on 4,194,304. A text of just 4,194,304 passes
        // without the tip.
        m_text
            = (m_isUnsaved ? unsaved : file.savedText).left(MostLetters + 1); // which says that there is more
        if (file.isWritable
            && file.saveRight(KvoEngine::CoreEngine::instance()->userId(), false, true).maySave)
            ui->label_whereToEdit->setText(trId("ID_codeeditor_EditInClass"));
        // An HTML file with unsaved text opens as source, since the page comes from the address
        // and would lack that text.
        if (m_mode == Text || m_isUnsaved)
            showSource();
        else
            showPreview();
        break;
    }
    case Link:
        showPage(pageInFile(QString::fromUtf8(bytes)));
        break;
    case Game: {
        const GameFile game = GameFile::read(bytes);
        m_gameSaver->setImage(game.image);
        m_gameSaver->setBase(baseOf(bytes));
        // A game without a page skips begin(), and the empty address brings up the error widget.
        showPage(game.page.isEmpty() ? game.page : m_gameSaver->begin(game.page));
        break;
    }
    }
}

void CodeEditorForm::showCriticalError(const QString &errorString)
{
    // The form may be deleted while the message box waits for an answer; then the signal must not
    // be emitted.
    const QPointer<CodeEditorForm> guard(this);
    ThemeMessageBox<0>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
        errorString + QStringLiteral("\n\n") + trId("ID_documenteditor_FileWillClosed"));
    if (guard)
        emit signalCloseWidget();
}

// --- The view

void CodeEditorForm::showSource()
{
    // One tip at most: for a long unsaved text it is the one about the cut.
    if (m_text.size() > MostLetters)
        showTip("ID_codeeditor_OnlyBeginning");
    else if (m_isUnsaved)
        showTip("ID_codeeditor_ShowsUnsaved");
    ui->webview->setInitText(m_text.left(MostLetters));
    ui->webview->page()->followEntries(QCefWebPage::NoEntries);
    ui->webview->initHtml();
    ui->stackedWidget->setCurrentWidget(ui->webview);
    ui->widget_bottom->show();
}

void CodeEditorForm::showTip(const char *textId)
{
    constexpr int ReadingMs = 8000;
    auto *tip = new BalloonTipInRoom(this, ReadingMs);
    tip->setText(trId(textId), Qt::PlainText);
    tip->setTopmost();
    tip->show();
}

void CodeEditorForm::showPreview()
{
    ui->widget_bottom->hide();
    ui->webview->page()->followEntries(QCefWebPage::Words);
    showPage(m_url);
}

bool CodeEditorForm::showsSource() const
{
    // isVisible() would also be false while a parent is hidden; isHidden() tells of the bar's own
    // state. For a game this is true from the start.
    return !ui->widget_bottom->isHidden();
}

bool CodeEditorForm::holdsEntries() const
{
    return ui->webview->page()->holdsEntries();
}

void CodeEditorForm::showPage(const QUrl &url)
{
    if (url.isEmpty()) {
        ui->stackedWidget->setCurrentWidget(ui->errorMaskWidget);
        return;
    }
    ui->stackedWidget->setCurrentWidget(ui->webview);
    ui->webview->load(url);
}

void CodeEditorForm::onLoadFinished(bool ok)
{
    // The empty address only brings up the error widget and loads nothing, so this can't go round
    // in circles. Once something has loaded, a failure leaves the view in front.
    if (!ok && !m_hasLoaded)
        showPage(QUrl());
    m_hasLoaded |= ok;
    emit signalLoadFinished();
}
