#include "kvosettings.h"

#include <QDebug>
#include <QFileInfo>
#include <QLocale>
#include <QStandardPaths>

#include <map>

namespace {

const QString BackgroundConfig = QStringLiteral("BackgroundConfig/");
const QString SaveAsFolder = QStringLiteral("SaveAsFolder");

QString settingsFile()
{
    const QString named = qEnvironmentVariable("QUARNEL_SETTINGS");
    return named.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::AppConfigLocation)
            + QStringLiteral("/settings.ini")
                           : named;
}

} // namespace

KvoSettings *KvoSettings::instance(const QString &group)
{
    static QMutex mutex;
    static std::map<QString, KvoSettings> groups;
    const QMutexLocker locker(&mutex);
    return &groups.try_emplace(group, settingsFile(), group).first->second;
}

KvoSettings::KvoSettings(const QString &file, const QString &group)
    : m_settings(file, QSettings::IniFormat)
{
    m_settings.allKeys(); // the status is that of what has been read so far
    if (isDamaged())
        qWarning() << "The settings file" << file
                   << "is damaged or unreadable: defaults replace what is missing";
    m_settings.beginGroup(group);
}

QVariant KvoSettings::getSetting(const QString &key, const QVariant &defaultValue) const
{
    const QMutexLocker locker(&m_mutex);
    const auto unsaved = m_unsaved.constFind(key);
    return unsaved == m_unsaved.constEnd() ? m_settings.value(key, defaultValue) : *unsaved;
}

void KvoSettings::setSetting(const QString &key, const QVariant &value, bool save)
{
    const QMutexLocker locker(&m_mutex);
    if (!save) {
        m_unsaved.insert(key, value);
        return;
    }
    m_unsaved.remove(key);
    m_settings.setValue(key, value);
    this->save();
}

QVariant KvoSettings::getBackgroundConfig(const QString &key, const QVariant &defaultValue) const
{
    return getSetting(BackgroundConfig + key, defaultValue);
}

void KvoSettings::setBackgroundConfig(const QVariantMap &config)
{
    const QMutexLocker locker(&m_mutex);
    m_settings.remove(BackgroundConfig);
    for (auto value = config.begin(); value != config.end(); ++value)
        m_settings.setValue(BackgroundConfig + value.key(), value.value());
    save();
}

QVariant KvoSettings::getLocalThenNet(const QString &key, const QVariant &defaultValue) const
{
    return getBackgroundConfig(key, getSetting(key, defaultValue));
}

bool KvoSettings::isEnabledTeenModeConfig(TeenModeConfig restriction) const
{
    return getLocalThenNet(QStringLiteral("TeenMode/%1").arg(int(restriction)), false).toBool();
}

QString KvoSettings::getUiLang() const
{
    return getUiLocaleLang().name().section(QLatin1Char('_'), 0, 0);
}

QLocale KvoSettings::getUiLocaleLang() const
{
    return QLocale(getSetting(QStringLiteral("User/Language"), QLocale::system().name()).toString());
}

QString KvoSettings::getSaveAsFilesPath() const
{
    return getSetting(SaveAsFolder, QStandardPaths::writableLocation(QStandardPaths::DownloadLocation))
        .toString();
}

void KvoSettings::setSaveAsFilesPath(const QString &file)
{
    setSetting(SaveAsFolder, QFileInfo(file).absolutePath(), true);
}

void KvoSettings::save()
{
    m_settings.sync();
    if (m_settings.status() == QSettings::AccessError)
        qWarning() << "The settings file" << m_settings.fileName()
                   << "can't be written: changes last for this run only";
}
