const style = `
  body { font: 15px/1.5 Inter, sans-serif; color: #1c1c1c; background: #fff; max-width: 24em; margin: 18vh auto 0; padding: 0 24px }
  h1 { font-size: 24px; font-weight: 500; margin: 0 }
  p { color: #6c6c6c; margin: 12px 0 24px }
  button { font: inherit; padding: 8px 20px; margin-right: 6px; border: 1px solid #dadada; border-radius: 10px; background: none; cursor: pointer }
  button:first-child { color: #fff; background: #1c1c1c; border-color: #1c1c1c }`;

/** `title` and `content` are markup, and so must hold nothing of a request. */
export function sendPage(response, title, content) {
  response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
  response.end(
    `<!doctype html><html lang="en"><title>${title}</title><style>${style}</style><h1>${title}</h1>${content}`,
  );
}

export function addressOf({ url }) {
  const [, pathname, query] = /^([^?]*)\??(.*)/s.exec(url);
  return { pathname, searchParams: new URLSearchParams(query) };
}
