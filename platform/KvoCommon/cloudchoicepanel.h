#pragma once

#include <QWidget>

class QJsonArray;
class QLabel;
class QPushButton;
class QTreeWidget;

// A list of the cloud's to choose from, with a button to take the choice and one to leave it. Says so when
// the list doesn't come.
class CloudChoicePanel : public QWidget
{
    Q_OBJECT

signals:
    void signalOk();
    void signalCancel();

protected:
    CloudChoicePanel(const QString &okText, QWidget *parent);

    QTreeWidget *list() const { return m_list; }
    void load(const char *path); // of the cloud; the answer goes to fill()
    virtual void fill(const QJsonArray &entries) = 0;
    void setChosen(bool chosen);

private:
    QTreeWidget *m_list;
    QLabel *m_notice;
    QPushButton *m_ok;
};
