#pragma once

#include "kvowebview.h"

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
    using Languages = QVector<QPair<QString, QString>>; // name and suffix

    explicit TextWebView(QWidget *parent = nullptr);

    // --- Before initHtml()

    void setFileSuffix(const QString &suffix); // chooses the language
    QString fileSuffix() const; // as it was given
    void setInitText(const QString &text);
    void setIsClassroom(bool isClassroom); // dark, and reports what the others need
    void setAuthorName(const QString &name);
    void setUserFileId(quint64 id);

    void initHtml(); // loads the editor, which reports signalReady
    bool loadFinished() const; // it is ready

    // --- Any time: what comes too early waits

    void setReadOnly(bool readOnly);
    void setEditorTheme(const QString &theme); // "default" is light, "classroom" dark
    void setCodeLanguage(const QString &name);
    QString currentLanguage() const;
    void setSyncScroll(bool on);

    // The text on screen, later. Never called when the page goes before.
    void saveContent(const std::function<void(const QString &text)> &handler);

    // --- Of the other members, by whom. They are never reported back.

    void setPaletteStatus(const QString &status, quint64 uid);
    void setAntMoveStatus(const QString &status, quint64 uid);

signals:
    void signalInitLanguageList(const TextWebView::Languages &languages);
    void signalReady();
    void langChangeNotify(const QString &name); // also by others
    void syncChangeNotify(bool on);

    // For the others: the whole state, and what has just been changed. sendBack: it is to come back here too.
    void sendPalette(const QString &status, bool sendBack);
    void sendAntMove(const QString &status, bool sendBack);

private:
    QString m_fileSuffix;
    QString m_language;
};
