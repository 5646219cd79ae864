#pragma once

#include <KvoBase/keptwork.h>

#include <QJsonObject>

// What a page's service hasn't taken yet of an online document or an answer, or its user hasn't saved of a
// game or a text: kept work that is a JSON object.
class UnsentText final
{
public:
    explicit UnsentText(const QString &name, const KeptWork::Test &isIt = {})
        : m_work(name, isIt)
    { }

    QJsonObject read() const;
    bool keep(const QJsonObject &text); // {}: the service has all. False when the disk takes nothing

private:
    KeptWork m_work;
};
