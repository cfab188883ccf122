/** The wording of generated claims while the user edits it. Each verb tense keeps preambles of its own. */
import { tracked } from '@glimmer/tracking';
import type { GeneratedClaimWording, PreamblePair, TransformationTemplate } from '../../../../document-services/claims/claim-templates.ts';

export type ShortForm = 'crm-short' | 'apparatus-short';
export type VerbTense = GeneratedClaimWording['verbTense'];
/** The texts that have a field. */
export type TemplateText = keyof PreamblePair | 'furtherComprising' | 'short';

export class ClaimGenerationTemplate<Form extends ShortForm> implements GeneratedClaimWording {
  @tracked preamble: PreamblePair;
  @tracked presentParticiplePreamble: PreamblePair;
  @tracked verbTense: VerbTense;
  @tracked elementPreface: string;
  @tracked furtherComprising: string;
  @tracked private short: string;
  private readonly form: Form;

  constructor(form: Form, template: TransformationTemplate<Form>) {
    this.form = form;
    this.preamble = { ...template.preamble };
    this.presentParticiplePreamble = { ...template.presentParticiplePreamble };
    this.verbTense = template.verbTense;
    this.elementPreface = template.elementPreface;
    this.furtherComprising = template.furtherComprising;
    this.short = (template[form] as { readonly preamble: string }).preamble;
  }

  /** Its JSON text tells whether it is still the built-in one, so the order counts. */
  toTemplate(): TransformationTemplate<Form> {
    const { preamble, presentParticiplePreamble, verbTense, elementPreface, furtherComprising, form, short } = this;
    const wording = { preamble, presentParticiplePreamble, verbTense, elementPreface, furtherComprising, [form]: { preamble: short } };
    return structuredClone(wording) as unknown as TransformationTemplate<Form>;
  }

  private get preambles(): 'preamble' | 'presentParticiplePreamble' {
    return this.verbTense === 'gerund' ? 'presentParticiplePreamble' : 'preamble';
  }

  getText(name: TemplateText): string {
    return name === 'furtherComprising' || name === 'short' ? this[name] : this[this.preambles][name];
  }
  setText(name: TemplateText, text: string): void {
    if (name === 'furtherComprising' || name === 'short') this[name] = text;
    else this[this.preambles] = { ...this[this.preambles], [name]: text };
  }
}
