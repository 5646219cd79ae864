/*
 * Shows the screen of a remote computer under a whiteboard and shares server, port and password
 * with the class as JSON in the window's status. Opening, trying another server and reading a
 * status each store these values in the members first, because connectToServer and writeTail take
 * them from there. The result arrives as a signal: connectedSlot shows picture and board,
 * vncErrorSlot the error page, whose reload button connects again. Authority decides whether the
 * picture can be operated or only viewed.
 */
#include "vncwidget.h"

#include "common/statusbytes.h"
#include "common/textid.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoVnc/kvovncwidget.h>
#include <KvoWidgets/errorwidget.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QJsonDocument>
#include <QStackedWidget>
#include <QVBoxLayout>

#include <tuple>

namespace {

constexpr int SmallestWidth = 600; // reference units
constexpr QMargins MaximizedBarMargins(20, 0, 20, 0);

// Filled in during static initialisation, which enters the window type in the factory. A window
// made here knows no server yet; its first status brings one through readTail.
const bool registered
    = WindowFactory::add(SharingWidget::Vnc, {"web", WindowKind::ShowsItsName | WindowKind::PressedOn},
        [](const WindowFactory::Received &window) { return new VncWidget(FileKey(), window.parent()); });

// Gives the id of a text, which the caller still has to pass to trId. A code without a case of its
// own gets the unknown error.
const char *textOf(int error)
{
    switch (error) {
    case KvoVncWidget::PictureError:
        return "ID_vnc_InitFramebufferError";
    case KvoVncWidget::ConnectError:
        return "ID_vnc_ConnectError";
    case KvoVncWidget::PasswordError:
        return "ID_vnc_PasswordError";
    case KvoVncWidget::AuthorizeError:
        return "ID_vnc_AuthorizeError";
    case KvoVncWidget::RefusedError:
        return "ID_vnc_RefusedError";
    case KvoVncWidget::ColorError:
        return "ID_vnc_ServerBPPNotSupport";
    default:
        return "ID_vnc_UnknownError";
    }
}

} // namespace

VncWidget::VncWidget(FileKey key, QWidget *parent)
    : SharingWidget(Vnc, key, parent, false)
    , m_stack(new QStackedWidget(this))
    , m_vncWidget(new KvoVncWidget(this))
    , m_errorWidget(new ErrorWidget(this))
    , m_spinner(new LoadingSpinnerWidget(m_stack, true, false))
{
    setFocusPolicy(Qt::ClickFocus);
    // Focus given to the window goes on to the remote picture, so that keys arrive there.
    setFocusProxy(m_vncWidget);
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    initUi();
    // Applies the authority again whenever the online state changes, which also renews the
    // view-only flag. With this as context the connection ends together with the window.
    if (const QPointer<Model> model = Model::getInstance())
        connect(model, &Model::onlineStateChanged, this, [this] { setAuthority(getAuthority()); });
}

VncWidget::~VncWidget()
{
    // Closed while this is still a whole VncWidget: the child widget itself is deleted only later,
    // in the destructor of a base class.
    m_vncWidget->closeVnc();
}

void VncWidget::initUi()
{
    setBackgroundRole(QPalette::Dark);
    m_vncWidget->setAttribute(Qt::WA_TranslucentBackground);
    m_errorWidget->setTheme(0);
    m_spinner->setObjectName(QStringLiteral("spinner"));
    m_spinner->setOpacity(0.7); // over what went wrong the last time
    connect(m_vncWidget, &KvoVncWidget::onResize, this, &VncWidget::resizeSlot);
    connect(m_vncWidget, &KvoVncWidget::onConnected, this, &VncWidget::connectedSlot);
    connect(m_vncWidget, &KvoVncWidget::onError, this, &VncWidget::vncErrorSlot);
    connect(m_vncWidget, &KvoVncWidget::imageRectChanged, this, &VncWidget::onImageRectChagned);
    connect(m_errorWidget, &ErrorWidget::signalReloadClicked, this, &VncWidget::retryLoading);

    m_stack->setObjectName(QStringLiteral("contentWidget"));
    m_stack->setStyleSheet(QStringLiteral("QStackedWidget#contentWidget {background: #FF000000;}"));
    m_stack->setContentsMargins(0, 0, 0, 0);
    m_stack->addWidget(m_vncWidget);
    m_stack->addWidget(m_errorWidget);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_stack);
    if (m_widgetMgr->isEClassroomMode()) {
        takeTitleIntoFrame();
        m_controlMaximizedMargins = MaximizedBarMargins;
    }

    createWhiteBoard(m_stack);
    m_whiteBoard->hide();
    // The signal connected below reports changes only, so the opening mode is applied by hand.
    modeAndTypeChangedSlot();
    connect(m_whiteBoard, &KvoPainterBase::KvoPainter::boardToolNewChanged, this,
        &VncWidget::modeAndTypeChangedSlot);
}

