#include "workspace/files/ShownDocument.h"

#include "base/Characters.h"
#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/files/BundleFormatter.h"
#include "engine/files/ProjectFileSearch.h"
#include "engine/preview/ReactPreview.h"
#include "engine/site/Site.h"
#include "workspace/core/Core.h"
#include "workspace/preview/SitePreview.h"

#include <QDir>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr int mostSelectedCharacters = 12'000;

ShownDocument::ShownDocument(Core &core, RightPane &pane, SitePreview &site, WebTab &tab, QObject *parent)
    : ProjectItem(core, pane, tab, parent)
    , m_core(core)
    , m_site(site)
    , m_finder(m_rows, core.window)
    , m_work(core.window)
{
    m_wrapped = shownFiles().filePositions.value({path(), wantsOriginal()}).wrapped;
    connect(&tab, &QObject::destroyed, this, [this] { m_work.stop(); });
    ShownDocument::reload();
}

ShownFiles &ShownDocument::shownFiles() const
{
    return tab()->shownFiles();
}

QString ShownDocument::extension() const
{
    return QFileInfo(path()).suffix().toLower();
}

void ShownDocument::switchForm()
{
    if (!tab())
        return;
    if (!shownFiles().originalFiles.remove(path()))
        shownFiles().originalFiles.insert(path());
    reload();
}

void ShownDocument::reload()
{
    if (tab())
        m_work.restart(u"load"_s, load());
}

Task<> ShownDocument::load()
{
    // Changes come in bursts. A switch of the form is the user's own, and shows at once.
    if (m_form && m_form->original == wantsOriginal())
        co_await delay(180ms);
    m_work.restart(u"preview"_s, lookForPreview());
    try {
        co_await read();
        m_failure.clear();
    } catch (const Problem &problem) {
        m_failure = problem.sentence();
    }
    emit loaded();
}

static QString textOfFile(const QString &root, const QString &file)
{
    return ProjectFileSearch(root).read(file);
}

Task<> ShownDocument::read()
{
    Form form;
    form.source = co_await inBackground(&textOfFile, root(), path());
    const bool isSameText = m_form && m_form->source == form.source;
    if (isSameText && m_form->original == wantsOriginal())
        co_return;
    if (isSameText)
        form.pretty = m_form->pretty;
    else
        form.pretty = co_await BundleFormatter::format(form.source, extension());
    // Its number counts the lines of the file itself.
    if (form.pretty && hasPendingLine())
        shownFiles().originalFiles.insert(path());
    form.original = wantsOriginal();
    const QString text = form.original ? form.source : form.pretty.value_or(form.source);
    show(form, co_await inBackground(&RenderedText::of, text, extension()));
}

void ShownDocument::show(const Form &form, RenderedText rendered)
{
    // First, because a file that has changed comes back to the position that is saved now.
    emit aboutToReplaceText();
    m_form = form;
    const FileDisplay display{path(), form.original};
    const bool wasShown = shownFiles().filePositions.contains(display);
    const FilePosition position = shownFiles().filePositions.value(display);
    if (wasShown)
        m_wrapped = position.wrapped;
    m_rows.show(std::move(rendered));
    if (!goToPendingLine() && wasShown)
        restore(position);
}

bool ShownDocument::hasPendingLine() const
{
    return shownFiles().pendingLine && shownFiles().pendingLine->file == path();
}

bool ShownDocument::goToPendingLine()
{
    if (!hasPendingLine())
        return false;
    const PendingLine pending = *std::exchange(shownFiles().pendingLine, std::nullopt);
    if (pending.number < 1 || pending.number > lineCount())
        return false;
    const int row = int(pending.number - 1), start = int(m_rows.content().starts[row]);
    const QStringView line = m_rows.rowText(row);
    const bool isUnchanged = fingerprintOf(line) == pending.fingerprint;
    emit lineReached(start, isUnchanged ? start + int(line.size()) : start);
    return true;
}

void ShownDocument::restore(const FilePosition &position)
{
    const bool isUnchanged = position.selection.end <= m_rows.text().size() &&
                             fingerprintOf(m_rows.textIn(position.selection)) == position.fingerprint;
    const CodeSource::Span selection = isUnchanged ? position.selection : CodeSource::Span{};
    emit positionRestored(position.origin, int(selection.start), int(selection.end));
}

void ShownDocument::savePosition(QPointF origin, int selectionStart, int selectionEnd)
{
    if (!m_form || !tab())
        return;
    const CodeSource::Span selection{selectionStart, selectionEnd};
    shownFiles().filePositions.insert(
        {path(), m_form->original}, {origin, selection, wrapped(), fingerprintOf(m_rows.textIn(selection))});
}

void ShownDocument::ask(int selectionStart, int selectionEnd)
{
    if (!isShown())
        return;
    const QString relativePath = QDir(root()).relativeFilePath(path());
    QString text = u"Project file: "_s + relativePath;
    const QString selected = m_rows.textIn({selectionStart, selectionEnd}).toString();
    // What an empty file shows is no part of it.
    if (!selected.isEmpty() && !m_form->source.isEmpty()) {
        text += isFormatted() ? u"\nSelected text from formatted preview:\n"_s : u"\nSelected text:\n"_s;
        text += Characters::first(mostSelectedCharacters, selected);
        if (Characters::areMoreThan(mostSelectedCharacters, selected))
            text += u"\n[Selection truncated]"_s;
    }
    m_core.composer.attach({.name = relativePath, .text = text, .projectPath = relativePath});
}

bool ShownDocument::canPreview() const
{
    return m_canPreviewAsset || Site::isPage(path());
}

namespace {
/// What a file has to do with the project's React preview.
struct ReactRole
{
    bool isIncluded = false;
    QString bundleEntry;

    static ReactRole of(const QString &root, const QString &file)
    {
        const std::optional<ReactPreview> preview = ReactPreview::of(root);
        if (!preview)
            return {};
        return {preview->includes(file), preview->isBundle(file) ? preview->entry() : QString()};
    }
};
}

Task<> ShownDocument::lookForPreview()
{
    if (!u"css js mjs ts tsx jsx html"_s.split(u' ').contains(extension()))
        co_return;
    const ReactRole role = co_await inBackground(&ReactRole::of, root(), path());
    m_canPreviewAsset = role.isIncluded || (tab() && m_site.previewUsingAsset(path(), tab()));
    m_bundleEntry = role.bundleEntry;
    emit previewChanged();
}
