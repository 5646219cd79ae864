#pragma once

#include <QMetaType>
#include <QPointer>
#include <QSharedPointer>
#include <QString>
#include <QWidget>

// The values of an open request that travel with a file beside its key. Shared: a write is seen by every
// holder.
struct FilePreviewParamPod
{
    FilePreviewParamPod(bool useWindowOptions = false, bool modal = false, QWidget *widget = nullptr,
        const QString &epptVersion = QString(), int addRecent = 0, int referenceSourceKind = 0,
        quint64 classroomId = 0, quint64 folderId = 0, const QString &text = QString(), int startFolderId = 0,
        int sid = 0, int type = 0, bool lmsPage = false, bool rectangleStyle = false,
        quint64 organizationDiskId = 0, quint64 orgFileAuth = 0, int from = 0, int initialPage = 0,
        int startPosition = 0)
        : useWindowOptions(useWindowOptions)
        , modal(modal)
        , widget(widget)
        , epptVersion(epptVersion)
        , addRecent(addRecent)
        , referenceSourceKind(referenceSourceKind)
        , classroomId(classroomId)
        , folderId(folderId)
        , text(text)
        , startFolderId(startFolderId)
        , sid(sid)
        , type(type)
        , lmsPage(lmsPage)
        , rectangleStyle(rectangleStyle)
        , organizationDiskId(organizationDiskId)
        , orgFileAuth(orgFileAuth)
        , from(from)
        , initialPage(initialPage)
        , startPosition(startPosition)
    { }

    bool useWindowOptions;
    bool modal;
    QPointer<QWidget> widget;
    QString epptVersion;
    int addRecent;
    int referenceSourceKind;
    quint64 classroomId;
    quint64 folderId;
    QString text;
    int startFolderId;
    int sid;
    int type;
    bool lmsPage; // a homework file opened from an LMS page
    bool rectangleStyle;
    quint64 organizationDiskId;
    quint64 orgFileAuth; // permission bits of an organisation's disk
    int from;
    int initialPage;
    int startPosition;
};

Q_DECLARE_METATYPE(QSharedPointer<FilePreviewParamPod>)
