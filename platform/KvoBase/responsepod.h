#pragma once

#include <QByteArray>
#include <QJsonArray>
#include <QJsonObject>
#include <QString>

// One reply of the cloud, or the reason why there is none. The service answers with
// {"error_info": {"errno": 1}, "data": …}.
class ResponsePod final
{
public:
    static constexpr int CannotReadFile = -2; // the file to send: nothing went out

    // networkError: a QNetworkReply::NetworkError, 0 when the exchange succeeded.
    ResponsePod(int networkError, QString errorText, QByteArray body);

    bool isOk() const { return m_networkError == 0; }
    int networkError() const { return m_networkError; }
    int pareseErrorNo() const; // the service's result code: 1 is success, 0 when the reply names none

    // For logs: what went wrong on the way, or how the service judges the request. Not its data, which may
    // hold tokens and signed addresses.
    QString text() const;
    const QByteArray &body() const { return m_body; }

    QJsonObject getJsonObject() const;
    QJsonObject getDataJsonObject() const;
    QJsonArray getDataJsonArray() const;

private:
    QJsonObject errorInfo() const;

    int m_networkError;
    QString m_errorText;
    QByteArray m_body;
};
