#pragma once

#include "boarddocument.h"

#include <QPointer>

#include <memory>

class Model;

// What lies under one name of a board, and its way to and from the other members.
class BoardLayer final : public QObject
{
    Q_OBJECT

public:
    enum Direction { Receive = 1, Send = 2 };

    ~BoardLayer() override;

    BoardDocument &document() { return m_document; }

    // Here and for the others. What the document has already stays as it is; but after a broken line it may
    // have started over since.
    void edit(const BoardEdit &edit);
    void finishLine(const AddPoints &points); // all: the class keeps them in place of the pieces they came in
    void endText(const BoardId &text); // that was hidden while it was written
    void clear(); // here and for the others
    void clearDrawings(); // the same; how the picture below lies, and as what all was saved, stays
    void tellTurn(int angle); // of that picture, for what is drawn from now on
    void turnPicture(int angle); // what is drawn goes. For the class both count, or neither
    bool clearButMarks(); // true: there are some
    // What this member alone has drawn since it was saved. False: there is nothing else, and all stays.
    bool removeOwn();
    void markSaved(const QVector<BoardEdit> &file); // what it holds
    // For all members the layer then holds what these edits make. A layer that does already stays untouched.
    void load(const QVector<BoardEdit> &edits);
    bool holdsJust(const QVector<BoardEdit> &edits) const;

    void stayClosed() { m_staysClosed = true; } // no channel will ever be opened
    void takeOver(const BoardDocument &document); // of such a layer, in place of what it holds

    // What lies under all edits, the same for all members. Clearing leaves it. The edits stay when another
    // version of it comes in its place.
    void layOver(const std::shared_ptr<const BoardDocument> &ground);
    // What somebody has removed of it, or rubbed out in part.
    void bringGroundBack(bool onlyPictures);

    bool isAllDrawnIn(const QRectF &area) const; // what lies under it aside

    QByteArray fingerprint() const; // see fingerprintOf()
    // For the class, too: what has this fingerprint is saved, or given up.
    void settle(const QByteArray &fingerprint);
    QByteArray settledAs() const;

    // Since it was loaded.
    bool isModified() const { return m_document.revision() != m_unmodified; }
    void setModified(bool on) { m_unmodified = m_document.revision() - (on ? 1 : 0); }

    // From then on the layer shows what the channel holds. Edits made without a channel follow into it.
    void open(const QString &channel, int directions);
    void close();
    bool isShared() const; // with a class
    bool isTold() const; // all that the class had when the channel opened
    static bool isOwn(const BoardId &item); // drawn on any board of this class, since this program began
    static bool isOwnAlone(const BoardItem &item); // and is neither saved nor has letters of others

signals:
    void told();

private:
    void beginAnew(const std::optional<TurnPicture> &turn);
    void remove(const QVector<BoardId> &items);
    void send(const BoardEdit &edit, int keySize = 0); // see Model::sendFootpath()
    void fixText(const BoardId &id);
    void startOver(bool comesAgain = false);
    void awaitText(const BoardEdit &edit);
    QVector<BoardLayer *> others() const; // of this member that show the same channel
    void receive(const QByteArray &record, quint64 uid);

    BoardDocument m_document;
    std::shared_ptr<const BoardDocument> m_ground; // null: nothing
    int m_unmodified = 0; // revision of the document
    mutable QByteArray m_fingerprint; // of a full board it takes long …
    mutable int m_fingerprinted = -1; // … so it belongs to this revision
    QPointer<Model> m_class; // null: closed
    QString m_channel;
    int m_directions = 0;
    QVector<BoardEdit> m_unsent;
    bool m_staysClosed = false;
    bool m_isTold = false;
    bool m_keepsText = false; // the hidden one: the class may have another one …
    bool m_awaitsText = false; // … or none
};
