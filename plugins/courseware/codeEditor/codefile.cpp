/*
 * Decides who may save an edited text file and whether its text still needs saving, and keeps
 * unsaved text on this computer until then. The copies are JSON objects under the name that
 * keptAs() gives: the find functions pick one, keep() and leave() write it, and recallSaved(),
 * unsavedIn() and isOutdated() read it back by the same keys. What counts as saved follows from
 * savedText, sentText and givenUpText, so these must be up to date before keep() is called. Apart
 * from that, DecodedText turns a file's bytes into text, and the address functions carry the file
 * and version in a query.
 */
#include "codefile.h"

#include <KvoBase/ownfiles.h>
#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/cookiemanager.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/unsenttext.h>

#include <QFileInfo>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QTextCodec>
#include <QUrlQuery>

#include <uchardet/uchardet.h>

#include <algorithm>
#include <memory>
#include <vector>

namespace {

constexpr quint64 ServiceUid = 1000084; // the files that the service itself offers

// Most signs of a Chinese text are in the first half of GB2312. Else it is a Western one: "Grüße" would do as
// Chinese, too.
bool isChinese(const QByteArray &bytes)
{
    // "Grüße" in windows-1252 has the foreign bytes FC DF: one sign, but FC is above D7, so 2 * 0
    // >= 1 fails and it is Western. "中文" in GB2312 is D6 D0 CE C4: two signs, both usual, and 4 >=
    // 2 holds.
    int signs = 0, usual = 0;
    const auto *letters = reinterpret_cast<const uchar *>(bytes.constData()); // a NUL follows
    for (int i = 0; i < bytes.size(); ++i) {
        const uchar first = letters[i];
        if (first < 0x80)
            continue;
        // Taking the second byte here keeps the pairs in step, or it would be judged as the first
        // of another sign. A foreign last byte is paired with the NUL and so counts as unusual.
        const uchar second = letters[++i];
        ++signs;
        usual += first >= 0xa1 && first <= 0xd7 && second >= 0xa1;
    }
    return 2 * usual >= signs;
}

// For a file that isn't in UTF-8.
QTextCodec *codecOf(const QByteArray &bytes)
{
    constexpr int FewLetters = 12; // there the detector guesses worse than we do
    const auto isForeign = [](char letter) { return uchar(letter) >= 0x80; };
    // This counts bytes: six signs of GB2312 are enough to ask the detector.
    if (std::count_if(bytes.begin(), bytes.end(), isForeign) >= FewLetters) {
        const std::unique_ptr<std::remove_pointer_t<uchardet_t>, decltype(&uchardet_delete)> detector(
            uchardet_new(), uchardet_delete);
        uchardet_handle_data(detector.get(), bytes.constData(), size_t(bytes.size()));
        // The detector settles on a charset only once it knows that no more data comes, so this
        // precedes the question for its name.
        uchardet_data_end(detector.get());
        const QByteArray name = uchardet_get_charset(detector.get());
        // No codec is found for an empty name, which means that nothing was detected, nor for one
        // that Qt doesn't know. Both fall through to the guess below.
        if (QTextCodec *codec = QTextCodec::codecForName(name == "UHC" ? "EUC-KR" : name))
            return codec;
    }
    // GB18030 includes GB2312, so rarer signs outside the counted range can be read too.
    return QTextCodec::codecForName(isChinese(bytes) ? "GB18030" : "windows-1252");
}

const QString FileItem = QStringLiteral("userFileId"); // of an address

// What a copy on this computer says.
const QString TextKey = QStringLiteral("text");
const QString SavedKey = QStringLiteral("isSaved"); // of a new file
const QString CloudKey = QStringLiteral("cloud"); // where that was saved
const QString PathKey = QStringLiteral("path"); // likewise
const QString VersionKey = QStringLiteral("version");
const QString FileTextKey = QStringLiteral("fileText"); // the hash of what the file held before
const QString WindowKey = QStringLiteral("window"); // see windowOf()
const QString OthersKey = QStringLiteral("isOthersToo");
const QString OwnKey = QStringLiteral("isOwnToo");

const QString ToldCookie = QStringLiteral("toldText/"); // and whose; see takeNews()

QJsonObject toJson(const CodeFile::CloudPlace &place)
{
    // The ids are written as strings, since a JSON number is a double and exact only up to 2^53.
    return {{QStringLiteral("name"), place.name}, {QStringLiteral("folder"), place.folder},
        {QStringLiteral("folderId"), QString::number(place.folderId)},
        {QStringLiteral("userFileId"), QString::number(place.userFileId)},
        {QStringLiteral("chosenName"), place.chosenName},
        {QStringLiteral("base"), place.base ? QString::fromLatin1(place.base->join(',')) : QString()}};
}

CodeFile::CloudPlace cloudPlaceIn(const QJsonObject &place)
{
    const auto text = [&place](const char *key) { return place.value(QLatin1String(key)).toString(); };
    // The order is that of the members of CloudPlace, not that of the keys in toJson(). A missing
    // key reads as an empty string, and as 0 for an id.
    return {text("name"), text("folderId").toULongLong(), text("folder"), text("userFileId").toULongLong(),
        BaseVersions::create(text("base").toLatin1().split(',')), text("chosenName")};
}

// A file's windows all have one id. But each later state of their text names its former writers.
QString windowOf(const CodeFile &file, const QString &state)
{
    static const QRegularExpression writer(QStringLiteral("\"writer\":(\\d+)"));
    // The first writer in the state stands for the window; without one the result is empty, and
    // isOf() then matches nothing for a file that isn't made here.
    return file.isMade ? file.windowId : writer.match(state).captured(1);
}

bool isOf(const QString &window, const CodeFile &file, const QString &state)
{
    // The quotes let only a whole string match: 12 isn't found in "123". An empty window has to be
    // ruled out, as two quotes in a row may well occur in a state.
    return file.isMade ? window == file.windowId
                       : !window.isEmpty() && state.contains(QLatin1Char('"') + window + QLatin1Char('"'));
}

} // namespace

