/*
 * Keeps one JSON object as compact text; an empty object drops the kept work instead.
 */
#include "unsenttext.h"

#include <QJsonDocument>

QJsonObject UnsentText::read() const
{
    return QJsonDocument::fromJson(m_work.newest()).object();
}

bool UnsentText::keep(const QJsonObject &text)
{
    if (!text.isEmpty())
        return m_work.keep(QJsonDocument(text).toJson(QJsonDocument::Compact));
    m_work.drop();
    return true;
}
