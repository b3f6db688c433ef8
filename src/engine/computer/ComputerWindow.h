#pragma once

#include "base/Task.h"

#include <QString>
#include <QUuid>

#include <optional>
#include <stop_token>

/// A control of a shared window, as the model is told of it.
struct ComputerElement
{
    /// New with each read.
    QUuid id;
    /// Like "AXButton".
    QString role;
    QString label;
    /// "click", "type" or empty.
    QString action = {};

    bool operator==(const ComputerElement &) const = default;
};

/// The one window of another program that the user shares. Both tasks throw a Problem in words for the model, and touch
/// the window no more once a stop is requested.
class ComputerWindow
{
public:
    virtual ~ComputerWindow() = default;

    /// Like "Calculator · Basic".
    virtual QString name() const = 0;
    /// The controls that have a label, without those that look like secrets.
    virtual Task<QList<ComputerElement>> read(std::stop_token stop) = 0;
    /// Presses a control of the latest read or replaces its text, if it is still the same one.
    virtual Task<> apply(ComputerElement element, std::optional<QString> text, std::stop_token stop) = 0;
};
