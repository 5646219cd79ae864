#pragma once

#include <QJsonDocument>

class ImageViewer;
class StatusReader;
class StatusWriter;

// What an image window adds to its status: its picture or its list of them, and which part of the picture
// shows.
struct ImageViewTail
{
    enum Content { OnePicture, List };

    QJsonDocument content; // an object or an array
    int index = 0; // of the picture shown, in a list
    int rotation = 0;
    // Relative to the size of the viewer.
    double centerX = 0.5;
    double centerY = 0.5;
    double width = 1;
    double height = 1;

    void takeView(const ImageViewer &viewer);
    void showWhole(int turn) { *this = {content, index, turn}; }
    void applyPlace(ImageViewer &viewer) const;

    // The same part of the same picture, also in a viewer of another shape.
    bool showsAs(const ImageViewTail &other) const;

    void write(StatusWriter &status) const;
    bool read(StatusReader &status, Content kind); // false: damaged, nothing was taken
    static ImageViewTail fromBytes(const QByteArray &tail); // of either kind, without content if damaged
};
