/*
 * Replays the edits of an online document and stores what came of them as snapshots. nearest()
 * loads one from a folder where each file's name is its revision, add() applies one further
 * change, and keep() writes the state under the revision it has reached. Changes have to be added
 * in their order, since text, end and revision move on together: end says how far into the
 * document's changes the state reaches.
 */
#include "documentstate.h"

#include <KvoBase/wholefile.h>

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>
#include <optional>

namespace {

constexpr int MostLetters = 2'000'000; // several may have filled it at once
constexpr qint64 PauseMs = 5 * 60 * 1000; // after it a new version begins
constexpr int MuchText = 40; // letters: taking away so many at once begins one, too

// Nothing when the edit doesn't fit the text.
std::optional<QString> edited(const QString &text, const QJsonArray &edit)
{
    // A string is inserted, a positive number keeps so many letters, a negative one leaves them
    // out, and what lies behind the last part stays. So [2, "X", -3] turns "abcdef" into "abXf".
    QString result;
    int at = 0;
    for (const QJsonValue &part : edit) {
        if (part.isString()) {
            if (part.toString().isEmpty())
                return {};
            result += part.toString();
            continue;
        }
        const int length = part.toInt();
        // toInt() gives 0 for whatever is no whole number, so such parts are refused along with a
        // real 0. The wider type matters for the smallest int, whose absolute value doesn't fit an
        // int.
        if (length == 0 || qAbs(qint64(length)) > text.size() - at)
            return {};
        if (length > 0)
            result += text.midRef(at, length);
        at += qAbs(length);
    }
    result += text.midRef(at);
    if (result.size() > MostLetters)
        return {};
    return result;
}

int lettersTakenBy(const QJsonArray &edit)
{
    int letters = 0;
    // Strings count as 0 and kept lengths turn negative, so only deletions add up: [5, -30, "a",
    // -12] gives 42.
    for (const QJsonValue &part : edit)
        letters += qMax(0, -part.toInt());
    return letters;
}

} // namespace

DocumentState DocumentState::nearest(int revision, const QDir &kept, qint64 fileSize)
{
    QVector<int> revisions;
    for (const QString &name : kept.entryList(QDir::Files))
        revisions.append(name.toInt());
    // Newest first, so the first usable snapshot is the nearest. Names that are no numbers have
    // become 0 and are skipped below.
    std::sort(revisions.rbegin(), revisions.rend());
    for (const int known : qAsConst(revisions)) {
        if (known > revision || known <= 0)
            continue;
        const QString path = kept.filePath(QString::number(known));
        const QJsonObject object = QJsonDocument::fromJson(WholeFile::read(path)).object();
        DocumentState state;
        state.revision = known;
        state.end = qint64(object.value(QLatin1String("end")).toDouble());
        // Beyond the file's end it tells of changes that were cut off. An unreadable snapshot has
        // the end 0 and goes the same way; then the next older one is tried.
        if (state.end <= 0 || state.end > fileSize) {
            QFile::remove(path); // other changes will come there
            continue;
        }
        state.text = object.value(QLatin1String("text")).toString();
        const QJsonObject numbers = object.value(QLatin1String("numbers")).toObject();
        for (auto number = numbers.begin(); number != numbers.end(); ++number)
            state.numbers.insert(number.key(), number->toInt());
        for (const QJsonValue &version : object.value(QLatin1String("versions")).toArray())
            state.versions.append({version[0].toInt(), qint64(version[1].toDouble()), version[2].toString()});
        state.lastTime = qint64(object.value(QLatin1String("lastTime")).toDouble());
        state.lastAuthor = object.value(QLatin1String("lastAuthor")).toString();
        return state;
    }
    return {};
}

void DocumentState::keep(const QDir &kept) const
{
    QJsonObject clients;
    for (auto number = numbers.begin(); number != numbers.end(); ++number)
        clients.insert(number.key(), number.value());
    // nearest() reads these by position: revision, time, author.
    QJsonArray list;
    for (const Version &version : versions)
        list.append(QJsonArray{version.revision, version.time, version.author});
    const QJsonObject object{{QStringLiteral("end"), end}, {QStringLiteral("text"), text},
        {QStringLiteral("numbers"), clients}, {QStringLiteral("versions"), list},
        {QStringLiteral("lastTime"), lastTime}, {QStringLiteral("lastAuthor"), lastAuthor}};
    if (kept.mkpath(QStringLiteral(".")))
        WholeFile::writeUnsynced(
            kept.filePath(QString::number(revision)), QJsonDocument(object).toJson(QJsonDocument::Compact));
}

bool DocumentState::add(const QJsonObject &change, int lineSize)
{
    const QJsonArray edit = change.value(QLatin1String("edit")).toArray();
    // Tried on a copy first, so that a refused change leaves the whole state as it was.
    const std::optional<QString> next = edited(text, edit);
    if (change.isEmpty() || !next)
        return false;
    const qint64 time = qint64(change.value(QLatin1String("time")).toDouble());
    // Closes the version that the previous change ended, so this must come before lastTime,
    // lastAuthor and revision are overwritten. At revision 0 there is nothing to close.
    if (revision > 0 && (time - lastTime >= PauseMs || lettersTakenBy(edit) >= MuchText))
        versions.append({revision, lastTime, lastAuthor});
    text = *next;
    numbers[change.value(QLatin1String("client")).toString()] = change.value(QLatin1String("number")).toInt();
    lastTime = time;
    lastAuthor = change.value(QLatin1String("author")).toString();
    end += lineSize;
    ++revision;
    return true;
}
