export const escaped = (text) => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt()};`);

/** A small page that looks finished and is easily changed. */
export function pageAbout(subject) {
  const title = escaped(subject[0].toUpperCase() + subject.slice(1));
  return `<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <title>${title}</title>
  <style>
    body { max-width: 40rem; margin: 4rem auto; padding: 0 1rem; font: 1.1rem/1.6 system-ui, sans-serif; color: #223; }
    h1 { font-size: 3rem; line-height: 1.1; }
    button { font: inherit; padding: 0.5rem 1rem; border: 0; border-radius: 0.5rem; background: #223; color: white; }
  </style>
</head>
<body>
  <h1>${title}</h1>
  <p>A small page about ${escaped(subject)}.</p>
  <button type="button">Seen one</button>
  <p id="count">None seen yet.</p>
  <script>
    let seen = 0;
    document.querySelector('button').addEventListener('click', () => {
      seen++;
      document.querySelector('#count').textContent = \`Seen so far: \${seen}\`;
    });
  </script>
</body>
</html>
`;
}
