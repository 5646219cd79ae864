#include "classboard.h"

#include "posterbar.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/returnmemory.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/kvoutils.h>
#include <LessonRoom/decoration.h>
#include <LinkEngine/model.h>
#include <LinkEngine/moledatamanagerli.h>
#include <mole/molename.h>

#include <QApplication>
#include <QFileInfo>
#include <QPainter>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <QUuid>
#include <QWheelEvent>

#include <algorithm>
#include <cmath>

namespace {

const QString DrawingChannel = QStringLiteral("classBoard"); // a poster's key follows
const QString PosterChannel = QStringLiteral("classBoardPosters"); // the steps of Posters, never cleared

// Everybody sees the board's whole width, and as much of its height as the window allows. What hangs on it
// shows page by page, so that nobody sees the next one early.
constexpr QSize BoardSize(1280, 1280);
constexpr QSize PageSize(1280, 590); // of a picture, as the board editor has it
constexpr int RoomForPages = 50;

constexpr int FingerprintSize = 20; // of a board, see KvoPainter::fingerprint()
const QByteArray Nothing(FingerprintSize, '\0');
constexpr int SavedIdSize = 16;

constexpr int TurnMs = 80; // between two places that the others hear of
constexpr int HistoryMs = 30; // between two steps that the class tells again, at most

LoadedBoard emptyBoard()
{
    EdbFile board;
    board.page = BoardSize;
    return {board, nullptr, {}};
}

// A picture is a page that holds it.
std::optional<EdbFile> readBoardOrPicture(const QByteArray &bytes)
{
    if (std::optional<EdbFile> board = EdbFile::fromBytes(bytes)) {
        board->pages = qMax(board->pages, RoomForPages);
        return board;
    }
    const BoardPicturePointer picture = BoardPicture::fromBytes(bytes);
    if (!picture)
        return std::nullopt;
    constexpr int Margin = 12;
    const QRectF room = QRectF(QPointF(), PageSize).adjusted(Margin, Margin, -Margin, -Margin);
    QRectF place(QPointF(), QSizeF(picture->size()).scaled(room.size(), Qt::KeepAspectRatio));
    place.moveCenter(room.center());
    EdbFile board;
    board.page = PageSize;
    board.pages = RoomForPages;
    board.edits = {PlacePicture{{1, 0}, toBoard(place.topLeft()), toBoard(place.bottomRight()), 0, picture}};
    return board;
}

// What all see, whatever becomes of its file. Other servers don't know how to keep it.
QUrl asItWas(const QUrl &url, const QByteArray &version)
{
    return KvoEngine::CoreEngine::instance()->isOnWebHost(url) ? withVersion(url, version) : url;
}

// The same for everybody who opens the file, whatever it holds by then.
QString keyOf(const QUrl &url)
{
    return QString::fromLatin1(contentVersion(withVersion(url, {}).toEncoded()));
}

// The name of another member, if this one is to hear what the other does with the board: teachers, whose file
// it is, and who is writing there. Else nothing.
QString nameToTell(quint64 uid, bool isConcerned = false)
{
    const QPointer<Model> model = Model::getInstance();
    const bool isToHear
        = uid != 0 && uid != Model::getLocalUserId() && (isConcerned || model->isTeacherLike(0));
    return isToHear ? model->getUserName(uid) : QString();
}

// Or was, and all of it has been rubbed out.
bool isDrawnOn(const QString &key)
{
    return !MoleDataManagerLi::instance()->getMatchFootPath(DrawingChannel + key, 0, 0, 0, false).isEmpty();
}

bool isHungHere(const Poster &poster)
{
    return poster.hungBy == Model::getLocalUserId();
}

// Teachers may have corrected what others have hung there.
bool isToSaveAll()
{
    const QPointer<Model> model = Model::getInstance();
    return model && (model->teaches() || ClassBoard::isLastHere());
}

bool isToSaveHere(const Poster &poster)
{
    return isHungHere(poster) || (poster.hungBy != 0 && isToSaveAll());
}

// Of a file of the class's cloud.
QString pathOf(const QUrl &url)
{
    return KvoEngine::CoreEngine::instance()->isOnWebHost(url) ? url.path() : QString();
}

// A class has many lessons: such as "Pompeii 2026-12-29". What it goes on with keeps its first day: then it
// isn't taken for what was begun today.
QString nameToSave(const Poster &poster)
{
    static const QRegularExpression former(QStringLiteral("^(.+ \\d{4}-\\d\\d-\\d\\d)(\\(\\d+\\))?$"));
    const QString name = poster.key.isEmpty() ? poster.name : QFileInfo(poster.name).completeBaseName();
    const QRegularExpressionMatch saved = former.match(name);
    return saved.hasMatch() ? saved.captured(1)
                            : name + QLatin1Char(' ') + QDate::currentDate().toString(Qt::ISODate);
}

QByteArray newSavedId()
{
    return QUuid::createUuid().toByteArray(QUuid::Id128).left(SavedIdSize);
}

Poster itself()
{
    return {{}, {}, qtTrId("ID_Desktop_ClassBoard")};
}

} // namespace

