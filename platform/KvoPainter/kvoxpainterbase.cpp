/*
 * Creates boards, reads the angle and fingerprint from the bytes of a board file, and passes
 * records straight to the Model, doing nothing there while no Model exists.
 */
#include "kvoxpainterbase.h"

#include "boarddocument.h"
#include "boardmerge.h"
#include "edbfile.h"

#include <LinkEngine/model.h>

KvoXPainter *KvoXPainterBase::factoryNew(
    QWidget *parent, double width, double height, int pageLimit, int, bool, int)
{
    return new KvoXPainter(parent, QSize(qRound(width), qRound(height)), pageLimit);
}

int KvoXPainterBase::readBoardAngle(const QByteArray &edb)
{
    const std::optional<EdbFile> file = EdbFile::fromBytes(edb);
    return file ? file->angle : 0;
}

QByteArray KvoXPainterBase::fingerprint(const QByteArray &edb)
{
    // The file's edits are replayed on an empty document, then its angle is applied in quarter
    // turns: 270 becomes 3. Bytes that are no board file give the fingerprint of an empty
    // document.
    BoardDocument document;
    if (const std::optional<EdbFile> file = EdbFile::fromBytes(edb)) {
        for (const BoardEdit &edit : file->edits)
            document.apply(edit);
        document.apply(TurnPicture{document.nextId(), file->angle / 90});
    }
    return fingerprintOf(document);
}

void KvoXPainterBase::sendBoardData(
    const QString &name, const QList<QByteArray> &records, ushort, uchar closeFlag, bool local)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;
    // Closing only empties the channel; records given along with it aren't sent.
    if (closeFlag) {
        model->clearFootpath({name});
        return;
    }
    for (const QByteArray &record : records)
        model->sendFootpath(name, record, local);
}

void KvoXPainterBase::clearFootpath(const QStringList &names)
{
    if (const QPointer<Model> model = Model::getInstance())
        model->clearFootpath(names);
}
