#include "engine/agent/AgentEnvironment.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

static const QStringList systemFolders{u"/usr/bin"_s, u"/bin"_s, u"/usr/sbin"_s, u"/sbin"_s, u"/usr/local/bin"_s};

QList<QByteArray> AgentEnvironment::variables() const
{
    const QByteArray folder = scratch.toLocal8Bit();
    // In the sandbox nobody can write there. Whatever the agent finds in its home it trusts, and its own edits reach
    // all that it can write: settings for git could have its password written down.
    const QByteArray home = access == Access::full ? folder : folder + "/config";
    QList<QByteArray> variables{
        "PATH=" + (tools + systemFolders).join(u':').toLocal8Bit(),
        "HOME=" + home,
        "TMPDIR=" + folder,
        "XDG_CACHE_HOME=" + folder + "/cache",
        "XDG_CONFIG_HOME=" + folder + "/config",
        "XDG_DATA_HOME=" + folder + "/data",
        "XDG_STATE_HOME=" + folder + "/state",
        "LANG=C.UTF-8",
        // For our commands among the tools.
        "MORVIK_CHECK_KEY=" + commandKey.toUtf8(),
        "MORVIK_CHECK_PORT=" + QByteArray::number(commandPort),
        "OPENCODE_CONFIG_CONTENT=" + configuration,
        "OPENCODE_SERVER_PASSWORD=" + serverPassword.toUtf8(),
        "OPENCODE_DB=:memory:",
        "OPENCODE_DISABLE_PROJECT_CONFIG=1",
        "OPENCODE_DISABLE_MODELS_FETCH=1",
        "OPENCODE_DISABLE_DEFAULT_PLUGINS=1",
        "OPENCODE_DISABLE_CLAUDE_CODE=1",
        "OPENCODE_DISABLE_AUTOUPDATE=1",
        "GIT_CONFIG_NOSYSTEM=1",
    };
    // Root can write where nobody should, and there the agent would fetch a package for its settings at each start.
    if (access == Access::full)
        return variables + QList<QByteArray>{"npm_config_offline=true"};
    // Git runs by itself there: it must not start programs that the project's settings name, nor wait for a key.
    return variables + QList<QByteArray>{
                           // Here the agent unpacks libraries, see AgentProcess::keepLibraries().
                           "BUN_TMPDIR=" + folder + "/libraries",
                           "GIT_OPTIONAL_LOCKS=0",
                           "GIT_PAGER=cat",
                           // In a partial clone it would fetch a missing object, through a program that the project
                           // names. Older versions know only the second, which the sandbox keeps from commands.
                           "GIT_NO_LAZY_FETCH=1",
                           "GIT_ALLOW_PROTOCOL=none",
                           "GIT_CONFIG_COUNT=3",
                           "GIT_CONFIG_KEY_0=core.fsmonitor",
                           "GIT_CONFIG_VALUE_0=false",
                           "GIT_CONFIG_KEY_1=log.showSignature",
                           "GIT_CONFIG_VALUE_1=false",
                           // By size and time alone a file that the sandbox covers is unchanged. Or git would try to
                           // read it, and show no changes at all.
                           "GIT_CONFIG_KEY_2=core.checkStat",
                           "GIT_CONFIG_VALUE_2=minimal",
                           "GIT_CEILING_DIRECTORIES=" + QFileInfo(project).path().toLocal8Bit(),
                       };
}
