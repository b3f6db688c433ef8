#include "platform/walkFolder.h"

#include "base/inBackground.h"

#include <QFile>

#include <deque>
#include <filesystem>

namespace fs = std::filesystem;

void walkFolder(const QString &folder, int mostItems, const std::function<bool(const FolderItem &)> &visit)
{
    const fs::path root(QFile::encodeName(folder).toStdString());
    std::deque<FolderItem> waiting{{.path = {}, .name = {}, .depth = 0}};
    for (; !waiting.empty(); waiting.pop_front()) {
        endIfUnwanted();
        const FolderItem &parent = waiting.front();
        // A folder that can't be read, or has just gone, is an empty one.
        std::error_code failure;
        fs::directory_iterator entry(root / QFile::encodeName(parent.path).toStdString(), failure);
        for (; !failure && entry != fs::directory_iterator(); entry.increment(failure)) {
            const QString name = QFile::decodeName(entry->path().filename().c_str());
            if (name.startsWith(u'.'))
                continue;
            if (mostItems-- == 0)
                return;
            std::error_code gone;
            // The folder has told the type already. To ask for it once more takes long on a network.
            const bool isLink = entry->is_symlink(gone);
            const FolderItem item{
                .path = parent.path.isEmpty() ? name : parent.path + u'/' + name,
                .name = name,
                .isFolder = !isLink && entry->is_directory(gone),
                .isFile = !isLink && entry->is_regular_file(gone),
                .depth = parent.depth + 1,
            };
            if (!isLink && visit(item) && item.isFolder)
                waiting.push_back(item);
        }
    }
}
