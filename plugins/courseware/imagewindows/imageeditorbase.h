#pragma once

#include "imagewindow.h"
#include "picturesaver.h"
#include "standin.h"

#include <QDeadlineTimer>
#include <QJsonArray>
#include <QMessageBox>
#include <QPointer>
#include <QTimer>

#include <functional>
#include <map>

class KvoMessageBox;
class PictureLoader;
class ScaledPicture;

// Base of the two editors, in which a teacher goes through a list of pictures, writes on them and hands them
// back. It shows the list and keeps it in step, asks before anything is lost and knows what has been saved. A
// kind makes the list and moves the files:
//
//     void Editor::setPictures(…)
//     {
//         startList(index, enableEdit);
//         m_shareArray = …; // a record for each picture, with its "whiteBoardMole"
//         finishList();
//     }
//
//     void Editor::downloadFileResource(std::function<void()> then)
//     {
//         // fetches the files of currentRecord(), then, if it is still the current one:
//         showPicture(picture, then);
//     }
//
// The member who opened the window has the list: only that window saves board files, and loads them while he
// is there. The strokes reach the others through the board, which also says how its picture lies and what of
// it is saved. Whoever may operate the window can turn to another picture.
class ImageEditorBase : public ImageWindow
{
    Q_OBJECT

public:
    ~ImageEditorBase() override;

    bool isEnableEdit() const { return hasList() && m_enableEdit; }
    void sendNewFeatureNotice();
    void clearNewFeatureNotice();

    void setAuthority(bool authority) override;
    QString closingQuestion() const override { return {}; } // see settle()
    void onClosedBy(quint64 uid) override;
    bool closesItself() override;
    // Time is up: hands back what is written so far and closes, as soon as the cloud takes the picture.
    void finish();
    bool isOver() const { return m_saver.insists(); } // it is finishing
    virtual void onTaken() { m_unsaved.onTaken(); } // the page that asked has what was saved

signals:
    // Shows a text to the user, one at a time, and stops the spinner. Any thread may send it.
    void signalError(QString errorString);
    void signalDownloadFileResourceFinish(bool isSuccess); // the files of a picture are here, or can't be had

protected:
    static constexpr int SmallestWidth = 600; // reference units

    ImageEditorBase(WidgetType type, QWidget *parent);

    void settle(const std::function<void()> &then) override; // asks whether to save

    // --- The list

    void replaceList(std::function<void()> take); // once what was written on the one before is saved
    // -1 is the first picture. Until one of the next two the class goes on with what it has.
    void startList(int index, bool enableEdit);
    void finishList(); // sends it and shows its picture
    void dropList(); // it can't be had: what the class sees comes back, and the page may ask again
    bool hasList() const { return m_list != List::OfClass; } // this member opened the window
    QJsonObject currentRecord() const; // empty when there is none
    static QString moleName(const QJsonValue &record); // of its board
    QString currentMoleName() const { return moleName(currentRecord()); }
    // What the class has until this member's own list is there. The page may not know its records yet.
    QJsonArray listOfClass() const;
    static bool hasStrokesInClass(const QString &board);
    bool isWrittenOn(const QJsonObject &record); // in the class, or kept here
    void switchImage(int index); // saves the current picture first

    bool isUnheard() { return m_sharingEnabled && lacksAuthority(); } // then the class gets no list from here
    void syncShareInfo() override { syncShareInfo(false); }
    void syncShareInfo(bool isJsonArrayChange); // true: the list is another one
    virtual QJsonArray sharedList() const { return m_shareArray; } // as the others get it
    // The others fetch a picture again when one of these values in its record has changed.
    virtual QStringList identifyingKeys() const = 0;

    void maskPage(bool on); // that asked: it waits for its pictures
    virtual void handBack() = 0; // what was saved, to the page that asked for it. See onTaken()
    void returnSaved(); // the same. What no page takes is found again when its picture is opened

    // What the page has asked for, as JSON. The class keeps no lists: a member who left it, or whose
    // program has ended, goes on with this one once the window is back.
    virtual QJsonObject request() const = 0;
    virtual void takeUp(const QJsonObject &request, int index) = 0;

    // --- Transfers

    // Fetches what currentRecord() names and shows it, then runs the function; not when that fails. The board
    // file is only needed when bringsStrokes().
    virtual void downloadFileResource(std::function<void()> then) = 0;
    bool bringsStrokes() const; // from a picture's file to the class: who has the list, or stands in
    void showMissing(const QString &reason); // instead of the current picture
    // Saves the current picture: takes the board's snapshot() inside this call. Ends with finished, once and
    // never inside this call: true when the server has the picture and the record names it, false after the
    // user was told why not.
    virtual void uploadFileResource(std::function<void(bool isSaved)> finished) = 0;

    struct Picture
    {
        QString path; // local
        QByteArray board; // a board file that can be read; empty: nothing was drawn yet
        QJsonObject skin; // what board files call the picture: "url", "fileId"
        bool isLocked = false; // its strokes can't be read: it shows, but is neither written on nor saved
    };
    // Reads the picture off the GUI thread, then runs the function. A newer call drops this one. What can't
    // be read is missing.
    void showPicture(const Picture &picture, const std::function<void()> &then);

    // --- Saving and closing

