#pragma once

#include "boarddocument.h"

#include <QPointer>

class Model;

// What lies under one name of a board, and its way to and from the other members.
class BoardLayer final : public QObject
{
    Q_OBJECT

public:
    enum Direction { Receive = 1, Send = 2 };

    ~BoardLayer() override;

    BoardDocument &document() { return m_document; }

    void edit(const BoardEdit &edit); // here and for the others
    void send(const BoardEdit &edit); // for the others; here it has been applied
    void clear(); // here and for the others

    // From then on the layer shows what the channel holds. Edits made without a channel follow into it.
    void open(const QString &channel, int directions);
    void close();

private:
    void receive(const QByteArray &record, quint64 uid);

    BoardDocument m_document;
    QPointer<Model> m_class; // null: closed
    QString m_channel;
    int m_directions = 0;
    QVector<BoardEdit> m_unsent;
};
