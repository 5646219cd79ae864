#include <sharingwidget/sharingwidget.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <support/member/membercommand.h>

#include <ExtensionHost/extension.h>
#include <LinkEngine/model.h>

#include <QApplication>
#include <QRandomGenerator>
#include <QtEndian>

#include <algorithm>
#include <climits>

namespace {

// A member whose program is broken, or whose owner means harm: sends what his windows say, damaged in all
// ways.
class FaultyMember
{
public:
    explicit FaultyMember(quint32 seed)
        : m_random(seed)
    {
        for (QWidget *widget : QApplication::allWidgets()) {
            auto *window = qobject_cast<SharingWidget *>(widget);
            if (window && !window->fileId().isEmpty() && !window->hasClosed())
                m_windows.append({window->getMoleName(MOLE::Palette), window->fileId(),
                    window->saveStatusToByteArray(MOLE::Palette)});
        }
        std::sort(m_windows.begin(), m_windows.end(),
            [](const Known &a, const Known &b) { return a.fileId < b.fileId; });
    }

    void send()
    {
        if (m_windows.isEmpty())
            return;
        const Known &window = any();
        QByteArray status = window.status;
        for (int left = 1 + m_random.bounded(2); left > 0; --left)
            status = damaged(status);
        if (m_random.bounded(4) != 0) {
            tell(window.moleName, status);
            return;
        }
        // As a window that nobody has yet, for a moment.
        const QByteArray newId = "new" + QByteArray::number(m_random.bounded(3)) + '\0';
        const int idStart = 32;
        const int idEnd = status.indexOf('\0', idStart);
        if (idEnd > idStart)
            status.replace(idStart, idEnd + 1 - idStart, newId);
        const QString name = SharingWidgetMgr::getMoleName(MOLE::Palette, QString(newId.chopped(1)));
        tell(name, status);
        if (m_random.bounded(2) == 0)
            tell(name, {});
    }

private:
    struct Known
    {
        QString moleName;
        QString fileId;
        QByteArray status;
    };

    const Known &any() { return m_windows.at(m_random.bounded(m_windows.size())); }
    int placeIn(const QByteArray &bytes) { return m_random.bounded(qMax(1, bytes.size())); }

    static void tell(const QString &name, const QByteArray &status)
    {
        if (const auto model = Model::getInstance())
            model->requestMolePalette(name, status, 0, false, 0, true);
    }

    QByteArray damaged(QByteArray status)
    {
        static constexpr int Extremes[] = {INT_MIN, -1, 0, 1, 255, 65536, 1000000000, INT_MAX};
        static const QByteArray texts[] = {"\xff\xfe\xfd", "{", "[[[[", "null", "file:///etc/passwd",
            "javascript:alert(1)", "http://127.0.0.1:1/", "%1%2%n%s", QByteArray(3000, '['), "-1e999", "NaN"};
        const int place = placeIn(status);
        switch (m_random.bounded(9)) {
        case 0:
            return status.left(place);
        case 1:
            for (int left = 1 + m_random.bounded(8); left > 0 && !status.isEmpty(); --left)
                status[placeIn(status)] = char(m_random.bounded(256));
            return status;
        case 2:
            if (place + 4 <= status.size())
                qToLittleEndian(Extremes[m_random.bounded(8)], status.data() + place);
            return status;
        case 3:
            return status.insert(place, texts[m_random.bounded(11)]);
        case 4: // the fields of another window behind the place of this one
            return status.left(place) + any().status.mid(place);
        case 5: // another kind of window
            if (status.size() >= 4)
                qToLittleEndian(1 + m_random.bounded(31), status.data());
            return status;
        case 6:
            return status.insert(place, QByteArray(m_random.bounded(100) == 0 ? 1000000 : 2000, 'x'));
        case 7: // a piece of it twice
            return status.insert(place, status.mid(placeIn(status), 40));
        default: // one number in a text, made large
            for (int i = place; i < status.size(); ++i) {
                if (status.at(i) >= '0' && status.at(i) <= '9')
                    return status.replace(i, 1, "99999999999999999999");
            }
            return status;
        }
    }

    QRandomGenerator m_random;
    QList<Known> m_windows;
};

const MemberCommand sendFaults("sendFaults", [](const QJsonObject &arguments) {
    FaultyMember member(quint32(arguments.value("seed").toInt()));
    for (int left = arguments.value("times").toInt(); left > 0; --left)
        member.send();
    return QJsonValue();
});

} // namespace
