#pragma once

#include <QMap>
#include <QPointer>
#include <QScreen>
#include <QWidget>

class IPptMgr;
class QLabel;
class QStackedWidget;
class QTabBar;
class QToolButton;

// The second screen of the classroom, a window of its own. The teacher leads what is shown there with the bar
// at its lower edge; for the others it shows what the teacher put there.
class ExtendedScreen final : public QWidget
{
    Q_OBJECT

public:
    ExtendedScreen(IPptMgr *manager, const QWidget *classroom);

    void open(); // on the second display when there is one
    void leaveClass(); // the others keep their pages, and who has opened them gets them back
    void setConnected(bool isConnected); // else it shows nothing
    int pageCount() const { return m_pages.size(); }
    bool isOutOfSight() const; // also before the press that asks for it

signals:
    void windowAdded();
    void visibilityChanged(bool visible);
    void notice(const QString &text);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void changeEvent(QEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    enum Kind { Slides, Document, Sheet, Followed };
    struct Page
    {
        QPointer<QWidget> window;
        Kind kind = Followed;
    };

    void choosePlace();
    QRect roomOn(const QScreen *display) const;
    QRect cornerBesideClass() const;
    void moveIntoView();
    void addPage(QWidget *window, Kind kind, const QString &fileName);
    void removePage(const QString &fileId);
    void activate(QWidget *window);
    void showCurrent();
    Page *currentPage();

    void fitPage();
    void setFreeRead(bool freeRead);

    IPptMgr *m_manager;
    const QWidget *const m_classroom;
    QPointer<QScreen> m_display; // on which it was opened
    QMap<QString, Page> m_pages; // by file id
    QTabBar *m_tabs;
    QStackedWidget *m_stack;
    QLabel *m_empty;
    QWidget *m_controls;
    QToolButton *m_fitWidth;
    QToolButton *m_fitPage;
    QToolButton *m_freeRead;
    int m_classPresses = 0; // since it came to the front
    bool m_isConnected = true;
};
