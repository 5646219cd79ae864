#pragma once

#include "kvowebview.h"

#include <QJsonArray>
#include <QJsonObject>
#include <QPair>
#include <QVector>

#include <functional>

// A page that edits code and plain text. Several members write in one text when each view's states and steps
// are handed to the others' views, in any order, also twice.
//
// As any web view it may show other pages too; initHtml() brings the editor back.
class TextWebView final : public KvoWebView
{
    Q_OBJECT

public:
    using Languages = QVector<QPair<QString, QString>>; // name and suffix, which may be empty

    explicit TextWebView(QWidget *parent = nullptr);

    // --- Before initHtml()

    void setFileSuffix(const QString &suffix); // chooses the language
    QString fileSuffix() const { return m_fileSuffix; } // as it was given
    // The whole file. Its byte-order mark and its line ends come back in saveContent(). Without a text the
    // page waits for the others' state, and nobody can write in it before. In a fixed one, nor after.
    enum Origin { NewText, File, FixedFile };
    void setInitText(const QString &text, Origin origin = NewText);
    void setIsClassroom(bool isClassroom); // dark, and tells the others
    void setWriter(quint64 uid) { m_writer = uid; } // who uses it, for the others

    void initHtml(); // loads the editor, which reports signalReady; again when the page has crashed
    bool loadFinished() const { return m_isReady; }
    bool hasText() const { return m_hasText; } // false: the page still waits for the others' state

    // --- Any time

    void setReadOnly(bool readOnly);
    void setEditorTheme(const QString &theme); // "default" is light, "classroom" dark
    void setCodeLanguage(const QString &name);
    QString currentLanguage() const { return m_language; }
    void setSyncScroll(bool on); // for all members

    // The text on screen, later. Only once the page is ready; never called when the page goes before.
    void saveContent(const std::function<void(const QString &text)> &handler);

    // --- The others

    void setAuthority(bool authority); // to tell them anything
    // What uid's view has told, once the page is ready. comesBack: this view was without the others for a
    // while, and gives way where they have another file by now.
    void setPaletteStatus(const QString &status, quint64 uid, bool comesBack = false);
    void setAntMoveStatus(const QString &status, quint64 uid, const QString &author);
    void reportState(); // through sendPalette, if there is anything to tell

signals:
    void signalInitLanguageList(const TextWebView::Languages &languages);
    void signalReady();
    void textOpened(); // from now on one can write in it: without a text of its own, later than signalReady
    void langChangeNotify(const QString &name); // also by others
    void syncChangeNotify(bool on); // by others
    void fixedChanged(bool isFixed); // whoever has set the text: see setInitText()

    // For the others: the whole state, and what has just been changed. sendBack: it is to come back here too.
    void sendPalette(const QString &status, bool sendBack);
    void sendAntMove(const QString &status, bool sendBack);
    void stateMissing(); // steps came, but no state after them: one member has to report his

private:
    friend class TextEditorBridge;

    QJsonObject settings();
    void onReady();
    void call(const char *function, const QJsonArray &arguments);

    bool m_isReady = false;
    bool m_hasText = false;
    quint64 m_writer = 0;
    QString m_fileSuffix;
    QJsonValue m_initText;
    Origin m_origin = NewText;
    QString m_theme;
    QString m_language;
    bool m_isClassroom = false;
    bool m_isReadOnly = false;
    bool m_hasAuthority = false;
    bool m_knownAuthority = false; // to the page, when it began
};
