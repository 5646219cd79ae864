#pragma once

#include <BrowserControl/browserengine.h>

#include <QObject>

// The engine's way to its client. What the client does may last, run an event loop and close the page's
// window: while a call is open, nothing of the engine may go.
class ClientLink final : public QObject
{
    Q_OBJECT

public:
    explicit ClientLink(BrowserEngineClient *client)
        : m_client(client)
    { }

    template <typename Call>
    void call(Call call)
    {
        if (!m_client)
            return;
        ++m_open;
        call(*m_client);
        if (--m_open == 0 && !m_client)
            emit ended();
    }

    void end() // the client hears nothing more
    {
        m_client = nullptr;
        if (m_open == 0)
            emit ended();
    }

signals:
    void ended(); // and no call is open

private:
    BrowserEngineClient *m_client;
    int m_open = 0;
};
