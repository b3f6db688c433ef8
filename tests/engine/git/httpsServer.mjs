// Puts `git http-backend` behind TLS and a password: node httpsServer.mjs FOLDER. Prints its port.

import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:https';
import { buffer } from 'node:stream/consumers';
import { asPem, newKey, serverCertificate } from '../../../local/certificates.mjs';

const folder = process.argv[2];
const key = newKey();
const cert = asPem(serverCertificate(key));
writeFileSync(`${folder}/server.pem`, cert);

async function answer(request, response) {
  if (request.headers.authorization !== `Basic ${btoa('ada:right')}`)
    return response.writeHead(401, { 'WWW-Authenticate': 'Basic realm="git"' }).end();
  const [path, query = ''] = request.url.split('?');
  const { stdout } = spawnSync('git', ['http-backend'], {
    input: await buffer(request),
    env: {
      PATH: process.env.PATH,
      GIT_PROJECT_ROOT: folder,
      GIT_HTTP_EXPORT_ALL: '1',
      REMOTE_USER: 'ada',
      REQUEST_METHOD: request.method,
      PATH_INFO: path,
      QUERY_STRING: query,
      CONTENT_TYPE: request.headers['content-type'],
    },
  });
  const bodyStart = stdout.indexOf('\r\n\r\n') + 4;
  const head = stdout.toString('latin1', 0, bodyStart);
  response.writeHead(Number(head.match(/^Status: (\d+)/m)?.[1] ?? 200), {
    'Content-Type': head.match(/^Content-Type: (.*)/m)?.[1] ?? 'text/plain',
  });
  response.end(stdout.subarray(bodyStart));
}

const server = createServer({ key: key.export({ type: 'pkcs8', format: 'pem' }), cert }, answer);
server.listen(0, '127.0.0.1', () => console.log(String(server.address().port)));
