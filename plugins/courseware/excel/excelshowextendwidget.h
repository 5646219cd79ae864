#pragma once

#include "excelwindowbase.h"

class ExcelExtendForm;

// The same on an extended screen of the classroom. Students only watch it, unless they are let to read
// freely: then each has the sheet for himself.
class ExcelShowExtendWidget final : public ExcelWindowBase
{
    Q_OBJECT
    Q_PROPERTY(bool followed READ isFollowed)

public:
    ExcelShowExtendWidget(const FileKey &key, QWidget *parent);

    void setFreeRead(bool free); // for the client
    void setAuthority(bool authority) override;
    void handToClient() override;

protected:
    bool isFollowed() const override { return !m_freeRead; }
    void showOpened() override;
    void writeLast(StatusWriter &status) const override;
    void readLast(StatusReader &status) override;
    bool hasRestarted(const QString &before, const QString &now) const override;

private:
    ExcelExtendForm *const m_extendedForm;
    bool m_freeRead = false;
};