bool CodeFile::belongsTo(quint64 user) const
{
    // The owner is the second part: "55-1234" gives 1234, and so does "55-1234-homework". A part
    // that is no number gives 0.
    return windowId.section(QLatin1Char('-'), 1, 1).toULongLong() == user;
}

CodeFile::SaveRight CodeFile::saveRight(quint64 user, bool isPrivileged, bool isOpener) const
{
    if (windowId.endsWith(QLatin1String("-homework"), Qt::CaseInsensitive))
        return {false, false};

    const bool isOrganisations = key.comesFrom(FileKey::OrganisationDisk);
    // A new file has no owner's original to protect, so the role or having made it decides. One
    // from an organisation's disk goes on to the permissions below.
    if (!isOrganisations && isNewFile)
        return {isPrivileged || isMade, false};

    constexpr int ResourceOfOthers = 9;
    const bool isOwn = belongsTo(user) || (isOpener && !isOrganisations);
    // Without preview parameters no permission is assumed, so an organisation's file can't be
    // saved then.
    const quint64 permissions = key.previewParams ? key.previewParams->orgFileAuth : 0;
    const bool mayEdit = !isOrganisations
        || (KvoUtils::isHavePermission(permissions, KvoUtils::DownloadAndEdit)
            && KvoUtils::isHavePermission(permissions, KvoUtils::ShareAndSave));
    const bool isFixed = key.sourceKind == FileKey::Reference || key.sourceKind == FileKey::MavoDesk
        || key.sourceKind == ResourceOfOthers || key.ownerUid == ServiceUid;
    // A teacher in another member's file gets {false, true}. The owner of a fixed file gets
    // {false, false}: it can't be saved, though not because it is somebody else's.
    return {isOwn && mayEdit && !isFixed, !isOwn && isPrivileged};
}

bool CodeFile::isUnchanged(const QString &text) const
{
    // Qt takes a null string as equal to an empty one. Without this check an emptied editor would
    // pass as unchanged while the saved text isn't known. For a new file null does mean empty.
    const bool isKnown = isNewFile || !savedText.isNull();
    return isKnown && text == savedText;
}

bool CodeFile::isSettled(const QString &text) const
{
    // Null means that nothing was sent or given up, and mustn't match an empty text.
    const auto is = [&text](const QString &known) { return !known.isNull() && text == known; };
    return isUnchanged(text) || is(sentText) || is(givenUpText);
}

// --- What this computer keeps