ClassBoard::ClassBoard(QWidget *parent)
    : QWidget(parent)
    , m_painter(KvoXPainterBase::factoryNew(this, BoardSize.width(), BoardSize.height(), 1, 0, true, 0))
    , m_bar(new PosterBar(this))
    , m_boards{{QString(), {itself(), emptyBoard()}}}
{
    setObjectName(QStringLiteral("classBoard"));
    setAttribute(Qt::WA_OpaquePaintEvent);
    setFocusPolicy(Qt::ClickFocus); // then the keys turn its pages
    m_painter->setClassroomBoard(true);
    m_painter->setScrollMode(true);
    m_painter->setSynchronized(true);

    m_turning.setSingleShot(true);
    m_turning.setInterval(TurnMs);
    connect(&m_turning, &QTimer::timeout, this, [this] { tell(Posters::turning(*m_shown, m_page)); });
    m_following.setSingleShot(true);
    connect(&m_following, &QTimer::timeout, this, [this] {
        if (std::exchange(m_catchesUp, false))
            fetchToSave();
        follow();
    });
    // The view goes along with a text: only on pages, while that is written, and its board shows.
    const auto keepPage = [this] {
        if (!m_posters.shown() || !m_painter->needsScrollNotice() || m_painter->isTextAway())
            m_painter->gotoPage(m_page);
    };
    connect(m_painter, &KvoXPainter::currentPageChanged, this, keepPage);
    connect(m_painter, &KvoXPainter::dataModified, this, [this, keepPage] {
        m_bar->setPage(m_page, m_painter->pageCount());
        keepPage();
    });

    KvoGesture::grab(this, KvoGesture::HorizontalSwipe);
    connect(KvoGesture::instance(), &KvoGesture::swipeFinished, this,
        [this](QObject *target, Qt::Orientation, int distance) {
            if (target == this)
                turn(distance < 0 ? 1 : -1);
        });
    connect(m_bar, &PosterBar::chosen, this, [this](const QString &key) {
        m_painter->finishWriting();
        tell(Posters::showing(key));
    });
    connect(m_bar, &PosterBar::removeRequested, this, [this](const QString &key) {
        if (key == m_shown)
            m_painter->finishWriting();
        // For when it hangs there again. What else was rubbed out isn't in the way of who saves it now.
        m_painter->bringFileBack(DrawingChannel + key, true);
        const Poster *poster = m_posters.find(key);
        if (poster && isDrawnOn(key))
            emit notice(qtTrId("ID_Desktop_DrawingsStay").arg(poster->name));
        tell(Posters::removing(key));
    });
    connect(m_bar, &PosterBar::turned, this, &ClassBoard::turn);
}

