#include "posters.h"

#include <QJsonDocument>
#include <QJsonObject>

#include <algorithm>

namespace {

const QString Url = QStringLiteral("url"); // only in the step that hangs it up
const QString Name = QStringLiteral("name");
const QString Editable = QStringLiteral("editable");
const QString Page = QStringLiteral("page");
const QString Removed = QStringLiteral("removed");

QByteArray stepFor(const QString &key, QJsonObject step = {})
{
    step.insert(QStringLiteral("key"), key);
    return QJsonDocument(step).toJson(QJsonDocument::Compact);
}

bool isOnTheWeb(const QUrl &url)
{
    return url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https");
}

} // namespace

QByteArray Posters::hanging(const Poster &poster)
{
    return stepFor(
        poster.key, {{Url, poster.url.toString()}, {Name, poster.name}, {Editable, poster.isEditable}});
}

QByteArray Posters::showing(const QString &key)
{
    return stepFor(key);
}

QByteArray Posters::turning(const QString &key, double page)
{
    return stepFor(key, {{Page, page}});
}

QByteArray Posters::removing(const QString &key)
{
    return stepFor(key, {{Removed, true}});
}

void Posters::take(const QByteArray &bytes, quint64 uid)
{
    const QJsonObject step = QJsonDocument::fromJson(bytes).object();
    const QString key = step.value(QLatin1String("key")).toString();
    if (step.contains(Url))
        hang(key, step, uid);
    const auto poster = std::find_if(
        m_posters.begin(), m_posters.end(), [&key](const Poster &poster) { return poster.key == key; });
    if (poster == m_posters.end() && !key.isEmpty())
        return;

    constexpr double LastPage = 1000;
    if (poster != m_posters.end() && step.contains(Page)) {
        poster->page = qBound(0., step.value(Page).toDouble(), LastPage);
        return;
    }
    m_shown.removeAll(key);
    if (!step.contains(Removed))
        m_shown.append(key);
    else if (poster != m_posters.end())
        remove(poster);
}

const Poster *Posters::shown() const
{
    return m_shown.isEmpty() ? nullptr : find(m_shown.last());
}

const Poster *Posters::find(const QString &key) const
{
    const auto poster = std::find_if(
        m_posters.begin(), m_posters.end(), [&key](const Poster &poster) { return poster.key == key; });
    return poster == m_posters.end() ? nullptr : &*poster;
}

void Posters::remove(std::vector<Poster>::iterator poster)
{
    if (m_removed.size() == Most)
        m_removed.erase(m_removed.begin());
    m_removed.push_back(*poster);
    m_posters.erase(poster);
}

void Posters::hang(const QString &key, const QJsonObject &step, quint64 uid)
{
    constexpr int LongestKey = 16; // it becomes part of a channel's name
    const QUrl url(step.value(Url).toString());
    if (key.isEmpty() || key.size() > LongestKey || !isOnTheWeb(url))
        return;
    m_removed.erase(std::remove_if(m_removed.begin(), m_removed.end(),
                        [&key](const Poster &other) { return other.key == key; }),
        m_removed.end());
    Poster poster{
        key, url, step.value(Name).toString().left(LongestName), step.value(Editable).toBool(), 0, uid};
    const auto hung = std::find_if(
        m_posters.begin(), m_posters.end(), [&key](const Poster &other) { return other.key == key; });
    if (hung != m_posters.end()) {
        poster.page = hung->page;
        *hung = poster;
    } else if (!isFull()) {
        m_posters.push_back(poster);
    }
}
