#pragma once

#include "boardedit.h"

#include <QObject>

#include <map>
#include <set>
#include <vector>

// What is on a board. Knows no view and no network: whoever made an edit, it comes in through apply().
class BoardDocument final : public QObject
{
    Q_OBJECT

public:
    BoardDocument();

    BoardId nextId(); // for an item or a time of one's own
    void setTeaches(bool on); // who writes here
    quint32 author() const { return m_author; } // of what nextId() gives
    void apply(const BoardEdit &edit);
    void clear();
    // In place of what is here; but the hidden text may stay as it is, if all that was here comes again.
    void takeOver(const BoardDocument &other, bool keepsHidden = false);

    const std::map<BoardId, BoardItem> &items() const { return m_items; } // from the lowest up
    const BoardItem *item(const BoardId &id) const;
    const BoardItem *itemAt(const QPointF &point, double reach) const; // the topmost
    bool wasRemoved(const BoardId &id) const { return m_removed.count(id) > 0; }
    const std::set<BoardId> &pictures() const { return m_pictures; }
    bool isEmpty() const;
    int turn(int otherwise) const; // of the picture below, in degrees, if anybody has told it
    const TurnPicture &lastTurn() const { return m_turn; } // without a time: none
    bool isFull() const { return m_isFull; } // it lacks what came last
    int revision() const { return m_revision; } // another one after every change
    const QString &settledAs() const { return m_settledAs; } // see SettleBoard

    void countChange(); // of something that is no item
    void setHidden(const BoardId &id, bool hidden); // here only, and one at a time
    bool hasHidden() const { return item(m_hidden); }
    void layOutTexts(); // else it happens a little later

signals:
    void changed(const QRectF &area); // in logical units
    void turned(int angle);

private:
    void take(const BeginStroke &edit);
    void take(const AddPoints &edit);
    void take(const PlaceText &edit);
    void take(const ChangeText &edit);
    void take(const RubOut &edit);
    void take(const RemoveItems &edit);
    void take(const MarkSaved &edit);
    void take(const SettleBoard &edit) { m_settledAs = edit.fingerprint; }
    void take(const MoveItems &edit);
    void take(const PlacePicture &edit);
    void take(const TurnPicture &edit);

    void keepEarly(const AddPoints &edit);
    void takeEarly(const BoardId &line);
    void fixText(BoardItem &text, const PlaceText &original);
    void layOutLater(const BoardId &text);
    void layOutSome();
    void layOut(BoardId text);
    void touch(const QRectF &area);
    bool canTake(const BoardItem &item);
    bool hasRoomFor(int weight);
    void add(const BoardItem &item);
    BoardItem *find(const BoardId &id);
    void see(const BoardId &id);

    std::map<BoardId, BoardItem> m_items;
    std::set<BoardId> m_pictures; // those among the items
    std::set<BoardId> m_removed; // the last ones, so that they don't come back when they arrive again
    std::vector<AddPoints> m_early; // until what comes before them on their lines is there
    std::set<BoardId> m_unlaid; // texts that have changed since
    BoardId m_lastLaid;
    TurnPicture m_turn;
    BoardId m_hidden; // also while it isn't there
    QString m_settledAs;
    int m_weight = 0; // of all items
    bool m_isFull = false;
    quint64 m_clock = 0;
    int m_revision = 0;
    quint32 m_author;
};

// What makes these items on an empty board.
QVector<BoardEdit> editsThatMake(const std::map<BoardId, BoardItem> &items);