void ClassBoard::enterClass()
{
    m_saved.clear(); // the class tells it again
    m_failed.clear();
    const QPointer<Model> model = Model::getInstance();
    connect(model, &Model::imageShowRequested, this,
        [this](const QString &url) { open(QUrl(url), QUrl(url).fileName(), true); });
    connect(model, &Model::edbShowRequested, this,
        [this](const QString &, const QString &url, const QString &name, bool editable) {
            open(QUrl(url), name, editable);
        });
    connect(model, &Model::footpathInform, this,
        [this](const QString &channel, const QByteArray &step, quint64 uid, uchar clientId) {
            if (channel == MOLE::ClearedDrawings && !nameToTell(uid).isEmpty())
                emit notice(qtTrId("ID_Desktop_ClearedBy")
                                .arg(nameToTell(uid), QString::fromUtf8(step).left(Posters::LongestName)));
            if (channel == MOLE::SavedBoards) {
                const QList<QByteArray> rest = step.mid(FingerprintSize + SavedIdSize).split(' ');
                const BoardAmount held{rest.value(1).toULongLong(), rest.value(2).toULongLong()};
                m_saved[QString::fromLatin1(rest.first())]
                    = {step.left(FingerprintSize), step.mid(FingerprintSize, SavedIdSize), held};
            }
            if (channel != PosterChannel)
                return;
            if (std::exchange(m_startsOver, false))
                m_posters = {};
            const Poster before = m_posters.shown() ? *m_posters.shown() : Poster();
            m_posters.take(step, uid);
            const Poster *shown = m_posters.shown();
            if (before.key == m_shown && !before.key.isEmpty() && (!shown || shown->key != before.key))
                m_replaced = Replaced{before, uid};
            if (uid == Model::getLocalUserId() && clientId == Model::getInstance()->getClientID())
                m_onTheirWay = qMax(0, m_onTheirWay - 1);
            m_following.start(m_catchesUp ? HistoryMs : 0);
        });
    connect(model, &Model::footpathCleared, this, [this](const QString &channel) {
        if (channel == MOLE::SavedBoards)
            m_saved.clear(); // the class tells it again, or another one has begun while the line was gone
        if (channel != PosterChannel)
            return;
        m_startsOver = true;
        m_catchesUp = true;
        m_onTheirWay = 0;
    });
    connect(model, &Model::onlineStateChanged, this, [this] {
        if (isLastHere())
            fetchToSave(); // what the others would have saved
    });
    m_catchesUp = true;
    model->regFootpath(PosterChannel);
    model->regFootpath(MOLE::ClearedDrawings);
    model->regFootpath(MOLE::SavedBoards);
    follow();
}

void ClassBoard::leaveClass()
{
    m_painter->finishWriting();
    qDeleteAll(findChildren<BoardLoader *>());
    m_fetched.clear();
    m_posters = {};
    for (auto &[key, loaded] : m_boards)
        loaded.poster.hungBy = 0; // its drawings are no longer offered for saving
    m_replaced.reset();
    m_onTheirWay = 0;
    follow();
    m_following.stop();
    m_painter->unregisterBoardName();
    m_shown.reset();
}

void ClassBoard::setEditable(bool editable)
{
    m_isEditable = editable;
    m_bar->setOperable(editable);
    updateEditable();
}

int ClassBoard::barHeight() const
{
    return m_bar->isHidden() ? 0 : PosterBar::heightFor(width());
}

Poster ClassBoard::shown() const
{
    return m_posters.shown() ? *m_posters.shown() : itself();
}

bool ClassBoard::isEmpty() const
{
    if (!m_shown)
        return true; // below lies what showed before
    return m_posters.shown() ? !m_painter->isModified() : m_painter->isBoardEmpty();
}

bool ClassBoard::hasUnseenDrawings() const
{
    QStringList channels = MoleDataManagerLi::instance()->getMatchFootPath(DrawingChannel, 0, 0, 0, false);
    channels.removeAll(PosterChannel);
    return std::any_of(channels.begin(), channels.end(), [this](const QString &channel) {
        const QString key = channel.mid(DrawingChannel.size());
        const auto saved = m_saved.find(key);
        // Whether somebody has drawn there since it was saved is only known once it has come.
        const bool isMissing = key == m_fetched || m_failed.contains(key);
        return m_painter->fingerprint(channel).isEmpty()
            && (isMissing || saved == m_saved.end() || saved->second.content == Nothing);
    });
}

bool ClassBoard::isLastHere()
{
    const QPointer<Model> model = Model::getInstance();
    return model && model->isUpToDate()
        && model->getOnlinePersons() == std::set<quint64>{Model::getLocalUserId()};
}

