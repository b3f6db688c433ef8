#pragma once

#include "base/Task.h"
#include "platform/ChildProcess.h"

/// A script of `resources/workers` that runs beside the program and answers each line with one line.
///
/// It ends with this object, and also when an exchange fails or is given up: nobody could tell whose answer comes next.
class InferenceWorker : public QObject
{
    Q_OBJECT

public:
    /// `scriptName` is that of the file without ".mjs". Throws a Problem when it can't be run.
    explicit InferenceWorker(const QString &scriptName);

    /// Sends one line, in pieces so that a large one needs no copy, and gives the answer. Both end with a line feed.
    /// One exchange at a time.
    Task<QByteArray> exchange(QList<QByteArray> line);

    bool isRunning() const { return m_process.isRunning(); }

signals:
    /// The whole answer, or an empty one when the worker has ended.
    void answered(const QByteArray &line);

private:
    class Answers;

    InferenceWorker(const Program &program, const std::shared_ptr<Answers> &answers);

    ChildProcess m_process;
};
