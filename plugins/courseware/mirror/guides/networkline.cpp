/*
 * Finds out the network's name and shows it in labels, alone or in a row with the local address.
 * The lookup runs in Qt's thread pool, and its result comes back through a QFutureWatcher, so the
 * labels are touched only in the thread that made them. Until then they show the wired icon and
 * dots.
 */
#include "networkline.h"

#include "common/textid.h"

#include <KvoServerProxy/mediaclient.h>
#include <KvoUtils/kvoutils.h>

#include <QFutureWatcher>
#include <QHBoxLayout>
#include <QLabel>
#include <QtConcurrent>

namespace {

void setIcon(QLabel *label, const QString &name)
{
    label->setStyleSheet(
        QStringLiteral("QLabel{border:none; padding:0px;image: url(:/mirror/%1.svg) no-repeat center;}")
            .arg(name));
}

} // namespace

void showNetwork(QLabel *icon, QLabel *name, const QString &wiredText)
{
    setIcon(icon, QStringLiteral("wired"));
    name->setTextFormat(Qt::PlainText); // whoever runs a network nearby chooses its name
    name->setText(QStringLiteral("..."));

    // The watcher belongs to the name label and the connection to the icon. If either label is
    // destroyed before the lookup ends, the lambda doesn't run and can't touch a dead label.
    auto *watcher = new QFutureWatcher<QString>(name);
    QObject::connect(watcher, &QFutureWatcherBase::finished, icon, [=] {
        const QString network = watcher->result();
        // An empty name counts as wired, so the icon set at the start may stay.
        if (!network.isEmpty())
            setIcon(icon, QStringLiteral("wifi"));
        name->setText(network.isEmpty() ? wiredText : network);
        watcher->deleteLater();
    });
    // Set after connecting, so that a lookup that ends quickly can't finish unnoticed.
    watcher->setFuture(QtConcurrent::run(&KvoUtils::getWifiName));
}

QLayout *networkLine(const QString &sheet, QLabel *icon)
{
    const auto label = [&sheet](const QString &text) {
        auto *label = new QLabel(text);
        label->setStyleSheet(sheet);
        return label;
    };
    if (!icon) {
        icon = new QLabel;
        icon->setFixedSize(14, 14);
    }
    QLabel *name = label({});
    showNetwork(icon, name, trId("ID_appleguidepage_WiredNetwork"));
    const auto client = Relay::MediaClient::getInstance();
    // Without a client the address stays empty, and the row is built all the same.
    const QString address = client ? QString::fromStdString(client->getLocalAddress().toString()) : QString();

    // The line and its labels have no parent yet. They get one when the caller adds the line to
    // the layout of a widget.
    auto *line = new QHBoxLayout;
    line->setSpacing(10);
    line->addWidget(label(trId("ID_appleguidepage_CurrentNetwork")));
    line->addWidget(icon);
    line->addWidget(name);
    line->addStretch();
    line->addWidget(label(trId("ID_appleguidepage_IPAddress")));
    line->addWidget(label(address));
    line->addStretch();
    return line;
}