std::vector<UnsavedBoard> ClassBoard::unsaved()
{
    m_painter->finishWriting();
    std::vector<UnsavedBoard> unsaved;
    for (const auto &[key, loaded] : m_boards) {
        const bool isToSave = key.isEmpty() ? isToSaveAll() : isToSaveHere(loaded.poster);
        if (isToSave && isUnsaved(loaded))
            unsaved.push_back({loaded.poster, key == m_shown ? m_painter->snapshot() : BoardSnapshot()});
    }
    return unsaved;
}

bool ClassBoard::isUnsaved(const Loaded &loaded) const
{
    const QString &key = loaded.poster.key;
    const QByteArray now = m_painter->fingerprint(DrawingChannel + key);
    const std::shared_ptr<BoardDocument> &file = loaded.board.document;
    const auto saved = m_saved.find(key);
    return !now.isEmpty() && now != (file ? fingerprintOf(*file) : fingerprintOf({}))
        && (saved == m_saved.end() || now != saved->second.content);
}

bool ClassBoard::save(const std::vector<UnsavedBoard> &boards)
{
    const QTemporaryDir folder;
    bool isSaved = true;
    for (const auto &[poster, found] : boards) {
        const auto board = m_boards.find(poster.key);
        if (board == m_boards.end())
            continue;
        const QString channel = DrawingChannel + poster.key;
        m_painter->shareBoard(channel, board->second.board);
        const QString name = nameToSave(poster);
        const QString path = folder.filePath(KvoUtils::toPathEscaped(name + QStringLiteral(".edb")));
        BoardSnapshot drawn = m_painter->snapshot();
        const BoardAmount asked = amountOn(found);
        if (!isUnsaved(board->second) && amountOn(drawn, asked.time).amount >= asked.amount)
            continue; // others have saved it while the user was asked
        bringBack(drawn, found); // or have removed something
        if (poster.key.isEmpty()) { // as a file it shows page by page: the first holds what was in view
            drawn.page.setHeight(BoardSize.width() * height() / width());
            drawn.pages = int(std::ceil(double(BoardSize.height()) / drawn.page.height()));
        }
        if (drawn.saveBoardFile(path)) {
            const auto before = m_saved.find(poster.key);
            const bool isAllThere = before != m_saved.end()
                && amountOn(drawn, before->second.held.time).amount >= before->second.held.amount;
            const QByteArray id = isAllThere ? before->second.id : newSavedId();
            const BoardAmount held = amountOn(drawn);
            const QByteArray state = id + '.' + QByteArray::number(held.time);
            emit saved(path, {pathOf(poster.url), QString::fromLatin1(state)});
            tellSaved(poster.key, {m_painter->fingerprint(channel), id, held});
        } else {
            emit notice(qtTrId("ID_UnsavedWork_Lost").arg(poster.name));
            isSaved = false;
        }
    }
    m_shown.reset(); // else one of them would go on showing
    follow();
    return isSaved;
}

void ClassBoard::tellSaved(const QString &key, const Saved &saved)
{
    m_saved[key] = saved;
    const QByteArray held
        = ' ' + QByteArray::number(saved.held.time) + ' ' + QByteArray::number(saved.held.amount);
    Model::getInstance()->sendFootpath(MOLE::SavedBoards, saved.content + saved.id + key.toLatin1() + held);
}

bool ClassBoard::isAllInView() const
{
    return m_painter->isAllInView();
}

// Others may have turned to another one since the user chose it.
void ClassBoard::clearDrawings(const Poster &poster)
{
    const QString channel = DrawingChannel + poster.key;
    if (m_boards.count(poster.key))
        m_painter->clearStrokesOf(channel);
    else
        KvoXPainterBase::clearFootpath({channel}); // taken off since, and may hang there again
    if (m_saved.count(poster.key))
        tellSaved(poster.key, {Nothing, newSavedId()}); // what was saved stays as it is
    if (const QPointer<Model> model = Model::getInstance())
        model->tellCleared(poster.name);
}

bool ClassBoard::turn(int pages)
{
    if (!m_isEditable || !m_posters.shown())
        return false;
    goTo(pages > 0 ? std::floor(m_page) + pages : std::ceil(m_page) + pages);
    return true;
}