    bool isImageContentChange() const; // against what is saved
    void updateSaveBtnState();
    virtual void saveBtnSlot();
    // Yes or No to the question whether to save, before it is followed. NoButton: nobody was asked.
    virtual void onLeaving(QMessageBox::StandardButton) { }
    void closeUnasked(); // what isn't saved is lost
    // What names a picture, as it is now and then as before it was saved: its strokes are found by any of it.
    virtual QStringList versions(const QJsonObject &record) const = 0;
    virtual bool isMarked(const QJsonObject &record) const = 0; // there are strokes in its file
    // Whether its board belongs to this picture alone, whatever version of it.
    virtual bool hasOwnBoard(const QJsonObject & /*record*/) const { return true; }
    void whenSaved(std::function<void()> then); // all pictures. Now, when nothing is to be saved

    // --- Usage events

    virtual QString entrancePage() const = 0; // the window's name in usage events
    virtual QMap<QString, QVariant> trackIds() const { return {}; } // of the exam or the homework
    void track(const QString &event, QMap<QString, QVariant> params) const; // adds the page and the class

    void deinit() override;
    void loadingTimeOutSlot() override;
    void rotateBtnSlot() override;
    void turnWithBoard(bool isMarked) override;
    void onOperation(Operation operation) override;
    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;
    bool isSameTail(const QByteArray &tail, const QByteArray &other) const override;
    void showAsClass() override;
    void keepWork() override;

    QJsonArray m_shareArray;
    int m_currentImageIndex = 0;

private:
    enum class List { // whose pictures the window has
        OfClass, // another member's, or none
        Preparing, // this member's, which the others don't know yet: they show what m_tail says
        Own,
        GivesWay, // this member's, until all is saved: then the one in m_tail
    };
    enum class Current { // the picture that is to show
        Awaited, // the one before it may still show
        Locked, // nobody writes on it
        Writable,
    };
    enum class Turned { // who has turned the page to it
        Here,
        ByAnother,
        Ahead, // another one, to the picture in m_tail, which comes here after a save
    };
    enum class Editing { // what becomes of unsaved strokes when the window goes
        GoesOn, // this computer keeps them
        Settled, // nothing, as its user wants no more to be saved
        GivenUp, // the same, and those on the picture that shows leave the class
    };

    // The list
    bool isListShared() const { return m_list == List::Own || m_list == List::OfClass; } // all have this one
    bool isSameList(const QJsonArray &list, const QJsonArray &other) const;
    bool hasPictureOf(const QJsonArray &list) const;
    bool isInList(const QString &board) const;
    void goOnWithRequest();
    void endList();

    // The picture that shows, which may not be the current one yet
    void goTo(int index);
    void noteLeft(); // before another one shows
    void leavePicture();
    void fetchCurrent();
    void fetchAgain() override { fetchCurrent(); }
    void show(const Picture &picture, const ScaledPicture &decoded, QByteArray edb,
        const std::function<void()> &then);
    void joinStrokes(const Picture &picture, const QByteArray &edb, const QByteArray &unsaved);
    void showError(const QString &text);
    bool isShownElsewhere(const QString &board) const;
    void clearSharedBoard();
    void clearReusedBoards();
    void updateSwitchBtnState();
    void pauseButtons(const QList<QWidget *> &buttons);

    // In step with the others
    bool showsAsClass() const { return isListShared() && m_turned != Turned::Ahead; }
    void notePicture();
    int turnOf(const QString &board, int otherwise) const; // of its picture
    void followView();
    void leaveText(const QJsonArray &next);
    void catchUp();
    void onOtherList(const ImageViewTail &tail, quint64 sourceUid);
    void sayAgain() { m_saysAgain.start(int(m_crossing.remainingTime())); } // what the window shows
    void giveWay();
    void follow(bool isSaved);
    void takeListOfClass();

    // Saving, and keeping on this computer until then
    void save(std::function<void()> then = {});
    void whenPictureSaved(std::function<void()> then); // the one that shows
    void followOthers();
    QVector<int> changedSinceSaved();
    void saveAgain(QVector<int> pictures, const std::function<void()> &then);
    void upload();
    void comeBackTo(const QString &board);
    UnsavedBoards::Key keptAs(const QJsonObject &record) const;
    UnsavedBoards::Board &kept(const QJsonObject &record) { return m_unsaved.of(keptAs(record)); }
    void keepUnsaved();
    void keepSoFar();
    void offerOther();

    // Closing
    bool decidesOnAll() const;
    bool hasOnlyOthers();
    bool leaveOthers();
    void saveOtherPictures(const std::function<void()> &then);
    bool endEditing();
    void tellOfClosing(bool isUnsaved) const;

    List m_list = List::OfClass;
    bool m_isTakenUp = false; // from before this member left: the page may be a new one
    Current m_current = Current::Awaited;
    Turned m_turned = Turned::Here;
    Editing m_editing = Editing::GoesOn;
    bool m_enableEdit = false; // the list of this member
    inline static QHash<QString, QString> s_pictureOn; // by board: which one the class saw there last
    ImageViewTail m_tail; // as last sent or received
    PictureLoader *m_loader;
    PictureSaver m_saver;
    std::map<QString, ImageViewTail> m_views; // by board: how its picture was left
    bool m_isBoardOwn = false; // no other picture has the one that shows
    UnsavedBoards m_unsaved;
    StandIn m_standIn{*this, *imageViewer(), m_unsaved};
    std::function<void()> m_onceShown; // or once it is clear that the picture can't be had
    bool m_replacesOthers = false; // this member's list: the pictures that the class saw before
    QDeadlineTimer m_crossing; // until then a status of another list may have crossed mine …
    QTimer m_saysAgain; // … and the class needs it once more
    QTimer m_keepsSoon; // what a crash would take
    QPointer<KvoMessageBox> m_error; // while it shows
    bool m_hasNotice = false;
};
