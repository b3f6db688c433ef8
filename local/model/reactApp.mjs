import { escaped } from './page.mjs';

/** The files of a small React project, by their paths. */
export function reactAppAbout(subject) {
  const title = subject[0].toUpperCase() + subject.slice(1);
  const manifest = {
    private: true,
    type: 'module',
    scripts: { dev: 'vite', build: 'vite build' },
    dependencies: { react: '^19.0.0', 'react-dom': '^19.0.0' },
    devDependencies: { vite: '^7.0.0' },
  };
  return {
    'package.json': `${JSON.stringify(manifest, null, 2)}\n`,
    'index.html': `<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1">
  <title>${escaped(title)}</title>
</head>
<body>
  <div id="root"></div>
  <script type="module" src="/src/main.tsx"></script>
</body>
</html>
`,
    'src/main.tsx': `import React from 'react';
import { createRoot } from 'react-dom/client';
import { App } from './App';

createRoot(document.getElementById('root')!).render(<App />);
`,
    'src/App.tsx': `import React, { useState } from 'react';
import styles from './App.module.css';

const title = ${JSON.stringify(title)};

export function App() {
  const [seen, setSeen] = useState(0);
  return (
    <main className={styles.card}>
      <h1>{title}</h1>
      <p>Seen so far: {seen}</p>
      <button type="button" onClick={() => setSeen(seen + 1)}>
        Seen one
      </button>
    </main>
  );
}
`,
    'src/App.module.css': `.card {
  max-width: 24rem;
  margin: 4rem auto;
  padding: 1rem 2rem 2rem;
  border-radius: 1rem;
  background: #eef1f8;
  color: #223;
  font: 1.1rem/1.6 system-ui, sans-serif;

  & button {
    padding: 0.5rem 1rem;
    border: 0;
    border-radius: 0.5rem;
    background: #223;
    color: white;
    font: inherit;
  }
}
`,
  };
}