void ClassBoard::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), QColor(0x1A1E26));
    painter.setPen(QColor(0x343B49));
    constexpr int Grid = 32;
    for (int x = Grid; x < width(); x += Grid) {
        for (int y = Grid; y < height(); y += Grid)
            painter.drawPoint(x, y);
    }
    if (!m_shown) {
        painter.setPen(QColor(0x9AA3B2));
        painter.drawText(rect().adjusted(Grid, 0, -Grid, 0), Qt::AlignCenter | Qt::TextWordWrap, m_hindrance);
    }
}

void ClassBoard::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    arrange();
}

void ClassBoard::wheelEvent(QWheelEvent *event)
{
    constexpr double FullPage = 4 * QWheelEvent::DefaultDeltasPerStep;
    if (m_isEditable)
        goTo(m_page - event->angleDelta().y() / FullPage);
}

void ClassBoard::mousePressEvent(QMouseEvent *event)
{
    constexpr int Near = 60;
    const QRect board = m_painter->geometry();
    const bool isBeside
        = !board.contains(event->pos()) && board.adjusted(-Near, 0, Near, 0).contains(event->pos());
    m_drawsAtEdge = m_isEditable && isBeside && m_painter->isVisible();
    if (m_drawsAtEdge) {
        m_painter->setFocus(Qt::MouseFocusReason);
        drawAtEdge(*event);
        return;
    }
    if (!m_isEditable && event->button() == Qt::LeftButton)
        m_press = event->pos();
    const bool hasTool = BoardTools::instance()->currentTool().mode != Board::Neutral;
    const bool isOnTabs = event->pos().y() < barHeight();
    if (m_isEditable && hasTool && m_posters.shown() && !isOnTabs && !board.contains(event->pos()))
        emit notice(qtTrId("ID_Desktop_DrawOnIt"));
    QWidget::mousePressEvent(event);
}

void ClassBoard::mouseReleaseEvent(QMouseEvent *event)
{
    if (std::exchange(m_drawsAtEdge, false))
        drawAtEdge(*event);
    else
        QWidget::mouseReleaseEvent(event);
}

void ClassBoard::mouseMoveEvent(QMouseEvent *event)
{
    if (m_drawsAtEdge) {
        drawAtEdge(*event);
        return;
    }
    QWidget::mouseMoveEvent(event);
    if (!m_press || (event->pos() - *m_press).manhattanLength() < QApplication::startDragDistance())
        return;
    m_press.reset();
    if (!m_isEditable)
        emit notice(qtTrId("ID_Desktop_MayNotDraw"));
}

// Where a narrow board ends can't be seen. A line that begins beside it begins at its edge.
void ClassBoard::drawAtEdge(const QMouseEvent &event)
{
    QWidget *board = m_painter->viewport();
    QPoint place = board->mapFrom(this, event.pos());
    place.setX(qBound(0, place.x(), board->width() - 1));
    QMouseEvent atEdge(event.type(), place, event.button(), event.buttons(), event.modifiers());
    // What the board ignores comes back to this window.
    const QScopedValueRollback isSent(m_drawsAtEdge, false);
    QCoreApplication::sendEvent(board, &atEdge);
}

// --- What hangs there

BoardLoader *ClassBoard::load(const QUrl &url)
{
    auto *loader = new BoardLoader(this);
    connect(loader, &BoardLoader::loaded, loader, &QObject::deleteLater);
    connect(loader, &BoardLoader::failed, loader, &QObject::deleteLater);
    loader->loadUrl(url, readBoardOrPicture);
    return loader;
}

BoardLoader *ClassBoard::load(const Poster &poster)
{
    BoardLoader *loader = load(poster.url);
    connect(loader, &BoardLoader::loaded, this, [this, key = poster.key] { m_failed.remove(key); });
    connect(loader, &BoardLoader::failed, this, [this, key = poster.key] { m_failed.insert(key); });
    return loader;
}

