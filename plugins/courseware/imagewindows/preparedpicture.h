#pragma once

#include <KvoPainter/boardsnapshot.h>

#include <QImage>

#include <functional>
#include <memory>

class QObject;

// A picture on its way to the cloud, as it was drawn on at one moment. Its files go with the last holder.
class PreparedPicture final
{
public:
    enum Board { Beside, Within }; // in a file of its own, or behind the end of the picture's

    // Writes the files on a worker. done comes on the GUI thread and never inside this call, null when they
    // can't be written, and not at all when the context has gone.
    using Done = std::function<void(const std::shared_ptr<PreparedPicture> &)>;
    static void prepare(
        BoardSnapshot board, Board place, const QString &suffix, QObject *context, const Done &done);

    ~PreparedPicture();

    const QString picturePath; // with the strokes
    const QString boardPath;
    QImage thumbnail;

private:
    PreparedPicture(Board place, const QString &suffix);
    bool write(const BoardSnapshot &board);
};
