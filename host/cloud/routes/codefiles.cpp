// What the service makes of a text file that was edited: it takes a moment.

#include <cloud/cloudroute.h>
#include <cloud/coursewarefolder.h>

#include <KvoBase/cloudapi.h>

#include <QHash>
#include <QJsonArray>
#include <QJsonObject>

#include <algorithm>

namespace {

enum State { Converting = 1, Converted = 2 };
constexpr int AskedInVain = 4;

// The id comes as text, so the numbers are compared as text. An id that isn't on the disk gives
// false.
bool isEditedOnline(const CoursewareFolder &disk, const QString &id)
{
    const QVector<CoursewareFolder::File> known = disk.files();
    return std::any_of(known.begin(), known.end(), [&id](const CoursewareFolder::File &file) {
        return QString::number(file.id) == id
            && (file.name.endsWith(QLatin1String(".eppt")) || file.name.endsWith(QLatin1String(".edoc")));
    });
}

const CloudRoute transitionState(
    {CloudApi::FileStates}, [](const CoursewareFolder &disk, const CloudRequest &request) {
        static QHash<QString, int> asked;
        const QString id = request.fields.value(QStringLiteral("filesIdStr"));
        int &times = asked[id];
        // The first four questions about an id hear Converting, with times going from 0 to 4, and
        // the fifth hears Converted. A file edited online is done at once: the count isn't raised,
        // as || stops before it.
        const bool isDone = isEditedOnline(disk, id) || times++ == AskedInVain;
        if (isDone)
            times = 0; // it may be edited again
        return CloudAnswer::success(
            QJsonArray{QJsonObject{{QStringLiteral("transitionState"), isDone ? Converted : Converting}}});
    });

} // namespace
