/*
 * Connects a page with the client in both directions. Calls to the page are scripts that pass a
 * key and a text to its callback; calls from the page mostly become signals, so that they return
 * before the client acts. Pictures go back under the key of their request, and of an exam that key
 * is remembered in m_examKey. Texts not handed in yet are shared by name between all bridges, and
 * areSending() looks at them and at pictures that are still on their way into a page.
 */
#include "lmsbridge.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QJsonDocument>

#include <algorithm>

namespace {

constexpr int SmallestScale = 100;
constexpr int LargestScale = 400;

const auto picturesGiven = std::make_shared<int>(); // also held for all that their page hasn't taken yet

} // namespace

LMSBridge::LMSBridge(
    const QString &schoolId, const QString &courseId, KvoWebView *view, QObject *parent, bool, QWidget *)
    : GlobalWebBridge(view, parent)
    , m_view(view)
{
    setInfo("schoolId", schoolId);
    setInfo("courseId", courseId);
}

LMSBridge *LMSBridge::setInfo(const char *name, const QJsonValue &value)
{
    m_info.insert(QLatin1String(name), value);
    return this;
}

// --- To the page

void LMSBridge::callPage(const QString &key, const QString &value)
{
    // Written as a JSON array, the two texts arrive with their quotes and line breaks escaped, and
    // the script spreads the array into the callback's two arguments.
    const QByteArray arguments = QJsonDocument(QJsonArray{key, value}).toJson(QJsonDocument::Compact);
    runJavaScript(KvoUtils::catchedJs(QStringLiteral("window.kvoClientAPI.callback(...")
        + QString::fromUtf8(arguments) + QLatin1Char(')')));
}

// It says what it has to hand in while it takes them. Until then nobody else knows, and a busy page takes its
// time.
void LMSBridge::givePictures(const QString &key, const QString &value)
{
    callPage(key, value);
    // This empty script is queued behind the callback. Its answer handler holds a copy of
    // picturesGiven, so the use count stays above 1 until the page has got that far.
    if (m_view)
        m_view->webPage()->runJavaScript(QStringLiteral("0"), [held = picturesGiven](const QVariant &) {});
}

void LMSBridge::callbackActivityStatusChanged(const QString &json)
{
    callPage(QStringLiteral("activityStatusChanged"), json);
}

void LMSBridge::callbackOnlineTeacherLikePersonChanged(const QString &json)
{
    callPage(QStringLiteral("onlineTeacherLikePersonChanged"), json);
}

bool LMSBridge::refreshImageArray(const QJsonArray &images, const QString &key)
{
    if (key.isEmpty())
        return false;
    givePictures(key, QString::fromUtf8(QJsonDocument(images).toJson(QJsonDocument::Compact)));
    return true;
}

bool LMSBridge::onCommitExamEditImgs(const QJsonObject &report, const QString &key)
{
    // The remembered key goes first, the given one only helps a bridge that has none. It isn't
    // cleared here, so further pictures of the same exam still find their way.
    const QString asked = m_examKey.isEmpty() ? key : m_examKey;
    if (asked.isEmpty())
        return false;
    givePictures(asked, KvoBaseUtils::jsonObjectToString(report));
    return true;
}

// --- From the page

QString LMSBridge::getPageInfo() const
{
    // A copy, so that user and role are read afresh at each call and never stay in m_info.
    QJsonObject info = m_info;
    const auto *engine = KvoEngine::CoreEngine::instance();
    info.insert(QStringLiteral("uid"), QString::number(engine->userId()));
    info.insert(QStringLiteral("name"), engine->nickname());
    // Without a model the page gets no "role" and no "isAuthorized" at all, rather than made-up
    // values.
    if (const QPointer<Model> model = Model::getInstance()) {
        info.insert(QStringLiteral("role"), model->getIdentity(0));
        info.insert(QStringLiteral("isAuthorized"), model->getCommandUserSettings()->isAuthorized(0));
    }
    return KvoBaseUtils::jsonObjectToString(info);
}

QString LMSBridge::getActivitiesStatus() const
{
    // Calling an empty std::function would throw, so a bridge without one answers with an empty
    // text.
    return m_activities ? m_activities() : QString();
}

QString LMSBridge::getOnlineTeacherLikePerson() const
{
    return m_persons ? m_persons() : QString();
}

void LMSBridge::openHomeworkImages(const QJsonArray &images, int index, bool isEnableEdit,
    const QString &cbKey, const QJsonObject &context, bool isPrivate)
{
    // The guarded pointer turns null if the bridge goes while the editor is still open.
    const auto self = QVariant::fromValue(QPointer<LMSBridge>(this));
    emit signalOpenHomeworkImageInClassroom(images, index, isEnableEdit, false,
        QSharedPointer<OpaqueCommonPod>::create(context, isPrivate, self, cbKey));
}

void LMSBridge::openExamImages(const QString &examJson, bool isEnableEdit, const QString &cbKey)
{
    m_examKey = cbKey;
    const auto pod = QSharedPointer<ExamImageEditorPod>::create();
    QJsonObject exam = KvoBaseUtils::stringToJsonObject(examJson);
    // An exam that is empty or can't be read stays empty, instead of turning into an object that
    // holds nothing but the key.
    if (!exam.isEmpty())
        exam.insert(ExamKey, cbKey);
    pod->examJson = KvoBaseUtils::jsonObjectToString(exam);
    pod->isEdit = isEnableEdit;
    pod->context = QSharedPointer<OpaqueCommonPod>::create(QVariant::fromValue(QPointer<LMSBridge>(this)));
    emit signalOpenExamImageEditor(pod);
}

bool LMSBridge::postMessage(const QString &type, const QString &id, const QString &data)
{
    return postMessageImpl(type, id, data);
}

bool LMSBridge::postMessageImpl(const QString &type, const QString &id, const QString &data)
{
    const QJsonDocument message = QJsonDocument::fromJson(data.toUtf8());
    if (!message.isObject())
        return false;
    emit ImSignalObject::instance()->signalSendMessageInClassroom(type, id, message.object());
    return true;
}

std::map<QString, std::weak_ptr<UnsentText>> LMSBridge::s_unsent;

UnsentText &LMSBridge::unsentText(const QString &name)
{
    // A reference into the map, so assigning below also stores it. First comes the bridge's own
    // entry, then one that another bridge still holds, and only then a new one. The shared map
    // holds weak pointers: a text lives as long as some bridge does that has used it.
    std::shared_ptr<UnsentText> &text = m_unsent[name];
    if (!text)
        text = s_unsent[name].lock();
    if (!text)
        s_unsent[name] = text = std::make_shared<UnsentText>(QStringLiteral("lms ") + name);
    return *text;
}

bool LMSBridge::areSending()
{
    // The static pointer itself counts as 1; anything above that is a page that hasn't taken its
    // pictures.
    const bool isTaking = picturesGiven.use_count() > 1;
    return isTaking || std::any_of(s_unsent.begin(), s_unsent.end(), [](const auto &entry) {
        // Entries of bridges that are gone stay in the map and lock to null.
        const std::shared_ptr<UnsentText> text = entry.second.lock();
        return text && !text->read().isEmpty();
    });
}

bool LMSBridge::hasUnsent() const
{
    return std::any_of(
        m_unsent.begin(), m_unsent.end(), [](const auto &text) { return !text.second->read().isEmpty(); });
}

// --- Scale

int LMSBridge::setScaleFactor(int percent)
{
    // A step beyond the range ends at its edge: 390 and a step of 25 give 400.
    m_scale = qBound(SmallestScale, percent, LargestScale);
    return m_scale;
}
