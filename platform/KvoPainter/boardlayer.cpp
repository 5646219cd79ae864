#include "boardlayer.h"

BoardLayer::BoardLayer(QObject *parent)
    : QObject(parent)
{ }

BoardLayer::~BoardLayer()
{
    close();
}

void BoardLayer::edit(const BoardEdit &edit)
{
    m_document.apply(edit);
    send(edit);
}

void BoardLayer::send(const BoardEdit &) { }

void BoardLayer::clear()
{
    m_document.clear();
}

void BoardLayer::open(const QString &, int) { }
void BoardLayer::close() { }
void BoardLayer::receive(const QByteArray &, quint64) { }
void BoardLayer::clearedBy(quint64) { }
