#pragma once

#include <QMap>
#include <QString>

#include <functional>

class QObject;

// The web applications that courseware may open, as described by two files in the client's data folder. They
// are read when they are first needed, and again as long as nothing came of it.
class WebAppCatalogue final
{
public:
    struct edaConfig
    {
        QString name;
        QString path;
        QString windowsize; // "600x400,300x200": the content's, and the smallest
    };
    struct Page
    {
        QString url;
        QString windowsize;
        QString name;
    };

    // The page of an application; with the id "v2" that of the second id in the second file.
    Page page(const QString &edaId, const QString &edaIdV2);
    // The page for files of one type; an empty address when no application opens them.
    Page pageForType(const QString &confType, const QString &type);

private:
    using Apps = QMap<QString, edaConfig>;

    void initEdaConfig();
    static void loadEdaConfigFile(const QString &relativePath, Apps &apps);

    Apps m_edaConfigs;
    Apps m_edaConfigsV2;
};

// Asks the cloud whether the application may be opened. Answers once, unless the guard is gone by then.
void checkWebAppIsLegal(QObject *guard, quint64 ownerUid, const QString &edaId, const QString &checkSum,
    std::function<void(bool legal)> answer);
