/*
 * Takes the address of a game's page as its state, compares it with the state saved last, and
 * keeps the difference in a note on this computer until it is saved. An address change reaches
 * onAddressChanged(), which sets m_state and starts the timer for keepUnsaved(). Saving runs from
 * upload() through beginSave() to endSave(); what was sent is put by in m_stateInFile and
 * m_baseInFile, since the game may move on before the answer. begin() and resume() take up an
 * earlier game through goOn().
 */
#include "gamesaver.h"

#include "gamefile.h"
#include "textid.h"
#include "unsavedwork.h"

#include <BrowserControl/qcefwebview.h>
#include <KvoBase/webproxyerror.h>
#include <KvoBase/wholefile.h>
#include <KvoUtils/cookiemanager.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/bubbletipswidget.h>
#include <KvoWidgets/unsenttext.h>

#include <QPushButton>
#include <QTemporaryDir>

#include <utility>

namespace {

// file: its id, or its name where no file is known.
QString keptName(const QString &file, const QString &page)
{
    return QStringLiteral("game %1 %2").arg(file, page);
}

// Only the path of the start counts, so that the name stays the same for addresses that differ in
// their query: id 7 and "/chess?m=3" give "game 7 /chess". Id 0 means that the file has none yet.
QString keptName(const FileKey &key, const QUrl &start)
{
    return keptName(key.userFileId == 0 ? key.fileName : QString::number(key.userFileId), start.path());
}

const QString StateKey = QStringLiteral("state");
const QString OfClassKey = QStringLiteral("isOfClass"); // see m_from

// Of the file, in a note.
const QString IdKey = QStringLiteral("userFileId");
const QString ImageKey = QStringLiteral("image");
const QString BaseKey = QStringLiteral("base");

QString textOf(const QUrl &url)
{
    return QString::fromLatin1(url.toEncoded());
}

QString textOf(const BaseVersions &base)
{
    return base ? QString::fromLatin1(base->join(',')) : QString();
}

// The empty text is caught first, because split() would turn it into a list with one empty
// version.
BaseVersions versionsIn(const QJsonObject &note)
{
    const QByteArray versions = note.value(BaseKey).toString().toLatin1();
    return versions.isEmpty() ? BaseVersions() : BaseVersions::create(versions.split(','));
}

QUrl urlIn(const QJsonObject &note, const QString &key)
{
    return QUrl::fromEncoded(note.value(key).toString().toLatin1());
}

const QString TipCookie = QStringLiteral("egame");
constexpr QSize TipSize(207, 114);
constexpr int KeepMs = 300; // some games move without end

} // namespace

GameSaver::GameSaver(QWidget *window, QPushButton *button, const FileKey &key, SavedFrom from)
    : QObject(window)
    , m_window(window)
    , m_button(button)
    , m_from(from)
    , m_file{key, {}, QString(), QUrl()}
{
    updateButton();
    connect(button, &QPushButton::clicked, this, &GameSaver::save);
    m_keepsSoon.setSingleShot(true);
    m_keepsSoon.setInterval(KeepMs);
    connect(&m_keepsSoon, &QTimer::timeout, this, &GameSaver::keepUnsaved);
}

GameSaver::~GameSaver()
{
    // The timer ends with this object, so moves that still wait for it are written now.
    if (m_keepsSoon.isActive())
        keepUnsaved();
}

void GameSaver::follow(const QCefWebView *view)
{
    // From here on onAddressChanged() leaves m_file.state alone, and another address counts as an
    // unsaved change. Before the first address there is nothing to compare with, so the game
    // hasn't begun.
    const auto begin = [this] { m_hasBegun = !m_state.isEmpty(); };
    connect(view, &QCefWebView::urlChanged, this, &GameSaver::onAddressChanged);
    connect(view->page(), &QCefWebPage::loadFinished, this, [this, view, begin] {
        m_isLost = !view->page()->isLoadFinished();
        begin();
        updateButton();
        noteFile();
    });
    // Players don't wait with the first move until the last picture is there.
    connect(view->page(), &QCefWebPage::pressed, this, begin);
}

