'use dom';
import type { DOMProps } from 'expo/dom';
import { MathfieldElement } from 'mathlive';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  type DrawnEquation,
  drawEquation,
  EMPTY_FORMULA_ERROR,
  type EquationInput,
  toEquationInput,
} from './equationInput';
import fonts from './fonts';

type EquationWriterProps = {
  /** The equation to edit; '' for a new one. */
  mathml: string;
  /** Picture of the equation, shown if this editor cannot edit it. */
  svgUrl?: string;
  isChemistry: boolean;
  onSubmit: (drawn: DrawnEquation) => Promise<void>;
  onFailure: (isEmpty: boolean) => Promise<void>;
  dom?: DOMProps;
};

// `null` keeps the editor from loading files: the fonts are part of this script, and sounds are not used.
MathfieldElement.fontsDirectory = null;
MathfieldElement.soundsDirectory = null;
// With this value, the formula's text for screen readers contains no markup tags, which would be read aloud.
MathfieldElement.textToSpeechMarkup = 'ssml_step';

const CSS = `${fonts}
.writer { box-sizing: border-box; display: flex; flex-direction: column; gap: 12px; width: 100%; max-width: 720px; margin: 0 auto; padding: 16px; font: 14px/1.4 -apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif; color: #1A1A1A; }
.writer math-field, .writer input { box-sizing: border-box; width: 100%; min-height: 64px; padding: 8px 12px; font-size: 24px; border: 1px solid #CCC; border-radius: 3px; background: #FFF; color: inherit; }
.writer math-field::part(virtual-keyboard-toggle), .writer math-field::part(menu-toggle) { display: none; }
.writer math-field:focus-within, .writer input:focus { outline: 2px solid #007CCF; outline-offset: 0; }
.writer .keys { display: flex; flex-wrap: wrap; gap: 8px; }
.writer button { min-width: 44px; min-height: 44px; padding: 0 12px; font: inherit; font-weight: 600; border: 1px solid #C9CED6; border-radius: 3px; background: #FFF; color: inherit; cursor: pointer; }
.writer button:hover { background: #F2F4F7; }
.writer .submit { border-color: transparent; background: #1F419B; color: #FFF; }
.writer .submit:hover { background: #1B3989; }
.writer .submit:disabled { background: #E5DEDE; color: #595959; border-color: #8F98A8; cursor: default; }
.writer .drawn { min-height: 64px; display: flex; align-items: center; justify-content: center; }
.writer .drawn img { max-width: 100%; transform-origin: center; zoom: 1.4; }
.writer .keyboard { position: relative; min-height: 250px; --keyboard-padding-top: 0px; --keyboard-accent-color: #004496; }
.writer .keyboard .MLK__row :is(.action, .shift) { align-items: center; justify-content: center; padding: 0; line-height: 1; }
/* The widest key, an integral from 0 to infinity, is cut off in narrow windows. */
@media (max-width: 620px) { .writer .keyboard [data-keycap-value*='_{0}'] > .ML__latex { transform: scale(0.62); } }
`;

/** Matches a sign between the two sides of an equation, e.g. "=", "<" or the LaTeX command "\leq". */
const RELATION_SIGN = /^(?:[=<>]|\\(?:neq?|equiv|propto|(?:thick)?approx|lt|gt|leq?|geq?))$/;
/** Matches the LaTeX of a fraction, a root, an index or an exponent. The cursor leaves it before a relation sign. */
const ENCLOSED_PART = /^(?:\\frac|\\sqrt|[_^])/;

/**
 * Moves the cursor out of a fraction, root or exponent. So in "1 ÷ 2 =", the "=" doesn't become part of the fraction.
 */
function moveCursorOut(field: MathfieldElement) {
  if (!field.selectionIsCollapsed) return;
  let position = field.position;
  while (true) {
    field.executeCommand('moveAfterParent');
    const left = field.getElementInfo(field.position)?.latex ?? '';
    if (field.position === position || !ENCLOSED_PART.test(left)) break;
    position = field.position;
  }
  field.position = position;
}

/**
 * Calls `focus` after 50 ms, because the page takes the focus itself while it opens. Returns a function that cancels
 * the call.
 */
function focusLater(focus: () => void) {
  const timer = setTimeout(focus, 50);
  return () => clearTimeout(timer);
}

type FieldProps = { initialText: string; onChange: (text: string) => void };

