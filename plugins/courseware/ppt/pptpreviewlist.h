#pragma once

#include <QListView>

// The slides of a deck over the edge of its player.
class PptPreviewList final : public QListView
{
    Q_OBJECT

public:
    static constexpr int Width = 260;

    PptPreviewList(QAbstractItemModel *slides, QWidget *window);

signals:
    void slideChosen(int showIndex);
};
