/*
 * Loads the editor page and passes it settings and calls. The page first fetches settings()
 * through the bridge, then reports ready, and from then on call() runs scripts in it. Setters that
 * keep a field work before that as well, because settings() hands the field over; those that
 * merely call need a ready page.
 */
#include "textwebview.h"

#include "texteditorbridge.h"

#include <QJsonDocument>

namespace {

const QUrl EditorPage(QStringLiteral("qrc:/texteditor/index.html"));

} // namespace

TextWebView::TextWebView(QWidget *parent)
    : KvoWebView(parent)
    , m_theme(QStringLiteral("default"))
{
    // This view may show other pages too; the test accepts just origins with the editor page's
    // scheme, qrc.
    page()->setObjectsOnlyFor([](const QUrl &origin) { return origin.scheme() == EditorPage.scheme(); });
    registerObject(new TextEditorBridge(this), QStringLiteral("nativeEditor"));
    page()->setJavaScriptOutputEnabled(true);
    page()->followEntries(QCefWebPage::NoEntries);
    // Any load resets both flags, so no editor call is run in a page that isn't ready for it.
    connect(page(), &QCefWebPage::loadStarted, this, [this] { m_isReady = m_hasText = false; });
    // Connected first, so hasText() is already true when others hear textOpened.
    connect(this, &TextWebView::textOpened, this, [this] { m_hasText = true; });
}

// --- Before the page

void TextWebView::setFileSuffix(const QString &suffix)
{
    m_fileSuffix = suffix;
}

void TextWebView::setInitText(const QString &text, Origin origin)
{
    // If this is never called, the value stays JSON null, which the page can tell from an empty
    // text.
    m_initText = text;
    m_origin = origin;
}

void TextWebView::setIsClassroom(bool isClassroom)
{
    m_isClassroom = isClassroom;
    // Replaces the theme, so another one has to be set after this call.
    setEditorTheme(isClassroom ? QStringLiteral("classroom") : QStringLiteral("default"));
    page()->setBackgroundColor(isClassroom ? QColor(0x21, 0x21, 0x21) : Qt::white);
}

void TextWebView::initHtml()
{
    m_isReady = m_hasText = false;
    load(EditorPage);
}

QJsonObject TextWebView::settings()
{
    // Remembers what the page is told here, for onReady() to compare. The uid goes as a string
    // because a JavaScript number is exact only up to 2^53.
    m_knownAuthority = m_hasAuthority;
    return {
        {QStringLiteral("uid"), QString::number(m_writer)},
        {QStringLiteral("suffix"), m_fileSuffix},
        {QStringLiteral("text"), m_initText},
        {QStringLiteral("isNew"), m_origin == NewText},
        {QStringLiteral("isFixed"), m_origin == FixedFile},
        {QStringLiteral("theme"), m_theme},
        {QStringLiteral("isClassroom"), m_isClassroom},
        {QStringLiteral("readOnly"), m_isReadOnly},
        {QStringLiteral("authority"), m_hasAuthority},
    };
}

void TextWebView::onReady()
{
    // Must come before setAuthority(), or call() would drop it. If authority is granted between
    // settings() and here, the page still knows false and is told now.
    m_isReady = true;
    if (m_knownAuthority != m_hasAuthority) // it has changed since the page asked
        setAuthority(m_hasAuthority);
    emit signalReady();
}

// --- The page

// What comes before the page is ready stands in its settings.
void TextWebView::call(const char *function, const QJsonArray &arguments)
{
    if (!m_isReady)
        return;
    // JSON quoting keeps quotes and line breaks inside their literals, and the page spreads the
    // array into arguments: textEditor.setTheme(...["classroom"]).
    const QString values = QString::fromUtf8(QJsonDocument(arguments).toJson(QJsonDocument::Compact));
    page()->runJavaScript(
        QStringLiteral("textEditor.%1(...").arg(QLatin1String(function)) + values + QStringLiteral(")"));
}

void TextWebView::setReadOnly(bool readOnly)
{
    m_isReadOnly = readOnly;
    call("setReadOnly", {readOnly});
}

void TextWebView::setEditorTheme(const QString &theme)
{
    m_theme = theme;
    call("setTheme", {theme});
}

void TextWebView::setCodeLanguage(const QString &name)
{
    // Not kept in a field: before the page is ready, this has no effect.
    call("setLanguage", {name});
}

void TextWebView::setSyncScroll(bool on)
{
    call("setSynced", {on});
}

// As JSON, since a script's result ends at the first NUL.
void TextWebView::saveContent(const std::function<void(const QString &text)> &handler)
{
    if (!m_isReady)
        return;
    page()->runJavaScript(QStringLiteral("textEditor.content()"), [handler](const QVariant &result) {
        const QJsonDocument content = QJsonDocument::fromJson(result.toString().toUtf8());
        // Anything but an array, such as the empty result of a failed script, leaves the handler
        // uncalled.
        if (content.isArray())
            handler(content[0].toString());
    });
}

// --- The others

void TextWebView::setAuthority(bool authority)
{
    m_hasAuthority = authority;
    call("setAuthority", {authority});
}

void TextWebView::setPaletteStatus(const QString &status, quint64 uid, bool comesBack)
{
    call("takeState", {status, QString::number(uid), comesBack});
}

void TextWebView::setAntMoveStatus(const QString &status, quint64 uid, const QString &author)
{
    call("takeStep", {status, QString::number(uid), author});
}

void TextWebView::reportState()
{
    call("sendState", {});
}
