#pragma once

#include <QStringListModel>
#include <QWidget>

class QListView;

// The names of all tabs, as it pops up from a window's title bar in full screen.
class WindowPopup final : public QWidget
{
    Q_OBJECT

public:
    WindowPopup();

    void setNames(const QStringList &names, int current);

signals:
    void clicked(int row);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QStringListModel m_popupModel;
    QListView *m_popupView;
};
