/*
 * Keeps a local copy of the user's bookmarks and changes it only after the server has confirmed a
 * request. post() sends the requests, and the parsers hand each reply to a callback that updates
 * the copy and emits signals. A list asked for before a change could undo that change when it
 * arrives, so m_isListOld has it fetched again. m_adding and m_removing hold what is under way, so
 * a repeated click sends nothing.
 */
#include "WebShare/privatebookmarks.h"

#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>

#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>
#include <utility>

namespace {

using Fields = QMap<QString, QVariant>;

constexpr int MostShown = 1000; // a page with many more stands still

void post(
    PrivateBookmarks *bookmarks, const char *action, Fields fields, const KvoHttpManager::Callback &onReply)
{
    fields.insert(QStringLiteral("UID"), QString::number(KvoEngine::CoreEngine::instance()->userId()));
    KvoHttpManager::noSetHeaderCommonPost(fields, onReply,
        QStringLiteral("/api/zembra.api.php?action=") + QLatin1String(action),
        QSharedPointer<CommonPostParamPod>::create(0, bookmarks), nullptr);
}

bool isGood(int networkError, int errorNo)
{
    // Both must hold: the request got through, and the server answered with 1, its code for
    // success.
    return networkError == 0 && errorNo == 1;
}

} // namespace

PrivateBookmarks::PrivateBookmarks(QObject *parent)
    : QObject(parent)
{ }

int PrivateBookmarks::idOf(const QString &url) const
{
    // Addresses are compared as exact text, so two that differ only in a final slash are two
    // bookmarks.
    const auto found = std::find_if(
        m_markList.begin(), m_markList.end(), [&url](const MarkInfo &mark) { return mark.url == url; });
    return found == m_markList.end() ? -1 : found->id;
}

QString PrivateBookmarks::toJson() const
{
    QJsonArray list;
    for (const MarkInfo &mark : m_markList)
        list.append(QJsonObject{{QStringLiteral("url"), mark.url}, {QStringLiteral("id"), mark.id},
            {QStringLiteral("name"), mark.name}});
    return QString::fromUtf8(QJsonDocument(list).toJson(QJsonDocument::Compact));
}

void PrivateBookmarks::getPrivateBookMarks()
{
    if (m_isGettingBookMarks)
        return;
    m_isGettingBookMarks = true;
    const auto onList = [this](const QJsonArray &list, int networkError, int errorNo, const QString &) {
        // Cleared first, otherwise the second fetch below would return at once.
        m_isGettingBookMarks = false;
        if (!isGood(networkError, errorNo)) {
            emit fetchFailed(WebProxyError::convertGetPicQcodeError(networkError, errorNo));
            return;
        }
        // The outdated list is dropped without a signal; fetched() follows with the next good
        // answer.
        if (std::exchange(m_isListOld, false)) {
            getPrivateBookMarks();
            return;
        }
        m_isFetched = true;
        m_markList.clear();
        for (const QJsonValue &value : list) {
            const QString url = value[QLatin1String("collectUrl")].toString();
            // Entries without an address are skipped. Of 1200 usable ones the first 1000 are kept.
            if (!url.isEmpty() && m_markList.size() < MostShown)
                m_markList.append({value[QLatin1String("id")].toVariant().toInt(),
                    value[QLatin1String("collectName")].toString(), url});
        }
        emit fetched();
    };
    post(this, "getBookMarks", {}, [onList](const QSharedPointer<ResponsePod> &response) {
        KvoHttpResponseParser::commonParseJsonArrayAndErrors(response, onList, false);
    });
}

void PrivateBookmarks::add(const QString &name, const QString &url)
{
    if (m_adding.contains(url))
        return;
    m_adding.insert(url);
    const auto onAdded = [=](int id, int networkError, int errorNo, const QString &) {
        // Released before the result is checked, so an address that failed can be tried again.
        m_adding.remove(url);
        if (!isGood(networkError, errorNo)) {
            emit addFailed(WebProxyError::convertGetPicQcodeError(networkError, errorNo));
            return;
        }
        // A list already on its way may lack this page, so its answer must not replace the copy.
        m_isListOld = m_isGettingBookMarks;
        m_markList.append({id, name, url});
        emit added();
        // If a list is already on its way this call does nothing, and m_isListOld brings the fresh
        // one.
        if (id <= 0)
            getPrivateBookMarks(); // under a number that the answer doesn't name
    };
    post(this, "addBookMark", {{QStringLiteral("collectName"), name}, {QStringLiteral("collectUrl"), url}},
        [onAdded](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::pareseAddPrivateBookMarks(response, onAdded);
        });
}

void PrivateBookmarks::remove(int id)
{
    if (m_removing.contains(id))
        return;
    m_removing.insert(id);
    const auto onRemoved = [=](int networkError, int errorNo, const QString &) {
        m_removing.remove(id);
        if (!isGood(networkError, errorNo)) {
            emit removeFailed(WebProxyError::convertGetPicQcodeError(networkError, errorNo));
            return;
        }
        m_isListOld = m_isGettingBookMarks;
        // Searched only now, because the list may have been replaced between request and reply.
        const auto mark = std::find_if(
            m_markList.begin(), m_markList.end(), [id](const MarkInfo &other) { return other.id == id; });
        if (mark == m_markList.end())
            return;
        m_markList.erase(mark);
        emit removed(id);
    };
    post(this, "deleteBookMark", {{QStringLiteral("id"), id}},
        [onRemoved](const QSharedPointer<ResponsePod> &response) {
            KvoHttpResponseParser::pareseDeletePrivateBookMarks(response, onRemoved);
        });
}
