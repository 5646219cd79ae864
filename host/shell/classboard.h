#pragma once

#include "posters.h"

#include <KvoPainter/boardloader.h>
#include <KvoPainter/boardmerge.h>
#include <KvoPainter/boardsnapshot.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QSet>
#include <QTimer>
#include <QWidget>

#include <map>
#include <optional>

class KvoXPainter;
class PosterBar;

struct UnsavedBoard
{
    Poster poster;
    BoardSnapshot drawn; // as it was then, if it showed; only there others can take something away
};

// The class's own board behind all windows. Board files and pictures hang on it, and everybody draws on them;
// the files stay as they are. What was drawn on one stays until the class ends, also while it doesn't hang
// there, and when its file is saved anew and opened again.
class ClassBoard final : public QWidget
{
    Q_OBJECT
    Q_PROPERTY(bool allInView READ isAllInView)
    Q_PROPERTY(bool empty READ isEmpty)
    Q_PROPERTY(double page READ page)

public:
    explicit ClassBoard(QWidget *parent = nullptr);

    void enterClass();
    void leaveClass();
    void setEditable(bool editable);

    int barHeight() const; // at the upper edge
    Poster shown() const; // without a key: the board itself
    double page() const { return m_page; }
    bool isEmpty() const; // nobody has drawn on what shows
    bool hasUnseenDrawings() const; // on what hung there and never showed here, and nobody has saved
    // What was drawn on goes with the class unless somebody saves it. Here: files that this member has hung
    // there, also if they were taken off since; for teachers and the last one here those of all, and the
    // board itself.
    std::vector<UnsavedBoard> unsaved();
    static bool isLastHere(); // not while the line is broken: the others may be there
    bool save(const std::vector<UnsavedBoard> &boards); // as new files on the cloud disk

    bool isAllInView() const; // of what was drawn on what shows
    void clearDrawings(const Poster &poster); // for everybody
    bool turn(int pages); // for everybody; false: there are none

signals:
    void barToggled();
    void opened(const QString &name); // by this member
    void saved(const QString &path, const FileOrigin &origin); // as a new file, which goes
    void notice(const QString &text);
    void noticeOutdated(const QString &text);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override; // what the board itself leaves
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    struct Loaded
    {
        Poster poster; // as it was loaded
        LoadedBoard board;
    };

    struct Replaced
    {
        Poster poster;
        quint64 by;
    };

    struct Saved
    {
        QByteArray content; // its fingerprint
        QByteArray id; // of what it has become. With what is drawn on it later it becomes the same file …
        BoardAmount held = {}; // … unless some of this has gone
    };

    bool isUnsaved(const Loaded &loaded) const;
    void tellSaved(const QString &key, const Saved &saved);
    BoardLoader *load(const QUrl &url); // goes by itself
    BoardLoader *load(const Poster &poster); // and notes whether it can't be had
    void open(const QUrl &url, const QString &name, bool editable);
    void tell(const QByteArray &step);
    void tellWhoReplaces(const Replaced &replaced);
    void follow();
    void fetch(const Poster &poster);
    void dropRemoved();
    void fetchToSave();
    void goTo(double page);
    void showPage(double page);
    void drawAtEdge(const QMouseEvent &event);
    void updateEditable();
    void arrange();

    KvoXPainter *m_painter;
    PosterBar *m_bar;
    Posters m_posters;
    std::map<QString, Loaded> m_boards; // by key
    std::map<QString, Saved> m_saved; // by key: what a member has saved
    std::optional<QString> m_shown; // key; none: see m_hindrance
    QUrl m_shownUrl;
    QString m_fetched; // key of what is being loaded
    QSet<QString> m_failed; // keys of what couldn't be loaded
    QString m_hindrance;
    double m_page = 0;
    std::optional<Replaced> m_replaced; // since follow(), which tells of it if it is still so
    QString m_turnNotice; // names the member who has turned to what shows
    bool m_startsOver = false; // the class tells again what hangs there
    bool m_catchesUp = false; // and all that hung and showed there before
    int m_onTheirWay = 0; // own steps; pages that others turned before them don't count any more
    QTimer m_turning;
    QTimer m_following;
    bool m_isEditable = false;
    std::optional<QPoint> m_press; // may become a stroke, though this member mustn't draw
    bool m_drawsAtEdge = false; // since the press
};
