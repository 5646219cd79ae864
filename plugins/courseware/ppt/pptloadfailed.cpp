#include "pptloadfailed.h"

#include "common/playerkind.h"

#include <KvoBase/kvotrack.h>

#include <QDebug>

void trackLoadFailed(
    int pptType, quint64 fileId, int errorCode, const QString &errorMessage, bool fromClassroom)
{
    static const QMap<int, QString> types{{7, QStringLiteral("i7")}, {DeckV10, QStringLiteral("i10")},
        {IpptDeck, QStringLiteral("iPPT")}, {EpptDeck, QStringLiteral("eppt")}};
    const QMap<QString, QVariant> event{
        {QStringLiteral("error_code"), QString::number(errorCode)},
        {QStringLiteral("error_info"), errorMessage},
        {QStringLiteral("file_id"), fileId},
        {QStringLiteral("file_type"), types.value(pptType)},
        {QStringLiteral("is_from_classroom"), fromClassroom},
    };
    KvoTrack::instance()->track(QStringLiteral("PPTLoadFailed"), event);
    qInfo() << "PPTLoadFailed:" << event;
}
