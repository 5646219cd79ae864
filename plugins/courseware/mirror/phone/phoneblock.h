#pragma once

#include <QImage>

class QIODevice;

// What the program that receives a phone says, one block at a time. It is another program: nothing in a block
// is taken for granted.
class PhoneBlock final
{
public:
    enum Type : quint8 { Picture = 0, Sound = 1, Started = 2, Stopped = 3 };

    PhoneBlock() = default;
    explicit PhoneBlock(const QByteArray &block); // without its size

    int type() const { return m_type; } // -1: none
    QImage picture() const; // null: there is none, or it makes no sense

    struct Pcm
    {
        QByteArray data;
        int frames = 0; // 0: there are none, or they make no sense
    };
    Pcm sound() const;

private:
    int m_type = -1;
    QByteArray m_payload;
};

// Cuts a stream into blocks.
class PhoneBlockReader final
{
public:
    enum Result { Read, Incomplete, Broken }; // Broken: nothing after it can be understood

    Result read(QIODevice &device, PhoneBlock &block);
    void reset() { m_blockSize = 0; }

private:
    quint32 m_blockSize = 0; // of the block that is on its way; 0: not known yet
};
