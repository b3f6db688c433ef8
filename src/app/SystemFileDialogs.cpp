#include "app/SystemFileDialogs.h"

#include "base/inBackground.h"
#include "base/Signal.h"
#include "base/Timing.h"
#include "platform/folderAnswers.h"
#include "platform/Mounts.h"

#include <QFileDialog>
#include <QScopeGuard>

using namespace std::chrono_literals;

// A folder that is missing is often the reason for the dialog. Left to itself it would begin wherever the program was
// started, or wait with the whole window for a network that has gone.
static Task<QString> nearestFolder(QString path)
{
    const bool hasAnswered = co_await folderAnswers(path);
    if (!hasAnswered || !path.startsWith(u'/'))
        co_return QDir::homePath();
    while (!QFileInfo(path).isDir())
        path = QFileInfo(path).path();
    co_return path;
}

static bool isThere(const QString &path)
{
    return QFileInfo::exists(path);
}

SystemFileDialogs::Dialog SystemFileDialogs::newDialog()
{
    return Dialog(new QFileDialog, [this](QFileDialog *dialog) { m_work.start(discard(dialog)); });
}

// To delete a dialog takes until Qt has looked at all that lies beside what was listed in it. So the window would wait
// for a network that has gone, and the dialog is rather left behind.
Task<> SystemFileDialogs::discard(QFileDialog *dialog)
{
    dialog->hide();
    const QStringList networks = Mounts::thatCanHang();
    for (const QString &folder : networks) {
        const std::optional<bool> answer = co_await within(2s, inBackground(&isThere, folder));
        if (!answer)
            co_return;
    }
    delete dialog;
}

Task<QString> SystemFileDialogs::askForFolder(FileQuestion question)
{
    const QString start = co_await nearestFolder(question.start);
    const Dialog dialog = newDialog();
    dialog->setFileMode(QFileDialog::Directory);
    // A project is a folder that exists: nothing is made, renamed or deleted on the way.
    dialog->setOptions(QFileDialog::ShowDirsOnly | QFileDialog::ReadOnly);
    dialog->setDirectory(start);
    co_return (co_await ask(dialog.get(), question)).value(0);
}

Task<QStringList> SystemFileDialogs::askForFiles(FileQuestion question)
{
    const QString start = co_await nearestFolder(question.start);
    const Dialog dialog = newDialog();
    dialog->setFileMode(QFileDialog::ExistingFiles);
    dialog->setOptions(QFileDialog::ReadOnly);
    dialog->setDirectory(start);
    co_return co_await ask(dialog.get(), question);
}

Task<QString> SystemFileDialogs::askWhereToSave(FileQuestion question)
{
    const Dialog dialog = newDialog();
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    const QFileInfo suggested(QDir::home(), question.start);
    dialog->setDirectory(question.start.isEmpty() ? QDir::homePath() : suggested.path());
    if (!question.start.isEmpty())
        dialog->selectFile(suggested.fileName());
    co_return (co_await ask(dialog.get(), question)).value(0);
}

Task<QStringList> SystemFileDialogs::ask(QFileDialog *dialog, FileQuestion question)
{
    if (!m_window || !m_window->isVisible())
        co_return QStringList();
    dialog->setWindowTitle(question.message);
    if (!question.button.isEmpty())
        dialog->setLabelText(QFileDialog::Accept, question.button);
    // Qt's own dialog is too narrow for a sentence as its title.
    dialog->resize(std::max(860, 9 * int(question.message.size())), 520);
    // A widget gets its window only when it is asked for its id.
    dialog->winId();
    dialog->windowHandle()->setTransientParent(m_window);
    // Qt looks at the folder of the last dialog whenever it makes one, also after a restart. If that lay on a network
    // that has gone since, it would wait for ever.
    const auto leave = qScopeGuard([dialog] { dialog->setDirectory(QDir::homePath()); });
    // Keys typed right behind the answer would still reach it. Qt then asks about a name that is missing, in a loop of
    // its own, and crashes when the dialog goes meanwhile.
    QObject::connect(dialog, &QDialog::finished, dialog, [dialog] { dialog->setEnabled(false); });
    dialog->open();
    co_await Signal<QDialog, int>(dialog, &QDialog::finished);
    co_return dialog->result() == QDialog::Accepted ? dialog->selectedFiles() : QStringList();
}
