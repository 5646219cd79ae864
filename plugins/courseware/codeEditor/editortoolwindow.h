#pragma once

#include "webapps/pagewindow.h"

#include <QPointer>

class EditorControlBar;

// Base of the windows in which a class writes together: code files and online documents. A member who
// only watches can't use anything in them, or read alone at most. Only teacher, assistants and opener close
// one; others read why.
class EditorToolWindow : public PageWindow
{
    Q_OBJECT

public:
    static constexpr int SmallestWidth = 496; // reference units

    ~EditorToolWindow() override;

    QString getMoleName(MOLE::MoleType type) override;
    void setAuthority(bool authority) override;

public slots:
    QString nickname() const; // of the local member
    void showErrorHint(const QString &text);
    void showCriticalError(int, const QString &text); // closes the window once that has been read
    void deinit() override;

protected:
    EditorToolWindow(WidgetType type, const FileKey &key, QWidget *parent);

    // Title bar, page, bar. An electronic classroom has the bar's controls in the frame of the window.
    void setContent(KvoWebView *page, EditorControlBar *bar);
    void enableControls(); // once the page is ready
    // While the class doesn't scroll together: members who only watch may scroll the page, which has to be
    // read-only for them.
    void setReadsFreely(bool readsFreely);

    // From now on what the others send live under getMoleName(MOLE::AntMove) comes to readEdits().
    void joinLiveEdits();

    double smallestScale() const override { return 0.85; } // its text is to be read in small classrooms, too
    void closeEvent(QCloseEvent *event) override;

private:
    void onControlCodeEditor(bool open, bool &suc, QString &errorMsg); // spoken
    void leaveLiveEdits();
    void updateEnabled(bool authority);

    QWidget *m_controls = nullptr; // holds them
    bool m_isReady = false;
    bool m_readsFreely = false;
    bool m_hearsLiveEdits = false;
};
