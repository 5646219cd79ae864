/*
 * Holds each group's settings in memory and writes changes to the ini file in the background. The
 * constructor reads the group once; after that, getters look only at the two maps, under the
 * mutex. Setters change the maps first and then queue the same change through save(), so a reader
 * sees a new value before it is on disk.
 */
#include "kvosettings.h"

#include "diskthread.h"

#include <QDebug>
#include <QDir>
#include <QFileInfo>
#include <QLocale>
#include <QStandardPaths>
#include <QtConcurrent>
#include <QThreadPool>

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
    // try_emplace builds the object, and so reads the file, only for a group not seen before.
    // Nodes of a std::map don't move, so the pointers handed out stay valid when groups are added.
    return &groups.try_emplace(group, settingsFile(), group).first->second;
}

KvoSettings::KvoSettings(const QString &file, const QString &group)
    : m_file(file)
    , m_group(group)
{
    diskThread(DiskWork::Settings)->waitForDone(); // it may be writing that file
    QSettings settings(file, QSettings::IniFormat);
    settings.allKeys(); // the status is that of what has been read so far
    m_isDamaged = settings.status() != QSettings::NoError;
    if (m_isDamaged)
        qWarning() << "The settings file" << file
                   << "is damaged or unreadable: defaults replace what is missing";
    settings.beginGroup(group);
    for (const QString &key : settings.allKeys()) {
        if (!key.isEmpty())
            m_saved.insert(key, settings.value(key));
    }
}

QVariant KvoSettings::getSetting(const QString &key, const QVariant &defaultValue) const
{
    const QMutexLocker locker(&m_mutex);
    // A value kept for this run hides the saved one; the default counts only when neither map has
    // the key.
    return m_unsaved.value(key, m_saved.value(key, defaultValue));
}

void KvoSettings::setSetting(const QString &key, const QVariant &value, bool save)
{
    const QMutexLocker locker(&m_mutex);
    if (!save) {
        m_unsaved.insert(key, value);
        return;
    }
    // An older value for this run would otherwise go on hiding the one saved now.
    m_unsaved.remove(key);
    m_saved.insert(key, value);
    // Queued while the mutex is held, so changes are queued in the order in which memory took
    // them.
    this->save([=](QSettings &settings) { settings.setValue(key, value); });
}

QVariant KvoSettings::getBackgroundConfig(const QString &key, const QVariant &defaultValue) const
{
    return getSetting(BackgroundConfig + key, defaultValue);
}

void KvoSettings::setBackgroundConfig(const QVariantMap &config)
{
    const QMutexLocker locker(&m_mutex);
    // Switches that the new configuration no longer names must go, or their old values would live
    // on.
    for (auto saved = m_saved.begin(); saved != m_saved.end();)
        saved = saved.key().startsWith(BackgroundConfig) ? m_saved.erase(saved) : saved + 1;
    for (auto value = config.begin(); value != config.end(); ++value)
        m_saved.insert(BackgroundConfig + value.key(), value.value());
    save([config](QSettings &settings) {
        settings.remove(BackgroundConfig);
        for (auto value = config.begin(); value != config.end(); ++value)
            settings.setValue(BackgroundConfig + value.key(), value.value());
    });
}

QVariant KvoSettings::getLocalThenNet(const QString &key, const QVariant &defaultValue) const
{
    // The cloud's value wins, then the local one, then the default: NoWebLinks looks up
    // BackgroundConfig/TeenMode/3, then TeenMode/3, then takes false.
    return getBackgroundConfig(key, getSetting(key, defaultValue));
}

bool KvoSettings::isEnabledTeenModeConfig(TeenModeConfig restriction) const
{
    return getLocalThenNet(QStringLiteral("TeenMode/%1").arg(int(restriction)), false).toBool();
}

QString KvoSettings::getUiLang() const
{
    // The part before the underscore: "zh_CN" gives "zh".
    return getUiLocaleLang().name().section(QLatin1Char('_'), 0, 0);
}

QLocale KvoSettings::getUiLocaleLang() const
{
    return QLocale(getSetting(QStringLiteral("User/Language"), QLocale::system().name()).toString());
}

QString KvoSettings::getSaveAsFilesPath() const
{
    const QString usual = QStandardPaths::writableLocation(QStandardPaths::DownloadLocation);
    // mkpath() also succeeds for a folder that exists. If the remembered one can't be made, the
    // download folder is tried, then the home folder is returned.
    for (const QString &folder : {getSetting(SaveAsFolder, usual).toString(), usual}) {
        if (QDir().mkpath(folder))
            return folder;
    }
    return QDir::homePath();
}

void KvoSettings::setSaveAsFilesPath(const QString &file)
{
    setSetting(SaveAsFolder, QFileInfo(file).absolutePath(), true);
}

void KvoSettings::save(const std::function<void(QSettings &)> &change) const
{
    // The task works on its own copies of file name, group and change, so it needs neither this
    // object nor its mutex.
    QtConcurrent::run(diskThread(DiskWork::Settings), [change, file = m_file, group = m_group] {
        QSettings settings(file, QSettings::IniFormat);
        settings.beginGroup(group);
        change(settings);
        // Writes now, so that the status below covers this change.
        settings.sync();
        if (settings.status() == QSettings::AccessError)
            qWarning() << "The settings file" << file << "can't be written: changes last for this run only";
    });
}