// --- Opening

void VncWidget::createVncAsTool(const QString &fileId, const QString &server, quint16 port,
    const QString &password, const QRect &area, bool regBoard)
{
    setFilename(titleOf(server));
    setFileId(fileId);
    setArea(area);
    generateMinSize(SmallestWidth, 0);
    m_server = server;
    m_port = port;
    m_pwd = password;

    // An existing connection stays as it is; the values just stored then serve the next
    // connectToServer.
    if (m_vncWidget->isConnected())
        qWarning() << "VNC Already connected:" << m_server;
    else
        connectToServer();
    // readTail passes false here, so a member who merely receives the window doesn't empty the
    // board.
    if (regBoard) {
        clearWhiteBoard();
        regWhiteBoard();
    }
    m_widgetMgr->showWidgetOnCreate(this);
}

void VncWidget::tryServer(const QString &server, quint16 port, const QString &password)
{
    if (!getAuthority())
        return;
    if (m_vncWidget->isConnected()) {
        // Asking again for the connected server and port does nothing, without a tip. The password
        // isn't compared.
        if (std::tie(server, port) != std::tie(m_server, m_port))
            showTip(trId("ID_vnc_OneAtATime"));
        return;
    }
    setFilename(titleOf(server));
    m_server = server;
    m_port = port;
    m_pwd = password;
    connectToServer();
    // Comes after the members are set, since writeTail puts their values into the status.
    sendStatus();
}

// Not the whole address: the class sees it.
QString VncWidget::titleOf(const QString &server)
{
    // With four parts a.b.c.d is shown as a.*.*.d, with three a.b.c as a.*.c, both behind the
    // translated prefix. Any other count returns the text unchanged and without the prefix.
    const QStringList parts = server.split(QLatin1Char('.'));
    if (parts.size() == 4)
        return trId("ID_vnc_VNC") + parts[0] + QStringLiteral(".*.*.") + parts[3];
    if (parts.size() == 3)
        return trId("ID_vnc_VNC") + parts[0] + QStringLiteral(".*.") + parts[2];
    return server;
}

void VncWidget::connectToServer()
{
    qInfo() << "VNC connecting server:" << m_server;
    // This attempt already uses the newest values. If the flag stayed set, vncErrorSlot would
    // connect again after every failure and never reach the error page.
    m_isAnotherNamed = false;
    m_spinner->start();
    m_vncWidget->setVncPassword(m_pwd);
    m_vncWidget->connectVnc(m_server, m_port);
}

void VncWidget::writeTail(StatusWriter &status)
{
    // readTail looks up the same three keys; a missing one reads there as an empty text or as port
    // 0.
    const QJsonObject server{{QStringLiteral("server"), m_server}, {QStringLiteral("port"), m_port},
        {QStringLiteral("pwd"), m_pwd}};
    status.text(QString::fromUtf8(QJsonDocument(server).toJson(QJsonDocument::Compact)));
}

