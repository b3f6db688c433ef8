#pragma once

#include <QString>

/// The details of an Approval as the user reads them. Long gaps are marked, behind which something could hide. Of two
/// very long rows that replace each other, what they have in common is left out. Each row of a diff stays one.
QString textOnCard(const QString &details);
