/*
 * Builds the addresses of decks from what a FileKey says and loads them into the player. For an
 * iPPT deck loadDeck() first tries the page in the browser's offline package, and takes the deck's
 * own address when there is none or it isn't in use.
 */
#include "deckaddress.h"

#include "common/playerkind.h"
#include "pptwebview/pptwebview.h"

#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>

#include <QUrlQuery>

namespace {

// Rollout value 1 wins over the setting that disables the package. With rollout 0 the setting
// decides: 0, also the default, means yes, and 1 means no.
bool usesPackage()
{
    const QVariant wanted
        = KvoEngine::CoreEngine::instance()->stagedRollout(QStringLiteral("ippt_offline_HuiDu"), 0);
    return wanted.toInt() == 1
        || KvoSettings::instance(QString())
               ->getBackgroundConfig(QStringLiteral("disable_ippt_offline"), 0)
               .toInt()
        == 0;
}

// The player's page in the browser's offline package, which is told where the deck is. Empty: it isn't there,
// or not in use.
QUrl buildIpptUrl(const QCefWebPage *page, const QUrl &deck)
{
    QUrl package = usesPackage() ? page->urlByBusiness(IpptPackage) : QUrl();
    if (package.isEmpty())
        return package;
    // Only scheme, host and port are left.
    const QString server
        = deck.toString(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
    package.setQuery(deck.query() + QStringLiteral("&cdn=") + server);
    return package;
}

QString withoutLeadingSlash(const QString &path)
{
    // Takes off one slash at most.
    return path.startsWith(QLatin1Char('/')) ? path.mid(1) : path;
}

// Unless the address has the item already.
QString withItem(const QString &address, const QString &name, const QString &value)
{
    QUrl url(address);
    QUrlQuery query(url);
    if (query.hasQueryItem(name))
        return address;
    query.addQueryItem(name, value);
    url.setQuery(query);
    return url.toString();
}

} // namespace

QString ipptAddress(const QString &folder, const QString &playerVersion)
{
    // Both values go in at once, so a "%1" inside the folder stays as it is.
    return QStringLiteral("client/ippt/%1/?file=%2").arg(playerVersion, withoutLeadingSlash(folder));
}

QString epptAddress(const QString &source, const FileKey &key)
{
    const QString address = withoutLeadingSlash(source);
    const QString version = key.previewParams ? key.previewParams->epptVersion : QString();
    return version.isEmpty() ? address : withItem(address, QStringLiteral("version"), version);
}

bool mayEditDeck(const FileKey &key, quint64 userId)
{
    // On the organisation's disk only the file's owner may edit; the other two cases don't look at
    // the user.
    return key.createEppt == 1 || key.comesFrom(FileKey::OwnDisk)
        || (key.comesFrom(FileKey::OrganisationDisk) && key.fileOwnerUid == userId);
}

QString withVideoWindow(const QString &address)
{
    return withItem(address, QStringLiteral("video"), QStringLiteral("2"));
}

QString deckServer(int pptType)
{
    const auto *engine = KvoEngine::CoreEngine::instance();
    return pptType == EpptDeck ? engine->epptHost() : engine->webHost();
}

void loadDeck(PPTWebview *player, const QString &address, const QString &token)
{
    const QUrl package
        = player->pptType() == IpptDeck ? buildIpptUrl(player->webPage(), QUrl(address)) : QUrl();
    if (package.isEmpty()) {
        player->loadUrl(address, token, false);
        return;
    }
    // The package's page comes from elsewhere, so the player is given the deck's path and query
    // separately.
    player->setRelativeUrl(QUrl(address).toString(QUrl::RemoveScheme | QUrl::RemoveAuthority));
    player->loadUrl(package.toString(), token, true);
}
