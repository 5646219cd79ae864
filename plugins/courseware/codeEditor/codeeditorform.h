#pragma once

#include "filekey.h"

#include <QUrl>
#include <QWidget>

#include <memory>

class GameSaver;
namespace Ui {
class CodeEditorForm;
}

// A text outside a class, to be read, or the web page that such a file stands for.
class CodeEditorForm final : public QWidget
{
    Q_OBJECT

public:
    enum Mode { Text = 0, Link = 1, Game = 2, Html = 3 }; // what the file holds, whatever its name says

    CodeEditorForm(Mode mode, const FileKey &key, QWidget *parent);
    ~CodeEditorForm() override;

    void setFileSuffix(const QString &suffix); // chooses the language
    void download(const QUrl &url);

    // Of an HTML file, which opens as a page.
    void showSource();
    void showPreview();
    bool showsSource() const;

    bool isUnsaved() const { return m_isUnsaved; }
    bool holdsEntries() const; // the page of a link, or of an HTML file

    QWidget *controlBar() const;
    GameSaver *gameSaver() const { return m_gameSaver; } // null but for games

signals:
    void langChangeNotify(const QString &name);
    void signalLoadFinished(); // of a page or the editor, successful or not
    void signalCloseWidget(); // there is no file to show

private:
    void fileDownloaded(const QByteArray &bytes);
    void showCriticalError(const QString &errorString);
    void showTip(const char *textId);
    void showPage(const QUrl &url); // empty: there is none
    void onLoadFinished(bool ok);

    const std::unique_ptr<Ui::CodeEditorForm> ui;
    const Mode m_mode;
    const FileKey m_key;
    GameSaver *m_gameSaver = nullptr;
    QUrl m_url;
    QString m_text; // of what can be shown as one
    bool m_isUnsaved = false; // it is what this user wrote in a class, and the file lacks
    bool m_hasLoaded = false; // something: then the browser says what is wrong with further pages
};
