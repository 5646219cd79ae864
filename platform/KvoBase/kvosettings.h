#pragma once

#include <QLocale>
#include <QMutex>
#include <QSettings>
#include <QVariant>

#include <functional>

enum class TeenModeConfig {
    NoWebLinks = 3, // no web windows, no links
};

// The client's settings, for any thread. All members on this computer share one ini file: settings.ini in
// the user's configuration folder, or the one that the environment variable QUARNEL_SETTINGS names.
//
//   Server/Web, …/Api, …/Eppt, …/File   where the cloud is, see KvoEngine::CoreEngine
//   Server/WebRetry, …/EpptRetry        where pages are asked for again
//   OnlineDoc/TokenSecret               signs who opens an online document
//   Network/TimeoutMs                   silence after which a request has failed
//   User/Language                       such as "en" or "zh_CN"; that of the system when missing
//   TeenMode/3                          a restriction, by its number
//   BackgroundConfig/…                  what the cloud's configuration said last
//
// The windows add keys of their own.
class KvoSettings final
{
public:
    static KvoSettings *instance(const QString &group = QString());

    KvoSettings(const QString &file, const QString &group);

    bool isDamaged() const { return m_isDamaged; }

    QVariant getSetting(const QString &key, const QVariant &defaultValue) const;
    // Written soon, or kept for this run of the program only.
    void setSetting(const QString &key, const QVariant &value, bool save);

    // A switch of the cloud's configuration; the default when it says nothing.
    QVariant getBackgroundConfig(const QString &key, const QVariant &defaultValue) const;
    void setBackgroundConfig(const QVariantMap &config);
    // A setting that the cloud's configuration may override.
    QVariant getLocalThenNet(const QString &key, const QVariant &defaultValue) const;

    bool isEnabledTeenModeConfig(TeenModeConfig restriction) const;

    QString getUiLang() const; // "zh", "en" …
    QLocale getUiLocaleLang() const;

    QString getSaveAsFilesPath() const; // a folder, made if it is missing
    void setSaveAsFilesPath(const QString &file); // remembers the file's folder

private:
    void save(const std::function<void(QSettings &)> &change) const;

    const QString m_file;
    const QString m_group;
    bool m_isDamaged;
    mutable QMutex m_mutex; // for what follows
    QVariantMap m_saved;
    QVariantMap m_unsaved;
};
