#include "codefile.h"

#include "common/unsavedwork.h"

#include <KvoBase/wholefile.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>

#include <QTemporaryDir>
#include <QTextCodec>

#include <memory>
#include <vector>

namespace {

constexpr quint64 ServiceUid = 1000084; // the files that the service itself offers

// Most signs of a Chinese text are in the first half of GB2312. Else it is a Western one: "Grüße" would do as
// Chinese, too.
bool isChinese(const QByteArray &bytes)
{
    int signs = 0, usual = 0;
    const auto *letters = reinterpret_cast<const uchar *>(bytes.constData()); // a NUL follows
    for (int i = 0; i < bytes.size(); ++i) {
        const uchar first = letters[i];
        if (first < 0x80)
            continue;
        const uchar second = letters[++i];
        ++signs;
        usual += first >= 0xa1 && first <= 0xd7 && second >= 0xa1;
    }
    return 2 * usual >= signs;
}

QString nameOfSaved(const QString &windowId)
{
    return QStringLiteral("saved text ") + windowId;
}

QString nameOfOutdated(const QString &windowId) // whatever the file holds
{
    return QStringLiteral("outdated text ") + windowId;
}

} // namespace

bool CodeFile::belongsTo(quint64 user) const
{
    return windowId.section(QLatin1Char('-'), 1, 1).toULongLong() == user;
}

CodeFile::SaveRight CodeFile::saveRight(quint64 user, bool isPrivileged, bool isOpener) const
{
    if (windowId.endsWith(QLatin1String("-homework"), Qt::CaseInsensitive))
        return {false, false};

    const bool isOrganisations = key.comesFrom(FileKey::OrganisationDisk);
    if (!isOrganisations && isNewFile)
        return {isPrivileged || isMade, false};

    constexpr int ResourceOfOthers = 9;
    const bool isOwn = belongsTo(user) || (isOpener && !isOrganisations);
    const quint64 permissions = key.previewParams ? key.previewParams->orgFileAuth : 0;
    const bool mayEdit = !isOrganisations
        || (KvoUtils::isHavePermission(permissions, KvoUtils::DownloadAndEdit)
            && KvoUtils::isHavePermission(permissions, KvoUtils::ShareAndSave));
    const bool isFixed = key.sourceKind == FileKey::Reference || key.sourceKind == FileKey::MavoDesk
        || key.sourceKind == ResourceOfOthers || key.ownerUid == ServiceUid;
    return {isOwn && mayEdit && !isFixed, !isOwn && isPrivileged};
}

bool CodeFile::isUnchanged(const QString &text) const
{
    const bool isKnown = isNewFile || !savedText.isNull();
    return isKnown && text == savedText;
}

bool CodeFile::isKept(const QString &text) const
{
    return isUnchanged(text) || (!sentText.isNull() && text == sentText);
}

QString CodeFile::nameOfUnsaved() const
{
    return isMade ? QStringLiteral("new text") : QStringLiteral("text %1\n%2").arg(windowId, savedText);
}

QString CodeFile::nameOfNotice() const
{
    return isMade ? nameOfUnsaved() : nameOfOutdated(windowId);
}

bool CodeFile::keepUnsaved(const QByteArray &text) const
{
    return UnsavedWork::keep(nameOfUnsaved(), text)
        && (isNewFile || UnsavedWork::keep(nameOfOutdated(windowId), text));
}

// What has become a file of his own doesn't come back into this one, though it has its earlier text again.
QByteArray CodeFile::readUnsaved() const
{
    const QByteArray text = UnsavedWork::read(nameOfUnsaved());
    if (isNewFile || text.isEmpty() || UnsavedWork::has(nameOfOutdated(windowId), text))
        return text;
    UnsavedWork::drop(nameOfUnsaved(), text);
    return {};
}

void CodeFile::dropUnsaved(const QByteArray &text) const
{
    for (const QString &name : {nameOfUnsaved(), nameOfOutdated(windowId)})
        UnsavedWork::drop(name, text);
}

bool CodeFile::giveBackOutdated(const QString &fileName) const
{
    const QString name = nameOfOutdated(windowId);
    const QByteArray kept = UnsavedWork::read(name);
    const QString text = DecodedText(kept).text;
    const bool isMissing = !kept.isEmpty() && text != savedText; // a save may have been under way
    if (isMissing && !sendToCloudDisk(fileName, 0, text))
        return false; // the next time
    UnsavedWork::drop(name, kept);
    return isMissing;
}

void CodeFile::noteSaved(const QString &text) const
{
    forgetSaved();
    UnsavedWork::keep(nameOfSaved(windowId), text.toUtf8());
}

void CodeFile::recallSaved()
{
    const QByteArray saved = UnsavedWork::read(nameOfSaved(windowId));
    if (!saved.isEmpty())
        sentText = QString::fromUtf8(saved);
}

void CodeFile::forgetSaved() const
{
    const QString name = nameOfSaved(windowId);
    UnsavedWork::drop(name, UnsavedWork::read(name));
}

QString CodeFile::nameWithSuffix(const QString &windowName, const QString &suffix)
{
    return windowName.section(QLatin1Char('.'), 0, 0) + QLatin1Char('.')
        + (suffix.isEmpty() ? QStringLiteral("txt") : suffix);
}

bool CodeFile::sendToCloudDisk(const QString &name, quint64 folderId, const QString &text)
{
    static std::vector<std::unique_ptr<QTemporaryDir>> folders;
    folders.push_back(std::make_unique<QTemporaryDir>());
    const QString path = folders.back()->filePath(KvoUtils::toPathEscaped(name));
    if (!WholeFile::write(path, text.toUtf8()))
        return false;
    emit KvoEngine::CoreEngine::instance()->signalSaveToCloudDisk(path, folderId);
    return true;
}

DecodedText::DecodedText(const QByteArray &bytes)
{
    QTextCodec::ConverterState state(QTextCodec::IgnoreHeader);
    text = QTextCodec::codecForName("UTF-8")->toUnicode(bytes.constData(), bytes.size(), &state);
    isUtf8 = state.invalidChars == 0 && state.remainingChars == 0;
    if (isUtf8)
        return;
    QTextCodec *guess = QTextCodec::codecForName(isChinese(bytes) ? "GB18030" : "windows-1252");
    text = QTextCodec::codecForUtfText(bytes, guess)->toUnicode(bytes);
}
