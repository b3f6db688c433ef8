#pragma once

#include "tests/TestFolder.h"

/// The program's resources with the scripted agent instead of the real one, and a sandbox that restricts nothing.
class ScriptedInstallation
{
public:
    /// False when the packages that the scripted agent needs were not fetched.
    static bool isPossible() { return QFileInfo::exists(QT_TESTCASE_SOURCEDIR "/engine/agent/node_modules"); }

    /// A shell script can replace the scripted agent.
    explicit ScriptedInstallation(
        const QByteArray &agent = "exec node " QT_TESTCASE_SOURCEDIR "/engine/agent/scriptedAgent.mjs \"$@\"")
    {
        write("agent/node_modules/opencode-linux-x64/bin/opencode", "#!/bin/sh\n" + agent + '\n');
        write("sandbox/brindlark-sandbox", "#!/bin/sh\ncase $1 in check | reach) exit ;; git | confined) cd \"$3\" ;; "
                                           "esac\nwhile [ $1 != -- ]; do shift; done\nshift\nexec \"$@\"\n");
        // The real one would ask the model service after each reply.
        write("workers/ad-summary.mjs", "");
        qputenv("BRINDLARK_RESOURCES", m_folder.path().toUtf8());
        // This sandbox doesn't remove the agent's folder for temporary files.
        qputenv("TMPDIR", m_folder.path().toUtf8());
    }
    ~ScriptedInstallation()
    {
        qunsetenv("BRINDLARK_RESOURCES");
        qunsetenv("TMPDIR");
    }
    Q_DISABLE_COPY(ScriptedInstallation)

    /// Takes the place of the program's resource or helper of this name.
    void write(const QString &path, const QByteArray &script)
    {
        QFile::setPermissions(m_folder.write(path, script), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

private:
    TestFolder m_folder;
};
