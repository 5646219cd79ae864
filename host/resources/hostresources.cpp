/*
 * Loads the two catalogues independently, so that a missing one costs its own texts and a warning,
 * not those of the other.
 */
#include "hostresources.h"

#include <QCoreApplication>
#include <QTranslator>

void installHostTexts()
{
    for (const char *catalogue : {":/texts/texts.qm", ":/texts/forms.qm"}) {
        auto *texts = new QTranslator(QCoreApplication::instance());
        if (texts->load(QString::fromLatin1(catalogue)))
            QCoreApplication::installTranslator(texts);
        else
            qWarning("%s is missing: windows show ids in place of texts", catalogue);
    }
}
