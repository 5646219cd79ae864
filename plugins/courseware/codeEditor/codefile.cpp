#include "codefile.h"

#include <KvoUtils/kvoutils.h>

#include <QTextCodec>

namespace {

constexpr quint64 ServiceUid = 1000084; // the files that the service itself offers

bool belongsTo(quint64 user, const QString &windowId)
{
    const QStringList parts = windowId.split(QLatin1Char('-'));
    return parts.value(1).toULongLong() == user;
}

} // namespace

CodeFile::SaveRight CodeFile::saveRight(quint64 user, bool isPrivileged) const
{
    if (windowId.endsWith(QLatin1String("-homework"), Qt::CaseInsensitive))
        return {false, false};

    const bool isOrganisations = key.comesFrom(FileKey::OrganisationDisk);
    if (!isOrganisations && isNew)
        return {isPrivileged || isMade, false};

    constexpr int ResourceOfOthers = 9;
    const bool isOwn = belongsTo(user, windowId);
    const quint64 permissions = key.previewParams ? key.previewParams->orgAuthInfo : 0;
    const bool mayEdit = !isOrganisations
        || (KvoUtils::isHavePermission(permissions, KvoUtils::DownloadAndEdit)
            && KvoUtils::isHavePermission(permissions, KvoUtils::ShareAndSave));
    const bool isFixed = key.sourceKind == FileKey::Reference || key.sourceKind == FileKey::MavoDesk
        || key.sourceKind == ResourceOfOthers || key.ownerUid == ServiceUid;
    return {isOwn && mayEdit && !isFixed, !isOwn && isPrivileged};
}

bool CodeFile::isUnchanged(const QString &text) const
{
    const bool isKnown = isNew || !savedText.isNull();
    return isKnown && text == savedText;
}

QString CodeFile::nameWithSuffix(const QString &windowName, const QString &suffix)
{
    return windowName.section(QLatin1Char('.'), 0, 0) + QLatin1Char('.')
        + (suffix.isEmpty() ? QStringLiteral("txt") : suffix);
}

DecodedText::DecodedText(const QByteArray &bytes)
{
    QTextCodec::ConverterState state(QTextCodec::IgnoreHeader);
    text = QTextCodec::codecForName("UTF-8")->toUnicode(bytes.constData(), bytes.size(), &state);
    isUtf8 = state.invalidChars == 0 && state.remainingChars == 0;
    if (!isUtf8)
        text = QTextCodec::codecForUtfText(bytes, QTextCodec::codecForName("GB18030"))->toUnicode(bytes);
}
