#include "hostresources.h"

#include <QCoreApplication>
#include <QTranslator>

void installHostTexts()
{
    auto *texts = new QTranslator(QCoreApplication::instance());
    if (texts->load(QStringLiteral(":/texts/texts.qm")))
        QCoreApplication::installTranslator(texts);
    else
        qWarning("The texts are missing: windows show their ids");
}
