#include "engine/preview/buildPreview.h"

#include "base/inBackground.h"
#include "base/Signal.h"
#include "platform/Resources.h"
#include "platform/Sandbox.h"
#include "platform/ScratchFolder.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

/// The beginning holds the first error, and a failed build can say a lot.
static constexpr qsizetype mostErrorBytes = 8192;
/// What the sandbox ends with when it could not run the program.
static constexpr int notStarted = 125;

Task<std::optional<PreviewBuild>> buildPreview(QString folder)
{
    ScratchFolder scratch;
    const QFileInfo command(Resources::file(u"tools/brindlark-preview"_s));
    Program program{QFile::encodeName(command.filePath())};
    const QByteArray home = QFile::encodeName(scratch.path());
    program.environment = {"PATH=/usr/bin:/bin", "HOME=" + home, "TMPDIR=" + home};

    // The thread that reads them can outlive this task.
    const auto errors = std::make_shared<QByteArray>();
    const auto keepErrors = [errors](const QByteArray &bytes) {
        *errors += bytes.first(std::min(bytes.size(), mostErrorBytes - errors->size()));
    };
    ChildProcess build(Sandbox::walled(program, {folder, scratch.path(), {command.path()}, true}), {}, keepErrors);
    scratch.handOver();
    const auto ended = co_await Signal(&build, &ChildProcess::ended);
    const ProgramEnd end = std::get<ProgramEnd>(*ended);
    if (!end.wasStarted || end.exitCode == notStarted)
        co_return std::nullopt;

    PreviewBuild result{end.exitCode, {}};
    if (result.status != PreviewBuild::done)
        result.issue = co_await inBackground(&PreviewBuildIssue::find, QString::fromUtf8(*errors), folder);
    co_return result;
}
