// As much of Vercel's API as its command-line tool needs: node vercelApi.mjs FOLDER. Prints its port.
//
// The team "acme" has the project "shop", which has been deployed before, and "fresh", which has not. The files of each
// deployment are written to FOLDER/PROJECT-TARGET.

import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { dirname } from 'node:path';
import { buffer } from 'node:stream/consumers';

const team = { id: 'team_1', slug: 'acme', name: 'Acme' };
const projects = [];
const uploads = new Map();

function addProject(name, deployments = []) {
  projects.push({ id: `prj_${name}`, name, accountId: team.id, deployments });
  return projects.at(-1);
}
const findProject = (key) => projects.find(({ id, name }) => key === id || key === name);

function deploymentOf(name, target) {
  const url = `${name}-1.vercel.app`;
  return { id: 'dpl_1', url, name, target, readyState: 'READY', aliasAssigned: true, alias: [url] };
}

addProject('shop', [deploymentOf('shop', 'production')]);
addProject('fresh');

function deploy({ name, target = null, files }) {
  const missing = files.filter(({ sha }) => sha && !uploads.has(sha)).map(({ sha }) => sha);
  if (missing.length) return { error: { code: 'missing_files', missing } };
  for (const { file, sha, data } of files) {
    const path = `${process.argv[2]}/${name}-${target ?? 'preview'}/${file}`;
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, sha ? uploads.get(sha) : Buffer.from(data, 'base64'));
  }
  return deploymentOf(name, target);
}

function answerTo(request, body) {
  const { pathname, searchParams } = new URL(request.url, 'http://127.0.0.1');
  const route = `${request.method} ${pathname}`;
  if (route === 'GET /v2/user') return { user: { id: 'user1', username: 'ada', email: 'ada@example.invalid' } };
  if (route === 'GET /v1/teams') return { teams: [team] };
  if (route === `GET /teams/${team.id}` || route === `GET /teams/${team.slug}`) return team;
  if (route.startsWith('GET /v9/projects/')) return findProject(pathname.split('/').at(-1));
  if (route === 'POST /v1/projects') return addProject(JSON.parse(body).name);
  if (route === 'POST /v13/deployments') return deploy(JSON.parse(body));
  if (route === 'POST /v2/files') return uploads.set(request.headers['x-now-digest'], body) && {};
  if (route !== 'GET /v6/deployments') return undefined;
  const { deployments } = findProject(searchParams.get('projectId'));
  return { deployments, pagination: { count: deployments.length, next: null } };
}

const server = createServer(async (request, response) => {
  const answer = answerTo(request, await buffer(request));
  response.writeHead(!answer ? 404 : answer.error ? 400 : 200, { 'Content-Type': 'application/json' });
  response.end(JSON.stringify(answer ?? { error: { code: 'not_found', message: 'Not found' } }));
});
server.listen(0, '127.0.0.1', () => console.log(String(server.address().port)));
