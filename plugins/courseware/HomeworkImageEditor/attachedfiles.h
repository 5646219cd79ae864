#pragma once

#include <QWidget>

class QJsonArray;
class QJsonObject;

// Files that belong to a picture of a homework, such as a spoken comment: a button for each, in the picture's
// corner.
class AttachedFiles final : public QWidget
{
    Q_OBJECT

public:
    explicit AttachedFiles(QWidget *viewer);

    void setFiles(const QJsonArray &files); // with "fileId" and "fileName", as the page keeps them
    // For the user; empty: it can be opened. fileRecord: the service's.
    static QString whyNotOpen(const QJsonObject &fileRecord);

signals:
    void signalRequestHomeworkFile(const QString &fileId);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void moveToCorner();
};
