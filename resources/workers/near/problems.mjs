/** The model service took the request and gave no reply to it. */
export class Refusal extends Error {
  constructor(reply) {
    super(`${reply.status} from the model service`);
    this.status = reply.status;
    this.retry = reply.headers.get('retry-after') ?? undefined;
  }
}

/**
 * Whether asking again may help, because a server on the way has failed or is asked too often. After a time limit the user
 * has waited enough.
 */
export const mayPass = (error) =>
  (error.status === 429 || !(error.status < 500)) && !/Timeout/.test((error.cause ?? error).name);

export function must(holds, otherwise) {
  if (!holds) throw new Error(otherwise);
}

/** What fails in `work` fails at this stage, unless it already names a narrower one. */
export async function at(stage, work) {
  try {
    return await work();
  } catch (error) {
    throw Object.assign(error, { stage: error.stage ?? stage });
  }
}
