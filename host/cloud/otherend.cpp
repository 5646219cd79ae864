/*
 * Tells whether the socket at the far end of a TCP connection belongs to the effective user of
 * this process. The kernel is asked first, over netlink, for that one socket; the tables under
 * /proc are searched only if no usable answer comes. Both ways look from the other side, so the
 * peer's address counts as the local one, and both want an inode, which a closed socket lacks.
 */
#include "otherend.h"

#include <KvoBase/wholefile.h>

#include <QHostAddress>
#include <QTcpSocket>
#include <QtEndian>

#include <optional>

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

std::optional<inet_diag_msg> askSystem(const QTcpSocket &socket)
{
    struct
    {
        nlmsghdr head{};
        inet_diag_req_v2 end{};
    } question;
    question.head.nlmsg_len = sizeof(question);
    question.head.nlmsg_type = SOCK_DIAG_BY_FAMILY;
    // Without NLM_F_DUMP this asks for one exact socket, so a single reply is enough.
    question.head.nlmsg_flags = NLM_F_REQUEST;
    question.end.sdiag_family = AF_INET;
    question.end.sdiag_protocol = IPPROTO_TCP;
    question.end.idiag_states = ~0U;
    inet_diag_sockid &id = question.end.id;
    id.idiag_src[0] = qToBigEndian(socket.peerAddress().toIPv4Address());
    id.idiag_sport = qToBigEndian(socket.peerPort());
    id.idiag_dst[0] = qToBigEndian(socket.localAddress().toIPv4Address());
    id.idiag_dport = qToBigEndian(socket.localPort());
    id.idiag_cookie[0] = id.idiag_cookie[1] = INET_DIAG_NOCOOKIE;

    struct
    {
        nlmsghdr head{};
        inet_diag_msg end{};
        char more[4096];
    } answer;
    constexpr ssize_t Least = sizeof(answer.head) + sizeof(answer.end);
    const int system = ::socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
    // If socket() fails, send() gets -1 and fails too, so recv() isn't reached. The type tells an
    // answer from an NLMSG_ERROR reply.
    const bool isKnown = send(system, &question, sizeof(question), 0) == sizeof(question)
        && recv(system, &answer, sizeof(answer), 0) >= Least && answer.head.nlmsg_type == SOCK_DIAG_BY_FAMILY;
    close(system);
    return isKnown ? std::optional(answer.end) : std::nullopt;
}

// For systems that answer no questions: "… 0100007F:B2A4 0100007F:2058 01 00000000:00000000 00:00000000
// 00000000 1000 …". To read that list takes milliseconds.
bool isListedForThisUser(const QTcpSocket &socket)
{
    const auto end = [](const QHostAddress &address, quint16 port) {
        return QStringLiteral("%1:%2")
            .arg(qToBigEndian(address.toIPv4Address()), 8, 16, QLatin1Char('0'))
            .arg(port, 4, 16, QLatin1Char('0'))
            .toUpper()
            .toLatin1();
    };
    const QByteArray here = end(socket.localAddress(), socket.localPort());
    const QByteArray there = end(socket.peerAddress(), socket.peerPort());
    constexpr int There = 1, Here = 2, User = 7, File = 9;
    for (const char *list : {"/proc/net/tcp", "/proc/net/tcp6"}) {
        for (const QByteArray &line : WholeFile::read(QLatin1String(list)).split('\n')) {
            const QByteArrayList parts = line.simplified().split(' ');
            // In tcp6 an IPv4 address is the tail of a longer one, hence endsWith().
            if (parts.value(There).endsWith(there) && parts.value(Here).endsWith(here))
                return parts.value(User).toUInt() == geteuid()
                    && parts.value(File) != "0"; // 0: it has closed
        }
    }
    return false;
}

} // namespace

bool isOfThisUser(const QTcpSocket &socket)
{
    const std::optional<inet_diag_msg> end = askSystem(socket);
    return end ? end->idiag_uid == geteuid() && end->idiag_inode != 0 : isListedForThisUser(socket);
}
