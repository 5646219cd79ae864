#pragma once

#include <QString>
#include <QVariantMap>

// Names of files of a class, kept for a while: what is saved of them later gets the same name offered.
class TimeLimitedData final
{
public:
    static TimeLimitedData *instance();

    // The file's folder, whether an organisation's disk holds it, and the school are kept beside the name.
    void SetData(const QString &key, const QString &name, quint64 minutes, quint64 folderId,
        int inOrganisation, quint64 schoolId);
    void saveData(); // over restarts

    QString GetData(const QString &key) const; // the name; empty when its time is over

private:
    TimeLimitedData();

    QVariantMap m_records;
};
