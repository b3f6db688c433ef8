#pragma once

#include <QString>

struct Approval;

/// The details of a request as the user reads them. Long gaps are marked, behind which something could hide. Of two
/// very long rows of an edit that replace each other, what they have in common is left out. Each row of a diff stays
/// one.
QString textOnCard(const Approval &approval);
