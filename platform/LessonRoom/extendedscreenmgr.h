#pragma once

#include <QObject>
#include <QSet>

// The files that this member, as the teacher, has put on the extended screen.
class ExtendedScreenMgr final : public QObject
{
    Q_OBJECT

public:
    static ExtendedScreenMgr &instance();

    void addOpenedExtend(const QString &fileId);
    void delOpenedExtend(const QString &fileId);

signals:
    void openedExtendRemoved(QString fileId);

private:
    ExtendedScreenMgr() = default;

    QSet<QString> m_fileIds;
};
