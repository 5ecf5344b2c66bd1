// What is written in the equation editor, and whether it can be read back from MathML.
import { MathMLToLaTeX } from 'mathml-to-latex';
import { mhchemParser } from 'mhchemparser';
import { draw, toMathML } from './render';

/** Mathematics as LaTeX, chemistry as it is typed: "2H2 + O2 -> 2H2O". */
export type Written = { kind: 'math' | 'chemistry'; text: string };
export type DrawnEquation = {
  EquationMML: string;
  /** A data address. */
  EquationSVG: string;
  EquationAccessibilityText: string;
};

const CHEMISTRY = /^\\ce\{(.*)\}$/s;
const WORDS: [RegExp, string][] = [
  [/\s*(?:<=+>+|<<=+>)\s*/g, ' is in equilibrium with '],
  [/\s*-+>\s*/g, ' gives '],
];

const mathMLOf = ({ kind, text }: Written) =>
  kind === 'math' ? toMathML(text) : toMathML(mhchemParser.toTex(text, 'ce'), `\\ce{${text}}`);

/** Base64 takes plain letters only; what the formula was written as would break the picture's own markup. */
function asAddress(svg: string) {
  const plain = svg
    .replace(/ data-[\w-]+="[^"]*"/g, '')
    .replace(/[^ -~\s]/gu, (letter) => `&#${letter.codePointAt(0)};`);
  return `data:image/svg+xml;base64,${btoa(plain)}`;
}

/** Nothing was written, or blanks alone. */
export const EMPTY = new Error('The formula is empty');
const SIGN = /<(?:path|text)\b/;

export async function drawEquation(written: Written): Promise<DrawnEquation> {
  const mathml = mathMLOf(written).replace(/&#(?:xa0|160);/gi, ' ');
  // What could not be read would be drawn as its own error message.
  if (mathml.includes('<merror')) throw new Error('The formula is not complete');
  const { svg, speech } = await draw(mathml);
  if (!speech.trim() || !SIGN.test(svg)) throw EMPTY;
  // Single letters are read as units otherwise: "A" as amperes.
  const formula = WORDS.reduce((text, [sign, word]) => text.replace(sign, word), written.text);
  return {
    EquationMML: mathml,
    EquationSVG: asAddress(svg),
    EquationAccessibilityText: written.kind === 'math' ? speech : formula,
  };
}

const GROUPS = ['math', 'mrow', 'mstyle', 'mpadded', 'semantics', 'TeXAtom'];

/** What a formula says, whoever wrote it down: without groups and looks. */
function meaning(node: Element): string {
  if (node.localName.startsWith('annotation')) return '';
  if (node.children.length === 0 && !GROUPS.includes(node.localName)) {
    return (node.textContent ?? '').normalize('NFKC').replace(/[\s\u2061-\u2064]/g, '');
  }
  const inner = [...node.children].map(meaning);
  return GROUPS.includes(node.localName) ? inner.join('') : `${node.localName}(${inner.join()})`;
}

const meaningOf = (mathml: string) =>
  meaning(new DOMParser().parseFromString(mathml, 'text/xml').documentElement);

/** Nothing when it would not come out as it went in: then it is better left as it is. */
export function readBack(mathml: string): Written | null {
  const root = new DOMParser().parseFromString(mathml, 'text/xml').documentElement;
  const source = root.getAttribute('data-latex');
  const chemistry = source && CHEMISTRY.exec(source)?.[1];
  if (chemistry) return { kind: 'chemistry', text: chemistry };
  try {
    const text = source ?? MathMLToLaTeX.convert(mathml);
    return meaningOf(toMathML(text)) === meaningOf(mathml) ? { kind: 'math', text } : null;
  } catch {
    return null;
  }
}
