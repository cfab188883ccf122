/** Opens the insertions menu at a typed slash: new labels and, beside drawings, a new part. Fires "insertionsMenu" with its entries. */
import { Plugin, type ModelRange } from 'ckeditor5';
import { LabelInsertionMatch, PartInsertionMatch } from './insertion-match.ts';
import { KelvoTyping } from './kelvo-typing.ts';
import { LabelEditing } from './label-editing.ts';
import { findPrefixMatches, type PrefixCandidate } from './prefix-matches.ts';
import { getTextBeforePosition } from './text-before.ts';

type Match = LabelInsertionMatch | PartInsertionMatch;

interface Entry extends PrefixCandidate {
  readonly matchingAlternatives?: readonly { readonly text: string; readonly displayHtml: string }[];
  at(range: ModelRange, alternative?: NonNullable<Entry['matchingAlternatives']>[number]): Match;
}

/** With the short names under which they are found too. */
const labelNames = { Equation: 'equat#', Image: 'img#', Table: 'tbl#' };
const NEW_LABEL = 'New';

export class Insertions extends Plugin {
  static get pluginName() {
    return 'Insertions' as const;
  }
  static get requires() {
    return [KelvoTyping, LabelEditing] as const;
  }

  private isOpen = false;
  /** Any key moves the caret, and so closes the menu before it is known what was typed. */
  private wasOpen = false;

  init(): void {
    const { editor } = this;
    this.listenTo(editor.plugins.get(KelvoTyping), 'kelvo:typing', (event, isDeletion: boolean) => {
      if (isDeletion && !this.wasOpen) return;
      const matches = this.getLabelMatches();
      if (!matches.length) return this.close();
      this.isOpen = true;
      this.fire('insertionsMenu', matches);
      event.stop();
    });
    for (const name of ['delete', 'deleteForward'])
      this.listenTo(editor.commands.get(name)!, 'execute', () => (this.wasOpen = this.isOpen), { priority: 'highest' });
    this.listenTo(editor.model.document.selection, 'change:range', () => this.close());
    this.listenTo(editor.ui.focusTracker, 'set:isFocused', () => this.close());
  }

  getLabelMatches(): Match[] {
    const { model } = this.editor;
    const { selection } = model.document;
    if (!selection.isCollapsed || selection.rangeCount > 1) return [];
    const { text, getRange } = getTextBeforePosition(model, selection.focus!);
    // the last slash: after "and / or" each further word would open the menu
    const typed = /^(?:.*\s)?\/(.*)$/s.exec(text)?.[1];
    const range = typed === undefined ? undefined : getRange(text.length - typed.length - 1);
    if (!range) return [];
    if (!typed) return this.entries().map((entry) => entry.at(range));
    return findPrefixMatches(this.entries(), typed, 1)
      .filter(({ length, capitalizeFirstChar }) => length === typed.length && !capitalizeFirstChar)
      .map(({ candidate, alternative }) => candidate.at(range, alternative));
  }

  private close(): void {
    if (this.isOpen) this.fire('insertionsMenu', []);
    this.isOpen = false;
  }

  private entries(): Entry[] {
    const { editor } = this;
    const { getLabelNames, parts } = editor.config.get('insertions') ?? {};
    const labels = editor.plugins.get(LabelEditing);
    const label = (name: string, short?: string, onMatchApplied?: LabelInsertionMatch['onMatchApplied']): Entry => {
      const uiString = `Label: ${name}`;
      return {
        matchingText: uiString,
        matchingAlternatives: short ? [{ text: short, displayHtml: short }] : [],
        at: (range, alternative) => new LabelInsertionMatch({ editor, range, uiString, dataString: name, alternative, onMatchApplied }),
      };
    };
    const others = (getLabelNames?.() ?? []).filter((name) => name.trim() && name !== NEW_LABEL && !Object.hasOwn(labelNames, name));
    const part: Entry = {
      matchingText: 'Part Reference',
      at: (range) =>
        new PartInsertionMatch({
          editor,
          range,
          uiString: 'Part Reference',
          dataString: 'Part',
          onMatchApplied: (reference, newPart) => labels.showPartFormBalloon(reference, newPart),
        }),
    };
    return [
      ...Object.entries(labelNames).map(([name, short]) => label(name, short)),
      ...others.map((name) => label(name)),
      label(NEW_LABEL, 'new#', (view) => labels.showLabelFormBalloon(view)),
      ...(parts ? [part] : []),
    ];
  }
}
