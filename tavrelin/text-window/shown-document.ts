/**
 * What the window shows of a document. The document's services have all of it: `services.spec` and `services.claims` fit
 * as they are, and so does a sample.
 */
import { textBehindReference } from '../claim-language/claims/claim-references.ts';
import type { SectionTemplate } from '../document-services/spec/spec-service.ts';
import type { ProxyType, SectionOptions } from '../document-services/spec/stored-specification.ts';
import type { SleepingText } from '../editor/fields/sleeping-text.ts';

export interface ShownClaim {
  readonly id: string;
  readonly number: number;
  /** What it was before this answer to a European office action. */
  readonly importedNumber?: number | undefined;
  readonly text: string;
  readonly parents: readonly ShownClaim[];
  /** In an answer to an office action. */
  readonly amendingState: {
    /** "currently amended", else empty. */
    readonly displayStatus: string;
    /** It was filed: it keeps its number, whatever becomes of it. */
    readonly isFrozen: boolean;
    /** Only the status of such a claim is filed. */
    readonly isCanceled: boolean;
    readonly isNotEntered: boolean;
  };
}

/** The words of a canceled claim come back with it. */
export const hasText = ({ amendingState: { isCanceled, isNotEntered } }: Pick<ShownClaim, 'amendingState'>): boolean =>
  !isCanceled && !isNotEntered;

/** It was there before this answer, which has to show that it is gone. */
export interface DeletedClaim {
  readonly id: string;
  /** Its old one. */
  readonly number: number;
  readonly html: string;
}

export interface DeletedClaims {
  /** Those that stood before the claim, or at the end. */
  readonly before: (claim: ShownClaim | undefined) => readonly DeletedClaim[];
  readonly restore: (claim: DeletedClaim) => unknown;
}

export interface ShownFigure {
  readonly id: string;
  /** "FIG. 2A" */
  readonly label: string;
  /** HTML. */
  readonly briefDescription: string;
}

export interface ShownField {
  readonly path: string;
  readonly text: SleepingText;
  readonly claim?: ShownClaim;
  readonly figure?: ShownFigure;
}

export interface ShownSection {
  readonly id: string;
  title: string;
  options: SectionOptions;
  readonly proxyType?: ProxyType | undefined;
  readonly fields: readonly ShownField[];
}

export interface ShownDocument {
  readonly spec: {
    /** A letter has none. */
    readonly titleSection?: ShownSection | undefined;
    readonly dynamicSections: readonly ShownSection[];
    addSectionFromTemplate(template: SectionTemplate, position?: { readonly before?: ShownSection }): Promise<ShownSection>;
    reorderSections(sections: readonly ShownSection[]): void;
    /** Gives what brings it back. */
    deleteRevocably(section: ShownSection): () => Promise<unknown>;
  };
  readonly claims: {
    readonly claims: readonly ShownClaim[];
    addClaim(claim: { readonly index: number; readonly previousStatus: 'new' | null }): Promise<ShownClaim>;
    moveClaims(claims: readonly ShownClaim[], after?: ShownClaim | null): void;
    reorderClaims(claims: readonly ShownClaim[]): void;
  };
}

/** In reading order. */
export const allSections = ({ spec: { titleSection, dynamicSections } }: ShownDocument): readonly ShownSection[] => [
  ...(titleSection ? [titleSection] : []),
  ...dynamicSections,
];

/** The id of the element that shows an entry; "Scroll to" and links of other windows name it. */
export const elementId = (path: string): string => `entry-${path.replaceAll(/[^\w-]+/g, '-')}`;

/** The id of a figure's description, the detailed one where there are two. */
export function figureElementId(fields: readonly ShownField[], { id }: Pick<ShownFigure, 'id'>): string | undefined {
  const field = fields.findLast(({ figure }) => figure?.id === id);
  return field && elementId(field.path);
}

/** Moves an item before another, or to the end. */
export function moveBefore<Item>(items: readonly Item[], item: Item, before: Item | undefined): readonly Item[] {
  if (item === before) return items;
  const others = items.filter((other) => other !== item);
  others.splice(before === undefined ? others.length : others.indexOf(before), 0, item);
  return others;
}

/** Claims are told apart by what they add to the one that they begin with. */
export const claimName = ({ text }: ShownClaim): string => textBehindReference(text.slice(0, 300)).replaceAll(/\s+/g, ' ').slice(0, 120);

/** "FIG. 2 is a cross-sectional view of …" is called "cross-sectional view of …". */
export const figureName = ({ briefDescription }: ShownFigure): string =>
  briefDescription
    .replaceAll(/<[^>]*>/g, '')
    .replace(/^.*?\b(?:is|are|shows?|illustrates?|depicts?)\s+(?:an?\s+|the\s+)?/i, '')
    .slice(0, 120);
