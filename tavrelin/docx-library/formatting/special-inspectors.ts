/** Inspectors that can do more than read and write their format. */
import type { OoxmlJustificationValue, VertAlignValue } from './inspector-keys.ts';
import { PropertyInspector } from './property-inspector.ts';

export class VertAlignInspector extends PropertyInspector<'vertAlign'> {
  get isSubscript(): boolean {
    return this.value === 'subscript';
  }
  set isSubscript(on: boolean) {
    this.value = (on ? 'subscript' : 'baseline') satisfies VertAlignValue;
  }
  get isSuperscript(): boolean {
    return this.value === 'superscript';
  }
  set isSuperscript(on: boolean) {
    this.value = (on ? 'superscript' : 'baseline') satisfies VertAlignValue;
  }
}

export class JustificationInspector extends PropertyInspector<'justification'> {
  get isCentered(): boolean {
    return this.value === 'center';
  }
  set isCentered(on: boolean) {
    this.value = (on ? 'center' : 'start') satisfies OoxmlJustificationValue;
  }
  get isLeftJustified(): boolean {
    return this.value === 'start';
  }
  get isRightJustified(): boolean {
    return this.value === 'end';
  }
  get isFullyJustified(): boolean {
    return this.value === 'both';
  }
  setLeftJustified(): void {
    this.value = 'start';
  }
  setRightJustified(): void {
    this.value = 'end';
  }
  setFullyJustified(): void {
    this.value = 'both';
  }
}

export class FontNameInspector extends PropertyInspector<'fontName'> {
  get asciiFont(): string | null {
    return this.getAttr('ascii');
  }
  get asciiThemeValue(): string | null {
    return this.getAttr('asciiTheme');
  }
  /** Null when the font is named here. */
  findThemeFont(theme: Document): string | null {
    return this.asciiFont === null ? findFontOfTheme(theme, this.asciiThemeValue) : null;
  }
}

/** `slot` is a value such as "minorHAnsi". */
export function findFontOfTheme(theme: Document, slot: string | null): string | null {
  const group = /^(major|minor)/.exec(slot ?? '')?.[0];
  return (group && theme.querySelector(`*|fontScheme > *|${group}Font > *|latin`)?.getAttribute('typeface')) || null;
}

/** A constant at the start is the marker's prefix, one at the end its suffix. */
export type LevelTextChunk = { readonly type: 'counter'; readonly level: number } | { readonly type: 'constant'; readonly value: string };

export class ListLevelTextInspector extends PropertyInspector<'listLevelText'> {
  /** Symbol fonts hold their characters above F000 (hexadecimal). */
  getBulletChar(): string {
    const text = this.value ?? '';
    const code = text.charCodeAt(0);
    return code >= 0xf000 ? String.fromCharCode(code - 0xf000) : text;
  }
  get chunks(): readonly LevelTextChunk[] {
    return (this.value ?? '')
      .split(/(%[1-9](?!\d))/)
      .filter((part) => part !== '')
      .map((part) => (/^%[1-9]$/.test(part) ? { type: 'counter', level: Number(part[1]) } : { type: 'constant', value: part }));
  }
}

/** Word stores a newer format beside one for older programs; the first one counts. */
export class NumberFormatInspector<Key extends 'listNumberFormat' | 'listCustomNumberFormat'> extends PropertyInspector<Key> {
  override get attrEl(): Element | null {
    return this.propertiesEl?.querySelector('*|numFmt') ?? null;
  }
}
