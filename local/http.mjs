export async function bodyOf(request, limit = 32_000_000) {
  const pieces = [];
  let length = 0;
  for await (const piece of request) {
    length += piece.length;
    if (length > limit) throw new Status(413);
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}

/** Ends a request with this status. */
export class Status extends Error {
  constructor(status, { text = '', retry } = {}) {
    super(text || `status ${status}`);
    this.status = status;
    this.text = text;
    this.headers = retry ? { 'retry-after': String(retry) } : {};
  }
}

/** A value to answer with as JSON, together with headers. */
export class Headed {
  constructor(value, headers) {
    this.value = value;
    this.headers = headers;
  }
}

export function sendJson(response, value, headers) {
  response.writeHead(200, { 'content-type': 'application/json', ...headers }).end(JSON.stringify(value));
}

/** Makes a request listener of an asynchronous function that may throw a `Status`. */
export const listener = (answer) => async (request, response) => {
  try {
    await answer(request, response);
  } catch (error) {
    if (response.headersSent) return response.destroy();
    if (!(error instanceof Status)) console.error(error);
    response.writeHead(error.status ?? 500, error.headers).end(error.text);
  }
};

/** Listens on 127.0.0.1: on the wanted port while it is free, else on one that the system chooses. */
export async function listen(server, port = 0) {
  const tried = (number) =>
    new Promise((resolve, reject) => {
      server.once('error', reject);
      server.listen(number, '127.0.0.1', () => resolve(server.off('error', reject).address().port));
    });
  try {
    return await tried(port);
  } catch (error) {
    if (error.code !== 'EADDRINUSE' || !port) throw error;
    return tried(0);
  }
}
