/*
 * Stores one text with its file name in an UnsentText, and later makes a cloud file of it. keep()
 * replaces what is stored, and send() works through what is left under the same name.
 */
#include "lefttext.h"

#include "codeEditor/codefile.h"

#include <KvoWidgets/unsenttext.h>

namespace {

const QString Name = QStringLiteral("left text");
const QString NameKey = QStringLiteral("file");
const QString TextKey = QStringLiteral("text");

} // namespace

LeftText::LeftText() = default;
LeftText::~LeftText() = default;

void LeftText::keep(const QString &fileName, const QString &text)
{
    if (!m_copy)
        m_copy = std::make_unique<UnsentText>(Name, [](const QByteArray &) { return false; });
    m_copy->keep({{NameKey, fileName}, {TextKey, text}});
}

void LeftText::drop()
{
    // Emptied before it is let go, else send() could find the text later.
    if (m_copy)
        m_copy->keep({});
    m_copy.reset();
}

void LeftText::send(const std::function<void(const QString &fileName)> &onSent)
{
    for (;;) {
        UnsentText left(Name);
        const QString fileName = left.read().value(NameKey).toString();
        if (fileName.isEmpty()
            || CodeFile::sendToCloudDisk(fileName, 0, left.read().value(TextKey).toString()).isEmpty())
            return;
        // Emptied once the upload has worked: a text that fails stays, and one that is sent isn't
        // sent again by the next round.
        left.keep({});
        onSent(fileName);
    }
}
