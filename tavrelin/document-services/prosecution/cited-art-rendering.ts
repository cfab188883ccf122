/** How text names cited documents. */
import type { MatchingAlternative } from '../../editor/taggable.ts';
import { renderingNames, TextTagRendering } from '../base/tag-rendering.ts';

interface CitedArt {
  readonly id: string;
  /** Inventor of a document cited in the US, "D1" in Europe. */
  readonly name?: string | undefined;
  /** "US 2010/0000001 A1" */
  readonly document?: string | undefined;
}

class CitedArtTagRendering extends TextTagRendering {
  readonly tagText: string;
  private readonly document: string;

  constructor(name: string, id: string, tagText: string, document = '') {
    super({ tagType: 'citedArt', tagValue: id }, name);
    this.tagText = tagText;
    this.document = document;
  }

  override get matchingAlternatives(): readonly MatchingAlternative[] {
    return this.document ? [{ text: this.document, displayHtml: '' }] : [];
  }
}

export function citedArtRenderings({ id, name = '', document = '' }: CitedArt): readonly CitedArtTagRendering[] {
  return [
    new CitedArtTagRendering('default', id, name, document),
    new CitedArtTagRendering(renderingNames.citedArtInFull, id, `${name} (${document})`, document),
  ];
}

/** Stands for a name that matched no known document. */
export const unknownArtRendering = (name: string): CitedArtTagRendering =>
  new CitedArtTagRendering(renderingNames.citedArtByName, name, name);
