#include "deckaddress.h"

#include "common/playerkind.h"
#include "pptwebview/pptwebview.h"

#include <KvoBase/kvosettings.h>
#include <KvoCoreEngine/coreengine.h>

namespace {

constexpr int IpptPackage = 4;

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

} // namespace

void loadDeck(PPTWebview *player, const QString &address, const QString &token)
{
    if (player->pptType() == IpptDeck) {
        const QUrl online(address);
        player->setRelativeUrl(online.toString(QUrl::RemoveScheme | QUrl::RemoveAuthority));
        QUrl package = usesPackage() ? player->webPage()->urlByBusiness(IpptPackage) : QUrl();
        if (!package.isEmpty()) {
            const QString server = online.toString(
                QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
            package.setQuery(online.query() + QStringLiteral("&cdn=") + server);
            player->loadUrl(package.toString(), token, true);
            return;
        }
    }
    player->loadUrl(address, token, false);
}
