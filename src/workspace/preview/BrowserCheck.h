#pragma once

#include "base/Task.h"

#include <QString>

#include <chrono>

class WebEngine;

/// Tries a project's site for the agent's command `brindlark-browser`, in a page that nobody sees and that keeps
/// nothing.
namespace BrowserCheck {
constexpr std::chrono::seconds timeout{15};

/// `request` is a JSON array of steps such as {"action": "fill", "selector": "input", "text": "Milk"}. Gives the report
/// with the page's text after the last one, or throws why a step has failed.
Task<QString> run(WebEngine *engine, QString folder, QByteArray request, std::chrono::milliseconds limit = timeout);
}
