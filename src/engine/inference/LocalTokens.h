#pragma once

#include "engine/inference/TokenSample.h"

#include <QObject>

/// The tokens that all replies have taken since the program was started.
class LocalTokens : public QObject
{
    Q_OBJECT

public:
    void add(const TokenSample &sample);

    qint64 input() const { return m_input; }
    qint64 output() const { return m_output; }
    /// What was cached of `measured()`, the input of those replies that said how much of it was.
    qint64 cached() const { return m_cached; }
    qint64 measured() const { return m_measured; }

    /// At the model's list prices. Input of which nothing is known counts as not cached.
    double estimatedUSD() const;

signals:
    void changed();

private:
    qint64 m_input = 0;
    qint64 m_output = 0;
    qint64 m_cached = 0;
    qint64 m_measured = 0;
};