bool VncWidget::readTail(StatusReader &status, const Received &received)
{
    const QJsonDocument text = QJsonDocument::fromJson(status.text().toUtf8());
    // Returns before a member is touched, so a status that can't be read leaves the present server
    // in place.
    if (!status.ok() || !text.isObject())
        return false;
    // Copies, not references: a tie of the members would change along with them and always equal
    // the new values below.
    const auto before = std::make_tuple(m_server, m_port, m_pwd);
    const int port = text[QStringLiteral("port")].toInt();
    m_server = text[QStringLiteral("server")].toString();
    // Checked before the cast, which would wrap round: 70000 would become 4464, but gives 0 here.
    // A port that is missing or no number gives 0 as well.
    m_port = port > 0 && port <= 0xFFFF ? quint16(port) : 0; // 0 can't be reached, and says so
    m_pwd = text[QStringLiteral("pwd")].toString();
    // An open window takes them for its next connection. But while its line was broken, the class may have
    // closed it and opened another one.
    if (received.isFirst) {
        createVncAsTool(fileId(), m_server, m_port, m_pwd, area(), false);
    } else if (before != std::tie(m_server, m_port, m_pwd)) {
        // Set before connectToServer, which clears it again. While the old connection holds and
        // the status isn't one after a broken line, the flag stays, and the next error leads to
        // the new server.
        m_isAnotherNamed = true;
        if (!m_vncWidget->isConnected() || received.isBack)
            connectToServer();
    }
    return true;
}

// --- Connection

void VncWidget::connectedSlot()
{
    m_spinner->stop();
    // Set anew for each connection, as the authority may have changed since the last one.
    m_vncWidget->setViewOnly(!getAuthority());
    m_stack->setCurrentWidget(m_vncWidget);
    m_whiteBoard->show();
    // Only after the page has been switched, so that the board lies above the picture.
    m_whiteBoard->raise();
}

void VncWidget::vncErrorSlot(int error)
{
    qInfo() << "VNC error:" << error << ", server:" << m_server << ", port:" << m_port;
    if (m_isAnotherNamed) { // who has named it had lost this one earlier
        connectToServer();
        return;
    }
    m_spinner->stop();
    const QString text = trId(textOf(error));
    // It may sleep, or its line be away. Wrong passwords by themselves would lock everybody out.
    if (error == KvoVncWidget::ConnectError || error == KvoVncWidget::RefusedError)
        m_errorWidget->setErrorHintWithAutoReload(text);
    else
        m_errorWidget->setErrorHintWithReload(text);
    m_stack->setCurrentWidget(m_errorWidget);
    m_whiteBoard->hide(); // it would take the click on the reload button
}

void VncWidget::retryLoading()
{
    connectToServer();
}

// Strokes lie at places of the remote screen: with another size they mean nothing any more.
void VncWidget::resizeSlot(int width, int height)
{
    const QSize size(width, height);
    // The first size is no change, because a default QSize is invalid. Connecting again at 1920 x
    // 1080 keeps the strokes; coming back with 1280 x 720 counts as a change.
    const bool hasChanged = m_remoteSize.isValid() && m_remoteSize != size;
    m_remoteSize = size;
    m_whiteBoard->setLogicSize(width, height, true);
    regWhiteBoard();
    if (hasChanged && getAuthority() && isMyOpen() && isMyClient())
        clearWhiteBoard(); // for everybody, so by one only
}

void VncWidget::onImageRectChagned(const QRect &rect)
{
    // The board covers just the picture, not the margins around it, so its logical size, set in
    // resizeSlot, spans the remote screen.
    m_whiteBoard->setGeometry(rect);
    m_whiteBoard->raise();
}

// Without a tool in the hand the remote desktop is operated.
void VncWidget::modeAndTypeChangedSlot()
{
    // In mode 0 mouse events pass through the board to the widget below; in any other mode the
    // board takes them.
    m_whiteBoard->setAttribute(Qt::WA_TransparentForMouseEvents, m_whiteBoard->boardMode() == 0);
}

// --- Authority

void VncWidget::setAuthority(bool authority)
{
    // Has effect on a running connection; connectedSlot sets the flag again for a later one.
    m_vncWidget->setViewOnly(!authority);
    SharingWidget::setAuthority(authority);
}
