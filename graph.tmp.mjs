import { execSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

const files = execSync('git ls-files -co --exclude-standard App')
  .toString()
  .trim()
  .split('\n')
  .filter(
    (f) =>
      /\.tsx?$/.test(f) &&
      (() => {
        try {
          readFileSync(f);
          return 1;
        } catch {
          return 0;
        }
      })(),
  );
const set = new Set(files);
const res = (from, s) => {
  const b = join(dirname(from), s);
  for (const e of ['', '.ts', '.tsx', '.web.ts', '.web.tsx', '/index.ts'])
    if (set.has(b + e)) return b + e;
};
const deps = {};
for (const f of files) {
  deps[f] = [];
  for (const m of readFileSync(f, 'utf8').matchAll(
    /^(import|export)\s(type\s)?[^;]*?from\s*['"](\.[^'"]+)['"]/gm,
  )) {
    const r = res(f, m[3]);
    if (r) deps[f].push([r, !!m[2]]);
  }
}
console.log('== up');
for (const [f, d] of Object.entries(deps))
  if (!/^App\/shell\/(start|frame|menu)/.test(f))
    for (const [x, t] of d)
      if (/^App\/shell\/(start|frame|menu)/.test(x)) console.log(f, '->', x, t ? 'type' : '');
// value cycles
const idx = {},
  low = {},
  st = [],
  on = {};
let n = 0;
const out = [];
function go(v, vals) {
  idx[v] = low[v] = n++;
  st.push(v);
  on[v] = 1;
  for (const [w, t] of deps[v]) {
    if (vals && t) continue;
    if (!(w in idx)) {
      go(w, vals);
      low[v] = Math.min(low[v], low[w]);
    } else if (on[w]) low[v] = Math.min(low[v], idx[w]);
  }
  if (low[v] === idx[v]) {
    const c = [];
    let w;
    do {
      w = st.pop();
      on[w] = 0;
      c.push(w);
    } while (w !== v);
    if (c.length > 1) out.push(c);
  }
}
for (const f of files) if (!(f in idx)) go(f, process.argv[2] === 'v');
console.log('== circles');
for (const c of out) console.log(c.length, c.slice(0, 25).join(' '));