QString CodeFile::keptAs() const
{
    // New texts share this one name, so it takes the filters of the find functions to tell their
    // copies apart.
    if (isMade)
        return QStringLiteral("new text");
    // Somebody else's version may have stayed in the file that its owner has opened.
    const bool goesOnInAnother = userFileId != 0 && userFileId != userFileIdOf(windowId)
        && belongsTo(KvoEngine::CoreEngine::instance()->userId());
    return QStringLiteral("text ")
        + (goesOnInAnother
                ? QString::number(userFileId) + QLatin1Char('-') + windowId.section(QLatin1Char('-'), 1)
                : windowId);
}

std::unique_ptr<UnsentText> CodeFile::findKept() const
{
    const auto isOwnToo
        = [](const QByteArray &work) { return QJsonDocument::fromJson(work)[OwnKey].toBool(); };
    // An empty read means that no copy has this user's writing in it; then the search is repeated
    // without the filter.
    auto own = isMade ? std::make_unique<UnsentText>(keptAs(), isOwnToo) : nullptr;
    return own && !own->read().isEmpty() ? std::move(own) : std::make_unique<UnsentText>(keptAs());
}

std::unique_ptr<UnsentText> CodeFile::findLeft() const
{
    // A copy without a window is one that leave() has cut off from its text.
    return std::make_unique<UnsentText>(keptAs(),
        [](const QByteArray &work) { return QJsonDocument::fromJson(work)[WindowKey].isUndefined(); });
}

std::unique_ptr<UnsentText> CodeFile::findKeptOf(const QString &state) const
{
    return std::make_unique<UnsentText>(keptAs(), [&](const QByteArray &work) {
        return isOf(QJsonDocument::fromJson(work)[WindowKey].toString(), *this, state);
    });
}

bool CodeFile::keep(UnsentText &copy, const QString &text, const QString &state) const
{
    const bool isSaved = isSettled(text);
    // A saved file needs no copy, but a new one keeps its copy even when saved: recallSaved()
    // learns from it where the text went. Only an empty or given up text clears that as well.
    if (text.isEmpty() || (isSaved && (!isNewFile || text == givenUpText)))
        return copy.keep({});
    const bool isKnown = isNewFile || !savedText.isNull(); // else the copy may know it
    // The hash already in the copy is carried on while the saved text is unknown. Hashing a null
    // text instead would make isOutdated() report a change that nobody made.
    const QString fileText = isKnown ? OwnFiles::hash(savedText) : copy.read().value(FileTextKey).toString();
    // Once set in the copy this stays set, even if the window no longer knows of the others.
    const bool isOthers = isOthersToo || isOfOthers(copy);
    return copy.keep({{TextKey, text}, {SavedKey, isSaved}, {FileTextKey, fileText},
        {WindowKey, windowOf(*this, state)}, {OthersKey, isOthers}, {OwnKey, isOwnToo},
        {CloudKey, toJson(onCloudDisk)}, {PathKey, localSavePath}, {VersionKey, localSaveVersion}});
}

void CodeFile::leave(UnsentText &copy, const QString &text)
{
    QJsonObject content = copy.read();
    content.insert(TextKey, text);
    // Without its window findKeptOf() passes over the copy, while findLeft() now finds it.
    content.remove(WindowKey);
    copy.keep(content);
}

QString CodeFile::unsavedIn(const UnsentText &copy)
{
    const QJsonObject content = copy.read();
    // An empty copy has neither key and so gives an empty string, too.
    return content.value(SavedKey).toBool() ? QString() : content.value(TextKey).toString();
}

// The copy stays as it is: the one that was written last is the next to be opened.
bool CodeFile::takeNews(const UnsentText &copy)
{
    const QString cookie = ToldCookie + OwnFiles::owner();
    // The hash covers the whole copy, not just its text, so a change to any of its values makes it
    // news again.
    const QString told = OwnFiles::hash(QString::fromUtf8(QJsonDocument(copy.read()).toJson()));
    if (unsavedIn(copy).isEmpty() || CookieManager::instance()->get(cookie) == told)
        return false;
    // Asking uses the news up: a second call with the same copy returns false.
    CookieManager::instance()->set(cookie, told);
    return true;
}

bool CodeFile::isOutdated(const UnsentText &copy) const
{
    return !isNewFile && copy.read().value(FileTextKey).toString() != OwnFiles::hash(savedText);
}

bool CodeFile::isOfOthers(const UnsentText &copy)
{
    return copy.read().value(OthersKey).toBool();
}

bool CodeFile::isOwn(const UnsentText &copy)
{
    return copy.read().value(OwnKey).toBool();
}

