/** What the user ticks in the export dialog. */
import { tracked } from '@glimmer/tracking';
import type { ChemistryLink } from '../serialize-docx.ts';

/** One thing in several forms. Ticking the thing itself takes the first form. */
export abstract class Choice {
  protected abstract readonly labels: Readonly<Record<string, string>>;

  private get forms(): Record<string, boolean> {
    return this as unknown as Record<string, boolean>;
  }
  get options(): readonly { readonly key: string; readonly label: string; readonly isOn: boolean }[] {
    return Object.entries(this.labels).map(([key, label]) => ({ key, label, isOn: this.forms[key]! }));
  }
  readonly toggle = (key: string): void => void (this.forms[key] = !this.forms[key]);

  get isSelected(): boolean {
    return this.options.some(({ isOn }) => isOn);
  }
  set isSelected(isSelected: boolean) {
    for (const [index, key] of Object.keys(this.labels).entries()) this.forms[key] = isSelected && index === 0;
  }
  get selectionDescription(): string {
    const labels = this.options.flatMap(({ isOn, label }) => (isOn ? label : []));
    return labels.join(', ') || 'No selection';
  }
}

const specVariantLabels = {
  full: 'Single',
  fullWithTitlePage: 'Single File with Title Page',
  onlyClaims: 'Claims',
  onlyAbstract: 'Abstract',
  noClaimsNoAbstract: 'Specification',
} as const;

export class SpecVariants extends Choice {
  protected readonly labels = specVariantLabels;
  @tracked full: boolean;
  @tracked fullWithTitlePage = false;
  @tracked onlyClaims = false;
  @tracked onlyAbstract = false;
  @tracked noClaimsNoAbstract = false;

  constructor(full: boolean) {
    super();
    this.full = full;
  }
}

const figureFormatLabels = { pdf: 'PDF', svg: 'SVG', vsdx: 'VSDX' } as const;

export class FigureFormats extends Choice {
  protected readonly labels = figureFormatLabels;
  @tracked pdf: boolean;
  @tracked svg = false;
  @tracked vsdx = false;

  constructor(pdf: boolean) {
    super();
    this.pdf = pdf;
  }
}

/** The specification with structures as linked files. Links are written differently for other systems. */
export class LinkedChemFilesChoice {
  @tracked isSelected = false;
  @tracked forWindows: ChemistryLink['forWindows'] = true;
}

/** Options that are off are absent. */
export interface ExportSelection {
  readonly cleanSpec?: SpecVariants | undefined;
  readonly annotatedSpec?: SpecVariants | undefined;
  readonly specWithChemFiles?: LinkedChemFilesChoice | undefined;
  readonly figures?: FigureFormats | undefined;
}
