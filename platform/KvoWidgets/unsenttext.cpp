#include "unsenttext.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/ownfiles.h>
#include <KvoBase/wholefile.h>

#include <QFile>
#include <QJsonDocument>

#include <algorithm>
#include <vector>

namespace {

struct Unwritten
{
    QString name;
    QString path;
    QJsonObject text;
};

std::vector<Unwritten> &unwritten()
{
    static std::vector<Unwritten> texts; // the newest last
    return texts;
}

} // namespace

UnsentText::UnsentText(const QString &name)
    : m_name(name)
{
    std::vector<Unwritten> &texts = unwritten();
    const auto newest = std::find_if(
        texts.rbegin(), texts.rend(), [&name](const Unwritten &text) { return text.name == name; });
    if (newest != texts.rend()) {
        m_path = newest->path;
        m_unwritten = newest->text;
        texts.erase(std::next(newest).base());
        lock();
        return;
    }
    const OwnFiles files(QStringLiteral("unsent")); // never tidied up: there is no other copy
    for (const QString &left : files.find(name, QStringLiteral("*.json"))) {
        m_path = left;
        lock();
        if (m_lock)
            return;
    }
    m_path = files.path(name, KvoBaseUtils::createUuid() + QStringLiteral(".json"));
}

UnsentText::~UnsentText()
{
    if (!m_unwritten.isEmpty())
        unwritten().push_back({m_name, m_path, m_unwritten});
}

void UnsentText::lock()
{
    m_lock = std::make_unique<ProgramLock>(m_path + QStringLiteral(".lock"));
    if (!m_lock->isHeld())
        m_lock.reset();
}

QJsonObject UnsentText::read() const
{
    if (!m_unwritten.isEmpty())
        return m_unwritten;
    return m_lock ? QJsonDocument::fromJson(WholeFile::read(m_path)).object() : QJsonObject();
}

bool UnsentText::keep(const QJsonObject &text)
{
    m_unwritten = {};
    if (text.isEmpty()) {
        if (m_lock)
            QFile::remove(m_path);
        m_lock.reset();
        return true;
    }
    if (!m_lock)
        lock();
    if (WholeFile::writeUnsynced(m_path, QJsonDocument(text).toJson(QJsonDocument::Compact)))
        return true;
    m_unwritten = text;
    return false;
}
