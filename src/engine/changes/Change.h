#pragma once

/// A changed file of a project.
struct Change
{
    /// How the text that shows the change is read.
    enum class Kind {
        /// A unified diff of the file.
        tracked,
        /// The lines of a new file, each after a "+".
        added,
        /// The text of a file outside version control, as it is.
        preview,
    };
};
