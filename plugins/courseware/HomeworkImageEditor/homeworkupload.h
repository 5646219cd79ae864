#pragma once

#include <QJsonObject>
#include <QObject>

#include <memory>

struct BoardSnapshot;
class PreparedPicture;
class ResponsePod;

// Saves one picture of a homework: writes it with its strokes, sends it and its board file, and asks where
// the service keeps them. Deletes itself after its end.
class HomeworkUpload final : public QObject
{
    Q_OBJECT

public:
    // record: of the picture as it is now. fileName: for the service. sid: of the school, or the user's own
    // id.
    HomeworkUpload(const QJsonObject &record, const QString &fileName, quint64 sid, QObject *parent);

    void start(BoardSnapshot board);

signals:
    // One of the two, never inside start().
    void saved(const QJsonObject &record, const QJsonArray &fileRecords); // the record names the new files
    void failed(const QString &text); // for the user

private:
    void send(const QString &path, const QString &fileName, const char *idKey);
    void onSent(const ResponsePod &response, const char *idKey);
    void askForPaths();
    void takePaths(const QJsonArray &fileRecords);
    void end(const QString &error);

    QJsonObject m_record;
    const QString m_fileName;
    const quint64 m_sid;
    std::shared_ptr<PreparedPicture> m_files;
    int m_sending = 0;
    QString m_error;
};