// What resume() has kept is the latest.
QUrl GameSaver::begin(const QUrl &start)
{
    m_start = start;
    // The name is tried as well as the id, since the moves may have been kept before the file had
    // an id. The first note that holds a state wins.
    for (const QString &name : {keptName(m_file.key.fileName, start.path()), keptName(m_file.key, start)}) {
        auto kept = std::make_unique<UnsentText>(name);
        const QJsonObject found = kept->read();
        if (urlIn(found, StateKey).isEmpty())
            continue;
        // Has to be set before setBase(), which prefers it to the file's present base. The moves
        // are then saved against the versions they were made on.
        m_foundBase = versionsIn(found);
        if (found.value(OfClassKey).toBool())
            m_from = SavedFrom::Class;
        setBase(m_file.base);
        m_kept = std::move(kept);
        // goOn() calls keepUnsaved(), which compares this name with the one that fits the key now.
        // If the note was found under the file name and the id is known by now, it moves to the
        // new name.
        m_keptAs = name;
        UnsavedWork::endNotice(name);
        // The start counts as saved, so the state that was found differs from it and enables the
        // button.
        m_file.state = m_start;
        goOn(urlIn(found, StateKey));
        return m_state;
    }
    return start;
}

// Names both the base saved last and that of the latest save, because a save without an answer
// leaves open which of them the cloud holds. Unknown ones are left out, so that no empty version
// gets into the list.
QJsonObject GameSaver::fileNote() const
{
    QStringList base{textOf(m_file.base), textOf(m_baseInFile)};
    base.removeAll(QString());
    return {{IdKey, QString::number(m_file.key.userFileId)}, {StateKey, textOf(m_file.state)},
        {ImageKey, m_file.image}, {BaseKey, base.join(QLatin1Char(','))}};
}

// The file's values, the start and the id come before goOn(), since that compares the state with
// the file's and names the note by id and start.
void GameSaver::resume(const QUrl &state, const QJsonObject &fileNote)
{
    m_file.base = versionsIn(fileNote);
    m_file.image = fileNote.value(ImageKey).toString();
    m_file.state = urlIn(fileNote, StateKey);
    m_start = state;
    setUserFileId(fileNote.value(IdKey).toString().toULongLong());
    goOn(state);
}

void GameSaver::goOn(const QUrl &state)
{
    m_state = state;
    m_hasBegun = true;
    updateButton();
    keepUnsaved();
}

// Writes, moves or drops the note, depending on its name. An unchanged game has an empty name, so
// m_kept becomes null and the former note is emptied. If the name is another one, a new note takes
// over; if it is the same, the note is just written again.
bool GameSaver::keepUnsaved()
{
    m_keepsSoon.stop();
    if (m_isLost)
        return true; // there were no moves, and what lies here stays
    const QString name = isChanged() ? keptName(m_file.key, m_start) : QString();
    std::unique_ptr<UnsentText> former;
    if (std::exchange(m_keptAs, name) != name)
        former = std::exchange(m_kept, name.isEmpty() ? nullptr : std::make_unique<UnsentText>(name));
    const bool isKept = !m_kept
        || m_kept->keep({{StateKey, textOf(m_state)}, {BaseKey, textOf(m_file.base)},
            {OfClassKey, m_from == SavedFrom::Class}});
    // The former note is emptied only once the new one is written. If the disk refuses that, the
    // moves kept earlier aren't wiped.
    if (isKept && former)
        former->keep({});
    return isKept;
}

// With the present state counted as saved, isChanged() is false and keepUnsaved() drops the note.
void GameSaver::giveUp()
{
    m_file.state = m_state;
    keepUnsaved();
}

void GameSaver::onAddressChanged(const QUrl &url)
{
    m_state = url;
    if (!m_hasBegun)
        m_file.state = url; // as the browser writes it, after all redirections
    // A running timer isn't started again. A game that moves every 50 ms would otherwise put it
    // off forever; this way it is written about every 300 ms.
    if (!m_keepsSoon.isActive())
        m_keepsSoon.start();
    updateButton();
    if (isChanged())
        showTip();
}

void GameSaver::updateButton()
{
    m_button->setEnabled(isChanged() && !m_isSaving);
}

// --- Saving

void GameSaver::save()
{
    if (m_isSaving)
        m_savesAgain = true;
    else
        upload(m_file.key.userFileId, m_file.key.fileName);
}