// The others hear of it when it is sure that it can be shown.
void ClassBoard::open(const QUrl &url, const QString &name, bool editable)
{
    BoardLoader *loader = load(asItWas(url, CurrentVersion));
    connect(loader, &BoardLoader::loaded, this, [=](const LoadedBoard &board) {
        const QString key = keyOf(url);
        if (m_posters.isFull() && !m_posters.find(key)) {
            emit notice(qtTrId("ID_Desktop_BoardIsFull"));
            return;
        }
        const QUrl version = asItWas(url, board.version);
        const Poster poster{key, version, name, editable, 0, Model::getLocalUserId()};
        const auto known = m_boards.find(key);
        if (known == m_boards.end() || known->second.poster.url != version)
            m_boards[key].board = board;
        m_boards[key].poster = poster;
        m_painter->bringFileBack(DrawingChannel + key);
        m_painter->finishWriting();
        tell(Posters::hanging(poster));
        emit opened(name);
    });
    connect(loader, &BoardLoader::failed, this,
        [=](const QString &reason) { emit notice(qtTrId("ID_Desktop_NotOnBoard").arg(name, reason)); });
    constexpr int ShortMs = 1000;
    QTimer::singleShot(ShortMs, loader, [=] { emit notice(qtTrId("ID_Desktop_LoadingBoard").arg(name)); });
}

void ClassBoard::tell(const QByteArray &step)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;
    ++m_onTheirWay;
    model->sendFootpath(PosterChannel, step, true);
}

void ClassBoard::tellWhoReplaces(const Replaced &replaced)
{
    const Poster &poster = replaced.poster;
    const bool isClosed = !m_posters.find(poster.key); // else a text there waits
    const bool isWriting = m_painter->needsScrollNotice() && !m_painter->isTextAway();
    const QString name = nameToTell(replaced.by, isHungHere(poster) || (isClosed && isWriting));
    if (name.isEmpty())
        return;
    if (isClosed) {
        emit notice(qtTrId("ID_SharingWidget_ClosedBy").arg(name, poster.name));
    } else {
        m_turnNotice = qtTrId("ID_SharingWidget_ShownBy").arg(name, shown().name);
        emit notice(m_turnNotice);
    }
}

void ClassBoard::follow()
{
    const Poster *poster = m_posters.shown();
    const QString key = poster ? poster->key : QString();
    const QUrl url = poster ? poster->url : QUrl();
    const std::optional<Replaced> replaced = std::exchange(m_replaced, std::nullopt);
    if (m_shown && m_shown != key)
        m_painter->leaveText(); // others show another one: its writer goes on when it is back
    const int height = barHeight();
    m_bar->setPosters(m_posters);
    if (barHeight() != height) {
        arrange();
        emit barToggled();
    }
    if (m_shown != key || m_shownUrl != url) {
        emit noticeOutdated(std::exchange(m_turnNotice, {}));
        if (replaced)
            tellWhoReplaces(*replaced);
        m_turning.stop();
        const auto board = m_boards.find(key);
        if (board == m_boards.end() || board->second.poster.url != url) {
            m_shown.reset();
            fetch(*poster);
        } else {
            m_shown = key;
            m_shownUrl = url;
            m_painter->shareBoard(DrawingChannel + key, board->second.board);
            KvoPainterBase::MoleFileInfo info{false, 0, 0, shown().name.toUtf8()};
            m_painter->setMoleFileInfo(info, false);
            m_page = shown().page;
            m_painter->gotoPage(m_page);
            const QSizeF page(m_painter->boardWidth(), m_painter->boardHeight());
            if (!m_painter->isTextAway() && !m_painter->isTextIn({{0, m_page * page.height()}, page}))
                m_painter->leaveText(); // it is back, and others have turned its page
        }
        m_painter->setVisible(m_shown.has_value());
        update(); // a long hindrance reaches beyond the board
        updateEditable();
        arrange();
    }
    if (m_shown && m_onTheirWay == 0 && !m_turning.isActive())
        showPage(poster ? poster->page : 0);
    if (m_shown && m_onTheirWay == 0)
        dropRemoved();
}

