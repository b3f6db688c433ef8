#include "platform/keepApart.h"

#include <QProcess>

#include <unistd.h>

using namespace Qt::StringLiterals;

void keepApart(QProcess &program)
{
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const QString &variable : environment.keys()) {
        if (variable.startsWith("BRINDLARK_"_L1))
            environment.remove(variable);
    }
    program.setProcessEnvironment(environment);
    program.setStandardInputFile(QProcess::nullDevice());
    program.setStandardOutputFile(QProcess::nullDevice());
    program.setStandardErrorFile(QProcess::nullDevice());
    // The web engine leaves its sockets and shared memory open for every child, and Qt can't close them in a detached
    // one.
    close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);
}
