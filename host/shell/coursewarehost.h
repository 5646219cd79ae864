#pragma once

#include "restorebutton.h"

#include <KvoUtils/ipptmgr.h>

#include <QJsonArray>
#include <QObject>

class ClassroomArea;

// Joins the plugin's courseware manager with the classroom on screen, as the client does: the manager lives
// in the classroom area, and its windows are shown and stacked there.
class CoursewareHost final : public QObject
{
    Q_OBJECT

public:
    enum Place { InClass = 0, OnExtendedScreen = 4 };

    explicit CoursewareHost(ClassroomArea *area);
    ~CoursewareHost() override;

    // Null while no plugin brought one.
    IPptMgr *manager() const { return m_manager; }
    RestoreButton *restoreButton() const { return m_restoreButton; }

    void enterClass();
    void leaveClass();
    void setAuthority(bool authority);
    QStringList unkeptWork() const; // names of windows with what goes with the class
    QStringList ownEntries() const; // … and with this member
    void open(const QJsonArray &files, int index, Place place);

signals:
    void notice(const QString &text);
    void fileResolved(); // the file disk may close

    void fullScreenChanged(bool fullScreen);

    // To the manager, connected by their signatures.
    void beforeClassroomSizeChanged();
    void classroomSizeChanged(QRect rect);

private slots:
    void onShowSharingWidget(QWidget *window, uint zIndex);
    void onReorderSharingWidget(QVector<QWidget *> windows);
    void onFullScreenChanged(bool fullScreen);
    void onMaximizeSharingWidget();

private:
    void connectManager();
    QStringList windowsWith(const char *what) const; // a method of the manager that names them

    ClassroomArea *m_area;
    QPointer<IPptMgr> m_manager;
    QPointer<RestoreButton> m_restoreButton;
};