// They may be large, and free memory would stay with the program.
void ClassBoard::dropRemoved()
{
    const size_t before = m_boards.size();
    for (auto board = m_boards.begin(); board != m_boards.end();) {
        const auto &[key, loaded] = *board;
        const bool isNeeded = key.isEmpty() || key == m_shown || m_posters.find(key);
        if (isNeeded || (isToSaveHere(loaded.poster) && isDrawnOn(key))) { // it can be saved later
            ++board;
            continue;
        }
        const auto saved = m_saved.find(key);
        if (saved != m_saved.end() && isUnsaved(loaded))
            saved->second.content = Nothing; // somebody has drawn there since it was saved
        m_painter->leaveBoard(DrawingChannel + key);
        board = m_boards.erase(board);
    }
    if (m_boards.size() < before)
        returnMemorySoon();
}

// A member who comes back can save what was drawn on them, also where they don't show any more.
void ClassBoard::fetchToSave()
{
    std::vector<Poster> posters = m_posters.removed();
    posters.insert(posters.end(), m_posters.all().begin(), m_posters.all().end());
    for (const Poster &poster : posters) {
        const bool isComing = poster.key == shown().key || m_boards.count(poster.key);
        if (isComing || !isToSaveHere(poster) || !isDrawnOn(poster.key))
            continue;
        connect(load(poster), &BoardLoader::loaded, this, [this, poster](const LoadedBoard &board) {
            if (m_boards.insert({poster.key, {poster, board}}).second)
                m_painter->followBoard(DrawingChannel + poster.key, board);
        });
    }
}

void ClassBoard::fetch(const Poster &poster)
{
    if (m_fetched == poster.key)
        return;
    m_fetched = poster.key;
    m_hindrance = qtTrId("ID_Desktop_LoadingBoard").arg(poster.name);
    update();
    BoardLoader *loader = load(poster);
    connect(loader, &BoardLoader::loaded, this, [this, poster](const LoadedBoard &board) {
        m_boards[poster.key] = {poster, board};
        if (m_fetched == poster.key)
            m_fetched.clear();
        follow();
    });
    connect(loader, &BoardLoader::failed, this, [this, poster](const QString &reason) {
        if (m_fetched != poster.key)
            return;
        m_fetched.clear();
        constexpr int AgainMs = 5000;
        m_following.start(AgainMs); // or with the next step
        m_hindrance = qtTrId("ID_Desktop_NotOnBoard").arg(poster.name, reason);
        update();
    });
}

// --- Pages

void ClassBoard::goTo(double page)
{
    if (!m_posters.shown() || !m_shown)
        return;
    // Behind the last one there is an empty one.
    const int last = qMin(m_painter->pageCount(), m_boards.at(*m_shown).board.file->pages - 1);
    const double place = qBound(0., page, double(last));
    if (place == m_page)
        return;
    m_painter->finishWriting();
    showPage(place);
    if (!m_turning.isActive())
        m_turning.start();
}

void ClassBoard::showPage(double page)
{
    if (page != m_page && m_painter->needsScrollNotice())
        m_painter->leaveText();
    else if (page != m_page)
        m_painter->finishWriting(); // else the line under the pen would lead to the other page
    m_page = page;
    m_painter->gotoPage(page);
    m_bar->setPage(page, m_painter->pageCount());
}

// --- Place

void ClassBoard::updateEditable()
{
    const Poster *poster = m_posters.shown();
    const bool isFixed = poster && !poster->isEditable;
    m_painter->setEditable(m_isEditable && !isFixed);
    m_bar->setFixed(isFixed);
}

void ClassBoard::arrange()
{
    m_bar->setGeometry(0, 0, width(), PosterBar::heightFor(width()));
    QRect room = rect().adjusted(0, barHeight(), 0, 0);
    QSize shape = size(); // of the class's own board: the tabs hide nothing of it
    if (m_posters.shown()) {
        constexpr int ToolsHeight = 68;
        if (Decoration::isElectronicMode()) // also for who only watches, and may write at any moment
            room.setTop(room.top() + ToolsHeight);
        else
            room.setBottom(room.bottom() - ToolsHeight);
        shape = {m_painter->boardWidth(), m_painter->boardHeight()};
    }
    const QSize size = shape.scaled(room.size(), Qt::KeepAspectRatio);
    m_painter->setGeometry({QPoint(room.center().x() - size.width() / 2, room.top()), size});
}