void CodeFile::recallSaved(const UnsentText &copy)
{
    const QJsonObject content = copy.read();
    if (content.value(SavedKey).toBool())
        sentText = content.value(TextKey).toString();
    // The place is taken over even when the text isn't saved. This has to come before the next
    // keep(), which writes these members back over the copy.
    onCloudDisk = cloudPlaceIn(content.value(CloudKey).toObject());
    localSavePath = content.value(PathKey).toString();
    localSaveVersion = content.value(VersionKey).toString();
}

QString CodeFile::nextName(const QString &windowName, const QString &suffix) const
{
    // For "a.b.cpp" the window's name gives "a", but a name on the cloud disk gives "a.b".
    const QString name = onCloudDisk.name.isEmpty() ? windowName.section(QLatin1Char('.'), 0, 0)
                                                    : QFileInfo(onCloudDisk.name).completeBaseName();
    return name + QLatin1Char('.') + (suffix.isEmpty() ? QStringLiteral("txt") : suffix);
}

QString CodeFile::sendToCloudDisk(const QString &name, quint64 folderId, const QString &text)
{
    // A QTemporaryDir deletes its folder when it is destroyed. They are held until the program
    // ends, since the upload may come at any time after the signal. A folder for each call lets
    // two files have the same name.
    static std::vector<std::unique_ptr<QTemporaryDir>> folders;
    folders.push_back(std::make_unique<QTemporaryDir>());
    const QString path = folders.back()->filePath(KvoUtils::toPathEscaped(name));
    if (!WholeFile::writeUnsynced(path, text.toUtf8()))
        return QString();
    emit KvoEngine::CoreEngine::instance()->signalSaveToCloudDisk(path, folderId);
    return path;
}

// As text: QUrl would write letters outside ASCII in another way.
static QString withItem(const QString &address, const QString &item, const QString &value)
{
    // With the "=" only this very item is replaced, not one whose name merely begins alike.
    const QString begin = item + QLatin1Char('=');
    QStringList items = address.section(QLatin1Char('?'), 1).split(QLatin1Char('&'), Qt::SkipEmptyParts);
    items.erase(std::remove_if(items.begin(), items.end(),
                    [&](const QString &other) { return other.startsWith(begin); }),
        items.end());
    // "x?a=1&userFileId=5" with the value 7 becomes "x?a=1&userFileId=7"; an empty value just
    // removes the item.
    if (!value.isEmpty())
        items.append(begin + value);
    const QString path = address.section(QLatin1Char('?'), 0, 0);
    return items.isEmpty() ? path : path + QLatin1Char('?') + items.join(QLatin1Char('&'));
}

QString withFile(const QString &address, quint64 userFileId)
{
    return withItem(address, FileItem, QString::number(userFileId));
}

QString withSavedVersion(const QString &address, const QByteArray &version)
{
    return withItem(address, VersionItem, QString::fromLatin1(version));
}

quint64 userFileIn(const QString &address)
{
    // A missing item reads as 0, the same as one that says 0.
    return QUrlQuery(QUrl(address)).queryItemValue(FileItem).toULongLong();
}

DecodedText::DecodedText(const QByteArray &bytes)
{
    // IgnoreHeader keeps the byte-order mark in the text. The state also counts invalid bytes, and
    // those of a letter left incomplete at the end.
    QTextCodec::ConverterState state(QTextCodec::IgnoreHeader);
    text = QTextCodec::codecForName("UTF-8")->toUnicode(bytes.constData(), bytes.size(), &state);
    isUtf8 = state.invalidChars == 0 && state.remainingChars == 0;
    const auto whole = std::count_if(text.begin(), text.end(),
        [](QChar letter) { return letter.unicode() > 0x7f && letter != QChar::ReplacementCharacter; });
    // "中文" without its last byte has one whole letter and no invalid one, so 1 > 0 keeps it as
    // UTF-8, though isUtf8 is false. "café" in windows-1252 ends in an incomplete E9: 0 > 0 fails,
    // and it is decoded again below.
    if (isUtf8 || whole > state.invalidChars) // it may only have been cut off
        return;
    // A byte-order mark of UTF-16 or UTF-32 takes precedence over the guessed codec.
    text = QTextCodec::codecForUtfText(bytes, codecOf(bytes))->toUnicode(bytes);
}
