/*
 * Copies the files of a built site that a browser can load into one block of memory, and writes
 * them out again on request. The constructor finds the entry page, refuses a site that still needs
 * a build and walks the entry's folder. Each accepted file is appended to the block, and its range
 * is kept under its path relative to that folder. Hidden items, source folders and other file
 * types are passed over, whereas a link, a failed read or an exceeded limit ends the construction
 * with a Problem.
 */
#include "engine/shipping/StaticRelease.h"

#include "base/inBackground.h"
#include "engine/site/Site.h"
#include "platform/openInside.h"
#include "platform/Paths.h"

#include <QDir>
#include <QRegularExpression>
#include <QThreadPool>

#include <filesystem>

using namespace Qt::StringLiterals;

static const QString incompleteSite = u"Could not read the whole site."_s;

// Applies at every depth and in any case: "assets/Vendor" is left out with all that lies below it.
static bool isSkippedFolder(const QString &name)
{
    static const QStringList names{
        u"node_modules"_s, u"vendor"_s, u"coverage"_s, u"secrets"_s, u"tests"_s, u"src"_s, u"api"_s, u"server"_s};
    return names.contains(name.toLower());
}

static bool isPublished(const QString &name)
{
    static const QStringList extensions =
        u"html htm css js mjs png jpg jpeg gif svg ico webp avif woff woff2 ttf otf mp4 webm mp3 wav wasm webmanifest"_s
            .split(u' ');
    // Only the last ending counts: "app.min.js" is published, "app.js.map" is not, nor is a name
    // without a dot.
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot >= 0 && extensions.contains(name.sliced(dot + 1).toLower());
}

// Vercel's tool takes it for the project's settings and runs it: on this computer, outside the sandbox, signed in.
static bool isRunByVercel(const QString &path)
{
    // Compares the whole relative path, so "Vercel.js" at the top is refused while "js/vercel.js"
    // is not.
    return QStringList{u"vercel.js"_s, u"vercel.mjs"_s}.contains(path, Qt::CaseInsensitive);
}

// Gives its canonical path.
static QString builtEntryOf(const QString &folder)
{
    const QString root = Paths::canonical(folder);
    const std::optional<QString> entry = Site::entry(root);
    // The root is canonical already, so a differing canonical path means that a link lies on the
    // way to the entry page.
    if (!entry || Paths::canonical(*entry) != *entry ||
        Site::requiresBuild(openInside(root, QDir(root).relativeFilePath(*entry))->readAll()))
        throw Problem(u"Build the site first. For a server app, import the GitHub repository on Vercel."_s);
    return *entry;
}

StaticRelease::StaticRelease(const QString &folder)
{
    const QFileInfo entry(builtEntryOf(folder));
    // Only the pages that are written to take memory.
    m_bytes.reserve(mostBytes);
    // The entry's own folder becomes the root: for dist/index.html the paths are kept without
    // "dist/".
    collect(entry.path());
    if (!m_files.contains(entry.fileName()))
        throw Problem(incompleteSite);
}

StaticRelease::~StaticRelease()
{
    // Copies of a release share the block, so this gives up one reference, and the memory goes
    // when the last one does.
    workerThreads().start([bytes = std::move(m_bytes)] {});
}

// Not walkFolder(), which passes over links and errors.
void StaticRelease::collect(const QString &root)
{
    const std::string rootPath = QFile::encodeName(root).toStdString();
    std::error_code failure;
    std::filesystem::recursive_directory_iterator item(rootPath, failure);
    if (failure)
        throw Problem(u"Cannot list the build folder."_s);
    for (; !failure && item != end(item); item.increment(failure)) {
        // Cuts off the root and the slash after it: below "/home/a/dist", "/home/a/dist/js/x.js"
        // becomes "js/x.js".
        const QString path = QFile::decodeName(item->path().c_str() + rootPath.size() + 1);
        const QString name = path.sliced(path.lastIndexOf(u'/') + 1);
        if (name.startsWith(u'.')) {
            // Keeps the next increment() from entering a hidden folder. As this comes before the
            // test for links, a hidden link is passed over and not refused.
            item.disable_recursion_pending();
        } else if (item->is_symlink(failure)) {
            // Asked before is_directory(), which follows links and would take a linked folder for
            // a real one.
            throw Problem(u"Remove linked files from the build folder first."_s);
        } else if (item->is_directory(failure)) {
            if (isSkippedFolder(name))
                item.disable_recursion_pending();
        } else if (isPublished(name)) {
            add(root, path);
        }
    }
    // A failed increment() ends the loop early. What has been collected by then is only a part of
    // the site.
    if (failure)
        throw Problem(incompleteSite);
}

void StaticRelease::add(const QString &root, const QString &path)
{
    static const QRegularExpression lineBreak(uR"(\v)"_s);
    const auto refusal = [&path] { return Problem(u"Cannot package %1."_s.arg(path)); };
    std::unique_ptr<QFile> file;
    try {
        // From the top, because a link could have taken the place of the site's folder, too.
        file = openInside(u"/"_s, root.mid(1) + u'/' + path);
    } catch (const NotOpened &) {
        throw refusal();
    }
    const Range range{m_bytes.size(), file->size()};
    if (path.contains(lineBreak) || isRunByVercel(path) || range.size > Site::mostBytes)
        throw refusal();
    // Tested before the file is added, so exactly 5,000 files fit and the next one is refused. The
    // sum stays within the reserved size, so the resize() below needn't move the block.
    if (range.start + range.size > mostBytes || m_files.size() == mostFiles)
        throw Problem(u"Use a smaller build or import the Git repository."_s);

    m_bytes.resize(range.start + range.size);
    // A file that has shrunk since its size was taken gives fewer bytes and is refused.
    if (file->read(m_bytes.data() + range.start, range.size) != range.size)
        throw refusal();
    m_files.insert(path, range);
}

void StaticRelease::writeTo(const QString &folder) const
{
    for (const auto [path, range] : m_files.asKeyValueRange()) {
        QFile file(folder + u'/' + path);
        // A folder that can't be made shows up as a failed open() below.
        QDir().mkpath(QFileInfo(file).path());
        // NewOnly refuses to replace a file, which is why the folder has to be empty. Unbuffered
        // lets write() itself report a full disk, rather than a later flush that nobody checks.
        const bool isWritten = file.open(QFile::NewOnly | QFile::Unbuffered) &&
                               file.write(m_bytes.constData() + range.start, range.size) == range.size;
        if (!isWritten)
            throw Problem(file.errorString());
    }
}
