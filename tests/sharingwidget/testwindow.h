/*
 * Sets the stage for the window tests: a bare window kind, a classroom with a visible area and a
 * joined session, and a recorder for what a window sends. A test makes the classroom first, takes
 * windows from it and attaches recorders to them. The windows are children of the classroom's
 * area, and its destructor ends them together with the manager and the session. Sign-in, session
 * and the Extension registry are shared by the whole process, so one classroom has to be gone
 * before the next begins.
 */
#pragma once

#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include <ExtensionHost/extension.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QEvent>
#include <QLabel>
#include <QVBoxLayout>

constexpr quint64 LocalUser = 7;

// The simplest window kind: a title bar over a label.
class TestWindow : public SharingWidget
{
public:
    TestWindow(WidgetType type, const FileKey &key, QWidget *parent)
        : SharingWidget(type, key, parent, false)
    {
        m_containerLayout->addWidget(m_titleBar);
        m_containerLayout->addWidget(new QLabel(QStringLiteral("content"), this), 1);
        // The shared area leaves the title bar out: a window's geometry is its area grown by this
        // margin and by the shadow.
        setWindowMargin(QMargins(0, m_titleBarHeight, 0, 0));
    }

    int tailsRead = 0;

    using SharingWidget::createWhiteBoard;
    using SharingWidget::generateMinSize;
    using SharingWidget::m_canSendStatus;
    using SharingWidget::m_closeButton;
    using SharingWidget::m_dragWidget;
    using SharingWidget::m_floatingTitleLabel;
    using SharingWidget::m_maximizeButton;
    using SharingWidget::m_minimizeButton;
    using SharingWidget::m_minimumContentSize;
    using SharingWidget::m_openerUid;
    using SharingWidget::m_originalSize;
    using SharingWidget::m_sharingEnabled;
    using SharingWidget::m_titleBar;
    using SharingWidget::m_titleLabel;
    using SharingWidget::m_whiteBoardName;
    using SharingWidget::m_widgetMgr;
    using SharingWidget::mirrorFrameBar;

protected:
    // Leaves the bytes where they are, so that a test can compare what the base class has left
    // over.
    bool readTail(StatusReader &, const Received &) override
    {
        ++tailsRead;
        return true;
    }
};

// A classroom on the screen with the real manager, and the local member in it.
class TestClassroom final
{
public:
    explicit TestClassroom(const ClassroomSession &session = teacher(), bool electronic = false)
        : m_manager(new SharingWidgetMgr(&area))
    {
        // Sign-in and session come before the first window, whose opener and buttons depend on the
        // member and his role.
        KvoEngine::CoreEngine::instance()->signIn({session.userId, session.userName, QString()});
        Model::join(session);
        Extension::instance()->addObject(m_manager);
        m_manager->setIsElectronicMode(electronic);
        area.setWindowFlag(Qt::X11BypassWindowManagerHint); // nobody moves it during a drag
        area.resize(1280, 720);
        m_manager->onParentSizeChanged(area.rect());
        area.show();
    }

    ~TestClassroom()
    {
        // Out of the registry before it is deleted, so that nobody can look up a dead manager.
        Extension::instance()->removeObject(m_manager);
        delete m_manager; // closes the windows it has come to know
        qDeleteAll(area.findChildren<SharingWidget *>(QString(), Qt::FindDirectChildrenOnly));
        // Carries out what deleteLater() has put off while the session still stands, and not in
        // the middle of the next test.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        Model::leave();
    }

    static ClassroomSession teacher()
    {
        ClassroomSession session;
        session.userId = LocalUser;
        session.role = ClassroomSession::Teacher;
        session.isLocal = true;
        return session;
    }

    static ClassroomSession student()
    {
        ClassroomSession session = teacher();
        session.role = ClassroomSession::Student;
        return session;
    }

    // Not known to the manager, so nothing but the window itself reacts.
    TestWindow *window(SharingWidget::WidgetType type = SharingWidget::H5Ppt, const FileKey &key = FileKey())
    {
        auto *window = new TestWindow(type, key, &area);
        window->setValidArea(area.rect());
        window->setMaximum(false);
        return window;
    }

    // The same, on screen at a place in reference units and operated by the local member.
    TestWindow *shownWindow(const QRect &place, SharingWidget::WidgetType type = SharingWidget::H5Ppt)
    {
        TestWindow *window = this->window(type);
        window->setAuthority(true);
        window->setArea(place);
        m_manager->moveSharingWidget(window, false);
        window->show();
        return window;
    }

    SharingWidgetMgr *operator->() const { return m_manager; }

    // Declared before m_manager, which takes its address in the initialiser list.
    QWidget area;

private:
    SharingWidgetMgr *const m_manager;
};

// What a window sends, in order.
class SentMessages final
{
public:
    explicit SentMessages(SharingWidget *window)
    {
        // The connection lasts as long as the window but captures the recorder, which therefore
        // has to stay in its place and be alive whenever the window sends.
        QObject::connect(window, &SharingWidget::sendSharingMsg, window,
            [this](const MOLE::SharingMsg &message) { m_messages.append(message); });
    }

    int size() const { return m_messages.size(); }
    // Needs at least one message, as QList::last() must not be called on an empty list.
    const MOLE::SharingMsg &last() const { return m_messages.last(); }
    const MOLE::SharingMsg &at(int index) const { return m_messages.at(index); }

private:
    QList<MOLE::SharingMsg> m_messages;
};
