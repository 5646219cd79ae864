#pragma once

#include "boardtoolbase.h"

#include <KvoPainterBase/kvopainter.h>

#include <QPointer>

// The board as it is drawn on.
class KvoXPainter : public KvoPainterBase::KvoPainter
{
    Q_OBJECT

public:
    explicit KvoXPainter(QWidget *parent = nullptr);

    void setClassroomBoard(bool on) override;
    void setEClassroomMode(bool on) override;
    void setSynchronized(bool on) override;
    void setEditable(bool on) override;
    void setBoardType(int type) override;
    void setBoardInfo(const QMap<QString, QVariant> &info) override;
    QMap<QString, QVariant> boardInfo() const override;
    void setMoleFileInfo(KvoPainterBase::MoleFileInfo &info, bool checkRights) override;
    KvoPainterBase::MoleFileInfo moleFileInfo() const override;

    void beginBoardSwitch() override;
    void registerBoardName(const QString &name, int directions, bool show) override;
    void unregisterBoardName() override;
    void clearStrokes() override;
    bool isBoardEmpty() const override;

    void setLogicSize(int width, int height, bool fitView) override;
    void setScrollMode(bool on) override;
    void setVerticalScrollValue(int value) override;
    void showVisibleRect(const QRectF &rect, bool scroll) override;
    void setFreeScroll(bool on) override;
    bool needsScrollNotice() const override;
    void onContentScrolled() override;

    void setBoardTool(const BoardToolBase &tool) override;
    int boardMode() const override;
    int keyBlockCount() const override;
    bool hasItemAt(const QPoint &globalPos) const override;
    void setEventTarget(QWidget *target) override;
    void clearEventTarget() override;

private:
    BoardToolBase m_tool;
    QMap<QString, QVariant> m_info;
    KvoPainterBase::MoleFileInfo m_fileInfo;
    QPointer<QWidget> m_eventTarget;
    bool m_editable = true;
};
