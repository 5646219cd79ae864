#pragma once

#include "coursewarefiledetail/coursewarefiledetail.h"
#include "filekey.h"
#include "sharingwidgetmgr.h"

#include <QPointer>

#include <functional>
#include <type_traits>

// A file whose resolver has found how the class can see it.
struct ResolvedFile
{
    WindowOpener &opener;
    FileKey key;
    QString id; // for its window
    QString name;

    SharingWidgetMgr *manager() const { return opener.manager(); }
    void restoreFromPackage() const { opener.restoreFromPackage(key, id); }
};

// What opens which files. Each kind enters itself, in its own source, for an answer of the resolver:
//
//     const bool opensFiles = FileOpeners::add(&CoursewareFileDetail::signalExcelFile,
//         [](const ResolvedFile &file, const QString &url) {
//             file.manager()->createExcelWidget(file.key, file.id, file.name, url);
//             file.restoreFromPackage();
//         });
class FileOpeners final
{
public:
    // open may say with false that it was refused: then the file goes on waiting in the list, if it did.
    template <class... Values, class Open>
    static bool add(void (CoursewareFileDetail::*signal)(FileKey, Values...), Open open)
    {
        return enter([signal, open](CoursewareFileDetail *resolver, const ResolvedFile &asked) {
            // Opening may ask the user something, and the class may end meanwhile, its resolvers with it.
            QObject::connect(resolver, signal, asked.manager(),
                [resolver = QPointer<QObject>(resolver), asked, open](
                    const FileKey &key, const Values &...values) {
                    const QString waitingId = asked.opener.takeOffItsWay(resolver);
                    const ResolvedFile file{asked.opener, key, asked.id, asked.name};
                    bool isOpen = asked.opener.hasAuthority();
                    if constexpr (std::is_same_v<std::invoke_result_t<Open, ResolvedFile, Values...>, bool>)
                        isOpen = open(file, values...) && isOpen;
                    else
                        open(file, values...);
                    if (isOpen)
                        asked.opener.endWaiting(waitingId);
                    if (resolver)
                        resolver->deleteLater();
                });
        });
    }

    // For a type of files that the resolver has no signal of its own for. outputs: the conversions that the
    // class can be shown, the best first; url leads to one of them.
    static bool addType(const QString &fileType, const QStringList &outputs,
        const std::function<void(const ResolvedFile &, const QString &url)> &open);

    // The resolver's answer opens the file. Each is for one file, and goes after it.
    static void connectAll(CoursewareFileDetail *resolver, const ResolvedFile &asked);

private:
    using Connect = std::function<void(CoursewareFileDetail *, const ResolvedFile &)>;
    static bool enter(Connect connect);
};
