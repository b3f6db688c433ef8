#pragma once

#include "engine/library/Library.h"

/// What fixtures/library.sealed holds: a value in every field that was ever stored.
inline Library sampleLibrary()
{
    using Place = ProjectTabs::Place;
    const QUuid chat("0f8fad5b-d9cb-469f-a165-70867728950e"), line("7c9e6679-7425-40de-944b-e07fc1f90ae7");
    const QUrl folder("file:///home/ada/Owls%20%26%20more");
    const Source screenshot{line, "Screenshot 1", "Owls", "png", Source::Element{"index.html", "h1"}, "src/a.ts"};

    Line question{.id = chat, .user = true, .text = "Make a page about owls 🦉", .created = Date{788000000.25}};
    question.sources = {screenshot};
    question.localReference = {"src/a.ts", true};
    question.previousProject = true;
    Line reply{.id = line, .text = "Done.", .actions = {"Read a.ts"}, .created = Date{788000001}};
    reply.steps = {{"run:1", 5, "edit", "Edit a.ts", "src/a.ts", "grep owl", 3, 1, true, Line::Step::Outcome::failed}};
    reply.savedFiles = {"src/a.ts"};
    reply.redirected = true;
    reply.deniedKind = "execute";
    reply.buildIssue = {"src/a.ts", 3, true};
    reply.helpful = false;
    reply.failure = "DeepSeek returned no response.";
    reply.modelRequests = 2;

    ThreadInfo thread{
        chat, folder, {question, reply}, true, "Owls", "And bats?", {screenshot}, "dist/index.html", "b.html"};
    const ProjectTabs::Entry tab{{{Place::files}, {Place::folder, "src"}}, {{Place::changes}}, true};
    thread.projectTabs = {{tab, {{{Place::document, "src/a.ts"}}, {}, false}}, 1, true};
    thread.savedEdits = {{"src/a.ts", "@@ -0,0 +1 @@\n+owl\n", QByteArray(32, 'd')}};

    Library library;
    library.threads = {thread, {.id = line, .folder = QUrl("file:///srv/bats")}};
    library.conversations = {{chat, {question}}};
    library.scheduled = {{chat, "News", "What is new?", folder, {788000002}, ScheduleFrequency::weekdays, true, line,
        "Last run", Date{700000000.123456789}, 9007199254740993, "owner"}};
    library.account = {.working_banner = true, .token = "token", .plan = "plus", .tier = "1", .apple = true};
    library.account->usage = {.metered = true, .window_hours = 5, .used = 3, .limit = 100, .reset_at = 1766000000.5};
    library.previousID = {.token = "guest", .plan = "guest", .google = false};
    library.projectFolders = {folder};
    library.projectNames = {{folder.toLocalFile(), "Birds"}};
    library.removedProjects = {QUrl("file:///srv/bats")};
    library.selectedProject = folder;
    library.sidebarVisible = false;
    library.projectPermissions = {{folder.toLocalFile(),
        {"bookmark", 18446744073709551615u, {700000000.123456789}, true, true, {{chat, {QByteArray(32, 'c')}}}}}};
    library.current = chat;
    return library;
}
