#pragma once

#include "responsepod.h"

// What came of a network task: always there, also when it has failed.
class KvoNetworkResult final
{
public:
    explicit KvoNetworkResult(ResponsePod response)
        : m_response(std::move(response))
    { }

    // The reply came, and the service reports success.
    bool isOk() const { return qtNetworkError() == 0 && getErrorNo() == 1; }
    int qtNetworkError() const { return m_response.networkError(); }
    QString qtErrorString() const { return m_response.isOk() ? QString() : m_response.text(); }
    int getErrorNo() const { return m_response.pareseErrorNo(); }

    QJsonObject getDataJsonObject() const { return m_response.getDataJsonObject(); }
    QJsonArray getDataJsonArray() const { return m_response.getDataJsonArray(); }
    const QByteArray &getBytesData() const { return m_response.body(); } // for the client

private:
    ResponsePod m_response;
};
