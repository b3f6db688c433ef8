const efforts = { none: 'low', xhigh: 'high', max: 'high' };

/** A model behind any OpenAI-compatible address. */
export function otherModel({ url, name, key }) {
  let takesEffort = true;

  const send = (request) =>
    fetch(`${url.replace(/\/$/, '')}/chat/completions`, {
      method: 'POST',
      redirect: 'error',
      headers: { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) },
      body: JSON.stringify(request),
    });

  return async (request) => {
    const known = inCommonWords({ ...request, model: name });
    if (!takesEffort) delete known.reasoning_effort;
    let reply = await send(known);
    if (reply.status === 400 && known.reasoning_effort) {
      // Models that don't reason refuse the whole request for this member.
      delete known.reasoning_effort;
      reply = await send(known);
      takesEffort = !reply.ok;
    }
    if (reply.ok) return { status: 200, type: reply.headers.get('content-type'), pieces: reply.body };

    console.error(`The model at ${url} answered ${reply.status}: ${(await reply.text()).slice(0, 500)}`);
    const isBusy = [429, 503].includes(reply.status);
    // A wrong key or name concerns whoever started this service, not the account that asks.
    return isBusy ? { status: reply.status, retry: reply.headers.get('retry-after') } : { status: 502 };
  };
}

/** Leaves out, or says in other words, what only the verified service knows. */
function inCommonWords({ cache_salt, chat_template_kwargs, ...request }) {
  const effort = chat_template_kwargs ? (chat_template_kwargs.enable_thinking ? 'medium' : 'low') : request.reasoning_effort;
  return { ...request, ...(effort && { reasoning_effort: efforts[effort] ?? effort }) };
}
