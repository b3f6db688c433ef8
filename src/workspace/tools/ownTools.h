#pragma once

class Http;
class LibraryState;
class TurnTools;
class WebSearch;

// The tools that belong to no other feature, one file each.
void addAskQuestion(TurnTools &tools);
void addSearchChats(TurnTools &tools, const LibraryState &library);
void addWebSearch(TurnTools &tools, WebSearch &search);
void addWebFetch(TurnTools &tools, Http &http);
