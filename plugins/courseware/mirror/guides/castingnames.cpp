/*
 * Puts together the two strings by which devices reach this computer: the receiver name, from the
 * application's name and the user's masked phone number, and the address in the QR code.
 */
#include "castingnames.h"

#include <KvoWidgets/castcode.h>
#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QRegularExpression>

QString airPlayReceiverName()
{
    static const QRegularExpression space(QStringLiteral(R"(\s)"));
    static const QRegularExpression notInNumbers(QStringLiteral("[^0-9+*]"));

    QString name = QCoreApplication::applicationName().remove(space);
    const QPointer<Model> model = Model::getInstance();
    // Without a model there is no user to ask, so the name goes without underscore and number.
    if (!model)
        return name;

    QString phone = model->getMobilePhoneFromIM(Model::getLocalUserId()).remove(notInNumbers);
    // Counted from the end, so a country code doesn't shift the mask: 12345678901 becomes
    // 123****8901.
    if (phone.size() >= 8)
        phone.replace(phone.size() - 8, 4, QStringLiteral("****"));
    return name + QLatin1Char('_') + phone;
}

QString mirrorCodeUrl(const QString &url, const QString &code)
{
    const QString none(CastCode::Length, QLatin1Char('A'));
    return url + QStringLiteral("&code=") + (code.size() == none.size() ? code : none);
}
