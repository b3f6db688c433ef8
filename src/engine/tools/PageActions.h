#pragma once

#include <QString>

/// What the model can do inside a web page: read it, or act on one element through the DOM.
namespace PageActions {
/// Whether script() knows this action.
bool includes(const QString &action);

/// The body of an async function for the page's isolated world. It takes `a`, the model's arguments, and `expected`,
/// the `location.href` that the user has approved. It returns a text for the model, and throws when it refuses.
QString script();
}
