#include "workspace/attachments/SourceImports.h"

#include "base/Timing.h"
#include "platform/FileDialogs.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

SourceImports::SourceImports(Core &core) : m_core(core), m_work(core.window) {}

void SourceImports::chooseSources()
{
    m_work.restart(u"choose"_s, choose());
}

Task<> SourceImports::choose()
{
    const FileQuestion question{.message = u"Attach text files or extract text from screenshots locally. Review the "
                                           "first 12,000 characters per source before sending."_s,
        .button = u"Attach"_s};
    const QStringList paths = co_await m_core.services.dialogs.askForFiles(question);
    QList<QUrl> files;
    std::ranges::transform(paths, std::back_inserter(files), &QUrl::fromLocalFile);
    addFiles(files);
}

bool SourceImports::addFiles(const QList<QUrl> &urls)
{
    for (const QUrl &url : urls) {
        if (!url.isLocalFile())
            continue;
        const QString name = url.adjusted(QUrl::StripTrailingSlash).fileName();
        if (!beginImport(name, std::bind_front(&SourceDecoding::decodeFile, url.toLocalFile(), name), urls.size() > 1))
            break;
    }
    return std::ranges::any_of(urls, &QUrl::isLocalFile);
}

void SourceImports::pasteImage(const QByteArray &bytes)
{
    const QString name = u"Screenshot "_s + QUuid::createUuid().toString(QUuid::WithoutBraces).first(5).toUpper();
    beginImport(name, std::bind_front(&SourceDecoding::decode, bytes, name));
}

// False when the message has no room for it.
bool SourceImports::beginImport(const QString &name, const Decoder &decoder, bool isOneOfSeveral)
{
    const Source placeholder{.name = name};
    if (!m_core.composer.attach(placeholder))
        return false;
    if (m_core.window.error() == m_failure)
        m_core.window.dismissError();
    m_core.composer.setPendingImports(m_core.composer.pendingImports() + QSet{placeholder.id});
    m_work.restart(placeholder.id.toString(), prepare(placeholder, decoder, isOneOfSeveral));
    return true;
}

Task<> SourceImports::prepare(Source placeholder, Decoder decoder, bool isOneOfSeveral)
{
    const SourceDecoding::Preview showThumbnail = [this, placeholder](const QByteArray &png) {
        m_core.composer.replaceSource(placeholder.id, Source{.name = placeholder.name, .thumbnail = png});
    };
    std::optional<Source> source;
    try {
        source = co_await within(timeLimit, decoder(showThumbnail));
        if (!source)
            throw Problem(u"Couldn't read this attachment in time. Try a smaller image or paste the text."_s);
    } catch (const Problem &problem) {
        // Under another chat the sentence would be a riddle.
        if (isInComposer(placeholder.id)) {
            m_failure = (isOneOfSeveral ? placeholder.name + u": "_s : QString()) + problem.sentence();
            m_core.window.setError(m_failure);
        }
    }
    endImport(placeholder.id, source);
    // A failure in this message has dropped the waiting send, by changing its attachments.
    m_core.composer.sendIfRead();
}

void SourceImports::endImport(QUuid id, const std::optional<Source> &result)
{
    m_core.composer.replaceSource(id, result);
    m_core.composer.setPendingImports(m_core.composer.pendingImports() - QSet{id});
}

void SourceImports::removeAttachment(QUuid id)
{
    if (!isInComposer(id))
        return;
    m_work.stop(id.toString());
    // The drafts of other chats keep it: branches of one message begin with the same attachments.
    QList<Source> attachments = m_core.composer.attachments();
    attachments.removeIf([&id](const Source &source) { return source.id == id; });
    m_core.composer.setAttachments(attachments);
    m_core.composer.setPendingImports(m_core.composer.pendingImports() - QSet{id});
    m_core.composer.keepDraft();
}

bool SourceImports::isInComposer(const QUuid &id) const
{
    return std::ranges::count(m_core.composer.attachments(), id, &Source::id) > 0;
}
