// Hands the command's argument to the program that runs the agent, and prints its answer. `fallback` stands in for a
// missing argument, because a request without any body is refused.
'use strict';
const http = require('node:http');

module.exports = function askProgram(path, fallback = ' ') {
  const { MORVIK_CHECK_PORT: port, MORVIK_CHECK_KEY: key } = process.env;
  const body = Buffer.from(process.argv[2] || fallback);
  const headers = { Authorization: `Bearer ${key}`, 'Content-Length': body.length };
  const request = http.request({ host: '127.0.0.1', port, path, method: 'POST', headers }, (response) => {
    const isDone = response.statusCode === 200;
    process.exitCode = isDone ? 0 : 1;
    response.pipe(isDone ? process.stdout : process.stderr);
    response.on('end', () => process.stdout.write('\n'));
  });
  request.on('error', () => {
    console.error('Brindlark does not answer. It may have ended this turn.');
    process.exitCode = 1;
  });
  // A reader such as `head` may leave before the end.
  process.stdout.on('error', () => {});
  request.end(body);
};
