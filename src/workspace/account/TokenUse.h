#pragma once

#include "base/RecordList.h"
#include "engine/inference/TokenSummary.h"

#include <QObject>
#include <qqmlintegration.h>

/// What the model's replies have cost since the program was started, as the user reads it.
class TokenUse : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)

public:
    explicit TokenUse(const LocalTokens &tokens);

    QAbstractItemModel *rows() { return &m_rows; }

private:
    RecordList<TokenSummaryRow> m_rows;
};
