#include "textwebview.h"

TextWebView::TextWebView(QWidget *parent)
    : KvoWebView(parent)
{ }

void TextWebView::setFileSuffix(const QString &suffix)
{
    m_fileSuffix = suffix;
}

QString TextWebView::fileSuffix() const
{
    return m_fileSuffix;
}

void TextWebView::setInitText(const QString &) { }
void TextWebView::setIsClassroom(bool) { }
void TextWebView::setAuthorName(const QString &) { }
void TextWebView::setUserFileId(quint64) { }

void TextWebView::initHtml()
{
    qWarning() << "there is no editor yet";
}

bool TextWebView::loadFinished() const
{
    return false;
}

void TextWebView::setReadOnly(bool) { }
void TextWebView::setEditorTheme(const QString &) { }
void TextWebView::setCodeLanguage(const QString &) { }

QString TextWebView::currentLanguage() const
{
    return m_language;
}

void TextWebView::setSyncScroll(bool) { }
void TextWebView::saveContent(const std::function<void(const QString &)> &) { }
void TextWebView::setPaletteStatus(const QString &, quint64) { }
void TextWebView::setAntMoveStatus(const QString &, quint64) { }