/** Field for typing a formula. Its on-screen keyboard is always open, even on devices with a physical keyboard. */
function MathField({ initialText, onChange }: FieldProps) {
  const container = useRef<HTMLDivElement>(null);
  const keyboardBox = useRef<HTMLDivElement>(null);
  const reportChange = useEffectEvent(onChange);
  const getInitialText = useEffectEvent(() => initialText);
  useEffect(() => {
    const field = new MathfieldElement();
    field.mathVirtualKeyboardPolicy = 'manual';
    field.value = getInitialText();
    field.setAttribute('aria-label', 'Formula');
    field.addEventListener('beforeinput', ({ data }) => {
      if (RELATION_SIGN.test(data ?? '')) moveCursorOut(field);
    });
    // Don't use the field's MathML output: it is wrong for empty placeholders and for braces.
    field.addEventListener('input', () => reportChange(field.getValue('latex-expanded')));
    container.current?.append(field);
    const keyboard = window.mathVirtualKeyboard;
    const fitHeight = () => {
      if (keyboardBox.current)
        keyboardBox.current.style.height = `${keyboard.boundingRect.height}px`;
    };
    keyboard.container = keyboardBox.current;
    keyboard.addEventListener('geometrychange', fitHeight);
    keyboard.show();
    const cancelFocus = focusLater(() => field.focus());
    return () => {
      cancelFocus();
      keyboard.removeEventListener('geometrychange', fitHeight);
      keyboard.hide();
      field.remove();
    };
  }, []);
  return (
    <>
      <div ref={container} />
      <div ref={keyboardBox} className="keyboard" />
    </>
  );
}

const CHEMISTRY_SIGNS = [
  ['→', ' -> ', 'gives'],
  ['⇌', ' <=> ', 'is in equilibrium with'],
  ['+', ' + ', 'plus'],
  ['x⁺', '^+', 'positive ion'],
  ['x⁻', '^-', 'negative ion'],
  ['x²⁺', '^2+', 'double positive ion'],
  ['x²⁻', '^2-', 'double negative ion'],
  ['↑', ' ^', 'gas'],
  ['↓', ' v', 'precipitate'],
] as const;

/** Text field for a formula such as "2H2 + O2 -> 2H2O", with a preview below. */
function ChemistryField({ initialText, onChange }: FieldProps) {
  const field = useRef<HTMLInputElement>(null);
  const [text, setText] = useState(initialText);
  const [svgUrl, setSvgUrl] = useState('');
  const change = (next: string) => {
    setText(next);
    onChange(next);
  };
  useEffect(() => focusLater(() => field.current?.focus()), []);
  useEffect(() => {
    let isCurrent = true;
    const draw = async () =>
      text.trim() ? (await drawEquation({ kind: 'chemistry', text })).EquationSVG : '';
    // An unfinished formula may be invalid: keep the last preview until it is valid again.
    draw().then(
      (drawn) => isCurrent && setSvgUrl(drawn),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [text]);
  const insert = (sign: string) => {
    const { selectionStart, selectionEnd } = field.current ?? {};
    const [from, to] = [selectionStart ?? text.length, selectionEnd ?? text.length];
    change(text.slice(0, from) + sign + text.slice(to));
    field.current?.focus();
  };
  return (
    <>
      <input
        ref={field}
        value={text}
        onChange={(event) => change(event.target.value)}
        aria-label="Formula"
        placeholder="2H2 + O2 -> 2H2O"
        autoCapitalize="none"
        autoCorrect="off"
        spellCheck={false}
      />
      <div className="keys">
        {CHEMISTRY_SIGNS.map(([label, sign, name]) => (
          <button key={sign} type="button" aria-label={name} onClick={() => insert(sign)}>
            {label}
          </button>
        ))}
      </div>
      <div className="drawn">{svgUrl && <img src={svgUrl} alt="Formula as it will look" />}</div>
    </>
  );
}

const NOT_EDITABLE_TEXT =
  'This equation was written with another program. You can read it here, but changing it would damage it.';

export default function EquationWriter({
  mathml,
  svgUrl,
  isChemistry,
  onSubmit,
  onFailure,
}: EquationWriterProps) {
  const [initialInput] = useState<EquationInput | null>(() =>
    mathml ? toEquationInput(mathml) : { kind: isChemistry ? 'chemistry' : 'math', text: '' },
  );
  const [text, setText] = useState(initialInput?.text ?? '');
  const [isBusy, setBusy] = useState(false);
  const style = (
    <style href="equation-writer" precedence="low">
      {CSS}
    </style>
  );
  if (!initialInput) {
    return (
      <div className="writer">
        {style}
        <div className="drawn">{svgUrl && <img src={svgUrl} alt="Formula" />}</div>
        {NOT_EDITABLE_TEXT}
      </div>
    );
  }

  const submit = async () => {
    setBusy(true);
    await drawEquation({ kind: initialInput.kind, text }).then(onSubmit, (error) =>
      onFailure(error === EMPTY_FORMULA_ERROR),
    );
    setBusy(false);
  };
  const Field = initialInput.kind === 'chemistry' ? ChemistryField : MathField;
  return (
    <div className="writer">
      {style}
      <Field initialText={initialInput.text} onChange={setText} />
      <button
        type="button"
        className="submit"
        disabled={isBusy || !text.trim()}
        onClick={() => void submit()}
      >
        SUBMIT
      </button>
    </div>
  );
}