QByteArray GameSaver::beginSave(const QString &fileName)
{
    m_isSaving = true;
    m_stateInFile = m_state;
    updateButton();
    const QByteArray game = GameFile{fileName, m_file.image, m_state}.toBytes();
    // Set before the upload starts, so that noteFile() can already pass on this version in
    // fileNote(), even if the answer never arrives.
    m_baseInFile = baseOf(game);
    noteFile();
    return game;
}

// The game may have gone on meanwhile.
void GameSaver::endSave(bool success, bool)
{
    m_isSaving = false;
    if (success) {
        // The state that was sent counts as saved, not m_state: moves made during the upload
        // remain a change, and keepUnsaved() below writes them against the new base.
        m_start = m_file.state = m_stateInFile;
        m_file.base = m_baseInFile;
        m_foundBase.clear();
        noteFile();
    }
    keepUnsaved();
    updateButton();
    // A save asked for meanwhile follows only after a success and if something is still unsaved;
    // saved() then waits for that one. After a failure the wish is dropped, and the listeners hear
    // of the failure at once.
    if (std::exchange(m_savesAgain, false) && success && isChanged())
        save();
    else
        emit saved(success);
}

void GameSaver::upload(quint64 userFileId, const QString &fileName)
{
    const QByteArray game = beginSave(fileName);
    // The answer's lambda shares the folder, so the temporary file stays on the disk until the
    // last copy of the lambda is gone.
    const auto folder = std::make_shared<QTemporaryDir>();
    const QString path = folder->filePath(KvoUtils::toPathEscaped(fileName));
    if (!WholeFile::writeUnsynced(path, game)) {
        endSave(false);
        return;
    }
    const QPointer<GameSaver> guard(this);
    const auto onAnswer = [guard, folder, former = fileName](int networkError, int errorNo,
                              quint64 userFileId, const QString &fileName, const QString &) {
        const bool isSaved = networkError == 0 && errorNo == 1;
        if (guard && isSaved)
            guard->setUserFileId(userFileId);
        // The guard is tested anew at each step, since whoever hears of the new id or name may
        // delete this object.
        if (guard && isSaved && fileName != former) {
            guard->m_file.key.fileName = fileName;
            emit guard->renamed(fileName);
        }
        if (guard)
            guard->endSave(isSaved, networkError == 0 && !isSaved && !WebProxyError::isPassing(errorNo));
    };
    // The id to write to may differ from that of the present file, so it goes into a copy;
    // m_file.key changes only when the save has succeeded.
    FileKey key = m_file.key;
    key.userFileId = userFileId;
    replaceInCloud(key, m_file.base, fileName, path, onAnswer, m_from);
}

// --- Hint

void GameSaver::showTip()
{
    if (CookieManager::instance()->get(TipCookie) == QLatin1String("true"))
        return;
    if (!m_saveTip) {
        m_saveTip = new BubbleTipsWidget(false, m_window);
        m_saveTip->setFixedSize(TipSize);
        m_saveTip->setButtonText(trId("ID_Ok_d"));
        connect(m_saveTip, &BubbleTipsWidget::signalGotItClicked, this, [this] {
            CookieManager::instance()->set(TipCookie, QStringLiteral("true"));
            m_saveTip->deleteLater();
            // deleteLater() leaves the tip alive until the event loop runs again. Cleared at once,
            // the pointer no longer leads placeSaveTip() or showTip() to it.
            m_saveTip.clear();
        });
    }
    m_saveTip->show(trId("ID_SaveToCloudDiskForNextUse"),
        isButtonBelow() ? BubbleTipsWidget::PointsDown : BubbleTipsWidget::PointsUp);
    placeSaveTip();
}

bool GameSaver::isButtonBelow() const
{
    return m_button->mapTo(m_window, QPoint()).y() > m_window->height() / 2;
}

// Its arrow points to the button.
void GameSaver::placeSaveTip()
{
    if (!m_saveTip)
        return;
    const QRect button(m_button->mapTo(m_window, QPoint()), m_button->size());
    constexpr int ArrowFromRight = 28;
    // The tip's right edge lies 28 pixels right of the button's middle: with the middle at 500 and
    // a width of 207, its left edge is at 321. Near the window's left edge it stops at 0.
    m_saveTip->move(qMax(0, button.center().x() + ArrowFromRight - m_saveTip->width()),
        isButtonBelow() ? button.top() - m_saveTip->height() : button.bottom());
    m_saveTip->raise();
}
