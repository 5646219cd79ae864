#include "commandline.h"
#include "membercommand.h"

#include <shell/client.h>

#include <support/testsharewidget.h>

#include <QApplication>

// A member of a class that does as it is told.
int main(int argc, char *argv[])
{
    // The sample phone begins by itself after some seconds. Who tries phones brings his own.
    if (!qEnvironmentVariableIsSet("QUARNEL_PHONE"))
        qputenv("QUARNEL_PHONE", "none");
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestShareWidget::enterKind(); // before the class hands out what is open
    Client client(application, Options::fromCommandLine());
    const QString problem = client.start();
    if (!problem.isEmpty()) {
        qCritical("%s", qPrintable(problem));
        return 1;
    }
    Member::setClient(&client);
    const CommandLine commands;
    return QApplication::exec();
}
