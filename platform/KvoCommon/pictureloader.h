#pragma once

#include "scaledpicture.h"

#include <QObject>

#include <atomic>
#include <functional>
#include <memory>

// Reads pictures off the GUI thread. Only the newest request is answered: a null picture when it can't be
// read. None is answered after cancel(), nor when the loader has gone.
class PictureLoader final : public QObject
{
    Q_OBJECT

public:
    using Done = std::function<void(const ScaledPicture &)>;

    explicit PictureLoader(QObject *parent);
    ~PictureLoader() override;

    void loadFile(const QString &path, Done done);
    void loadData(const QByteArray &bytes, Done done);
    void cancel() { ++*m_newest; }

private:
    void start(std::function<QImage()> read, Done done);

    std::shared_ptr<std::atomic_int> m_newest; // what isn't is dropped before it is read
};
