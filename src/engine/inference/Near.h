#pragma once

#include "engine/inference/InferenceWorker.h"
#include "engine/inference/ModelService.h"

class Backend;
class LocalTokens;

/// The model at NEAR AI. A worker speaks to it, and hands on only what the service's hardware has signed.
class Near final : public ModelService
{
public:
    /// Each reply is counted in `tokens` and settled with the backend.
    Near(Backend &backend, LocalTokens &tokens);

    Task<ModelReply> send(ModelRequest request) override;

private:
    std::unique_ptr<InferenceWorker> takeWorker();

    Backend &m_backend;
    LocalTokens &m_tokens;
    /// Starting one takes a tenth of a second, so the last one that did well waits for the next request.
    std::unique_ptr<InferenceWorker> m_idle;
};
